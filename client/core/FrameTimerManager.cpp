#include "client/core/FrameTimerManager.h"

#include "engine/app/Clock.h"
#include "engine/core/Log.h"

#include <algorithm>
#include <limits>
#include <utility>

namespace client {

FrameTimerManager& FrameTimerManager::getInstance() {
    // Never destroyed: scripts and windows remove their timers until the very end of the process.
    static FrameTimerManager& instance = *new FrameTimerManager;
    return instance;
}

void FrameTimerManager::add(const std::string& name, float delay, const OnTick0& callback,
                            std::int32_t repeat, const OnTick0& onOver, bool isIgnoreTimeScale) {
    std::int32_t position = list.positionOf(callback);
    if (position < 0) {
        position = list.append({name, repeat, callback, onOver, isIgnoreTimeScale},
                               {.lastTime = engine::Clock::getInstance().realTime(), .delay = delay});
    } else {
        list.waits[position].delay = delay;
        list.items[position].repeat = repeat;
    }
    if (repeat == 0) list.end(position);
}

void FrameTimerManager::addDelay(const std::string& name, float delay, const OnTick0& callback,
                                 std::int32_t repeat, const OnTick0& onOver, bool isIgnoreTimeScale) {
    TimeFrameItem timer{name, repeat, callback, onOver, isIgnoreTimeScale};
    const std::int32_t position = delayDic.positionOf(callback);
    if (position < 0) {
        delayDic.append(std::move(timer), {.delay = delay});
    } else {
        timer.number = delayDic.items[position].number;
        std::swap(delayDic.items[position], timer);
        delayDic.waits[position].delay = delay;
    }
}

void FrameTimerManager::delayCall(float delay, const OnTick0& callback, bool isIgnoreTimeScale) {
    add("delayCall", delay, callback, 1, nullptr, isIgnoreTimeScale);
}

void FrameTimerManager::removeCallback(const OnTick0& callback) {
    for (Timers* timers : {&list, &delayDic}) {
        const std::int32_t position = timers->positionOf(callback);
        if (position >= 0) timers->end(position);
    }
}

std::int32_t FrameTimerManager::hasFunction(const OnTick0& callback) const {
    return list.positionOf(callback);
}

bool FrameTimerManager::hasFunction(const OnTick0& callback, bool checkInDelay) const {
    return list.live.contains(callback) || (checkInDelay && delayDic.live.contains(callback));
}

void FrameTimerManager::frameHandle(bool isFixedUpdate) {
    if (isTicking) return;
    isTicking = true;
    const float now = engine::Clock::getInstance().realTime();
    // By position and up to the end as it is by then: a callback may add timers, which moves all of them.
    for (std::size_t i = 0; i < list.waits.size(); ++i)
        if (now - list.waits[i].lastTime > list.waits[i].delay)
            if (isFixedUpdate || list.items[i].isIgnoreTimeScale) fire(i, now);
    sweep(isFixedUpdate);
    joinParked();
    isTicking = false;
}

void FrameTimerManager::fire(std::size_t position, float now) {
    const float elapsed = now - std::exchange(list.waits[position].lastTime, now);
    if (list.items[position].callback.isGone()) {
        list.end(position);
        return;
    }
    try {
        list.items[position].callback(elapsed);
    } catch (...) {
        engine::log::exception("timer \"" + list.items[position].name + '"');
    }
    std::int32_t& repeat = list.items[position].repeat;
    if (repeat > 0 && --repeat == 0) list.end(position);
}

void FrameTimerManager::sweep(bool isFixedUpdate) {
    if (!list.hasEnded) return;
    list.hasEnded = false;
    std::size_t kept = 0;
    for (std::size_t i = 0; i < list.items.size(); ++i) {
        TimeFrameItem& timer = list.items[i];
        if (timer.setEnd && (isFixedUpdate || timer.isIgnoreTimeScale)) {
            swept.push_back(std::move(timer));
            continue;
        }
        list.hasEnded |= timer.setEnd;
        if (kept != i) {
            list.items[kept] = std::move(timer);
            list.waits[kept] = list.waits[i];
        }
        ++kept;
    }
    list.items.resize(kept);
    list.waits.resize(kept);
    // Only now, with the list in order: what a callback kept alive may add and remove timers when it goes.
    swept.clear();
}

void FrameTimerManager::joinParked() {
    if (delayDic.items.empty()) return;
    const Timers parked = std::exchange(delayDic, {});
    for (std::size_t i = 0; i < parked.items.size(); ++i) {
        const TimeFrameItem& timer = parked.items[i];
        if (!timer.setEnd)
            add(timer.name, parked.waits[i].delay, timer.callback, timer.repeat, timer.onOver,
                timer.isIgnoreTimeScale);
    }
}

std::int32_t FrameTimerManager::Timers::positionOf(const OnTick0& callback) const {
    const auto found = live.find(callback);
    if (found == live.end()) return -1;
    const auto item = std::ranges::lower_bound(items, found->second, {}, &TimeFrameItem::number);
    return static_cast<std::int32_t>(item - items.begin());
}

std::int32_t FrameTimerManager::Timers::append(TimeFrameItem timer, Wait wait) {
    timer.number = nextNumber++;
    live.emplace(timer.callback, timer.number);
    items.push_back(std::move(timer));
    waits.push_back(wait);
    return static_cast<std::int32_t>(items.size()) - 1;
}

void FrameTimerManager::Timers::end(std::size_t position) {
    TimeFrameItem& timer = items[position];
    timer.setEnd = true;
    waits[position].delay = std::numeric_limits<float>::infinity();
    hasEnded = true;
    // Meanwhile the callback may have got a new timer.
    const auto found = live.find(timer.callback);
    if (found != live.end() && found->second == timer.number) live.erase(found);
}

}  // namespace client
