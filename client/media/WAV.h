#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

namespace client {

/// A WAV file that a phone's speech recogniser has written, with one or two channels of 16-bit samples. The
/// samples reach to the end of the file, even if the file gives another size for them.
struct WAV {
    /// Throws engine::FormatError for a damaged file, but doesn't check that the samples have 16 bits.
    explicit WAV(std::string_view bytes);

    std::vector<float> LeftChannel;
    std::int32_t Frequency;  ///< samples a second
};

}  // namespace client
