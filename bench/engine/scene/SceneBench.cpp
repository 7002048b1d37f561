#include "engine/app/Clock.h"
#include "engine/core/Callback.h"
#include "engine/scene/Frame.h"
#include "engine/scene/Scenes.h"

#include <benchmark/benchmark.h>

#include <functional>
#include <string>
#include <unordered_map>
#include <vector>

namespace engine {
namespace {

class Floater : public Component {
public:
    void step() { height += speed; }
    float speed = 1;
    float height = 0;

    void onUpdate() override { step(); }
};

constexpr int objectCount = 50'000;
constexpr int floaterCount = 5'000;

/// 50,000 objects in rows of 100. Each tenth object has a component that does something in every frame.
const std::vector<Floater*>& allFloaters() {
    static const std::vector<Floater*> floaters = [] {
        std::vector<Floater*> newFloaters;
        SceneObject* row = nullptr;
        for (int i = 0; i < objectCount; ++i) {
            if (i % 100 == 0) row = &SceneObject::make("row " + std::to_string(i / 100));
            SceneObject& object = SceneObject::make("object " + std::to_string(i), *row);
            if (i % (objectCount / floaterCount) == 0) newFloaters.push_back(&object.add<Floater>());
        }
        Frame::getInstance().run();
        return newFloaters;
    }();
    return floaters;
}

void frameOf50000Objects(benchmark::State& state) {
    allFloaters();
    for (auto _ : state) Frame::getInstance().run();
}
BENCHMARK(frameOf50000Objects);

void updateComponentsInPlainLoop(benchmark::State& state) {
    const std::vector<Floater*>& floaters = allFloaters();
    for (auto _ : state)
        for (Floater* floater : floaters) floater->onUpdate();
}
BENCHMARK(updateComponentsInPlainLoop);

template <class Function>
void measureCallbacks(benchmark::State& state, const Function& makeCallback) {
    std::vector<decltype(makeCallback(*allFloaters()[0]))> callbacks;
    for (int i = 0; i < 1000; ++i) callbacks.push_back(makeCallback(*allFloaters()[i]));
    for (auto _ : state)
        for (const auto& call : callbacks) call();
}

void callback(benchmark::State& state) {
    measureCallbacks(state, [](Floater& floater) { return VoidCallback{&floater, &Floater::step}; });
}
BENCHMARK(callback);

void callbackAsStdFunction(benchmark::State& state) {
    measureCallbacks(
        state, [](Floater& floater) { return std::function<void()>(std::bind(&Floater::step, &floater)); });
}
BENCHMARK(callbackAsStdFunction);

template <class Pointer>
void callThroughPointers(benchmark::State& state) {
    const std::vector<Pointer> pointers(allFloaters().begin(), allFloaters().begin() + 1000);
    for (auto _ : state) {
        for (const Pointer& pointer : pointers) pointer->step();
        benchmark::ClobberMemory();
    }
}
BENCHMARK(callThroughPointers<Handle<Floater>>)->Name("handle");
BENCHMARK(callThroughPointers<Floater*>)->Name("handleAsPointer");

/// Returns the name of another object in each call. Successive objects are far apart, so that no search is
/// faster because of the previous one.
std::string nextObjectName() {
    static int objectNumber = 0;
    objectNumber = (objectNumber + 7919) % objectCount;
    return "object " + std::to_string(objectNumber);
}

void findByName(benchmark::State& state) {
    allFloaters();
    for (auto _ : state) benchmark::DoNotOptimize(Scenes::getInstance().find(nextObjectName()));
}
BENCHMARK(findByName);

void findByNameInAMap(benchmark::State& state) {
    std::unordered_map<std::string, SceneObject*> objects;
    for (SceneObject& row : Scenes::getInstance().loaded()[0]->roots())
        for (SceneObject& object : row.children()) objects[object.name()] = &object;
    for (auto _ : state) {
        SceneObject* found = objects.find(nextObjectName())->second;
        benchmark::DoNotOptimize(Handle<SceneObject>(found->isLive() ? found : nullptr));
    }
}
BENCHMARK(findByNameInAMap);

void moveParentOf10000Children(benchmark::State& state) {
    SceneObject& root = SceneObject::make("root");
    std::vector<SceneObject*> children;
    for (int i = 0; i < 10'000; ++i) children.push_back(&SceneObject::make("child", root));
    float x = 0;
    for (auto _ : state) {
        root.transform().localPosition({++x, 0, 0});
        benchmark::DoNotOptimize(children[5000]->transform().position());
    }
    root.destroyNow();
}
BENCHMARK(moveParentOf10000Children);

void makeAndDestroyObjects(benchmark::State& state) {
    SceneObject& parent = SceneObject::make("parent");
    for (auto _ : state) {
        for (int i = 0; i < 1000; ++i) SceneObject::make("child", parent).add<Floater>();
        for (SceneObject& child : parent.children()) child.destroy();
        Frame::getInstance().run();
    }
}
BENCHMARK(makeAndDestroyObjects);

}  // namespace
}  // namespace engine
