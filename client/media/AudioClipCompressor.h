#pragma once

#include "engine/core/Gzip.h"

#include <cstdint>
#include <string>
#include <string_view>

namespace engine {
class AudioClip;
}

namespace client {

/// Packs voice messages for sending: one byte for a sample, then gzip.
struct AudioClipCompressor {
    static constexpr std::int32_t samplesPerSecond = 8000;

    static std::string CompressAudioClip(const engine::AudioClip& clip);
    /// Makes a new clip; null for a message without a sample. Throws engine::FormatError for damaged data.
    static engine::AudioClip* DecompressAudioClip(std::string_view data);

    static std::string zip(std::string_view bytes) { return engine::gzip(bytes); }
    /// Throws engine::FormatError for more than 16 MB, so that nobody can fill the memory. The files of
    /// speech recognisers have a few megabytes.
    static std::string unzip(std::string_view bytes) { return engine::gunzip(bytes, 16 << 20); }
};

}  // namespace client
