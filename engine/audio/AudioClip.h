#pragma once

#include "engine/assets/Asset.h"
#include "engine/assets/AssetKind.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <vector>

namespace engine {

class Sound;

/// A sound that AudioSources play. It is made by code, or loaded from a bundle. A loaded clip isn't decoded
/// until its samples are needed. Destroying a clip silences the sources that play it. Main thread only.
class AudioClip final : public Asset {
public:
    /// A function that writes the next samples of a sound, interleaved. Samples that it doesn't write are
    /// silent. It is called very often, on the thread that mixes the sounds, until the clip is destroyed.
    using SampleCallback = std::function<void(std::span<float> samples)>;

    /// Makes a silent clip, which samples() can fill. A frame has one sample for each channel. Throws if one
    /// of the numbers makes no sense.
    static AudioClip& make(std::string name, std::int32_t frames, std::int32_t channels,
                           std::int32_t sampleRate);
    /// Makes a clip that never ends, for example for the sound of a video. `sampleCallback` writes the
    /// samples while the clip plays. frames() returns 0.
    static AudioClip& makeFromCallback(std::string name, std::int32_t channels, std::int32_t sampleRate,
                                       SampleCallback sampleCallback);
    /// Makes a clip from the bytes of a WAV or Ogg Vorbis file. Throws if they are anything else, or if the
    /// sizes in the file are wrong.
    static AudioClip& fromBytes(std::string name, std::string bytes);
    /// Reads a WAV or Ogg Vorbis file from a bundle.
    static std::unique_ptr<Asset> read(AssetKind::Source source);

    AudioClip(std::string name, std::shared_ptr<Sound> sound);

    std::int32_t frames() const;
    std::int32_t channels() const;
    std::int32_t sampleRate() const;  ///< frames a second
    float length() const;             ///< seconds

    /// Overwrites the clip from `firstFrame` on, with interleaved samples from -1 to 1. Ignores samples
    /// outside the clip.
    void samples(std::span<const float> samples, std::int32_t firstFrame = 0);
    std::vector<float> samples() const;

protected:
    void onDestroyed() override;

private:
    friend class AudioSource;

    std::shared_ptr<Sound> sound;
};

}  // namespace engine
