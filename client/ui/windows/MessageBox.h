#pragma once

#include "client/config/LangDefine.h"
#include "client/core/MsgUtil.h"
#include "client/ui/windows/WindowDefine.h"
#include "engine/core/Callback.h"

#include <cstdint>
#include <string>

namespace client {

/// What the core asks or tells the player. A box that is open already shows this text from then on, and the
/// earlier callbacks are never called.
///
///     MessageBox{.des = LangDefine::getValue(14), .onSubClick = {this, &CWebUpdateResMgr::retry}}.open();
struct MessageBox {
    static constexpr std::int32_t question = 1;  ///< confirm and cancel
    static constexpr std::int32_t notice = 2;    ///< confirm only

    std::string des;
    std::int32_t type = notice;
    // Both are called after the box has closed, with its TipsData. closeWindow() calls neither.
    MsgUtil::funcDelegate onSubClick = {};     ///< for "confirm"
    MsgUtil::funcDelegate onCancelClick = {};  ///< for "cancel"
    std::string subName = LangDefine::getValue(1);
    std::string cancelName = LangDefine::getValue(2);
    bool hideClose = true;
    engine::Callback<void(const std::string&)> onTxtUrlClick = {};  ///< a link in the text; the box stays
    const char* window = WindowDefine::TipsWindow;
    /// It comes again until it is answered, whatever has closed it or taken its place.
    bool mustBeAnswered = false;

    void open() const;
    /// Called at a logout: no box needs an answer any more.
    static void forget();

    /// Tells the player that something could not be loaded. The button calls `retry`, and also that of
    /// everything else that has failed while the box was open.
    static void askToRetry(const MsgUtil::funcDelegate& retry, std::int32_t text = LangDefine::updateFailed);
};

}  // namespace client
