#include "client/resource/holders/M3dLoadParam.h"
#include "engine/EngineClasses.h"
#include "engine/assets/Bundle.h"
#include "engine/scene/SceneObject.h"
#include "tests/client/resource/MakeTestBundle.h"

#include <benchmark/benchmark.h>

#include <cstdlib>
#include <new>

namespace {

std::size_t allocationCount = 0;  // not atomic, since only one thread works here

}  // namespace

void* operator new(std::size_t size) {
    ++allocationCount;
    if (void* memory = std::malloc(size)) return memory;
    throw std::bad_alloc();
}
void operator delete(void* memory) noexcept {
    std::free(memory);
}
void operator delete(void* memory, std::size_t) noexcept {
    std::free(memory);
}

namespace client {
namespace {

constexpr std::size_t instanceCount = 10'000;

/// Makes a loaded bundle with one effect, without using the LoadManager.
std::shared_ptr<M3dLoadParam> makeEffectBundle() {
    struct LoadParamWithBundle : M3dLoadParam {
        LoadParamWithBundle() {
            _ab = engine::Bundle::open(
                makeTestBundle({{"spark", "template",
                                 R"({"name": "spark", "children": [{"name": "glow", "components":
                               [{"class": "ParticleSystem"}]}]})"}}));
        }
    };
    engine::registerEngineClasses();
    return engine::make<LoadParamWithBundle>();
}

void takeAndReturnInstances(benchmark::State& state) {
    const auto effectBundle = makeEffectBundle();
    engine::SceneObject& fight = engine::SceneObject::make("fight");
    std::vector<engine::Handle<engine::SceneObject>> takenInstances(instanceCount);
    const auto takeAndReturnAll = [&] {
        for (auto& instance : takenInstances) {
            effectBundle->getOut("Effect");
            instance = effectBundle->getHolon("spark");
            instance->parent(fight);
        }
        for (const auto& instance : takenInstances) effectBundle->returnTo("Effect", "spark", instance);
    };
    takeAndReturnAll();
    const std::size_t allocationsBefore = allocationCount;
    for (auto _ : state) takeAndReturnAll();
    state.counters["allocations"] = static_cast<double>(allocationCount - allocationsBefore);
    state.counters["instances"] = effectBundle->instanceNum;
    state.SetItemsProcessed(state.iterations() * static_cast<std::int64_t>(instanceCount));
}
BENCHMARK(takeAndReturnInstances)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace client
