#pragma once

#include "engine/core/Callback.h"

#include <cstddef>
#include <cstdint>
#include <string>
#include <unordered_map>
#include <vector>

namespace client {

/// One timer: a callback and the least time between two of its calls.
struct TimeFrameItem {
    /// The argument is the time in seconds since the previous call, or since the timer was added.
    using OnTick0 = engine::Callback<void(float)>;

    std::string name;          ///< for the log; a timer is identified by its callback, not by its name
    std::int32_t repeat = -1;  ///< how many calls are left; below 0 means no limit
    OnTick0 callback;
    bool isIgnoreTimeScale = false;  ///< the timer also runs while the game is paused
    float delay = 0;
    double lastTime = 0;  ///< real time of the latest call, or of adding the timer
    bool setEnd = false;
    std::uint64_t serialNumber =
        0;  ///< each new timer gets a higher number, so that a binary search finds it
};

struct TimerOptions {
    std::int32_t repeat = -1;  ///< number of calls; below 0 means no limit
    bool runsWhilePaused = false;
};

/// Calls functions repeatedly or after a delay. All timers of the client are here. Main thread only.
///
///     FrameTimerManager& timers = FrameTimerManager::getInstance();
///     timers.add("onHeart", 10, {this, &ServerProxy::onHeart}, {.runsWhilePaused = true});
///     timers.removeCallback({this, &ServerProxy::onHeart});
///
/// Times are seconds of real time. In each tick, the timers that are due make their calls, in the order in
/// which they were added. A timer calls only once per tick, even if it is late by several calls. If a
/// callback throws, that is logged, and all timers go on. The timer of a destroyed object ends by itself.
class FrameTimerManager : public engine::Permanent {
public:
    using OnTick0 = TimeFrameItem::OnTick0;

    static FrameTimerManager& getInstance();

    /// Adds a timer that calls the callback every `delay` seconds. A callback has only one timer. Adding it
    /// again changes the delay and the number of calls, but doesn't restart the wait. A callback that adds
    /// its own timer again during its last call must use addDelay(). After add(), the call that is still
    /// running would count as the first of the new calls.
    void add(const std::string& name, float delay, const OnTick0& callback, TimerOptions options = {});
    /// Like add(), but adds the timer only at the end of the current tick, or of the next tick if none is
    /// running.
    void addDelay(const std::string& name, float delay, const OnTick0& callback, TimerOptions options = {});
    /// Calls the callback only once, after `delay` seconds.
    void delayCall(float delay, const OnTick0& callback, bool runsWhilePaused = false);
    /// Removes the callback's timer, if it has one, even if addDelay() hasn't added that yet.
    void removeCallback(const OnTick0& callback);

    /// The index of the callback's timer, or -1 if it has none. Valid until the end of the tick.
    std::int32_t hasFunction(const OnTick0& callback) const;
    bool hasFunction(const OnTick0& callback, bool checkInDelay) const;

    /// Runs one tick. Called with true in each fixed step, for all timers. There are no fixed steps while the
    /// time scale is 0, so it is then called with false in each frame, only for the timers that ignore the
    /// time scale. A call from inside a callback does nothing.
    void frameHandle(bool isFixedUpdate);

private:
    /// Timers in the order in which they were added. removeEndedTimers() removes those that have ended.
    struct Timers {
        std::vector<TimeFrameItem> items;
        // For each timer in `items`, the time of its next call; infinite if the timer has ended. These times
        // are in a vector of their own, so that a tick checks thousands of timers quickly.
        std::vector<double> nextCallTimes;
        std::unordered_map<OnTick0, std::uint64_t>
            liveTimers;  // `serialNumber` of each timer that hasn't ended
        std::uint64_t nextSerialNumber = 0;
        bool containsEndedTimers = false;

        /// The index of the callback's timer, or -1 if it has none. Ended timers don't count.
        std::int32_t indexOf(const OnTick0& callback) const;
        std::int32_t append(TimeFrameItem timer);
        /// Makes a timer wait for `delay` seconds, counted from `lastTime`.
        void scheduleNextCall(std::size_t timerIndex, float delay, double lastTime);
        void end(std::size_t timerIndex);
    };

    FrameTimerManager() = default;
    void fire(std::size_t timerIndex, double now);
    void removeEndedTimers(bool isFixedUpdate);
    void addDelayedTimers();

    Timers list;
    Timers delayDic;
    std::vector<TimeFrameItem>
        removedTimers;  // used only by removeEndedTimers(), which reuses its memory in each tick
    bool isTicking = false;
};

}  // namespace client
