#include "client/ui/controls/DragContainer.h"

#include "client/core/FrameTimerManager.h"
#include "client/ui/controls/UICreate.h"
#include "engine/ui/EventListener.h"

#include <algorithm>
#include <cmath>

namespace client {
namespace {

constexpr float tickSeconds = 0.01f;
// If the player moves the container less than this, it is a press and not a drag. A glide ends when the
// container is this near to its target.
constexpr float distanceTolerance = 2;
// The container glides this part of the remaining distance in each tick.
constexpr float glideFractionPerTick = 0.15f;

}  // namespace

DragContainer::DragContainer(const SceneObject& parentObject, const engine::Vector4& rect,
                             std::int32_t dragType)
    : DisplayObject(parentObject), _rect(rect), _dragType(dragType) {}

void DragContainer::buildShowItem() {
    auto& panel = content->add<engine::Panel>();
    panel.clipping = engine::Panel::Clipping::soft;
    panel.clipSoftness = {2, 2};
    panel.clipRegion = _rect;
    dragcollider = content->add<engine::BoxCollider>();
    dragcollider->size({_rect.z, _rect.w, 0});
    dragcollider->centre({_rect.x, _rect.y, 0});
    engine::EventListener::of(*content).press = {this, &DragContainer::onPress};
    _container = UICreate::createHolon(content);
}

void DragContainer::setOffsetPos(float offsetX, float offsetY) {
    _containerOffset = {offsetX, offsetY};
    stopMovement();
    if (_container) _container->transform().localPosition({offsetX, offsetY, 0});
    resetSize();
}

float DragContainer::contentLength() const {
    const UIBounds widgetBounds = UICreate::caculateBounds(_container->transform());
    // Without widgets, the difference is negative.
    return std::max(alongDragAxis(widgetBounds.max - widgetBounds.min), 0.0f);
}

DragContainer::Bounds DragContainer::positionBounds() const {
    if (!bounds) {
        const float startPosition = alongDragAxis(_containerOffset);
        const float hiddenLength = contentLength() - (scrollsVertically() ? _rect.w : _rect.z);
        // Contents that don't fit lie below the visible area, or to its right. The container moves up or left
        // to show them.
        const float scrollDistance = std::max(hiddenLength, 0.0f);
        bounds = scrollsVertically() ? Bounds{startPosition, startPosition + scrollDistance}
                                     : Bounds{startPosition - scrollDistance, startPosition};
    }
    return *bounds;
}

float DragContainer::getCurContainerPos() const {
    return _container ? alongDragAxis(_container->transform().localPosition()) : 0;
}

void DragContainer::setCurContainerPos(float position) {
    if (!_container) return;
    _container->transform().localPosition(scrollsVertically()
                                              ? engine::Vector3(_containerOffset.x, position, 0)
                                              : engine::Vector3(position, _containerOffset.y, 0));
}

void DragContainer::onPress(engine::SceneObject& /*object*/, bool pressed) {
    FrameTimerManager& timers = FrameTimerManager::getInstance();
    if (pressed) {
        stopMovement();
        startMousePos = alongDragAxis(localPointerPosition());
        startContainerPos = getCurContainerPos();
        return timers.add("Drag", tickSeconds, {this, &DragContainer::onEnterFrame},
                          {.runsWhilePaused = true});
    }
    const FrameTimerManager::OnTick0 dragCallback{this, &DragContainer::onEnterFrame};
    if (!timers.hasFunction(dragCallback, true))
        return;  // the drag was stopped, for example by dragable(false)
    timers.removeCallback(dragCallback);
    if (std::abs(getCurContainerPos() - startContainerPos) < distanceTolerance) checkClick();
    checkPosFix();
}

void DragContainer::onEnterFrame(float /*elapsed*/) {
    if (!content) return stopMovement();
    setCurContainerPos(alongDragAxis(localPointerPosition()) - startMousePos + startContainerPos);
}

void DragContainer::checkPosFix() {
    if (!_container) return;
    const float currentPosition = getCurContainerPos();
    const float target = std::clamp(currentPosition, minPos(), maxPos());
    if (target != currentPosition) gotoTargetPos(target);
}

void DragContainer::gotoTargetPos(float pos) {
    _targetPos = pos;
    FrameTimerManager::getInstance().add("onBackPostion", tickSeconds, {this, &DragContainer::onBackPostion},
                                         {.runsWhilePaused = true});
}

void DragContainer::onBackPostion(float /*elapsed*/) {
    if (!content) return stopMovement();
    const float remainingDistance = _targetPos - getCurContainerPos();
    if (std::abs(remainingDistance) < distanceTolerance) stopMovement();
    setCurContainerPos(std::abs(remainingDistance) < distanceTolerance
                           ? _targetPos
                           : _targetPos - remainingDistance * (1 - glideFractionPerTick));
}

void DragContainer::stopMovement() {
    FrameTimerManager& timers = FrameTimerManager::getInstance();
    timers.removeCallback({this, &DragContainer::onEnterFrame});
    timers.removeCallback({this, &DragContainer::onBackPostion});
}

void DragContainer::dragable(bool value) {
    _dragable = value;
    if (dragcollider) dragcollider->enabled(value);
    if (value) return;
    stopMovement();
    checkPosFix();
}

void DragContainer::dispose() {
    DisplayObject::dispose();
    stopMovement();
}

}  // namespace client
