#pragma once

#include <cstdint>
#include <span>
#include <string>

/// Compresses interleaved samples from -1 to 1 as Ogg Vorbis. The same samples give the same bytes.
std::string encodeOgg(std::span<const float> samples, std::int32_t channels, std::int32_t sampleRate);
