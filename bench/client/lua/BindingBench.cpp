#include "client/lua/LuaBinder.h"
#include "engine/app/Clock.h"
#include "engine/script/State.h"

#include <benchmark/benchmark.h>

#include <algorithm>

// The game binds its C++ classes to Lua while it is running, a few in each frame. Binding all classes should
// take less than 100 ms, and no single step more than 5 ms.

namespace client {
namespace {

using engine::script::State;

const State::Reader emptyScriptReader = [](const std::string&) -> std::optional<std::string> {
    return std::nullopt;
};

void allBindingSteps(benchmark::State& benchmarkState) {
    // firstBind() has a time limit. While the clock is frozen, no time passes, so one call runs all steps.
    engine::Clock::getInstance().freeze();
    for (auto _ : benchmarkState) {
        benchmarkState.PauseTiming();
        State state(emptyScriptReader);
        LuaBinder::Bind();
        benchmarkState.ResumeTiming();
        LuaBinder::firstBind(state.lua());
    }
}

void longestBindingStep(benchmark::State& benchmarkState) {
    for (auto _ : benchmarkState) {
        State state(emptyScriptReader);
        double longestSeconds = 0;
        for (const BindingStep& step : bindingSteps()) {
            if (!step.bind) continue;
            const LuaBindFun classBinding(step.bind, step.modulePath);
            const auto start = std::chrono::steady_clock::now();
            classBinding.exec(state.lua());
            const std::chrono::duration<double> stepDuration = std::chrono::steady_clock::now() - start;
            longestSeconds = std::max(longestSeconds, stepDuration.count());
        }
        benchmarkState.SetIterationTime(longestSeconds);
    }
}

BENCHMARK(allBindingSteps)->Unit(benchmark::kMillisecond);
BENCHMARK(longestBindingStep)->Unit(benchmark::kMillisecond)->UseManualTime()->Iterations(100);

}  // namespace
}  // namespace client
