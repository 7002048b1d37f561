#pragma once

#include "engine/audio/Voice.h"

#include <cstdint>
#include <memory>
#include <mutex>
#include <span>
#include <vector>

namespace engine {

/// Adds up all that sounds. The main thread says once a frame what that is; whoever needs the samples, like
/// the thread of the sound device, asks for them. Inside this folder only.
class Mix {
public:
    struct Part {
        std::shared_ptr<Voice> voice;
        Hearing hearing;
    };

    /// Main thread: all that sounds from now on. What isn't among them ends.
    void play(std::vector<Part> parts);

    enum class Loading { isAwaited, goesOn };
    /// The next samples. A sound that isn't loaded yet is awaited, or it starts later.
    void render(std::span<float> samples, Loading loading);
    /// Goes on in silence, which costs next to nothing.
    void skip(std::int64_t frames);

private:
    void takeNew();
    void renderPiece(std::span<float> samples, Loading loading);
    void limit(std::span<float> samples);

    /// All that may be in a list. The main thread frees them when they are in none, so that no other has to.
    std::vector<std::shared_ptr<Voice>> voices;

    std::mutex mutex;  ///< for the next two, held for a moment only
    std::vector<Part> handedOver;
    bool isNew = false;

    std::vector<Part> playing;
    std::vector<Part> ending;  ///< they fade within the next piece
    std::uint64_t snapshots = 0;
    float gain = 1;  ///< less while all together would be too loud
};

}  // namespace engine
