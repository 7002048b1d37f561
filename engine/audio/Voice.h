#pragma once

#include "engine/audio/AudioOutput.h"
#include "engine/audio/Sound.h"

#include <array>
#include <atomic>
#include <cstdint>
#include <memory>
#include <mutex>
#include <span>
#include <vector>

namespace engine {

/// How a sound is heard from now on. `left` and `right` are volumes.
struct VoiceSettings {
    float left = 1;
    float right = 1;
    float pitch = 1;
    bool isLooping = false;
    bool isPaused = false;
};

/// A sound that is being played: keeps its position, and adds its samples to the mix. Only the thread that
/// mixes may use a Voice, unless a comment allows other threads. Include this header only from engine/audio.
class Voice {
public:
    static constexpr std::int32_t sampleRate = AudioOutput::sampleRate;
    static constexpr std::int32_t channels = AudioOutput::channels;
    /// The mix is computed in pieces of at most this many frames. A change of volume is spread over one
    /// piece: 5 ms, too short to be heard as a fade, and long enough to avoid a click.
    static constexpr std::size_t framesPerPiece = 256;

    Voice(std::shared_ptr<Sound> sound, double delaySeconds);

    /// Prepares the samples; a short sound is decoded as a whole. Any thread may call this.
    void load();
    bool isLoaded() const { return ownIsLoaded; }
    /// True if the sound has played to its end. Any thread may call this.
    bool isOver() const { return hasEnded; }

    /// Adds the sound's next samples to `mix`, which has at most framesPerPiece frames. Call load() first.
    void addSamplesTo(std::span<float> mix, const VoiceSettings& voiceSettings);
    /// Advances by this many frames of the mix without being heard.
    void skip(std::size_t frames, const VoiceSettings& voiceSettings);
    /// Whether addSamplesTo() could change the mix.
    bool isAudible(const VoiceSettings& voiceSettings) const;

    /// The number of the latest list of voices that contained this one, see Mix::snapshotCount.
    std::uint64_t lastSnapshotNumber = 0;
    // Only the main thread uses these two.
    bool isLoadingRequested = false;
    bool isOwnedByMix = false;

private:
    // A position in frames, as a fixed-point number: the lower 32 bits are the fraction.
    using FramePosition = std::uint64_t;

    /// How far the sound advances during one frame of the mix.
    FramePosition stepPerMixFrame(const VoiceSettings& voiceSettings) const;
    /// Subtracts these frames of the mix from the remaining delay. Returns how many are left to be played.
    std::size_t subtractDelay(std::size_t frames);
    void fillWindow(std::size_t frames, bool isLooping);
    void dropPlayedFrames();
    void readNextFrames(std::span<float> samples);
    void endIfFinished(bool isLooping);
    template <std::size_t heardChannels>
    void addInterpolatedSamples(std::span<float> mix, FramePosition step, std::array<float, 2> startGains,
                                std::array<float, 2> gainStep);

    const std::shared_ptr<Sound> sound;
    std::mutex loadingMutex;
    std::unique_ptr<SoundFile> file;  ///< only used for a long sound, see Sound::load()
    std::atomic<bool> ownIsLoaded = false;
    std::atomic<bool> hasEnded = false;

    std::uint64_t remainingDelay;  ///< in frames of the mix
    bool hasBegun = false;
    std::array<float, 2> gains{};

    // The frames of the sound that are needed now: the one before the current position, and those after it.
    std::vector<float> window;
    FramePosition windowPosition = FramePosition{1} << 32;  ///< the current position in `window`
    std::int32_t nextFrameIndex = 0;  ///< index of the frame of the sound that is read into `window` next
    std::size_t silentFrames = 0;     ///< number of frames in `window` that come after the end of the sound
};

}  // namespace engine
