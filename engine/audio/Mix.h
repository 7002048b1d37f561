#pragma once

#include "engine/audio/Voice.h"

#include <cstdint>
#include <memory>
#include <mutex>
#include <span>
#include <vector>

namespace engine {

/// Adds up all sounds that play. Once a frame, the main thread passes a list of them. The thread that needs
/// the samples computes them: the sound device's thread or, without a device, the main thread. Include this
/// header only from engine/audio.
class Mix {
public:
    struct VoiceInput {
        std::shared_ptr<Voice> voice;
        VoiceSettings voiceSettings;
    };

    /// The main thread calls this with all sounds that play from now on. Sounds that aren't in the list end.
    void submitVoices(std::vector<VoiceInput> inputs);

    enum class Loading { wait, startLater };
    /// Computes the next samples. If a sound isn't loaded yet, `loading` tells whether to wait for it, or to
    /// continue without it and let it start later.
    void render(std::span<float> samples, Loading loading);
    /// Advances all sounds without mixing them, which is very fast.
    void skip(std::int64_t frames);

private:
    void takeSubmittedVoices();
    void renderPiece(std::span<float> samples, Loading loading);
    void limitVolume(std::span<float> samples);

    /// All voices that may be in one of the lists below. This list keeps them alive, so that only the main
    /// thread destroys voices: freeing memory would take the device's thread too long.
    std::vector<std::shared_ptr<Voice>> voices;

    std::mutex mutex;  ///< guards `submittedVoices` and `isNew`; only locked for a moment
    std::vector<VoiceInput> submittedVoices;
    bool isNew = false;

    std::vector<VoiceInput> playingVoices;
    std::vector<VoiceInput>
        endingVoices;                 ///< voices that have ended, and fade out in the next piece of the mix
    std::uint64_t snapshotCount = 0;  ///< number of lists that takeSubmittedVoices() has taken so far
    float gain = 1;  ///< volume of the whole mix; below 1 while all sounds together would be too loud
};

}  // namespace engine
