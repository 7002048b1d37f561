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

/// How a sound is to be heard from now on.
struct VoiceSettings {
    float left = 1;
    float right = 1;
    float pitch = 1;
    bool isLooping = false;
    bool isPaused = false;
};

/// A sound while it plays: keeps its position and adds its samples to the mix. Only the thread that mixes may
/// use it, except where another thread is named. Inside this folder only.
class Voice {
public:
    static constexpr std::int32_t rate = AudioOutput::rate;
    static constexpr std::int32_t channels = AudioOutput::channels;
    /// The mix is computed in pieces of at most so many frames. A change of loudness is spread over one
    /// piece: 5 ms, too short to be heard as a fade, and long enough to avoid a click.
    static constexpr std::size_t pieceFrames = 256;

    Voice(std::shared_ptr<Sound> sound, double delaySeconds);

    /// Makes the samples ready, which may mean decoding the whole sound. Any thread.
    void load();
    bool isLoaded() const { return loaded; }
    /// It has played to its end. Any thread.
    bool isOver() const { return over; }

    /// Adds the next samples to one piece of the mix. Call load() first.
    void addTo(std::span<float> mix, const VoiceSettings& voiceSettings);
    /// Goes on by so many frames of the mix, unheard.
    void skip(std::size_t frames, const VoiceSettings& voiceSettings);
    /// Whether addTo() would change anything.
    bool isHeard(const VoiceSettings& voiceSettings) const;

    std::uint64_t snapshot = 0;  ///< number of the latest list in the Mix that had this voice
    // For the main thread.
    bool isLoadingAsked = false;
    bool isKept = false;

private:
    // A place in frames, as a fixed-point number: the lower 32 bits are the fraction.
    using Place = std::uint64_t;

    Place stepFor(const VoiceSettings& voiceSettings) const;
    /// Takes what is left of the delay from these frames, and returns how many remain.
    std::size_t wait(std::size_t frames);
    void fill(std::size_t frames, bool isLooping);
    void dropPlayed();
    void read(std::span<float> samples);
    void endIfPast(bool isLooping);
    template <std::size_t heardChannels>
    void interpolate(std::span<float> mix, Place step, std::array<float, 2> gain,
                     std::array<float, 2> change);

    const std::shared_ptr<Sound> sound;
    std::mutex loading;
    std::unique_ptr<SoundFile> file;  ///< only of a long sound, see Sound::load()
    std::atomic<bool> loaded = false;
    std::atomic<bool> over = false;

    std::uint64_t delay;  ///< in frames of the mix
    bool hasBegun = false;
    std::array<float, 2> gains{};

    // The frames around the one that is played: one before it, and as many behind it as were needed.
    std::vector<float> window;
    Place place = Place{1} << 32;  ///< in the window
    std::int32_t next = 0;         ///< the frame that comes into the window next
    std::size_t silence = 0;       ///< frames at the end of the window that lie behind the end of the sound
};

}  // namespace engine
