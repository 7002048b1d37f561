#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string>

namespace engine {

struct SoundFormat {
    std::int32_t frames = 0;  ///< each has one sample for every channel
    std::int32_t channels = 0;
    std::int32_t sampleRate = 0;  ///< frames a second
};

/// Decodes a sound file whose bytes are in memory. Only one thread at a time may use it.
class SoundFile {
public:
    using SharedBytes = std::shared_ptr<const std::string>;

    /// Opens a WAV or an Ogg Vorbis file. Throws a FormatError for any other file.
    static std::unique_ptr<SoundFile> open(const SharedBytes& bytes);
    virtual ~SoundFile() = default;

    const SoundFormat& format() const { return ownFormat; }

    /// Fills `samples` with interleaved samples from this frame on. This is fast if it continues where the
    /// last call ended. Samples that can't be read are silent.
    virtual void read(std::int32_t firstFrame, std::span<float> samples) = 0;

protected:
    SoundFormat ownFormat;
};

/// Only SoundFile::open() calls these.
std::unique_ptr<SoundFile> openOgg(const SoundFile::SharedBytes& bytes);
std::unique_ptr<SoundFile> openWav(const SoundFile::SharedBytes& bytes);

}  // namespace engine
