#pragma once

#include "client/config/LangDefine.h"
#include "client/core/MsgUtil.h"
#include "client/ui/windows/WindowDefine.h"
#include "engine/core/Callback.h"

#include <cstdint>
#include <string>

namespace client {

/// A question or a message for the player. If a box is open already, it shows the new text instead, and the
/// callbacks of the old text are never called, unless that text `mustBeAnswered`.
///
///     MessageBox{.des = LangDefine::getValue(LangDefine::updateFailedTextId),
///                .onSubClick = {this, &Version::RestartToUpdate}}
///         .open();
struct MessageBox {
    static constexpr std::int32_t question = 1;  ///< with the buttons "confirm" and "cancel"
    static constexpr std::int32_t notice = 2;    ///< with only the button "confirm"

    std::string des;
    std::int32_t type = notice;
    // Both callbacks get the box's TipsData after the player has closed the box. closeWindow() calls neither.
    MsgUtil::funcDelegate onSubClick = {};     ///< for "confirm"
    MsgUtil::funcDelegate onCancelClick = {};  ///< for "cancel"
    std::string subName = LangDefine::getValue(LangDefine::confirmTextId);
    std::string cancelName = LangDefine::getValue(LangDefine::cancelTextId);
    bool hideClose = true;
    /// Called when the player presses a link in the text. The box stays open.
    engine::Callback<void(const std::string&)> onTxtUrlClick = {};
    const char* windowName = WindowDefine::TipsWindow;
    /// If true, the box opens again until the player answers it, even if other code closes or replaces it.
    bool mustBeAnswered = false;

    void open() const;
    /// Drops all boxes that still need an answer. Called at a logout.
    static void discardUnanswered();

    /// Tells the player that something could not be loaded. The button calls `retry`. If more things fail
    /// while the box is open, it calls their `retry`, too.
    static void askToRetry(const MsgUtil::funcDelegate& retry,
                           std::int32_t textId = LangDefine::updateFailedTextId);
};

}  // namespace client
