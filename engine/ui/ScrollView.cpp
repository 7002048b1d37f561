#include "engine/ui/ScrollView.h"

#include "engine/app/Clock.h"
#include "engine/physics/BoxCollider.h"
#include "engine/ui/Panel.h"
#include "engine/ui/WidgetBounds.h"

#include <algorithm>
#include <cmath>

namespace engine {

ScrollView::DistancesToEnds ScrollView::ways() const {
    const Handle<Panel> panel = object().get<Panel>();
    const std::optional<Bounds> content = boundsOfWidgets(object(), Take::live);
    if (!panel || !content) return {};
    const int along = isSideways ? 0 : 1;
    const Vector4 region = panel->finalClipRegion();
    const float room = region[along + 2] / 2 - panel->clipSoftness[along];
    const float distanceToLowerEdge = region[along] - room - content->min[along];
    const float distanceToUpperEdge = region[along] + room - content->max[along];
    const DistancesToEnds ways = isSideways ? DistancesToEnds{distanceToLowerEdge, distanceToUpperEdge}
                                            : DistancesToEnds{distanceToUpperEdge, distanceToLowerEdge};
    const bool contentsFit = distanceToUpperEdge > distanceToLowerEdge;  // then they stay at their beginning
    return {ways.distanceToBeginning, contentsFit ? ways.distanceToBeginning : ways.distanceToEnd};
}

void ScrollView::move(float way) {
    const Handle<Panel> panel = object().get<Panel>();
    if (way == 0 || !panel) return;
    const Vector3 step = isSideways ? Vector3(way, 0, 0) : Vector3(0, way, 0);
    Transform& place = transform();
    place.localPosition(place.localPosition() + place.localRotation() * (place.localScale() * step));
    panel->clipOffset -= Vector2(step);
    if (const Handle<BoxCollider> collider = object().get<BoxCollider>())
        collider->centre(collider->centre() - step);
    notifyChange();
}

void ScrollView::showBeginning() {
    move(ways().distanceToBeginning);
}

void ScrollView::onFingerDown(const Vector2& place) {
    grabbedPoint = place;
    isHeld = true;
    isDragged = false;
}

void ScrollView::onFingerHeld(const Vector2& place) {
    if (isDragged) move(isSideways ? place.x - grabbedPoint.x : place.y - grabbedPoint.y);
}

void ScrollView::onFingerUp() {
    isHeld = false;
    if (!isDragged) return;
    const VoidCallback call = onDragFinished;
    call();
}

void ScrollView::onUpdate() {
    if (isHeld || !mayBeScrolledTooFar) return;
    constexpr float speed = 16, near = 0.5f;
    const auto [distanceToBeginning, distanceToEnd] = ways();
    const float way = std::clamp(0.0f, std::min(distanceToBeginning, distanceToEnd),
                                 std::max(distanceToBeginning, distanceToEnd));
    mayBeScrolledTooFar = std::abs(way) > near;
    move(mayBeScrolledTooFar ? way * (1 - std::exp(-speed * Clock::getInstance().realFrameTime())) : way);
}

}  // namespace engine
