#include "engine/animation/AnimationClasses.h"
#include "engine/animation/Animator.h"
#include "engine/app/Clock.h"
#include "engine/app/Files.h"
#include "engine/assets/Bundle.h"
#include "engine/device/Window.h"
#include "engine/render/Camera.h"
#include "engine/render/Graphics.h"
#include "engine/scene/Frame.h"

#include <algorithm>
#include <cstdio>
#include <exception>
#include <string>
#include <vector>

// Draws the heroes and monsters that buildfigure has made, for people who work on them.

namespace {

using namespace engine;

constexpr int columns = 8;

SceneObject& placeFigure(const Handle<Template>& figure, const Vector3& position, float yawDegrees) {
    SceneObject& object = figure->object().copy();
    object.transform().localPosition(position);
    object.transform().localEuler({0, yawDegrees, 0});
    return object;
}

void drawFigures(const std::vector<Handle<Bundle>>& bundles, const std::string& state,
                 const std::string& pictureFile) {
    std::vector<Handle<Template>> figures;
    for (const Handle<Bundle>& bundle : bundles)
        for (const Handle<Asset>& asset : bundle->allOfKind("template"))
            if (dynamic_cast<Template*>(asset.get())) figures.push_back(asset.as<Template>());

    Window window({.title = "",
                   .width = 1600,
                   .height = state.empty() ? 900 : 270 * static_cast<int>(figures.size()),
                   .isHeadless = true});
    Graphics graphics(window);
    Camera& camera = SceneObject::make("eye").add<Camera>();
    camera.isOrthographic = true;
    camera.clear = Camera::Clear::colour;
    camera.background = {0.2f, 0.23f, 0.35f, 1};
    const auto rows = static_cast<float>(state.empty() ? 1 : figures.size());
    const float rowHeight = state.empty() ? 2.4f : 2.5f;
    camera.orthographicSize = state.empty() ? 1.35f : rows * rowHeight / 2;
    camera.transform().localPosition({0, state.empty() ? 1.05f : 1.0f - (rows - 1) * rowHeight / 2, -20});

    for (std::size_t i = 0; i < figures.size(); ++i) {
        const auto figureIndex = static_cast<float>(i);
        if (state.empty()) {
            const float x = (figureIndex - static_cast<float>(figures.size() - 1) / 2) * 1.25f;
            placeFigure(figures[i], {x - 0.3f, 0, 0}, 155);
            placeFigure(figures[i], {x + 0.35f, 0, 1.5f}, 20);
            continue;
        }
        for (int k = 0; k < columns; ++k) {
            const float x = (static_cast<float>(k) - (columns - 1) / 2.0f) * 1.8f;
            SceneObject& object = placeFigure(figures[i], {x, -figureIndex * rowHeight, 0}, 125);
            object.get<Animator>()->play(state, -1, static_cast<float>(k) / (columns - 1) * 0.999f);
            object.get<Animator>()->speed = 0;
        }
    }
    for (int i = 0; i < 5; ++i) {
        Clock::getInstance().advance(0.02);
        Frame::getInstance().run();
    }
    files::write(pictureFile, Graphics::latestFrame().encodePng());
}

}  // namespace

int main(int count, char** arguments) {
    if (count < 4) {
        std::fputs(
            "usage: lookatfigures PICTURE.png ACTION|- shader/shaderpackage.ab BUNDLE...\n"
            "Draws the figures in the bundles: eight moments of ACTION, or with \"-\" two sides of each.\n",
            stderr);
        return 2;
    }
    try {
        Clock::getInstance().freeze();
        addBasicAssetKinds();
        registerRenderClasses();
        registerAnimationClasses();
        std::vector<Handle<Bundle>> bundles;
        for (int i = 3; i < count; ++i) bundles.push_back(Bundle::openFile(arguments[i]));
        std::erase(bundles, nullptr);
        const std::string state = arguments[2];
        drawFigures(bundles, state == "-" ? "" : state, arguments[1]);
        return 0;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "lookatfigures: %s\n", error.what());
        return 1;
    }
}
