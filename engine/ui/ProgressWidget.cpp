#include "engine/ui/ProgressWidget.h"

#include "engine/ui/PictureWidget.h"

#include <algorithm>
#include <cmath>

namespace engine {
namespace {

float clampBetween0And1(float value) {
    return value > 0 ? std::min(value, 1.0f) : 0;  // written so that NaN becomes 0
}

}  // namespace

void ProgressWidget::value(float value) {
    value = clampBetween0And1(value);
    if (steps > 1) {
        const auto intervalCount = static_cast<float>(steps - 1);
        value = std::round(value * intervalCount) / intervalCount;
    }
    if (value == ownValue) return;
    ownValue = value;
    updateBarAndKnob();
    notifyChange();
}

void ProgressWidget::updateBarAndKnob() const {
    placeBar(0, ownValue);
    placeKnob(ownValue);
}

Vector3 ProgressWidget::pointOnBackground(float fraction) const {
    const Rect area = back->area();
    return isUpward ? Vector3(area.x, area.y + area.height * fraction, 0)
                    : Vector3(area.x + area.width * fraction, area.y, 0);
}

/// Moves `movedTransform` along `back`, until its point `worldPoint`, in world coordinates, is at the
/// position `fraction`.
void ProgressWidget::moveAlongBackground(Transform& movedTransform, const Vector3& worldPoint,
                                         float fraction) const {
    const Transform& backgroundTransform = back->transform();
    const int axisIndex = isUpward ? 1 : 0;
    Vector3 targetPoint = backgroundTransform.pointToLocal(worldPoint);
    const Vector3 startPoint = targetPoint;
    targetPoint[axisIndex] = pointOnBackground(fraction)[axisIndex];
    movedTransform.position(movedTransform.position() +
                            backgroundTransform.vectorToWorld(targetPoint - startPoint));
}

void ProgressWidget::placeBar(float from, float to) const {
    if (!bar) return;
    if (auto* picture = dynamic_cast<PictureWidget*>(bar.get());
        picture && picture->drawType() == PictureWidget::DrawType::filled)
        return picture->fillAmount(to);
    if (!back) return;
    const auto barLength = [&](int backgroundLength) {
        return static_cast<int>(std::lround((to - from) * static_cast<float>(backgroundLength)));
    };
    isUpward ? bar->height(barLength(back->height())) : bar->width(barLength(back->width()));
    const Rect area = bar->area();
    moveAlongBackground(bar->transform(), bar->transform().pointToWorld({area.x, area.y, 0}), from);
}

void ProgressWidget::placeKnob(float fraction) const {
    if (knob && back) moveAlongBackground(knob->transform(), knob->transform().position(), fraction);
}

float ProgressWidget::positionAlongBackground(const Vector2& localPoint) const {
    if (!back) return ownValue;
    const Vector3 backgroundPoint =
        back->transform().pointToLocal(transform().pointToWorld(Vector3(localPoint, 0)));
    const Rect area = back->area();
    return isUpward ? (backgroundPoint.y - area.y) / std::max(area.height, 1.0f)
                    : (backgroundPoint.x - area.x) / std::max(area.width, 1.0f);
}

void Slider::onFingerUp() {
    const VoidCallback call = onDragFinished;
    call();
}

void ScrollBar::barSize(float fraction) {
    ownBarSize = clampBetween0And1(fraction);
    updateBarAndKnob();
}

void ScrollBar::updateBarAndKnob() const {
    const float begin = value() * (1 - ownBarSize);
    placeBar(begin, begin + ownBarSize);
    placeKnob(begin + ownBarSize / 2);
}

void ScrollBar::drag(const Vector2& touchPosition) {
    // The middle of the bar follows the finger. A bar that fills the whole `back` can't move.
    if (ownBarSize < 1) value((positionAlongBackground(touchPosition) - ownBarSize / 2) / (1 - ownBarSize));
}

}  // namespace engine
