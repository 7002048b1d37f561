#include "client/ui/controls/DragContainer.h"

#include "client/core/FrameTimerManager.h"
#include "client/ui/controls/UICreate.h"
#include "engine/ui/EventListener.h"

#include <algorithm>
#include <cmath>

namespace client {
namespace {

constexpr float tick = 0.01f;
// If the player moves the container less than this, it is a press and not a drag. A glide ends when the
// container is this near to its target.
constexpr float near = 2;
// The container glides this part of the remaining distance in each tick.
constexpr float glideFractionPerTick = 0.15f;

}  // namespace

DragContainer::DragContainer(const SceneObject& go, const engine::Vector4& rect, std::int32_t dt)
    : DisplayObject(go), _rect(rect), _dragType(dt) {}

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

void DragContainer::setOffsetPos(float ox, float oy) {
    _containerOffset = {ox, oy};
    stop();
    if (_container) _container->transform().localPosition({ox, oy, 0});
    resetSize();
}

float DragContainer::length() const {
    const UIBounds widgets = UICreate::caculateBounds(_container->transform());
    // Without widgets, the difference is negative.
    return std::max(along(widgets.max - widgets.min), 0.0f);
}

DragContainer::Bounds DragContainer::ends() const {
    if (!bounds) {
        const float start = along(_containerOffset);
        const float hidden = length() - (scrollsVertically() ? _rect.w : _rect.z);
        // Contents that don't fit lie below the visible area, or to its right. The container moves up or left
        // to show them.
        const float way = std::max(hidden, 0.0f);
        bounds = scrollsVertically() ? Bounds{start, start + way} : Bounds{start - way, start};
    }
    return *bounds;
}

float DragContainer::getCurContainerPos() const {
    return _container ? along(_container->transform().localPosition()) : 0;
}

void DragContainer::setCurContainerPos(float val) {
    if (!_container) return;
    _container->transform().localPosition(scrollsVertically() ? engine::Vector3(_containerOffset.x, val, 0)
                                                              : engine::Vector3(val, _containerOffset.y, 0));
}

void DragContainer::onPress(engine::SceneObject& /*go*/, bool state) {
    FrameTimerManager& timers = FrameTimerManager::getInstance();
    if (state) {
        stop();
        startMousePos = along(localPointerPosition());
        startContainerPos = getCurContainerPos();
        return timers.add("Drag", tick, {this, &DragContainer::onEnterFrame}, {.runsWhilePaused = true});
    }
    const FrameTimerManager::OnTick0 drag{this, &DragContainer::onEnterFrame};
    if (!timers.hasFunction(drag, true)) return;  // the drag was stopped, for example by dragable(false)
    timers.removeCallback(drag);
    if (std::abs(getCurContainerPos() - startContainerPos) < near) checkClick();
    checkPosFix();
}

void DragContainer::onEnterFrame(float /*elapsed*/) {
    if (!content) return stop();
    setCurContainerPos(along(localPointerPosition()) - startMousePos + startContainerPos);
}

void DragContainer::checkPosFix() {
    if (!_container) return;
    const float now = getCurContainerPos();
    const float target = std::clamp(now, minPos(), maxPos());
    if (target != now) gotoTargetPos(target);
}

void DragContainer::gotoTargetPos(float pos) {
    _targetPos = pos;
    FrameTimerManager::getInstance().add("onBackPostion", tick, {this, &DragContainer::onBackPostion},
                                         {.runsWhilePaused = true});
}

void DragContainer::onBackPostion(float /*elapsed*/) {
    if (!content) return stop();
    const float way = _targetPos - getCurContainerPos();
    if (std::abs(way) < near) stop();
    setCurContainerPos(std::abs(way) < near ? _targetPos : _targetPos - way * (1 - glideFractionPerTick));
}

void DragContainer::stop() {
    FrameTimerManager& timers = FrameTimerManager::getInstance();
    timers.removeCallback({this, &DragContainer::onEnterFrame});
    timers.removeCallback({this, &DragContainer::onBackPostion});
}

void DragContainer::dragable(bool value) {
    _dragable = value;
    if (dragcollider) dragcollider->enabled(value);
    if (value) return;
    stop();
    checkPosFix();
}

void DragContainer::dispose() {
    DisplayObject::dispose();
    stop();
}

}  // namespace client
