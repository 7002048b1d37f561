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

std::vector<MsgUtil::funcDelegate> retries;  // called when the player confirms the open message box

void retryAll(const engine::Value& box) {
    for (const auto& retry : std::exchange(retries, {})) retry(box);
}

std::vector<MessageBox> unanswered;  // in the order in which they were shown

/// Removes all message boxes with this callback from `unanswered`, because one answer is enough for them.
void settle(const MsgUtil::funcDelegate& onSubClick) {
    std::erase_if(unanswered, [&](const MessageBox& box) { return box.onSubClick == onSubClick; });
}

void askAgain(float /*elapsed*/) {
    if (unanswered.empty()) return FrameTimerManager::getInstance().removeCallback(&askAgain);
    const MessageBox next = unanswered.front();
    if (!WindowMananger::getInstance().isWindowShowing(next.window)) next.open();
}

}  // namespace

void MessageBox::askToRetry(const MsgUtil::funcDelegate& retry, std::int32_t text) {
    if (std::ranges::find(retries, retry) == retries.end()) retries.push_back(retry);
    MessageBox{.des = LangDefine::getValue(text), .onSubClick = &retryAll, .mustBeAnswered = true}.open();
}

void MessageBox::forget() {
    unanswered.clear();
    retries.clear();
}

void MessageBox::open() const {
    const auto tips = engine::make<TipsData>();
    tips->type = type;
    tips->des = des;
    tips->onSubClick = onSubClick;
    tips->onCancelClick = type == notice ? onSubClick : onCancelClick;
    if (mustBeAnswered) {
        settle(onSubClick);
        unanswered.push_back(*this);
        FrameTimerManager::getInstance().add("askAgain", 1, &askAgain, {.runsWhilePaused = true});
        const auto settled = [onSubClick = onSubClick](const MsgUtil::funcDelegate& answer) {
            return [onSubClick, answer](const engine::Value& box) {
                settle(onSubClick);
                answer(box);
            };
        };
        tips->onSubClick = settled(tips->onSubClick);
        tips->onCancelClick = settled(tips->onCancelClick);
    }
    tips->subName(subName);
    tips->cancelName(cancelName);
    tips->hideClose = hideClose;
    tips->onTxtUrlClick = onTxtUrlClick;
    engine::log::plain("{} asks: {}", window, des);
    openWindow(window, tips);
}

}  // namespace client
