#include "engine/assets/Bundle.h"
#include "engine/assets/SceneLoading.h"
#include "engine/core/Json.h"
#include "engine/core/Memory.h"
#include "engine/core/Zip.h"
#include "engine/device/Window.h"
#include "engine/render/Camera.h"
#include "engine/render/Graphics.h"
#include "engine/scene/Frame.h"
#include "engine/scene/Scenes.h"

#include <benchmark/benchmark.h>
#include <fmt/format.h>

#include <algorithm>
#include <chrono>
#include <string>
#include <thread>
#include <vector>

namespace engine {
namespace {

/// The text of a square mesh with `pointsPerSide` x `pointsPerSide` points.
std::string squareMeshJson(int pointsPerSide) {
    std::string points, uv, triangles;
    const auto appendEntry = [](std::string& list, const std::string& entry) {
        list += (list.empty() ? "" : ",") + entry;
    };
    for (int i = 0; i < pointsPerSide * pointsPerSide; ++i) {
        const double x = i % pointsPerSide / (pointsPerSide - 1.0),
                     y = i / pointsPerSide / (pointsPerSide - 1.0);
        appendEntry(points, fmt::format("[{:.3f},{:.3f},0]", x, y));
        appendEntry(uv, fmt::format("[{:.3f},{:.3f}]", x, y));
    }
    for (int y = 0; y + 1 < pointsPerSide; ++y)
        for (int x = 0; x + 1 < pointsPerSide; ++x) {
            const int lowerLeft = y * pointsPerSide + x, upperLeft = lowerLeft + pointsPerSide;
            appendEntry(triangles, fmt::format("{},{},{},{},{},{}", lowerLeft, upperLeft, upperLeft + 1,
                                               lowerLeft, upperLeft + 1, lowerLeft + 1));
        }
    return fmt::format(R"({{"points": [{}], "uv": [{}], "triangles": [{}]}})", points, uv, triangles);
}

/// A bundle with a town: 120 houses with 60 meshes, 20 materials and 8 large textures.
std::string townBundle() {
    std::vector<ContentToZip> files{{"bundle.json", ""}};
    Json assets{Json::List()};
    const auto addAsset = [&](const std::string& name, const char* kind, std::string bytes) {
        assets.add(Json().set("name", name).set("kind", kind).set("file", name));
        files.push_back({name, std::move(bytes)});
    };
    const std::string meshJson = squareMeshJson(40);
    for (int i = 0; i < 60; ++i) addAsset(fmt::format("house{}.mesh.json", i), "mesh", meshJson);
    for (int i = 0; i < 8; ++i) {
        Image image(2048, 2048);
        for (int pixel = 0; pixel < 2048 * 2048; pixel += 7)
            image.pixel(pixel % 2048, pixel / 2048, {0.5f, static_cast<float>(i) / 8, 1, 1});
        addAsset(fmt::format("wall{}.png", i), "texture", image.encodePng());
    }
    for (int i = 0; i < 20; ++i)
        addAsset(
            fmt::format("wall{}.material.json", i), "material",
            fmt::format(R"({{"shader": "Model/Unlit", "values": {{"_MainTex": "wall{}.png"}}}})", i % 8));
    Json houses{Json::List()};
    for (int i = 0; i < 120; ++i)
        houses.add(Json::read(fmt::format(
            R"({{"name": "house", "position": [{}, 0, {}], "components": [
                {{"class": "MeshHolder", "mesh": "house{}"}},
                {{"class": "MeshRenderer", "materials": ["wall{}.material.json"]}}]}})",
            i % 12 - 6, 10 + i / 12, i % 60, i % 20)));
    addAsset("town", "scene", Json().set("objects", houses).write());
    files.front().bytes = Json().set("assets", assets).write();
    return makeZip(files);
}

/// Players notice long frames. So the counters show the longest frame while the scene is loaded, and the
/// longest of the first frames that draw the scene.
void openScene(benchmark::State& state) {
    keepFreedMemory();
    addBasicAssetKinds();
    registerRenderClasses();
    Window window({.title = "", .width = 640, .height = 360, .isHeadless = true});
    const Graphics graphics(window);
    const std::string bundleBytes = townBundle();
    SceneObject::make("eye").add<Camera>().transform().position({0, 5, 0});
    const auto measureFrame = [] {
        const auto start = std::chrono::steady_clock::now();
        Frame::getInstance().run();
        const std::chrono::duration<double, std::milli> frameTime = std::chrono::steady_clock::now() - start;
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
        return frameTime.count();
    };
    double longestLoadingFrameMs = 0, longestDrawingFrameMs = 0;
    for (auto _ : state) {
        const Handle<Bundle> bundle = Bundle::open(bundleBytes);
        const auto loading = SceneLoading::load("town");
        while (!loading->isDone()) {
            const double frameMs = measureFrame();
            // The frame in which the loading ends already draws the scene.
            double& longestFrameMs = loading->isDone() ? longestDrawingFrameMs : longestLoadingFrameMs;
            longestFrameMs = std::max(longestFrameMs, frameMs);
        }
        for (int i = 0; i < 5; ++i) longestDrawingFrameMs = std::max(longestDrawingFrameMs, measureFrame());
        Scenes::getInstance().unload(*Scenes::getInstance().loaded("town"));
        bundle->unload();
        Frame::getInstance().run();
    }
    state.counters["longest loading frame, ms"] = longestLoadingFrameMs;
    state.counters["longest drawing frame, ms"] = longestDrawingFrameMs;
    Scenes::getInstance().dispose();
}
BENCHMARK(openScene)->Iterations(3)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace engine
