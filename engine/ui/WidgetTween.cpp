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
    ownPart = waited = 0;
    show(eased(ease, 0));
    play();
}

void WidgetTween::onUpdate() {
    float step = Clock::getInstance().frameTime();
    const float waitingTime = std::min(std::max(delay - waited, 0.0f), step);
    waited += waitingTime;
    step -= waitingTime;
    if (waited < delay) return;

    float part = ownPart + (duration > 0 ? step / duration : 1) * (isForward ? 1.0f : -1.0f);
    const bool hasReachedEnd = part < 0 || part > 1 || part == (isForward ? 1.0f : 0.0f);
    if (hasReachedEnd && style == Style::loop && duration > 0) part -= std::floor(part);
    if (hasReachedEnd && style == Style::pingPong && duration > 0) {
        // The way to the end and back has length 2. From `place` 1 on, it leads back.
        const float way = isForward ? part : 2 - part;
        const float place = way - 2 * std::floor(way / 2);
        isForward = place <= 1;
        part = isForward ? place : 2 - place;
    }
    ownPart = std::clamp(part, 0.0f, 1.0f);
    show(eased(ease, ownPart));
    if (!hasReachedEnd || style != Style::once) return;
    enabled(false);
    const VoidCallback call = onFinished;
    call();
}

void PositionTween::show(float part) {
    transform().localPosition(from + (to - from) * part);
}
void ScaleTween::show(float part) {
    transform().localScale(from + (to - from) * part);
}
void RotationTween::show(float part) {
    transform().localEuler(from + (to - from) * part);
}
void WidthTween::show(float part) {
    if (const Handle<Widget> widget = object().get<Widget>())
        widget->width(from + static_cast<int>(std::lround(static_cast<float>(to - from) * part)));
}

}  // namespace engine
