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
    static int thrown = 0, frames = 0;
    for (const int wanted = ++frames * damageNumberCount / framesPerSecond; thrown < wanted; ++thrown)
        TextTweenDelay::getInstance().addTextTween(
            {.roleId = thrown,
             .attSource = TextTweenDefine::HURT_SOURCE,
             .num = static_cast<double>(1000 + thrown % 9000),
             .showPos = {static_cast<float>(thrown * 7 % 40) / 4 - 5, 0, static_cast<float>(thrown % 11)}});
}

/// Makes a screen of 1280 x 720 on which damage numbers are already flying. Returns the object "Thing", which
/// is their parent, as in the game.
engine::SceneObject& arena() {
    static engine::SceneObject& container = []() -> engine::SceneObject& {
        static const engine::TemporaryFolder folder;
        engine::platform(engine::Platform::android);
        engine::Application::getInstance().persistentDataPath(folder / "data");
        engine::Application::getInstance().dataPath(folder / "game.apk");
        engine::Clock::getInstance().hold();
        engine::registerEngineClasses();
        UICreate::registerPoolableTypes();
        const std::string atlas = "/uiatlas/fightNumAtlas.ab";
        engine::files::write(UrlManager::ResourcesRootPath() + atlas,
                             engine::files::read(SAMPLE_CONTENT + atlas));
        static engine::Window window({.title = "", .width = 1280, .height = 720, .isHeadless = true});
        static const engine::Graphics graphics(window);

        engine::SceneObject& things = engine::SceneObject::make("Thing");
        things.add<engine::Panel>().place(3500);
        engine::Camera& camera = engine::SceneObject::make("Main Camera").add<engine::Camera>();
        camera.transform().position({0, 3, -10});
        GameWorld::main_camera = camera;
        for (int i = 0; i < 2 * framesPerSecond; ++i) {
            startDamageNumbers();
            runFrame();
            // Gives another thread time to read the atlas.
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
        }
        return things;
    }();
    return container;
}

std::size_t countQuads(const engine::SceneObject& container) {
    for (const engine::Widget& widget : container.collect<engine::Widget>())
        if (const auto call = widget.drawCall()) return call->mesh.shape().vertices.size() / 4;
    return 0;
}

void numbers(benchmark::State& state) {
    const engine::SceneObject& container = arena();
    for (auto _ : state) {
        startDamageNumbers();
        runFrame();
    }
    state.counters["quads"] = static_cast<double>(countQuads(container));
}
BENCHMARK(numbers)->Unit(benchmark::kMicrosecond)->MeasureProcessCPUTime()->MinTime(2);

/// For comparison: the same rectangles as one mesh, which is sent to the graphics device again in each frame.
/// This benchmark must be the last one, because it hides the damage numbers.
void quadsInOneMesh(benchmark::State& state) {
    engine::SceneObject& container = arena();
    static engine::DrawCall& plain = [&container]() -> engine::DrawCall& {
        auto& call = *new engine::DrawCall(engine::SceneObject::make("plain"));
        for (const engine::Widget& widget : container.collect<engine::Widget>())
            if (const auto original = widget.drawCall(); original && call.mesh.isEmpty()) {
                call.mesh.change() = original->mesh.shape();
                call.material = original->material;
                call.texture = original->texture;
            }
        container.shown(false);
        return call;
    }();
    for (auto _ : state) {
        plain.mesh.change();
        runFrame();
    }
    state.counters["quads"] = static_cast<double>(plain.mesh.shape().vertices.size() / 4);
}
BENCHMARK(quadsInOneMesh)->Unit(benchmark::kMicrosecond)->MeasureProcessCPUTime()->MinTime(2);

}  // namespace
}  // namespace client
