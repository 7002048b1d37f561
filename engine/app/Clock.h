#pragma once

#include "engine/core/Shared.h"

#include <chrono>
#include <cstdint>

namespace engine {

/// The one clock of the process. Real time runs on within a frame; everything else stands still until the
/// next one. Game time follows the time scale: at 0 it stands still and no fixed step comes, but frames go
/// on. Main thread only, except realTime() and now().
class Clock : public Permanent {
public:
    static Clock& getInstance();

    /// Seconds since the start, not scaled.
    float realTime() const;
    /// The same without rounding to 32 bits, which after a week leaves steps of 1/16 s. Use it to add to a
    /// time, or to wait for one.
    double realSeconds() const;
    /// The wall clock, for dates and server times.
    std::chrono::system_clock::time_point now() const;

    /// Seconds of game time at the start of this frame.
    float gameTime() const { return static_cast<float>(game); }
    double gameSeconds() const { return game; }
    /// Seconds between the last frame and this one, scaled and not.
    float frameTime() const { return static_cast<float>(frame); }
    double frameSeconds() const { return frame; }
    float realFrameTime() const { return static_cast<float>(realFrame); }
    std::int64_t frameCount() const { return frames; }

    /// Length of a fixed step, and game time of the latest one.
    float fixedStep() const { return 0.02f; }
    double fixedSeconds() const { return fixed; }
    std::int64_t fixedStepCount() const { return fixedSteps; }
    /// True while the frame runs its fixed steps.
    bool isInFixedStep() const { return inFixedStep; }

    /// From 0 to 1000.
    float timeScale() const { return scale; }
    void timeScale(float scale);

    /// From now on time moves by advance() alone. For tests, which never sleep.
    void hold();
    void advance(double seconds);

    /// The frame calls these: once at its beginning, then before each fixed step for as long as one is due.
    void beginFrame();
    bool beginFixedStep();

private:
    Clock();

    std::chrono::steady_clock::time_point start;
    std::chrono::system_clock::time_point heldNow;
    double heldSeconds = 0;
    bool isHeld = false;

    double frameStart = 0;
    double realFrame = 0;
    double frame = 0;
    double game = 0;
    double fixed = 0;
    std::int64_t fixedSteps = 0;
    bool inFixedStep = false;
    float scale = 1;
    std::int64_t frames = 0;
};

/// Clock::realTime() in short.
inline float realTime() {
    return Clock::getInstance().realTime();
}

}  // namespace engine
