#pragma once

#include "engine/app/Files.h"
#include "tests/engine/app/TemporaryFolder.h"
#include "tools/film/FilmWriter.h"

#include <cmath>
#include <string>
#include <vector>

namespace engine {

struct TestFilm {
    int pictures = 12;
    int width = 64;
    int height = 32;
    float tone = 0;  ///< pitch of the sound in hertz; 0 for a film without sound
};
constexpr int filmFramesPerSecond = 30;

/// Makes a film and returns the bytes of its file. Each picture has one colour: the first is red, the last
/// green.
inline std::string makeFilm(const TestFilm& film) {
    const TemporaryFolder folder;
    const std::string path = folder / "film.mp4";
    FilmWriter writer(
        path,
        {.width = film.width, .height = film.height, .rate = filmFramesPerSecond, .hasSound = film.tone > 0});
    for (int number = 0; number < film.pictures; ++number) {
        const auto green =
            static_cast<std::uint8_t>(film.pictures > 1 ? 255 * number / (film.pictures - 1) : 0);
        std::vector<std::uint8_t> data;
        for (int pixel = 0; pixel < film.width * film.height; ++pixel)
            data.insert(data.end(), {static_cast<std::uint8_t>(255 - green), green, 0, 255});
        writer.add(Image(film.width, film.height, std::move(data)));
        if (film.tone <= 0) continue;
        std::vector<float> samples(FilmWriter::soundRate / filmFramesPerSecond);
        for (std::size_t i = 0; i < samples.size(); ++i)
            samples[i] = 0.5f * std::sin(static_cast<float>(samples.size() * number + i) * film.tone *
                                         6.2832f / FilmWriter::soundRate);
        writer.addSound(samples);
    }
    writer.finish();
    return files::read(path);
}

}  // namespace engine
