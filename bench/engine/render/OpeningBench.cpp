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

/// The text of a square mesh with `side` x `side` points.
std::string squareMeshJson(int side) {
    std::string points, uv, triangles;
    const auto add = [](std::string& list, const std::string& entry) {
        list += (list.empty() ? "" : ",") + entry;
    };
    for (int i = 0; i < side * side; ++i) {
        const double x = i % side / (side - 1.0), y = i / side / (side - 1.0);
        add(points, fmt::format("[{:.3f},{:.3f},0]", x, y));
        add(uv, fmt::format("[{:.3f},{:.3f}]", x, y));
    }
    for (int y = 0; y + 1 < side; ++y)
        for (int x = 0; x + 1 < side; ++x) {
            const int a = y * side + x, b = a + side;
            add(triangles, fmt::format("{},{},{},{},{},{}", a, b, b + 1, a, b + 1, a + 1));
        }
    return fmt::format(R"({{"points": [{}], "uv": [{}], "triangles": [{}]}})", points, uv, triangles);
}

/// A bundle with a town: 120 houses with 60 meshes, 20 materials and 8 large textures.
std::string townBundle() {
    std::vector<ContentToZip> files{{"bundle.json", ""}};
    Json assets{Json::List()};
    const auto add = [&](const std::string& name, const char* kind, std::string bytes) {
        assets.add(Json().set("name", name).set("kind", kind).set("file", name));
        files.push_back({name, std::move(bytes)});
    };
    const std::string mesh = squareMeshJson(40);
    for (int i = 0; i < 60; ++i) add(fmt::format("house{}.mesh.json", i), "mesh", mesh);
    for (int i = 0; i < 8; ++i) {
        Image image(2048, 2048);
        for (int pixel = 0; pixel < 2048 * 2048; pixel += 7)
            image.pixel(pixel % 2048, pixel / 2048, {0.5f, static_cast<float>(i) / 8, 1, 1});
        add(fmt::format("wall{}.png", i), "texture", image.encodePng());
    }
    for (int i = 0; i < 20; ++i)
        add(fmt::format("wall{}.material.json", i), "material",
            fmt::format(R"({{"shader": "Model/Unlit", "values": {{"_MainTex": "wall{}.png"}}}})", i % 8));
    Json houses{Json::List()};
    for (int i = 0; i < 120; ++i)
        houses.add(Json::read(fmt::format(
            R"({{"name": "house", "position": [{}, 0, {}], "components": [
                {{"class": "MeshHolder", "mesh": "house{}"}},
                {{"class": "MeshRenderer", "materials": ["wall{}.material.json"]}}]}})",
            i % 12 - 6, 10 + i / 12, i % 60, i % 20)));
    add("town", "scene", Json().set("objects", houses).write());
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
    const std::string bytes = townBundle();
    SceneObject::make("eye").add<Camera>().transform().position({0, 5, 0});
    const auto measureFrame = [] {
        const auto start = std::chrono::steady_clock::now();
        Frame::getInstance().run();
        const std::chrono::duration<double, std::milli> passed = std::chrono::steady_clock::now() - start;
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
        return passed.count();
    };
    double longestLoadingFrameMs = 0, longestDrawingFrameMs = 0;
    for (auto _ : state) {
        const Handle<Bundle> bundle = Bundle::open(bytes);
        const auto loading = SceneLoading::load("town");
        while (!loading->isDone()) {
            const double ms = measureFrame();
            // The frame in which the loading ends already draws the scene.
            double& longest = loading->isDone() ? longestDrawingFrameMs : longestLoadingFrameMs;
            longest = std::max(longest, ms);
        }
        for (int i = 0; i < 5; ++i) longestDrawingFrameMs = std::max(longestDrawingFrameMs, measureFrame());
        Scenes::getInstance().unload(*Scenes::getInstance().loaded("town"));
        bundle->unload();
        Frame::getInstance().run();
    }
    state.counters["longest frame, ms"] = longestLoadingFrameMs;
    state.counters["longest picture, ms"] = longestDrawingFrameMs;
    Scenes::getInstance().dispose();
}
BENCHMARK(openScene)->Iterations(3)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace engine
