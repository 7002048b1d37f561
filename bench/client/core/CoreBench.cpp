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
    void step(float elapsed) { sum += elapsed; }
    void hear(const engine::Value&) { sum += 1; }
    float sum = 0;
};

std::vector<std::shared_ptr<Thing>> things(std::int64_t count) {
    std::vector<std::shared_ptr<Thing>> made;
    for (std::int64_t i = 0; i < count; ++i) made.push_back(engine::make<Thing>());
    return made;
}

// 10,000 timers, of which every hundredth fires in each tick.
constexpr std::int64_t timerCount = 10'000;
float timerDelay(std::int64_t number) {
    return number % 100 == 0 ? 0.01f : 1e9f;
}

void timerTick(benchmark::State& state) {
    auto& clock = engine::Clock::getInstance();
    auto& timers = FrameTimerManager::getInstance();
    clock.hold();
    const auto all = things(timerCount);
    for (std::int64_t i = 0; i < timerCount; ++i) timers.add("", timerDelay(i), {all[i], &Thing::step});
    for (auto _ : state) {
        clock.advance(0.02);
        timers.frameHandle(true);
    }
    for (const auto& thing : all) timers.removeCallback({thing, &Thing::step});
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
    clock.hold();
    const auto all = things(timerCount);
    std::vector<Timer> timers;
    for (std::int64_t i = 0; i < timerCount; ++i)
        timers.push_back({timerDelay(i), clock.realTime(), {all[i], &Thing::step}});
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
    const auto all = things(1000);
    for (const auto& thing : all) MsgUtil::addEventListener("event", {thing, &Thing::hear});
    for (auto _ : state) MsgUtil::callFunc("event", 1);
    MsgUtil::removeEventListener("event");
}
BENCHMARK(eventWith1000Listeners);

void plainLoopOver1000Listeners(benchmark::State& state) {
    const auto all = things(1000);
    std::vector<MsgUtil::funcDelegate> listeners;
    for (const auto& thing : all) listeners.push_back({thing, &Thing::hear});
    for (auto _ : state)
        for (const auto& listener : listeners) listener(1);
}
BENCHMARK(plainLoopOver1000Listeners);

// This benchmark and the next one show the time for a single timer or listener. It must not grow with their
// number.
void addAndRemoveTimers(benchmark::State& state) {
    auto& timers = FrameTimerManager::getInstance();
    const auto all = things(state.range(0));
    for (auto _ : state) {
        for (const auto& thing : all) timers.add("", 1, {thing, &Thing::step});
        for (const auto& thing : all) timers.removeCallback({thing, &Thing::step});
        timers.frameHandle(true);
    }
    state.SetItemsProcessed(state.iterations() * state.range(0));
}
BENCHMARK(addAndRemoveTimers)->Arg(100)->Arg(10'000);

void addAndRemoveListeners(benchmark::State& state) {
    const auto all = things(state.range(0));
    for (auto _ : state) {
        for (const auto& thing : all) MsgUtil::addEventListener("event", {thing, &Thing::hear});
        for (const auto& thing : all) MsgUtil::removeEventListener("event", {thing, &Thing::hear});
        MsgUtil::checkDispose();
    }
    state.SetItemsProcessed(state.iterations() * state.range(0));
}
BENCHMARK(addAndRemoveListeners)->Arg(100)->Arg(10'000);

}  // namespace
}  // namespace client
