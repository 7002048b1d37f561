#pragma once

#include "engine/app/Files.h"
#include "tests/engine/app/TemporaryFolder.h"
#include "tools/film/FilmWriter.h"

#include <cmath>
#include <string>
#include <vector>

namespace engine {

struct TestVideo {
    int pictures = 12;
    int width = 64;
    int height = 32;
    float tone = 0;  ///< pitch of the sound in hertz; 0 for a video without sound
};
constexpr int testVideoFramesPerSecond = 30;

/// Returns the bytes of a video file. Each picture has one colour: the first is red, the last green.
inline std::string makeTestVideo(const TestVideo& video) {
    const TemporaryFolder folder;
    const std::string path = folder / "film.mp4";
    FilmWriter writer(path, {.width = video.width,
                             .height = video.height,
                             .rate = testVideoFramesPerSecond,
                             .hasSound = video.tone > 0});
    for (int number = 0; number < video.pictures; ++number) {
        const auto green =
            static_cast<std::uint8_t>(video.pictures > 1 ? 255 * number / (video.pictures - 1) : 0);
        std::vector<std::uint8_t> data;
        for (int pixel = 0; pixel < video.width * video.height; ++pixel)
            data.insert(data.end(), {static_cast<std::uint8_t>(255 - green), green, 0, 255});
        writer.add(Image(video.width, video.height, std::move(data)));
        if (video.tone <= 0) continue;
        std::vector<float> samples(FilmWriter::soundSampleRate / testVideoFramesPerSecond);
        for (std::size_t i = 0; i < samples.size(); ++i)
            samples[i] = 0.5f * std::sin(static_cast<float>(samples.size() * number + i) * video.tone *
                                         6.2832f / FilmWriter::soundSampleRate);
        writer.addSound(samples);
    }
    writer.finish();
    return files::read(path);
}

}  // namespace engine
