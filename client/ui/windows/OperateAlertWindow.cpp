#include "client/ui/windows/OperateAlertWindow.h"

#include "client/core/FrameTimerManager.h"
#include "client/ui/windows/OperateAlerItem.h"
#include "engine/app/Clock.h"
#include "engine/ui/Panel.h"

namespace client {
namespace {

constexpr std::size_t maxWaitingToasts = 10;
constexpr int sortingOrderAboveWindows = 5;

}  // namespace

OperateAlertWindow::OperateAlertWindow() {
    _showClose = false;
    _showBg = false;
    _isModel = false;
    _neverHide = true;
    _hideOther = false;
    _isAutomatic = true;
    _layer = MainWinDefine::MAX_TOP_WINDOW_LAYER;
}

void OperateAlertWindow::buildShowItem() {
    Window::buildShowItem();
    contentPanel->sortingOrder = sortingOrderAboveWindows;
    FrameTimerManager::getInstance().add("onEnterFrame", 0.01f, {this, &OperateAlertWindow::onEnterFrame},
                                         {.runsWhilePaused = true});
}

void OperateAlertWindow::setShowData(const engine::Value& data) {
    const auto toast = data.asShared<MsgStruct>();
    if (!toast) return;
    if (toast->showpos != OperateAlert::BOTTOM_POS && toast->showpos != OperateAlert::LEFT_BUTTOM_POS) return;
    auto& waitingToasts =
        (toast->showpos == OperateAlert::BOTTOM_POS ? bottomToasts : bottomLeftToasts).waitingToasts;
    waitingToasts.push_back(toast);
    if (waitingToasts.size() > maxWaitingToasts) waitingToasts.pop_front();
}

void OperateAlertWindow::onEnterFrame(float /*elapsed*/) {
    updateStack(bottomToasts, 0, 0);
    updateStack(bottomLeftToasts, 200, -MainWinDefine::V_height / 2 + 115);
}

void OperateAlertWindow::updateStack(ToastStack& stack, std::int32_t startX, std::int32_t startY) {
    const double now = engine::Clock::getInstance().realSeconds();
    if (!stack.waitingToasts.empty() && now - stack.lastTime > stack.minInterval) {
        stack.lastTime = now;
        const Item item = getOneItem();
        item->setData(*stack.waitingToasts.front(), startX, startY, now);
        stack.waitingToasts.pop_front();
        stack.visibleItems.insert(stack.visibleItems.begin(), item);
    }
    std::int32_t index = 0;
    std::erase_if(stack.visibleItems, [&](const Item& item) {
        if (!item->isEnd()) {
            item->update(index++);
            return false;
        }
        item->setEnable(false);
        pools.push_back(item);
        return true;
    });
}

OperateAlertWindow::Item OperateAlertWindow::getOneItem() {
    if (pools.empty()) return engine::make<OperateAlerItem>(content);
    const Item item = pools.back();
    pools.pop_back();
    item->setEnable(true);
    return item;
}

}  // namespace client
