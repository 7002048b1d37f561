#include "engine/ui/WidgetTween.h"

#include "engine/app/Clock.h"
#include "engine/ui/Widget.h"

#include <algorithm>
#include <cmath>

namespace engine {

void WidgetTween::play(bool isForward) {
    this->isForward = isForward;
    enabled(true);
}

void WidgetTween::restart() {
    ownPlayedFraction = waitedSeconds = 0;
    applyState(easedProgress(ease, 0));
    play();
}

void WidgetTween::onUpdate() {
    float elapsedSeconds = Clock::getInstance().frameTime();
    const float waitingTime = std::min(std::max(delay - waitedSeconds, 0.0f), elapsedSeconds);
    waitedSeconds += waitingTime;
    elapsedSeconds -= waitingTime;
    if (waitedSeconds < delay) return;

    float fraction =
        ownPlayedFraction + (duration > 0 ? elapsedSeconds / duration : 1) * (isForward ? 1.0f : -1.0f);
    const bool hasReachedEnd = fraction < 0 || fraction > 1 || fraction == (isForward ? 1.0f : 0.0f);
    if (hasReachedEnd && style == Style::loop && duration > 0) fraction -= std::floor(fraction);
    if (hasReachedEnd && style == Style::pingPong && duration > 0) {
        // The way to the end and back has length 2. From `cyclePosition` 1 on, it leads back.
        const float cycleDistance = isForward ? fraction : 2 - fraction;
        const float cyclePosition = cycleDistance - 2 * std::floor(cycleDistance / 2);
        isForward = cyclePosition <= 1;
        fraction = isForward ? cyclePosition : 2 - cyclePosition;
    }
    ownPlayedFraction = std::clamp(fraction, 0.0f, 1.0f);
    applyState(easedProgress(ease, ownPlayedFraction));
    if (!hasReachedEnd || style != Style::once) return;
    enabled(false);
    const VoidCallback call = onFinished;
    call();
}

void PositionTween::applyState(float fraction) {
    transform().localPosition(from + (to - from) * fraction);
}
void ScaleTween::applyState(float fraction) {
    transform().localScale(from + (to - from) * fraction);
}
void RotationTween::applyState(float fraction) {
    transform().localEuler(from + (to - from) * fraction);
}
void WidthTween::applyState(float fraction) {
    if (const Handle<Widget> widget = object().get<Widget>())
        widget->width(from + static_cast<int>(std::lround(static_cast<float>(to - from) * fraction)));
}

}  // namespace engine
