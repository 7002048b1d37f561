#include "engine/device/Screen.h"
#include "engine/render/Camera.h"
#include "engine/render/DrawCall.h"
#include "engine/render/DrawList.h"
#include "engine/render/Material.h"
#include "engine/scene/Frame.h"
#include "engine/scene/Layers.h"
#include "engine/ui/Label.h"
#include "engine/ui/Panel.h"
#include "engine/ui/Picture.h"
#include "engine/ui/UiRoot.h"

#include <benchmark/benchmark.h>

#include <string>
#include <vector>

namespace engine {
namespace {

constexpr int spriteCount = 5'000;
constexpr int labelCount = 500;

SceneObject& makeUiRoot() {
    SceneObject& root = SceneObject::make("root");
    root.add<UiRoot>();
    root.add<Panel>();
    return root;
}

Camera& makeCamera() {
    Camera& camera = SceneObject::make("camera").add<Camera>();
    camera.isOrthographic = true;
    camera.orthographicSize = 1;
    camera.nearPlane = -30;
    return camera;
}

/// Fills the screen with sprites and labels, in groups of 50.
void addWidgets(SceneObject& root, std::vector<Widget*>& widgets) {
    static Texture& icons = Texture::make(64, 64);
    SceneObject* group = nullptr;
    const auto addWidget = [&]<class T>(T*, int i) -> T& {
        if (i % 50 == 0) group = &SceneObject::make("group", root);
        SceneObject& object = SceneObject::make("widget", *group);
        object.transform().localPosition({i % 100 * 12 - 600, i / 100 * 12 - 300, 0});
        T& widget = object.add<T>();
        widget.size(80, 20);
        widgets.push_back(&widget);
        return widget;
    };
    for (int i = 0; i < spriteCount; ++i) addWidget(static_cast<Picture*>(nullptr), i).texture(icons);
    for (int i = 0; i < labelCount; ++i) {
        Label& label = addWidget(static_cast<Label*>(nullptr), i);
        label.text("当前 level " + std::to_string(i));
        label.overflow(Label::Overflow::resizeFreely);
        label.depth(1);
    }
}

struct ScreenFullOfWidgets {
    SceneObject& root = makeUiRoot();
    Camera& camera = makeCamera();
    std::vector<Widget*> widgets;
    ScreenFullOfWidgets() {
        addWidgets(root, widgets);
        for (int i = 0; i < 3; ++i) Frame::getInstance().run();
    }
    static ScreenFullOfWidgets& getInstance() {
        static ScreenFullOfWidgets& instance = *new ScreenFullOfWidgets;
        return instance;
    }
};

void buildDrawList(benchmark::State& state, const Camera& camera, std::size_t expectedDrawCalls) {
    const DrawList list(camera);
    if (list.items().size() != expectedDrawCalls) state.SkipWithError("the wrong number of draw calls");
}

void unchangedScreen(benchmark::State& state) {
    const ScreenFullOfWidgets& screen = ScreenFullOfWidgets::getInstance();
    for (auto _ : state) {
        Panel::layOutAll();
        buildDrawList(state, screen.camera, 2);
    }
}
BENCHMARK(unchangedScreen)->Unit(benchmark::kMicrosecond);

/// Moves a single widget: with argument 0 a sprite, with the other argument a label.
void oneMovingWidget(benchmark::State& state) {
    const ScreenFullOfWidgets& screen = ScreenFullOfWidgets::getInstance();
    Transform& movingTransform = screen.widgets[static_cast<std::size_t>(state.range(0))]->transform();
    for (auto _ : state) {
        movingTransform.localPosition(movingTransform.localPosition() + Vector3(0.001f, 0, 0));
        Panel::layOutAll();
        buildDrawList(state, screen.camera, 2);
    }
}
BENCHMARK(oneMovingWidget)->Arg(0)->Arg(spriteCount + labelCount - 1)->Unit(benchmark::kMicrosecond);

/// For comparison: a game without widgets would write the same rectangles into one mesh in each frame.
void rectanglesInOneMesh(benchmark::State& state) {
    const ScreenFullOfWidgets& screen = ScreenFullOfWidgets::getInstance();
    std::vector<Mesh::Vertex> corners;  // only the lower left corner of each rectangle
    for (const Widget* widget : {screen.widgets.front(), screen.widgets.back()})
        for (std::size_t i = 0; const Mesh::Vertex& vertex : widget->drawCall()->mesh.shape().vertices)
            if (i++ % 4 == 0) corners.push_back(vertex);
    SceneObject& meshObject = SceneObject::make("plain");
    meshObject.layer(layer::ui);
    Camera& camera = makeCamera();
    camera.layers = layer::mask(layer::ui);
    DrawCall drawCall(meshObject);
    drawCall.material = Material::make("Unlit/Transparent Colored");
    for (auto _ : state) {
        Mesh::Shape& shape = drawCall.mesh.editShape();
        shape.clear();
        for (const Mesh::Vertex& corner : corners)
            shape.addRectangle({corner.position.x, corner.position.y, 80, 20},
                               {corner.uv.x, corner.uv.y, 1, 1}, corner.colour);
        buildDrawList(state, camera, 1);
    }
    state.counters["rectangles"] = static_cast<double>(corners.size());
}
BENCHMARK(rectanglesInOneMesh)->Unit(benchmark::kMicrosecond);

void firstLayout(benchmark::State& state) {
    for (auto _ : state) {
        state.PauseTiming();
        SceneObject& root = makeUiRoot();
        std::vector<Widget*> widgets;
        addWidgets(root, widgets);
        state.ResumeTiming();
        Panel::layOutAll();
        state.PauseTiming();
        root.destroyNow();
        Frame::getInstance().run();
        state.ResumeTiming();
    }
}
BENCHMARK(firstLayout)->Iterations(20)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace engine
