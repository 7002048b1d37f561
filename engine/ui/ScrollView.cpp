#include "engine/ui/ScrollView.h"

#include "engine/app/Clock.h"
#include "engine/physics/BoxCollider.h"
#include "engine/ui/Panel.h"
#include "engine/ui/WidgetBounds.h"

#include <algorithm>
#include <cmath>

namespace engine {

ScrollView::DistancesToEnds ScrollView::distancesToEnds() const {
    const Handle<Panel> panel = object().get<Panel>();
    const std::optional<Bounds> contentBounds = boundsOfWidgets(object(), SearchScope::live);
    if (!panel || !contentBounds) return {};
    const int axisIndex = isSideways ? 0 : 1;
    const Vector4 region = panel->finalClipRegion();
    const float halfVisibleLength = region[axisIndex + 2] / 2 - panel->clipSoftness[axisIndex];
    const float distanceToLowerEdge = region[axisIndex] - halfVisibleLength - contentBounds->min[axisIndex];
    const float distanceToUpperEdge = region[axisIndex] + halfVisibleLength - contentBounds->max[axisIndex];
    const DistancesToEnds distances = isSideways ? DistancesToEnds{distanceToLowerEdge, distanceToUpperEdge}
                                                 : DistancesToEnds{distanceToUpperEdge, distanceToLowerEdge};
    const bool contentsFit = distanceToUpperEdge > distanceToLowerEdge;  // then they stay at their beginning
    return {distances.distanceToBeginning,
            contentsFit ? distances.distanceToBeginning : distances.distanceToEnd};
}

void ScrollView::scrollBy(float distance) {
    const Handle<Panel> panel = object().get<Panel>();
    if (distance == 0 || !panel) return;
    const Vector3 offset = isSideways ? Vector3(distance, 0, 0) : Vector3(0, distance, 0);
    Transform& contentTransform = transform();
    contentTransform.localPosition(contentTransform.localPosition() +
                                   contentTransform.localRotation() *
                                       (contentTransform.localScale() * offset));
    panel->clipOffset -= Vector2(offset);
    if (const Handle<BoxCollider> collider = object().get<BoxCollider>())
        collider->centre(collider->centre() - offset);
    notifyChange();
}

void ScrollView::showBeginning() {
    scrollBy(distancesToEnds().distanceToBeginning);
}

void ScrollView::onFingerDown(const Vector2& touchPosition) {
    grabbedPoint = touchPosition;
    isHeld = true;
    isDragged = false;
}

void ScrollView::onFingerHeld(const Vector2& touchPosition) {
    if (isDragged) scrollBy(isSideways ? touchPosition.x - grabbedPoint.x : touchPosition.y - grabbedPoint.y);
}

void ScrollView::onFingerUp() {
    isHeld = false;
    if (!isDragged) return;
    const VoidCallback call = onDragFinished;
    call();
}

void ScrollView::onUpdate() {
    if (isHeld || !mayBeScrolledTooFar) return;
    constexpr float speed = 16, snapDistance = 0.5f;
    const auto [distanceToBeginning, distanceToEnd] = distancesToEnds();
    const float distance = std::clamp(0.0f, std::min(distanceToBeginning, distanceToEnd),
                                      std::max(distanceToBeginning, distanceToEnd));
    mayBeScrolledTooFar = std::abs(distance) > snapDistance;
    scrollBy(mayBeScrolledTooFar ? distance * (1 - std::exp(-speed * Clock::getInstance().realFrameTime()))
                                 : distance);
}

}  // namespace engine
