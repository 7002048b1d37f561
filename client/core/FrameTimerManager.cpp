#include "client/core/FrameTimerManager.h"

#include "engine/app/Clock.h"
#include "engine/core/Log.h"

#include <algorithm>
#include <limits>
#include <utility>

namespace client {

FrameTimerManager& FrameTimerManager::getInstance() {
    // This object is never destroyed: scripts and windows remove timers until the very end of the process.
    static FrameTimerManager& instance = *new FrameTimerManager;
    return instance;
}

void FrameTimerManager::add(const std::string& name, float delay, const OnTick0& callback,
                            TimerOptions options) {
    std::int32_t timerIndex = list.indexOf(callback);
    if (timerIndex < 0) {
        timerIndex = list.append({name, options.repeat, callback, options.runsWhilePaused, delay,
                                  engine::Clock::getInstance().realSeconds()});
    } else {
        list.scheduleNextCall(timerIndex, delay, list.items[timerIndex].lastTime);
        list.items[timerIndex].repeat = options.repeat;
    }
    if (options.repeat == 0) list.end(timerIndex);
}

void FrameTimerManager::addDelay(const std::string& name, float delay, const OnTick0& callback,
                                 TimerOptions options) {
    TimeFrameItem timer{name, options.repeat, callback, options.runsWhilePaused, delay};
    const std::int32_t timerIndex = delayDic.indexOf(callback);
    if (timerIndex < 0) {
        delayDic.append(std::move(timer));
    } else {
        timer.serialNumber = delayDic.items[timerIndex].serialNumber;
        std::swap(delayDic.items[timerIndex], timer);
    }
}

void FrameTimerManager::delayCall(float delay, const OnTick0& callback, bool runsWhilePaused) {
    add("delayCall", delay, callback, {.repeat = 1, .runsWhilePaused = runsWhilePaused});
}

void FrameTimerManager::removeCallback(const OnTick0& callback) {
    for (Timers* timers : {&list, &delayDic}) {
        const std::int32_t timerIndex = timers->indexOf(callback);
        if (timerIndex >= 0) timers->end(timerIndex);
    }
}

std::int32_t FrameTimerManager::hasFunction(const OnTick0& callback) const {
    return list.indexOf(callback);
}

bool FrameTimerManager::hasFunction(const OnTick0& callback, bool checkInDelay) const {
    return list.liveTimers.contains(callback) || (checkInDelay && delayDic.liveTimers.contains(callback));
}

void FrameTimerManager::frameHandle(bool isFixedUpdate) {
    if (isTicking) return;
    isTicking = true;
    const double now = engine::Clock::getInstance().realSeconds();
    // The loop uses an index, because a callback may add timers, which can move the list in memory.
    for (std::size_t i = 0; i < list.nextCallTimes.size(); ++i)
        if (now >= list.nextCallTimes[i])
            if (isFixedUpdate || list.items[i].isIgnoreTimeScale) fire(i, now);
    removeEndedTimers(isFixedUpdate);
    addDelayedTimers();
    isTicking = false;
}

void FrameTimerManager::fire(std::size_t timerIndex, double now) {
    const float delay = list.items[timerIndex].delay;
    const auto elapsed = static_cast<float>(now - list.items[timerIndex].lastTime);
    if (!(elapsed > delay)) return;  // the delay must be exceeded, not only reached
    list.scheduleNextCall(timerIndex, delay, now);
    if (list.items[timerIndex].callback.isTargetDestroyed()) {
        list.end(timerIndex);
        return;
    }
    try {
        list.items[timerIndex].callback(elapsed);
    } catch (...) {
        engine::log::exception("timer \"" + list.items[timerIndex].name + '"');
    }
    std::int32_t& repeat = list.items[timerIndex].repeat;
    if (repeat > 0 && --repeat == 0) list.end(timerIndex);
}

void FrameTimerManager::removeEndedTimers(bool isFixedUpdate) {
    if (!list.containsEndedTimers) return;
    list.containsEndedTimers = false;
    std::size_t keptCount = 0;
    for (std::size_t i = 0; i < list.items.size(); ++i) {
        TimeFrameItem& timer = list.items[i];
        if (timer.setEnd && (isFixedUpdate || timer.isIgnoreTimeScale)) {
            removedTimers.push_back(std::move(timer));
            continue;
        }
        list.containsEndedTimers |= timer.setEnd;
        if (keptCount != i) {
            list.items[keptCount] = std::move(timer);
            list.nextCallTimes[keptCount] = list.nextCallTimes[i];
        }
        ++keptCount;
    }
    list.items.resize(keptCount);
    list.nextCallTimes.resize(keptCount);
    // Removed timers are destroyed only now, because that may run code that adds or removes timers.
    removedTimers.clear();
}

void FrameTimerManager::addDelayedTimers() {
    if (delayDic.items.empty()) return;
    const Timers delayedTimers = std::exchange(delayDic, {});
    for (const TimeFrameItem& timer : delayedTimers.items)
        if (!timer.setEnd)
            add(timer.name, timer.delay, timer.callback, {timer.repeat, timer.isIgnoreTimeScale});
}

std::int32_t FrameTimerManager::Timers::indexOf(const OnTick0& callback) const {
    const auto found = liveTimers.find(callback);
    if (found == liveTimers.end()) return -1;
    const auto item = std::ranges::lower_bound(items, found->second, {}, &TimeFrameItem::serialNumber);
    return static_cast<std::int32_t>(item - items.begin());
}

std::int32_t FrameTimerManager::Timers::append(TimeFrameItem timer) {
    timer.serialNumber = nextSerialNumber++;
    liveTimers.emplace(timer.callback, timer.serialNumber);
    nextCallTimes.push_back(timer.lastTime + timer.delay);
    items.push_back(std::move(timer));
    return static_cast<std::int32_t>(items.size()) - 1;
}

void FrameTimerManager::Timers::scheduleNextCall(std::size_t timerIndex, float delay, double lastTime) {
    items[timerIndex].delay = delay;
    items[timerIndex].lastTime = lastTime;
    nextCallTimes[timerIndex] = lastTime + delay;
}

void FrameTimerManager::Timers::end(std::size_t timerIndex) {
    TimeFrameItem& timer = items[timerIndex];
    timer.setEnd = true;
    nextCallTimes[timerIndex] = std::numeric_limits<double>::infinity();
    containsEndedTimers = true;
    // The callback may have a newer timer by now, which must stay in `liveTimers`.
    const auto found = liveTimers.find(timer.callback);
    if (found != liveTimers.end() && found->second == timer.serialNumber) liveTimers.erase(found);
}

}  // namespace client
