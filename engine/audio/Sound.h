#pragma once

#include "engine/audio/SoundFile.h"

#include <atomic>
#include <functional>
#include <memory>
#include <mutex>
#include <span>
#include <vector>

namespace engine {

/// The samples of an AudioClip, for all threads that play, decode or record them. A Sound outlives its clip
/// while it is still played or recorded. Include this header only from engine/audio.
class Sound {
public:
    using SampleCallback = std::function<void(std::span<float> samples)>;

    /// Makes a silent sound, which write() fills. All constructors throw if the format makes no sense.
    explicit Sound(const SoundFormat& format);
    /// Makes an endless sound: `sampleCallback` writes the samples while they are played. `format` has 0
    /// frames.
    Sound(const SoundFormat& format, SampleCallback sampleCallback);
    /// Makes a sound from the bytes of a WAV or Ogg Vorbis file, which isn't decoded yet.
    static std::shared_ptr<Sound> fromBytes(std::string bytes);

    const SoundFormat format;
    bool usesCallback() const { return isCallbackSound; }

    /// Decodes a short sound, once for all voices that play it, and returns null. A long one isn't decoded
    /// here: each voice gets a SoundFile of its own, and reads from that while it plays.
    std::unique_ptr<SoundFile> load();

    /// write() ignores frames outside the sound, and read() gives silence for them.
    void write(std::int32_t firstFrame, std::span<const float> newSamples);
    void read(std::int32_t firstFrame, std::span<float> target);
    /// Returns all samples. The sound is decoded for this, and stays decoded.
    std::vector<float> allSamples();

    void readFromCallback(std::span<float> target);
    /// After this function has returned, the sound doesn't call its SampleCallback any more.
    void removeCallback();

private:
    Sound(const SoundFormat& format, SoundFile::SharedBytes compressedBytes);
    void decode();  ///< only called while `mutex` is locked

    const bool isCallbackSound = false;
    std::mutex mutex;
    std::vector<float> samples;
    SoundFile::SharedBytes compressedBytes;  ///< the compressed file; null after it has been decoded
    SampleCallback sampleCallback;
};

}  // namespace engine
