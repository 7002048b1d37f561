#include "client/core/DelayManager.h"

#include "client/core/FrameTimerManager.h"
#include "engine/app/Clock.h"

#include <algorithm>
#include <utility>

namespace client {

DelayManager& DelayManager::getInstance() {
    static DelayManager& instance = *new DelayManager;
    return instance;
}

void DelayManager::start() {
    if (std::exchange(isRunning, true)) return;
    FrameTimerManager::getInstance().add("DelayManager", 0.01f, {this, &DelayManager::onFrame});
}

void DelayManager::dispose() {
    // The queues are emptied first, because destroying a callback may run code that adds or removes calls.
    const std::pair droppedCalls{std::exchange(objList.calls, {}), std::exchange(effectList.calls, {})};
    if (std::exchange(isRunning, false))
        FrameTimerManager::getInstance().removeCallback({this, &DelayManager::onFrame});
}

void DelayManager::addDelayCall(std::int32_t type, const VoidCallback& callback) {
    if (hasDelayCall(type, callback) < 0) getCallList(type).calls.push_back(callback);
    start();
}

void DelayManager::removeDelayCall(std::int32_t type, const VoidCallback& callback) {
    const std::int32_t callIndex = hasDelayCall(type, callback);
    if (callIndex < 0) return;
    auto& calls = getCallList(type).calls;
    const VoidCallback removedCall = std::move(calls[callIndex]);
    calls.erase(calls.begin() + callIndex);
}

std::int32_t DelayManager::hasDelayCall(std::int32_t type, const VoidCallback& callback) const {
    const auto& calls = getCallList(type).calls;
    const auto found = std::ranges::find(calls, callback);
    return found == calls.end() ? -1 : static_cast<std::int32_t>(found - calls.begin());
}

void DelayManager::onFrame(float) {
    objList.callNextIfDue();
    effectList.callNextIfDue();
}

void DelayManager::Queue::callNextIfDue() {
    const double now = engine::Clock::getInstance().realSeconds();
    if (calls.empty() || !(static_cast<float>(now - lastTime) > interval)) return;
    lastTime = now;
    // The callback is removed before it is called, or one that throws would stay first and block all others.
    const VoidCallback nextCall = std::move(calls.front());
    calls.erase(calls.begin());
    nextCall();
}

}  // namespace client
