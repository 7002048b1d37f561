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
    /// Gets the seconds since its last call, or since the timer was made.
    using OnTick0 = engine::Callback<void(float)>;

    std::string name;          ///< for the log; timers are told apart by their callbacks
    std::int32_t repeat = -1;  ///< calls still to come; below 0: for ever
    OnTick0 callback;
    bool isIgnoreTimeScale = false;  ///< runs in a pause, too
    float delay = 0;
    double lastTime = 0;  ///< of its last call, or when it was made
    bool setEnd = false;
    std::uint64_t number = 0;  ///< grows along the list, for a binary search
};

struct TimerOptions {
    std::int32_t repeat = -1;  ///< so many calls; below 0: for ever
    bool runsInPause = false;  ///< also while the time scale is 0
};

/// The one timer service: it runs every repeating or delayed job of the client. Main thread only.
///
///     FrameTimerManager& timers = FrameTimerManager::getInstance();
///     timers.add("heartbeat", 5, {this, &SocketProxy::sendHeart}, {.runsInPause = true});
///     timers.removeCallback({this, &SocketProxy::sendHeart});
///
/// Times are seconds of real time. At each tick, the timers whose delay is over fire in the order of the
/// list. Each fires only once, even if a late tick has missed several calls. A callback that fails is logged
/// and counts as called; the other timers go on. The timer of a destroyed object ends by itself.
class FrameTimerManager : public engine::Permanent {
public:
    using OnTick0 = TimeFrameItem::OnTick0;

    static FrameTimerManager& getInstance();

    /// A callback has only one timer. Adding it again changes the delay and the count of that timer, but
    /// doesn't restart its wait. To restart itself from within its last call, a callback needs addDelay():
    /// with add(), the running call would already count.
    void add(const std::string& name, float delay, const OnTick0& callback, TimerOptions options = {});
    /// Adds the timer at the end of the running tick, or else of the next one.
    void addDelay(const std::string& name, float delay, const OnTick0& callback, TimerOptions options = {});
    /// Calls once.
    void delayCall(float delay, const OnTick0& callback, bool runsInPause = false);
    /// Also removes a timer that addDelay() hasn't added yet. A callback without a timer is no error.
    void removeCallback(const OnTick0& callback);

    /// The place of the callback's timer in the list, or -1. Valid until the end of the tick.
    std::int32_t hasFunction(const OnTick0& callback) const;
    bool hasFunction(const OnTick0& callback, bool checkInDelay) const;

    /// The tick: with true once per fixed step, for all timers; with false once per frame while the time
    /// scale is 0, for those that ignore it. From inside a callback it does nothing.
    void frameHandle(bool isFixedUpdate);

private:
    /// Timers in the order in which they were added. A callback has at most one that hasn't ended.
    struct Timers {
        std::vector<TimeFrameItem> items;
        // When the delay of the timer at the same index is over; infinite if the timer has ended. A vector of
        // its own, so that a tick checks thousands of timers quickly.
        std::vector<double> dues;
        std::unordered_map<OnTick0, std::uint64_t> live;  // numbers of those that haven't ended
        std::uint64_t nextNumber = 0;
        bool hasEnded = false;  // sweep() has something to remove

        /// The index of the callback's timer that hasn't ended, or -1.
        std::int32_t positionOf(const OnTick0& callback) const;
        std::int32_t append(TimeFrameItem timer);
        /// Sets the delay and the time from which it counts.
        void wait(std::size_t position, float delay, double lastTime);
        void end(std::size_t position);
    };

    FrameTimerManager() = default;
    void fire(std::size_t position, double now);
    void sweep(bool isFixedUpdate);
    void addDelayedTimers();

    Timers list;
    Timers delayDic;
    std::vector<TimeFrameItem> swept;  // a member, to reuse its memory
    bool isTicking = false;
};

}  // namespace client
