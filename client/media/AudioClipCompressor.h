#pragma once

#include "engine/core/Gzip.h"

#include <cstdint>
#include <string>
#include <string_view>

namespace engine {
class AudioClip;
}

namespace client {

/// Spoken messages as they travel: one byte for a sample, then gzip.
struct AudioClipCompressor {
    static constexpr std::int32_t samplesPerSecond = 8000;

    static std::string CompressAudioClip(const engine::AudioClip& clip);
    /// A new clip; null for a message without a sample. Throws engine::FormatError for what is none.
    static engine::AudioClip* DecompressAudioClip(std::string_view data);

    static std::string zip(std::string_view bytes) { return engine::gzip(bytes); }
    /// A recogniser's file has a few megabytes. Whoever sends more wants to fill the memory: FormatError.
    static std::string unzip(std::string_view bytes) { return engine::gunzip(bytes, 16 << 20); }
};

}  // namespace client
