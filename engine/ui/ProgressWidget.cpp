#include "engine/ui/ProgressWidget.h"

#include "engine/ui/PictureWidget.h"

#include <algorithm>
#include <cmath>

namespace engine {
namespace {

float clampBetween0And1(float share) {
    return share > 0 ? std::min(share, 1.0f) : 0;  // written so that NaN becomes 0
}

}  // namespace

void ProgressWidget::value(float value) {
    value = clampBetween0And1(value);
    if (steps > 1) {
        const auto ends = static_cast<float>(steps - 1);
        value = std::round(value * ends) / ends;
    }
    if (value == ownValue) return;
    ownValue = value;
    show();
    notifyChange();
}

void ProgressWidget::show() const {
    placeBar(0, ownValue);
    placeKnob(ownValue);
}

Vector3 ProgressWidget::pointOnBackground(float share) const {
    const Rect area = back->area();
    return isUpward ? Vector3(area.x, area.y + area.height * share, 0)
                    : Vector3(area.x + area.width * share, area.y, 0);
}

/// Moves `thing` along `back`, until its point `from`, in world coordinates, is at the position `to`.
void ProgressWidget::move(Transform& thing, const Vector3& from, float to) const {
    const Transform& space = back->transform();
    const int along = isUpward ? 1 : 0;
    Vector3 place = space.pointToLocal(from);
    const Vector3 before = place;
    place[along] = pointOnBackground(to)[along];
    thing.position(thing.position() + space.vectorToWorld(place - before));
}

void ProgressWidget::placeBar(float from, float to) const {
    if (!bar) return;
    if (auto* picture = dynamic_cast<PictureWidget*>(bar.get());
        picture && picture->drawType() == PictureWidget::DrawType::filled)
        return picture->fillAmount(to);
    if (!back) return;
    const auto length = [&](int whole) {
        return static_cast<int>(std::lround((to - from) * static_cast<float>(whole)));
    };
    isUpward ? bar->height(length(back->height())) : bar->width(length(back->width()));
    const Rect area = bar->area();
    move(bar->transform(), bar->transform().pointToWorld({area.x, area.y, 0}), from);
}

void ProgressWidget::placeKnob(float at) const {
    if (knob && back) move(knob->transform(), knob->transform().position(), at);
}

float ProgressWidget::positionAlongBackground(const Vector2& place) const {
    if (!back) return ownValue;
    const Vector3 there = back->transform().pointToLocal(transform().pointToWorld(Vector3(place, 0)));
    const Rect area = back->area();
    return isUpward ? (there.y - area.y) / std::max(area.height, 1.0f)
                    : (there.x - area.x) / std::max(area.width, 1.0f);
}

void Slider::onFingerUp() {
    const VoidCallback call = onDragFinished;
    call();
}

void ScrollBar::barSize(float share) {
    ownBarSize = clampBetween0And1(share);
    show();
}

void ScrollBar::show() const {
    const float begin = value() * (1 - ownBarSize);
    placeBar(begin, begin + ownBarSize);
    placeKnob(begin + ownBarSize / 2);
}

void ScrollBar::drag(const Vector2& place) {
    // The middle of the bar follows the finger. A bar that fills the whole `back` can't move.
    if (ownBarSize < 1) value((positionAlongBackground(place) - ownBarSize / 2) / (1 - ownBarSize));
}

}  // namespace engine
