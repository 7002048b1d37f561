#pragma once

#include "engine/core/Gzip.h"

#include <cstdint>
#include <string>
#include <string_view>

namespace engine {
class AudioClip;
}

namespace client {

/// Compresses voice messages for sending: each sample becomes one byte, and gzip compresses these bytes.
struct AudioClipCompressor {
    static constexpr std::int32_t samplesPerSecond = 8000;

    static std::string CompressAudioClip(const engine::AudioClip& clip);
    /// Makes a new clip; null if the message has no samples. Throws engine::FormatError for damaged data.
    static engine::AudioClip* DecompressAudioClip(std::string_view data);

    static std::string zip(std::string_view bytes) { return engine::gzip(bytes); }
    /// Unpacks the result of zip(). Throws engine::FormatError if it is larger than 16 MB. Voice messages are
    /// smaller, and a harmful one could fill the memory.
    static std::string unzip(std::string_view bytes) { return engine::gunzip(bytes, 16 << 20); }
};

}  // namespace client
