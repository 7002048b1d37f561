#pragma once

#include "engine/audio/Voice.h"

#include <cstdint>
#include <memory>
#include <mutex>
#include <span>
#include <vector>

namespace engine {

/// Adds up all sounds that play. The main thread hands over their list once a frame. The samples are computed
/// by the thread that needs them: that of the sound device, or without a device the main thread. Inside this
/// folder only.
class Mix {
public:
    struct Part {
        std::shared_ptr<Voice> voice;
        VoiceSettings voiceSettings;
    };

    /// Main thread: sets all sounds that play from now on. Those that aren't in the list end.
    void play(std::vector<Part> parts);

    enum class Loading { isAwaited, goesOn };
    /// Computes the next samples. `loading` tells whether to wait for a sound that isn't loaded yet, or to go
    /// on and let it start later.
    void render(std::span<float> samples, Loading loading);
    /// Goes on in silence, which costs next to nothing.
    void skip(std::int64_t frames);

private:
    void takeNew();
    void renderPiece(std::span<float> samples, Loading loading);
    void limit(std::span<float> samples);

    /// All voices that may be in one of the lists below. The main thread frees them when they are in none, so
    /// that no other thread has to.
    std::vector<std::shared_ptr<Voice>> voices;

    std::mutex mutex;  ///< guards the next two; held for a moment only
    std::vector<Part> handedOver;
    bool isNew = false;

    std::vector<Part> playing;
    std::vector<Part> ending;  ///< they fade within the next piece
    std::uint64_t snapshots = 0;
    float gain = 1;  ///< less while all together would be too loud
};

}  // namespace engine
