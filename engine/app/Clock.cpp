#include "engine/app/Clock.h"

#include "engine/core/Error.h"

#include <cmath>

namespace engine {
namespace {

// After a very long frame, the fixed steps beyond this number are skipped, or they would make the next frame
// long, too.
constexpr int maxFixedStepsInAFrame = 5;

// Game time can't be set back, and at a much higher scale it would soon be so large that adding the seconds
// of a frame no longer changes it.
constexpr float maxTimeScale = 1000;

}  // namespace

Clock& Clock::getInstance() {
    static Clock& instance = *new Clock;
    return instance;
}

Clock::Clock() : startTime(std::chrono::steady_clock::now()) {}

double Clock::realSeconds() const {
    if (isStopped) return frozenRealSeconds;
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - startTime).count();
}

float Clock::realTime() const {
    return static_cast<float>(realSeconds());
}

std::chrono::system_clock::time_point Clock::now() const {
    return isStopped ? frozenWallTime : std::chrono::system_clock::now();
}

void Clock::timeScale(float scale) {
    if (!(scale >= 0 && scale <= maxTimeScale)) throw ArgumentError("the time scale can't be {}", scale);
    ownTimeScale = scale;
}

void Clock::freeze() {
    frozenRealSeconds = realSeconds();
    frozenWallTime = now();
    isStopped = true;
}

void Clock::advance(double seconds) {
    frozenRealSeconds += seconds;
    frozenWallTime += std::chrono::duration_cast<std::chrono::system_clock::duration>(
        std::chrono::duration<double>(seconds));
}

void Clock::beginFrame() {
    const double now = realSeconds();
    realFrameSeconds = now - frameStartSeconds;
    frameStartSeconds = now;
    ++ownFrameCount;
    ownFrameSeconds = realFrameSeconds * ownTimeScale;
    ownGameSeconds += ownFrameSeconds;

    const double excessSteps =
        std::floor((ownGameSeconds - lastFixedStepTime) / fixedStep()) - maxFixedStepsInAFrame;
    if (excessSteps > 0) lastFixedStepTime += excessSteps * fixedStep();
}

bool Clock::beginFixedStep() {
    inFixedStep = ownTimeScale > 0 && ownGameSeconds - lastFixedStepTime >= fixedStep();
    if (!inFixedStep) return false;
    lastFixedStepTime += fixedStep();
    ++ownFixedStepCount;
    return true;
}

}  // namespace engine
