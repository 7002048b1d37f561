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

/// A sound that AudioSources play. It is made in code or comes from a bundle, and then stays compressed until
/// it is played. When it is destroyed, the sources that play it fall silent. Main thread only.
class AudioClip final : public Asset {
public:
    /// Writes the next samples, interleaved; those that it leaves out are silent. Called very often, on the
    /// thread that mixes, and never once the clip is destroyed.
    using Feed = std::function<void(std::span<float> samples)>;

    /// A silent clip, to be filled by samples(). A frame holds one sample for each channel. Throws for a size
    /// that makes no sense.
    static AudioClip& make(std::string name, std::int32_t frames, std::int32_t channels, std::int32_t rate);
    /// A clip without an end whose samples come from `feed`, like the sound of a video. It has 0 frames.
    static AudioClip& fed(std::string name, std::int32_t channels, std::int32_t rate, Feed feed);
    /// A WAV or Ogg Vorbis file. Throws for anything else, and for one that lies about its size.
    static AudioClip& fromBytes(std::string name, std::string bytes);
    /// The same out of a bundle.
    static std::unique_ptr<Asset> read(AssetKind::Source source);

    AudioClip(std::string name, std::shared_ptr<Sound> sound);

    std::int32_t frames() const;
    std::int32_t channels() const;
    std::int32_t rate() const;  ///< frames a second
    float length() const;       ///< seconds

    /// Overwrites the clip from `firstFrame` on, with interleaved samples from -1 to 1. What lies outside the
    /// clip is left out.
    void samples(std::span<const float> samples, std::int32_t firstFrame = 0);
    std::vector<float> samples() const;

protected:
    void onDestroyed() override;

private:
    friend class AudioSource;

    std::shared_ptr<Sound> sound;
};

}  // namespace engine
