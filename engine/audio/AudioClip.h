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

/// A sound to be played. It comes out of a bundle, where it stays compressed until somebody plays it, or is
/// made in code. Once it is destroyed, the sources that play it fall silent. Main thread only.
class AudioClip final : public Asset {
public:
    /// Gives the next samples, interleaved, or silence. Called on the thread of the mix, soon after one
    /// another, and never once the clip is destroyed.
    using Feed = std::function<void(std::span<float> samples)>;

    /// Silent until it is filled. Frames hold one sample for each channel. Throws for a size that makes no
    /// sense.
    static AudioClip& make(std::string name, std::int32_t frames, std::int32_t channels, std::int32_t rate);
    /// One without an end, like the sound of a video. It has 0 frames.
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

    /// From -1 to 1, interleaved, as many as there is room for. What lies outside the clip is left out.
    void samples(std::span<const float> samples, std::int32_t firstFrame = 0);
    std::vector<float> samples() const;

protected:
    void onDestroyed() override;

private:
    friend class AudioSource;

    std::shared_ptr<Sound> sound;
};

}  // namespace engine
