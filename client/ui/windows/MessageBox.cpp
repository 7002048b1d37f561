#include "client/ui/windows/MessageBox.h"

#include "client/core/FrameTimerManager.h"
#include "client/ui/windows/ShowWindow.h"
#include "client/ui/windows/TipsData.h"
#include "client/ui/windows/WindowMananger.h"
#include "engine/core/Log.h"

#include <algorithm>
#include <utility>
#include <vector>

namespace client {

namespace {

std::vector<MsgUtil::funcDelegate> retryCallbacks;  // called when the player confirms the open message box

void retryAll(const engine::Value& tipsData) {
    for (const auto& retry : std::exchange(retryCallbacks, {})) retry(tipsData);
}

std::vector<MessageBox> unansweredBoxes;  // in the order in which they were shown

/// Removes all message boxes with this callback from `unansweredBoxes`, because one answer is enough for
/// them.
void removeAnswered(const MsgUtil::funcDelegate& onSubClick) {
    std::erase_if(unansweredBoxes, [&](const MessageBox& box) { return box.onSubClick == onSubClick; });
}

void askAgain(float /*elapsed*/) {
    if (unansweredBoxes.empty()) return FrameTimerManager::getInstance().removeCallback(&askAgain);
    const MessageBox nextBox = unansweredBoxes.front();
    if (!WindowMananger::getInstance().isWindowShowing(nextBox.windowName)) nextBox.open();
}

}  // namespace

void MessageBox::askToRetry(const MsgUtil::funcDelegate& retry, std::int32_t textId) {
    if (std::ranges::find(retryCallbacks, retry) == retryCallbacks.end()) retryCallbacks.push_back(retry);
    MessageBox{.des = LangDefine::getValue(textId), .onSubClick = &retryAll, .mustBeAnswered = true}.open();
}

void MessageBox::discardUnanswered() {
    unansweredBoxes.clear();
    retryCallbacks.clear();
}

void MessageBox::open() const {
    const auto tips = engine::make<TipsData>();
    tips->type = type;
    tips->des = des;
    tips->onSubClick = onSubClick;
    tips->onCancelClick = type == notice ? onSubClick : onCancelClick;
    if (mustBeAnswered) {
        removeAnswered(onSubClick);
        unansweredBoxes.push_back(*this);
        FrameTimerManager::getInstance().add("askAgain", 1, &askAgain, {.runsWhilePaused = true});
        const auto withRemoval = [onSubClick = onSubClick](const MsgUtil::funcDelegate& callback) {
            return [onSubClick, callback](const engine::Value& tipsData) {
                removeAnswered(onSubClick);
                callback(tipsData);
            };
        };
        tips->onSubClick = withRemoval(tips->onSubClick);
        tips->onCancelClick = withRemoval(tips->onCancelClick);
    }
    tips->subName(subName);
    tips->cancelName(cancelName);
    tips->hideClose = hideClose;
    tips->onTxtUrlClick = onTxtUrlClick;
    engine::log::info("{} asks: {}", windowName, des);
    openWindow(windowName, tips);
}

}  // namespace client
