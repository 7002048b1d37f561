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

void allBindingSteps(benchmark::State& run) {
    // firstBind() has a time limit. While the clock is held, no time passes, so one call runs all steps.
    engine::Clock::getInstance().hold();
    for (auto _ : run) {
        run.PauseTiming();
        State state(emptyScriptReader);
        LuaBinder::Bind();
        run.ResumeTiming();
        LuaBinder::firstBind(state.lua());
    }
}

void longestBindingStep(benchmark::State& run) {
    for (auto _ : run) {
        State state(emptyScriptReader);
        double longest = 0;
        for (const BindingStep& step : bindingSteps()) {
            if (!step.bind) continue;
            const LuaBindFun classBinding(step.bind, step.path);
            const auto start = std::chrono::steady_clock::now();
            classBinding.exec(state.lua());
            const std::chrono::duration<double> taken = std::chrono::steady_clock::now() - start;
            longest = std::max(longest, taken.count());
        }
        run.SetIterationTime(longest);
    }
}

BENCHMARK(allBindingSteps)->Unit(benchmark::kMillisecond);
BENCHMARK(longestBindingStep)->Unit(benchmark::kMillisecond)->UseManualTime()->Iterations(100);

}  // namespace
}  // namespace client
