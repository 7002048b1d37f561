#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string>

namespace engine {

struct SoundFormat {
    std::int32_t frames = 0;  ///< each has one sample for every channel
    std::int32_t channels = 0;
    std::int32_t rate = 0;  ///< frames a second
};

/// Decodes a sound that lies in memory. One thread at a time.
class SoundFile {
public:
    using Bytes = std::shared_ptr<const std::string>;

    /// WAV or Ogg Vorbis, as the bytes tell. Throws FormatError for anything else.
    static std::unique_ptr<SoundFile> open(const Bytes& bytes);
    virtual ~SoundFile() = default;

    const SoundFormat& format() const { return ownFormat; }

    /// Interleaved samples from this frame on. Cheap when it goes on where the last call ended. What can't be
    /// read is silent.
    virtual void read(std::int32_t firstFrame, std::span<float> samples) = 0;

protected:
    SoundFormat ownFormat;
};

/// For SoundFile::open() only.
std::unique_ptr<SoundFile> openOgg(const SoundFile::Bytes& bytes);
std::unique_ptr<SoundFile> openWav(const SoundFile::Bytes& bytes);

}  // namespace engine
