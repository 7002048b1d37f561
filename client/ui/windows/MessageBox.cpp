#include "client/ui/windows/MessageBox.h"

#include "client/ui/windows/ShowWindow.h"
#include "client/ui/windows/TipsData.h"
#include "engine/core/Log.h"

#include <algorithm>
#include <utility>
#include <vector>

namespace client {

namespace {

std::vector<MsgUtil::funcDelegate> retries;  // of the box that is open

void retryAll(const engine::Value& box) {
    for (const auto& retry : std::exchange(retries, {})) retry(box);
}

}  // namespace

void MessageBox::askToRetry(const MsgUtil::funcDelegate& retry, std::int32_t text) {
    if (std::ranges::find(retries, retry) == retries.end()) retries.push_back(retry);
    MessageBox{.des = LangDefine::getValue(text), .onSubClick = &retryAll}.open();
}

void MessageBox::open() const {
    const auto tips = engine::make<TipsData>();
    tips->type = type;
    tips->des = des;
    tips->onSubClick = onSubClick;
    tips->onCancelClick = type == notice ? onSubClick : onCancelClick;
    tips->subName(subName);
    tips->cancelName(cancelName);
    tips->hideClose = hideClose;
    tips->onTxtUrlClick = onTxtUrlClick;
    engine::log::plain("{} asks: {}", window, des);
    openWindow(window, tips);
}

}  // namespace client
