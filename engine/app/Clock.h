#pragma once

#include "engine/core/Shared.h"

#include <chrono>
#include <cstdint>

namespace engine {

/// The clock of the game. Real time and the wall clock advance all the time, game time only from frame to
/// frame. If the time scale is 0, game time stands still and there are no fixed steps, but there are still
/// frames. Main thread only, except realTime(), realSeconds() and now().
class Clock : public Permanent {
public:
    static Clock& getInstance();

    /// Seconds of real time since the start of the program.
    float realTime() const;
    /// Like realTime(), but as a double, since after a week a float only changes every 1/16 s. Use this to
    /// calculate a later time and to wait for it.
    double realSeconds() const;
    /// The wall clock, for dates and server times.
    std::chrono::system_clock::time_point now() const;

    /// Seconds of game time at the start of this frame.
    float gameTime() const { return static_cast<float>(ownGameSeconds); }
    double gameSeconds() const { return ownGameSeconds; }
    /// Seconds between the previous frame and this one, in game time. Only realFrameTime() measures real
    /// time.
    float frameTime() const { return static_cast<float>(ownFrameSeconds); }
    double frameSeconds() const { return ownFrameSeconds; }
    float realFrameTime() const { return static_cast<float>(realFrameSeconds); }
    std::int64_t frameCount() const { return ownFrameCount; }

    /// The length of a fixed step in seconds, and the game time of the latest one.
    float fixedStep() const { return 0.02f; }
    double gameSecondsAtFixedStep() const { return lastFixedStepTime; }
    std::int64_t fixedStepCount() const { return ownFixedStepCount; }
    /// True while the frame runs its fixed steps.
    bool isInFixedStep() const { return inFixedStep; }

    /// The speed of game time, from 0 to 1000. 1 is the speed of real time.
    float timeScale() const { return ownTimeScale; }
    void timeScale(float scale);

    /// Stops the clock: from now on, only advance() moves the time. For tests, which never sleep.
    void freeze();
    void advance(double seconds);

    /// The engine calls beginFrame() at the start of each frame. Then it runs one fixed step for each call of
    /// beginFixedStep() that returns true.
    void beginFrame();
    bool beginFixedStep();

private:
    Clock();

    std::chrono::steady_clock::time_point startTime;
    std::chrono::system_clock::time_point frozenWallTime;
    double frozenRealSeconds = 0;
    bool isStopped = false;

    double frameStartSeconds = 0;
    double realFrameSeconds = 0;
    double ownFrameSeconds = 0;
    double ownGameSeconds = 0;
    double lastFixedStepTime = 0;
    std::int64_t ownFixedStepCount = 0;
    bool inFixedStep = false;
    float ownTimeScale = 1;
    std::int64_t ownFrameCount = 0;
};

inline float realTime() {
    return Clock::getInstance().realTime();
}
inline double realSeconds() {
    return Clock::getInstance().realSeconds();
}

}  // namespace engine
