#include "client/core/FrameTimerManager.h"
#include "client/effect/TextTweenDefine.h"
#include "client/effect/TextTweenDelay.h"
#include "client/resource/UrlManager.h"
#include "client/resource/loader/LoadManager.h"
#include "client/scene/GameWorld.h"
#include "client/ui/controls/UICreate.h"
#include "engine/EngineClasses.h"
#include "engine/app/Application.h"
#include "engine/app/Clock.h"
#include "engine/app/Files.h"
#include "engine/app/Platform.h"
#include "engine/core/MainThread.h"
#include "engine/device/Window.h"
#include "engine/render/Camera.h"
#include "engine/render/DrawCall.h"
#include "engine/render/Graphics.h"
#include "engine/scene/Frame.h"
#include "engine/ui/Panel.h"
#include "engine/ui/Widget.h"
#include "tests/engine/app/TemporaryFolder.h"

#include <benchmark/benchmark.h>

#include <thread>

namespace client {
namespace {

// Damage numbers fly for a second each, which is 60 frames. New ones start in each frame.
constexpr int damageNumberCount = 500, framesPerSecond = 60;

void runFrame() {
    engine::Clock::getInstance().advance(1.0 / framesPerSecond);
    engine::mainThread::runPostedTasks();
    LoadManager::getInstance().OnFrame();
    engine::Frame::getInstance().run();
    FrameTimerManager::getInstance().frameHandle(true);
}

void startDamageNumbers() {
    static int startedNumberCount = 0, frameCount = 0;
    for (const int dueNumberCount = ++frameCount * damageNumberCount / framesPerSecond;
         startedNumberCount < dueNumberCount; ++startedNumberCount)
        TextTweenDelay::getInstance().addTextTween(
            {.roleId = startedNumberCount,
             .attSource = TextTweenDefine::HURT_SOURCE,
             .num = static_cast<double>(1000 + startedNumberCount % 9000),
             .showPos = {static_cast<float>(startedNumberCount * 7 % 40) / 4 - 5, 0,
                         static_cast<float>(startedNumberCount % 11)}});
}

/// Makes a screen of 1280 x 720 on which damage numbers are already flying. Returns the object "Thing", which
/// is their parent, as in the game.
engine::SceneObject& damageNumberContainer() {
    static engine::SceneObject& container = []() -> engine::SceneObject& {
        static const engine::TemporaryFolder folder;
        engine::platform(engine::Platform::android);
        engine::Application::getInstance().persistentDataPath(folder / "data");
        engine::Application::getInstance().dataPath(folder / "game.apk");
        engine::Clock::getInstance().freeze();
        engine::registerEngineClasses();
        UICreate::registerPoolableTypes();
        const std::string atlasPath = "/uiatlas/fightNumAtlas.ab";
        engine::files::write(UrlManager::ResourcesRootPath() + atlasPath,
                             engine::files::read(SAMPLE_CONTENT + atlasPath));
        static engine::Window window({.title = "", .width = 1280, .height = 720, .isHeadless = true});
        static const engine::Graphics graphics(window);

        engine::SceneObject& thingContainer = engine::SceneObject::make("Thing");
        thingContainer.add<engine::Panel>().setDepthAndQueue(3500);
        engine::Camera& camera = engine::SceneObject::make("Main Camera").add<engine::Camera>();
        camera.transform().position({0, 3, -10});
        GameWorld::main_camera = camera;
        for (int i = 0; i < 2 * framesPerSecond; ++i) {
            startDamageNumbers();
            runFrame();
            // Gives another thread time to read the atlas.
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
        }
        return thingContainer;
    }();
    return container;
}

std::size_t countQuads(const engine::SceneObject& container) {
    for (const engine::Widget& widget : container.collect<engine::Widget>())
        if (const auto drawCall = widget.drawCall()) return drawCall->mesh.shape().vertices.size() / 4;
    return 0;
}

void frameWithDamageNumbers(benchmark::State& state) {
    const engine::SceneObject& container = damageNumberContainer();
    for (auto _ : state) {
        startDamageNumbers();
        runFrame();
    }
    state.counters["quads"] = static_cast<double>(countQuads(container));
}
BENCHMARK(frameWithDamageNumbers)->Unit(benchmark::kMicrosecond)->MeasureProcessCPUTime()->MinTime(2);

/// For comparison: the same rectangles as one mesh, which is sent to the graphics device again in each frame.
/// This benchmark must be the last one, because it hides the damage numbers.
void quadsInOneMesh(benchmark::State& state) {
    engine::SceneObject& container = damageNumberContainer();
    static engine::DrawCall& mergedDrawCall = [&container]() -> engine::DrawCall& {
        auto& newDrawCall = *new engine::DrawCall(engine::SceneObject::make("plain"));
        for (const engine::Widget& widget : container.collect<engine::Widget>())
            if (const auto numbersDrawCall = widget.drawCall();
                numbersDrawCall && newDrawCall.mesh.isEmpty()) {
                newDrawCall.mesh.editShape() = numbersDrawCall->mesh.shape();
                newDrawCall.material = numbersDrawCall->material;
                newDrawCall.texture = numbersDrawCall->texture;
            }
        container.shown(false);
        return newDrawCall;
    }();
    for (auto _ : state) {
        mergedDrawCall.mesh.editShape();
        runFrame();
    }
    state.counters["quads"] = static_cast<double>(mergedDrawCall.mesh.shape().vertices.size() / 4);
}
BENCHMARK(quadsInOneMesh)->Unit(benchmark::kMicrosecond)->MeasureProcessCPUTime()->MinTime(2);

}  // namespace
}  // namespace client
