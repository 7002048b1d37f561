#include "engine/app/Clock.h"

namespace engine {
namespace {

// A frame may have taken a minute. Game time takes that in whole, the fixed steps don't: they would only make the
// next frame late, too.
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

float Clock::realTime() const { return static_cast<float>(realSeconds()); }

std::chrono::system_clock::time_point Clock::now() const {
    return isHeld ? heldNow : std::chrono::system_clock::now();
}

void Clock::timeScale(float newScale) { scale = newScale; }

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
    fixedStepsLeft = scale > 0 ? mostFixedStepsInAFrame : 0;
}

bool Clock::beginFixedStep() {
    if (fixedStepsLeft > 0 && gameSeconds - fixedSeconds >= fixedStep()) {
        --fixedStepsLeft;
        fixedSeconds += fixedStep();
        return true;
    }
    // What was too much is left out, so that it doesn't come in the next frame.
    if (fixedStepsLeft == 0 && scale > 0 && gameSeconds - fixedSeconds >= fixedStep()) fixedSeconds = gameSeconds;
    return false;
}

}  // namespace engine
