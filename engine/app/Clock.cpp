#include "engine/app/Clock.h"

#include "engine/core/Error.h"

#include <cmath>

namespace engine {
namespace {

// A frame may have taken a minute. Game time takes that in whole, the fixed steps don't: they would only make
// the next frame late, too.
constexpr int mostFixedStepsInAFrame = 5;

}  // namespace

Clock& Clock::getInstance() {
    static Clock instance;
    return instance;
}

Clock::Clock() : start(std::chrono::steady_clock::now()) {}

double Clock::realSeconds() const {
    if (isHeld) return heldSeconds;
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

float Clock::realTime() const {
    return static_cast<float>(realSeconds());
}

std::chrono::system_clock::time_point Clock::now() const {
    return isHeld ? heldNow : std::chrono::system_clock::now();
}

void Clock::timeScale(float newScale) {
    if (!(newScale >= 0)) throw ArgumentError("time can't run at {} times its speed", newScale);
    scale = newScale;
}

void Clock::hold() {
    heldSeconds = realSeconds();
    heldNow = now();
    isHeld = true;
}

void Clock::advance(double seconds) {
    heldSeconds += seconds;
    heldNow += std::chrono::duration_cast<std::chrono::system_clock::duration>(
        std::chrono::duration<double>(seconds));
}

void Clock::beginFrame() {
    const double now = realSeconds();
    const double passed = now - frameStart;
    frameStart = now;
    ++frames;
    unscaledFrameTime = static_cast<float>(passed);
    scaledFrameTime = static_cast<float>(passed * scale);
    gameSeconds += passed * scale;

    const double tooMany = std::floor((gameSeconds - fixedSeconds) / fixedStep()) - mostFixedStepsInAFrame;
    if (tooMany > 0) fixedSeconds += tooMany * fixedStep();
}

bool Clock::beginFixedStep() {
    inFixedStep = scale > 0 && gameSeconds - fixedSeconds >= fixedStep();
    if (!inFixedStep) return false;
    fixedSeconds += fixedStep();
    ++fixedSteps;
    return true;
}

}  // namespace engine
