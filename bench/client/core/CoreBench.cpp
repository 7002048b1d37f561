#include "client/core/FrameTimerManager.h"
#include "client/core/MsgUtil.h"
#include "engine/app/Clock.h"

#include <benchmark/benchmark.h>

#include <memory>
#include <vector>

namespace client {
namespace {

using OnTick0 = TimeFrameItem::OnTick0;

struct Thing : engine::Shared {
    void addElapsedTime(float elapsed) { sum += elapsed; }
    void countEvent(const engine::Value&) { sum += 1; }
    float sum = 0;
};

std::vector<std::shared_ptr<Thing>> makeThings(std::int64_t count) {
    std::vector<std::shared_ptr<Thing>> newThings;
    for (std::int64_t i = 0; i < count; ++i) newThings.push_back(engine::make<Thing>());
    return newThings;
}

// 10,000 timers, of which every hundredth fires in each tick.
constexpr std::int64_t timerCount = 10'000;
float timerDelay(std::int64_t timerIndex) {
    return timerIndex % 100 == 0 ? 0.01f : 1e9f;
}

void timerTick(benchmark::State& state) {
    auto& clock = engine::Clock::getInstance();
    auto& timers = FrameTimerManager::getInstance();
    clock.freeze();
    const auto timedThings = makeThings(timerCount);
    for (std::int64_t i = 0; i < timerCount; ++i)
        timers.add("", timerDelay(i), {timedThings[i], &Thing::addElapsedTime});
    for (auto _ : state) {
        clock.advance(0.02);
        timers.frameHandle(true);
    }
    for (const auto& thing : timedThings) timers.removeCallback({thing, &Thing::addElapsedTime});
    timers.frameHandle(true);
}
BENCHMARK(timerTick);

/// For comparison: the same callbacks in a loop that only checks whether they are due.
void plainTimerLoop(benchmark::State& state) {
    struct Timer {
        float delay;
        float lastTime;
        OnTick0 callback;
    };
    auto& clock = engine::Clock::getInstance();
    clock.freeze();
    const auto timedThings = makeThings(timerCount);
    std::vector<Timer> timers;
    for (std::int64_t i = 0; i < timerCount; ++i)
        timers.push_back({timerDelay(i), clock.realTime(), {timedThings[i], &Thing::addElapsedTime}});
    for (auto _ : state) {
        clock.advance(0.02);
        const float now = clock.realTime();
        for (Timer& timer : timers) {
            if (!(now - timer.lastTime > timer.delay)) continue;
            timer.callback(now - timer.lastTime);
            timer.lastTime = now;
        }
    }
}
BENCHMARK(plainTimerLoop);

void eventWith1000Listeners(benchmark::State& state) {
    const auto listeningThings = makeThings(1000);
    for (const auto& thing : listeningThings) MsgUtil::addEventListener("event", {thing, &Thing::countEvent});
    for (auto _ : state) MsgUtil::callFunc("event", 1);
    MsgUtil::removeEventListener("event");
}
BENCHMARK(eventWith1000Listeners);

void plainLoopOver1000Listeners(benchmark::State& state) {
    const auto listeningThings = makeThings(1000);
    std::vector<MsgUtil::funcDelegate> listeners;
    for (const auto& thing : listeningThings) listeners.push_back({thing, &Thing::countEvent});
    for (auto _ : state)
        for (const auto& listener : listeners) listener(1);
}
BENCHMARK(plainLoopOver1000Listeners);

// This benchmark and the next one show the time for a single timer or listener. It must not grow with their
// number.
void addAndRemoveTimers(benchmark::State& state) {
    auto& timers = FrameTimerManager::getInstance();
    const auto timedThings = makeThings(state.range(0));
    for (auto _ : state) {
        for (const auto& thing : timedThings) timers.add("", 1, {thing, &Thing::addElapsedTime});
        for (const auto& thing : timedThings) timers.removeCallback({thing, &Thing::addElapsedTime});
        timers.frameHandle(true);
    }
    state.SetItemsProcessed(state.iterations() * state.range(0));
}
BENCHMARK(addAndRemoveTimers)->Arg(100)->Arg(10'000);

void addAndRemoveListeners(benchmark::State& state) {
    const auto listeningThings = makeThings(state.range(0));
    for (auto _ : state) {
        for (const auto& thing : listeningThings)
            MsgUtil::addEventListener("event", {thing, &Thing::countEvent});
        for (const auto& thing : listeningThings)
            MsgUtil::removeEventListener("event", {thing, &Thing::countEvent});
        MsgUtil::checkDispose();
    }
    state.SetItemsProcessed(state.iterations() * state.range(0));
}
BENCHMARK(addAndRemoveListeners)->Arg(100)->Arg(10'000);

}  // namespace
}  // namespace client
