#include "engine/app/Files.h"
#include "engine/core/Memory.h"
#include "engine/device/Window.h"
#include "engine/render/Graphics.h"
#include "engine/scene/Frame.h"
#include "engine/scene/Scenes.h"
#include "engine/video/VideoBytes.h"
#include "engine/video/VideoFile.h"
#include "engine/video/VideoPlayer.h"
#include "tests/engine/app/TemporaryFolder.h"
#include "tools/film/FilmWriter.h"

#include <benchmark/benchmark.h>

#include <algorithm>
#include <chrono>
#include <cmath>
#include <thread>
#include <vector>

namespace engine {
namespace {

/// The file of a video at 1280 x 720: two seconds of moving hills, with a little noise.
const std::string& videoBytes() {
    static const std::string bytes = [] {
        const TemporaryFolder folder;
        FilmWriter writer(folder / "film.mp4", {.width = 1280, .height = 720});
        std::vector<std::uint8_t> pixelBytes(std::size_t{1280} * 720 * 4, 255);
        for (int frameNumber = 0; frameNumber < 60; ++frameNumber) {
            for (int i = 0; i < 1280 * 720; ++i) {
                const int x = i % 1280 + frameNumber * 5, y = i / 1280;
                const int hillTop = static_cast<int>(300 + 90 * std::sin(static_cast<float>(x) / 170.0f));
                const int noise = (x * 7919 + y * 104729) % 13;
                pixelBytes[i * 4] =
                    static_cast<std::uint8_t>(y < hillTop ? 40 + noise : 240 - y / 6 + noise / 4);
                pixelBytes[i * 4 + 1] = static_cast<std::uint8_t>(y < hillTop ? 50 + noise : 150 - y / 8);
                pixelBytes[i * 4 + 2] = static_cast<std::uint8_t>(60 + y / 8 + noise);
            }
            writer.addPicture(Image(1280, 720, pixelBytes));
        }
        writer.finish();
        return files::read(folder / "film.mp4");
    }();
    return bytes;
}

/// Measures the main thread's work in a frame, at 60 frames a second. With argument 0, no video is played. 1
/// plays one without a graphics device, and 2 with it.
void frameWithVideo(benchmark::State& state) {
    keepFreedMemory();
    registerRenderClasses();
    Window window({.title = "", .width = 64, .height = 36, .isHeadless = true});
    std::optional<Graphics> graphics;
    if (state.range(0) == 2) graphics.emplace(window);
    if (state.range(0) > 0) {
        VideoPlayer& player = SceneObject::make("screen").add<VideoPlayer>();
        player.target(RenderTexture::make(1280, 720, 0));
        player.clip(VideoClip::make("film", videoBytes()));
        player.isLooping = true;
        player.play();
        while (player.frame() < 10) Frame::getInstance().run();
    }
    std::vector<double> frameMicroseconds;
    for (auto _ : state) {
        using SteadyClock = std::chrono::steady_clock;
        const auto start = SteadyClock::now();
        Frame::getInstance().run();
        const auto end = SteadyClock::now();
        const double seconds = std::chrono::duration<double>(end - start).count();
        state.SetIterationTime(seconds);
        frameMicroseconds.push_back(seconds * 1e6);
        std::this_thread::sleep_until(start + std::chrono::microseconds(16667));
    }
    // On a busy machine, the average mostly shows how often the thread was interrupted. So these counters
    // show the median and the 90th percentile.
    std::ranges::sort(frameMicroseconds);
    state.counters["median_us"] = frameMicroseconds[frameMicroseconds.size() / 2];
    state.counters["90th_percentile_us"] = frameMicroseconds[frameMicroseconds.size() * 9 / 10];
    Scenes::getInstance().dispose();
    Asset::disposeAll();
    VideoPlayer::stopAll();
}
BENCHMARK(frameWithVideo)->DenseRange(0, 2)->UseManualTime()->Iterations(600)->Unit(benchmark::kMicrosecond);

/// Measures the decoding thread's work for one picture.
void decodePicture(benchmark::State& state) {
    const std::atomic<bool> isStopped = false;
    VideoFile file(VideoBytes::fromMemory(std::make_shared<const std::string>(videoBytes())), {}, isStopped);
    for (auto _ : state)
        if (!file.decodeNextPicture(0, 0)) file.rewind();
}
BENCHMARK(decodePicture)->UseRealTime()->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace engine
