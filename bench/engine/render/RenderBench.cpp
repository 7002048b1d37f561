#include "engine/device/Window.h"
#include "engine/render/Camera.h"
#include "engine/render/DrawCall.h"
#include "engine/render/DrawList.h"
#include "engine/render/Graphics.h"
#include "engine/render/Material.h"
#include "engine/render/PrimitiveShapes.h"
#include "engine/render/Quality.h"
#include "engine/render/volume/Volume.h"
#include "engine/scene/Frame.h"

#include <benchmark/benchmark.h>

#include <memory>
#include <vector>

namespace engine {
namespace {

/// 5,000 small sprites with the same texture, in `drawCallCount` draw calls. The picture has only 64 x 64
/// pixels, so that filling them takes little of the measured time.
class Sprites {
public:
    explicit Sprites(std::int64_t drawCallCount) {
        camera.isOrthographic = true;
        camera.orthographicSize = 32;
        camera.nearPlane = -1;
        Image image(64, 64);
        texture.image(std::move(image));
        for (std::int64_t i = 0; i < drawCallCount; ++i) {
            DrawCall& drawCall = *drawCalls.emplace_back(std::make_unique<DrawCall>(panel));
            drawCall.material = material;
            drawCall.texture = texture;
            drawCall.queue = 3000 + static_cast<int>(i);
            fillWithSprites(drawCall, count / static_cast<int>(drawCallCount));
        }
    }
    ~Sprites() {
        drawCalls.clear();
        camera.object().destroyNow();
        panel.destroyNow();
    }

    void fillWithSprites(DrawCall& drawCall, int spriteCount) {
        Mesh::Shape& shape = drawCall.mesh.editShape();
        shape.clear();
        for (int i = 0; i < spriteCount; ++i)
            shape.addRectangle({static_cast<float>(i % 50 - 25), static_cast<float>(i / 50 % 50 - 25), 1, 1},
                               {0, 0, 1, 1});
    }

    static constexpr int count = 5000;
    Camera& camera = SceneObject::make("eye").add<Camera>();
    SceneObject& panel = SceneObject::make("panel");
    Material& material = Material::make("Unlit/Transparent Colored");
    Texture& texture = Texture::make(1, 1);
    std::vector<std::unique_ptr<DrawCall>> drawCalls;
};

struct SmallScreen {
    Window window{{.title = "", .width = 64, .height = 64, .isHeadless = true}};
    Graphics graphics{window};
};
/// Shared by all benchmarks except those that make a window of their own.
std::unique_ptr<SmallScreen>& smallScreen() {
    static std::unique_ptr<SmallScreen>& instance = *new std::unique_ptr<SmallScreen>;
    return instance;
}
void useSmallScreen() {
    if (!smallScreen()) smallScreen() = std::make_unique<SmallScreen>();
}

void unchangedFrame(benchmark::State& state) {
    useSmallScreen();
    const Sprites sprites(state.range(0));
    for (auto _ : state) Frame::getInstance().run();
}
BENCHMARK(unchangedFrame)->Arg(1)->Arg(50)->Arg(500);

void frameWithOneChangedDrawCall(benchmark::State& state) {
    useSmallScreen();
    Sprites sprites(state.range(0));
    for (auto _ : state) {
        sprites.fillWithSprites(*sprites.drawCalls[0], Sprites::count / static_cast<int>(state.range(0)));
        Frame::getInstance().run();
    }
}
BENCHMARK(frameWithOneChangedDrawCall)->Arg(1)->Arg(50)->Arg(500);

/// Measures how a DrawList finds, culls and sorts its draw calls, without the graphics device.
void buildDrawList(benchmark::State& state) {
    const Sprites sprites(state.range(0));
    for (auto _ : state) benchmark::DoNotOptimize(DrawList(sprites.camera).items().size());
}
BENCHMARK(buildDrawList)->Arg(50)->Arg(500);

/// One model fills a picture of 1280 x 720. Argument 0 draws it without effects, and 1 at 0.8 of the
/// resolution. Each other argument adds one effect, like bloom.
void frameWithPostEffect(benchmark::State& state) {
    smallScreen().reset();
    Window window({.title = "", .width = 1280, .height = 720, .isHeadless = true});
    const Graphics graphics(window);
    Camera& camera = SceneObject::make("eye").add<Camera>();
    SceneObject& wall = makePrimitiveObject(PrimitiveShape::quad, "wall");
    wall.transform().position({0, 0, 5});
    wall.transform().localScale({20, 20, 1});
    Volume& volume = SceneObject::make("volume").add<Volume>();
    volume.profile = VolumeProfile::make();
    if (state.range(0) == 1) Quality::getInstance().renderScale = 0.8f;
    if (state.range(0) > 1) {
        VolumeEffect& effect =
            volume.profile->add(static_cast<VolumeEffect::Kind>(static_cast<int>(state.range(0)) - 2));
        effect.set("intensity", 0.5f);
        effect.set("enableEffect", 1);
    }
    for (auto _ : state) Frame::getInstance().run();
    Quality::getInstance().renderScale = 1;
    volume.object().destroyNow();
    camera.object().destroyNow();
    wall.destroyNow();
}
BENCHMARK(frameWithPostEffect)->DenseRange(0, 5)->Unit(benchmark::kMillisecond)->UseRealTime();

void drawFirstFrame(benchmark::State& state) {
    smallScreen().reset();
    for (auto _ : state) {
        Window window({.title = "", .width = 1280, .height = 720, .isHeadless = true});
        const Graphics graphics(window);
        const Sprites sprites(10);
        Frame::getInstance().run();
        benchmark::DoNotOptimize(Graphics::latestFrame().width());
    }
}
BENCHMARK(drawFirstFrame)->Iterations(3)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace engine
