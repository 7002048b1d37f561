#pragma once

#include "client/config/LangDefine.h"
#include "client/core/MsgUtil.h"
#include "client/ui/windows/WindowDefine.h"
#include "engine/core/Callback.h"

#include <cstdint>
#include <string>

namespace client {

/// What the core asks or tells the player. A box that is open already shows this text from then on, and the
/// earlier callbacks never come.
///
///     MessageBox{.des = LangDefine::getValue(14), .onSubClick = {this, &CWebUpdateResMgr::retry}}.open();
struct MessageBox {
    static constexpr std::int32_t question = 1;  ///< confirm and cancel
    static constexpr std::int32_t notice = 2;    ///< confirm only

    std::string des;
    std::int32_t type = notice;
    // Both come after the box has closed, with its TipsData.
    MsgUtil::funcDelegate onSubClick = {};     ///< that of a notice comes however it is closed
    MsgUtil::funcDelegate onCancelClick = {};  ///< also for any other way to close a question
    std::string subName = LangDefine::getValue(1);
    std::string cancelName = LangDefine::getValue(2);
    bool hideClose = true;
    engine::Callback<void(const std::string&)> onTxtUrlClick = {};  ///< a link in the text; the box stays
    const char* window = WindowDefine::TipsWindow;
    /// It comes again until it is answered, whatever has closed it or taken its place.
    bool mustBeAnswered = false;

    void open() const;
    /// At a logout nothing has to be answered any more.
    static void forget();

    /// Something could not be loaded. What fails while the box is open joins it: its button tries all of it
    /// again.
    static void askToRetry(const MsgUtil::funcDelegate& retry, std::int32_t text = LangDefine::updateFailed);
};

}  // namespace client
