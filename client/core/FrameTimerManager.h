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
    /// Is told the seconds since its last call, or since the timer was made.
    using OnTick0 = engine::Callback<void(float)>;

    std::string name;          ///< for the log; timers are told apart by their callbacks
    std::int32_t repeat = -1;  ///< calls still to come; below 0: for ever
    OnTick0 callback;
    bool isIgnoreTimeScale = false;  ///< runs in a pause, too
    float delay = 0;
    double lastTime = 0;  ///< of its last call, or when it was made
    bool setEnd = false;
    std::uint64_t number = 0;  ///< grows along the list, so a number tells the place
};

struct TimerOptions {
    std::int32_t repeat = -1;  ///< so many calls; below 0: for ever
    bool runsInPause = false;  ///< also while the time scale is 0
};

/// The one timer service: every repeating or delayed job of the client hangs here. Main thread only.
///
///     FrameTimerManager& timers = FrameTimerManager::getInstance();
///     timers.add("heartbeat", 5, {this, &SocketProxy::sendHeart}, {.runsInPause = true});
///     timers.removeCallback({this, &SocketProxy::sendHeart});
///
/// Times are seconds of real time. A timer fires at most once a tick, in the order of the list, when more
/// than its delay has passed since its last call: late ticks are not made up for. A callback that fails is
/// logged and counts as called; the other timers go on. The timer of a destroyed object ends by itself.
class FrameTimerManager : public engine::Permanent {
public:
    using OnTick0 = TimeFrameItem::OnTick0;

    static FrameTimerManager& getInstance();

    /// A callback has one timer: adding it again gives that timer the new delay and count, and its wait goes
    /// on. So a timer can't start itself anew from within its last call: that call is then counted. Use
    /// addDelay().
    void add(const std::string& name, float delay, const OnTick0& callback, TimerOptions options = {});
    /// Joins the list at the end of the next tick, or of the running one.
    void addDelay(const std::string& name, float delay, const OnTick0& callback, TimerOptions options = {});
    /// Calls once.
    void delayCall(float delay, const OnTick0& callback, bool runsInPause = false);
    /// Also drops one that has not joined yet. A callback without a timer is no error.
    void removeCallback(const OnTick0& callback);

    /// Its place in the list, good until the end of the tick, or -1.
    std::int32_t hasFunction(const OnTick0& callback) const;
    bool hasFunction(const OnTick0& callback, bool checkInDelay) const;

    /// The tick: with true once per fixed step, for all timers; with false once per frame while the time
    /// scale is 0, for those that ignore it. From inside a callback it does nothing.
    void frameHandle(bool isFixedUpdate);

private:
    /// In the order in which they came. A callback has at most one that hasn't ended, found without a walk.
    struct Timers {
        std::vector<TimeFrameItem> items;
        // In the same places, when each delay is over; never for one that has ended. Kept apart, so that
        // thousands pass through the cache.
        std::vector<double> dues;
        std::unordered_map<OnTick0, std::uint64_t> live;  // numbers of those that haven't ended
        std::uint64_t nextNumber = 0;
        bool hasEnded = false;  // some wait to be swept

        /// Of the one that hasn't ended, or -1.
        std::int32_t positionOf(const OnTick0& callback) const;
        std::int32_t append(TimeFrameItem timer);
        /// Another delay or another last call.
        void wait(std::size_t position, float delay, double lastTime);
        void end(std::size_t position);
    };

    FrameTimerManager() = default;
    void fire(std::size_t position, double now);
    void sweep(bool isFixedUpdate);
    void joinParked();

    Timers list;
    Timers delayDic;
    std::vector<TimeFrameItem> swept;  // kept for its memory
    bool isTicking = false;
};

}  // namespace client
