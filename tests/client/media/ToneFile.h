#pragma once

#include "engine/core/ByteReader.h"

#include <cmath>
#include <cstdint>
#include <numbers>
#include <string>

namespace client {

/// The loudness of a test tone, so low that a dozen tones can be mixed without clipping.
constexpr float toneAmplitude = 0.05f;

/// A WAV file of one channel with one tone.
inline std::string makeToneWav(int frequency, double seconds, std::int32_t rate = 8000) {
    std::string sound;
    for (int i = 0; i < std::lround(seconds * rate); ++i)
        engine::appendNumber(
            sound, static_cast<std::int16_t>(std::lround(
                       std::sin(i * 2.0 * std::numbers::pi * frequency / rate) * toneAmplitude * 32767)));
    const auto size = static_cast<std::int32_t>(sound.size());
    std::string file = "RIFF";
    engine::appendNumber(file, size + 36);
    file += "WAVEfmt ";
    engine::appendNumber(file, std::int32_t{16});
    for (const int number : {1, 1}) engine::appendNumber(file, static_cast<std::int16_t>(number));
    for (const std::int32_t number : {rate, rate * 2}) engine::appendNumber(file, number);
    for (const int number : {2, 16}) engine::appendNumber(file, static_cast<std::int16_t>(number));
    file += "data";
    engine::appendNumber(file, size);
    return file + sound;
}

}  // namespace client
