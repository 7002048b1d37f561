#pragma once

#include "engine/app/Files.h"
#include "tests/engine/app/TemporaryFolder.h"
#include "tools/film/FilmWriter.h"

#include <cmath>
#include <string>
#include <vector>

namespace engine {

struct TestVideoSettings {
    int pictureCount = 12;
    int width = 64;
    int height = 32;
    float toneHertz = 0;  ///< pitch of the sound in hertz; 0 for a video without sound
};
constexpr int testVideoFramesPerSecond = 30;

/// Returns the bytes of a video file. Each picture has one colour: the first is red, the last green.
inline std::string makeTestVideo(const TestVideoSettings& settings) {
    const TemporaryFolder folder;
    const std::string path = folder / "film.mp4";
    FilmWriter writer(path, {.width = settings.width,
                             .height = settings.height,
                             .framesPerSecond = testVideoFramesPerSecond,
                             .hasSound = settings.toneHertz > 0});
    for (int pictureIndex = 0; pictureIndex < settings.pictureCount; ++pictureIndex) {
        const auto green = static_cast<std::uint8_t>(
            settings.pictureCount > 1 ? 255 * pictureIndex / (settings.pictureCount - 1) : 0);
        std::vector<std::uint8_t> pixelBytes;
        for (int pixel = 0; pixel < settings.width * settings.height; ++pixel)
            pixelBytes.insert(pixelBytes.end(), {static_cast<std::uint8_t>(255 - green), green, 0, 255});
        writer.addPicture(Image(settings.width, settings.height, std::move(pixelBytes)));
        if (settings.toneHertz <= 0) continue;
        std::vector<float> samples(FilmWriter::soundSampleRate / testVideoFramesPerSecond);
        for (std::size_t i = 0; i < samples.size(); ++i)
            samples[i] = 0.5f * std::sin(static_cast<float>(samples.size() * pictureIndex + i) *
                                         settings.toneHertz * 6.2832f / FilmWriter::soundSampleRate);
        writer.addSound(samples);
    }
    writer.finish();
    return files::read(path);
}

}  // namespace engine
