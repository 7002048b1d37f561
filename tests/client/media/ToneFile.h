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
    std::string samples;
    for (int i = 0; i < std::lround(seconds * rate); ++i)
        engine::appendNumber(
            samples, static_cast<std::int16_t>(std::lround(
                         std::sin(i * 2.0 * std::numbers::pi * frequency / rate) * toneAmplitude * 32767)));
    const auto size = static_cast<std::int32_t>(samples.size());
    std::string file = "RIFF";
    engine::appendNumber(file, size + 36);
    file += "WAVEfmt ";
    engine::appendNumber(file, std::int32_t{16});
    for (const int headerField : {1, 1}) engine::appendNumber(file, static_cast<std::int16_t>(headerField));
    for (const std::int32_t headerField : {rate, rate * 2}) engine::appendNumber(file, headerField);
    for (const int headerField : {2, 16}) engine::appendNumber(file, static_cast<std::int16_t>(headerField));
    file += "data";
    engine::appendNumber(file, size);
    return file + samples;
}

}  // namespace client
