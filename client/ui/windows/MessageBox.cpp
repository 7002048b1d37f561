#include "client/ui/windows/MessageBox.h"

#include "client/core/FrameTimerManager.h"
#include "client/ui/windows/ShowWindow.h"
#include "client/ui/windows/TipsData.h"
#include "client/ui/windows/WindowMananger.h"
#include "engine/core/Log.h"

#include <algorithm>
#include <optional>
#include <utility>
#include <vector>

namespace client {

namespace {

std::vector<MsgUtil::funcDelegate> retries;  // of the box that is open

void retryAll(const engine::Value& box) {
    for (const auto& retry : std::exchange(retries, {})) retry(box);
}

std::optional<MessageBox> unanswered;

void askAgain(float /*elapsed*/) {
    if (!unanswered) return FrameTimerManager::getInstance().removeCallback(&askAgain);
    if (!WindowMananger::getInstance().isWindowShowing(unanswered->window)) unanswered->open();
}

MsgUtil::funcDelegate settle(const MsgUtil::funcDelegate& answer) {
    return [answer](const engine::Value& box) {
        unanswered.reset();
        answer(box);
    };
}

}  // namespace

void MessageBox::askToRetry(const MsgUtil::funcDelegate& retry, std::int32_t text) {
    if (std::ranges::find(retries, retry) == retries.end()) retries.push_back(retry);
    MessageBox{.des = LangDefine::getValue(text), .onSubClick = &retryAll, .mustBeAnswered = true}.open();
}

void MessageBox::forget() {
    unanswered.reset();
    retries.clear();
}

void MessageBox::open() const {
    const auto tips = engine::make<TipsData>();
    tips->type = type;
    tips->des = des;
    tips->onSubClick = onSubClick;
    tips->onCancelClick = type == notice ? onSubClick : onCancelClick;
    if (mustBeAnswered) {
        unanswered = *this;
        FrameTimerManager::getInstance().add("askAgain", 1, &askAgain, {.runsInPause = true});
        tips->onSubClick = settle(tips->onSubClick);
        tips->onCancelClick = settle(tips->onCancelClick);
    }
    tips->subName(subName);
    tips->cancelName(cancelName);
    tips->hideClose = hideClose;
    tips->onTxtUrlClick = onTxtUrlClick;
    engine::log::plain("{} asks: {}", window, des);
    openWindow(window, tips);
}

}  // namespace client
