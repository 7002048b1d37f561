#include "client/ui/controls/UIComponent.h"

#include "client/core/ContainerUtil.h"
#include "client/core/TweenUtil.h"
#include "client/ui/controls/PoolConnect.h"
#include "engine/app/Clock.h"
#include "engine/scene/Layers.h"
#include "engine/tween/Tween.h"
#include "engine/ui/Widget.h"

#include <utility>

namespace client {
namespace {

constexpr engine::Colour gray{0.5f, 0.5f, 0.5f, 1};
constexpr double minSecondsInPool = 0.5;

template <class... Kinds>
bool isOneOf(const engine::Component& component) {
    return (dynamic_cast<const Kinds*>(&component) || ...);
}

/// Stops the tweens of a pooled control, and removes the components and children that others have added to
/// it. Otherwise the window that reuses the control would get them.
void removeAddedComponentsAndChildren(engine::SceneObject& content) {
    engine::Tween::stopAll(content);
    TweenUtil::stop(content);
    for (engine::Component& component : content.getAll<engine::Component>())
        if (!isOneOf<engine::Transform, PoolConnect, engine::Widget>(component)) component.destroy();
    for (engine::SceneObject& child : content.children()) {
        const auto poolConnect = child.get<PoolConnect>();
        if (!poolConnect || poolConnect->isPool) child.destroy();
    }
}

}  // namespace

void UIComponent::buildShowItem() {
    DisplayObject::buildShowItem();
    if (!content) return;
    pc = content->add<PoolConnect>();
    pc->poolTarget = std::static_pointer_cast<UIComponent>(shared_from_this());
    pc->isPool = _isPool;
}

void UIComponent::setIsPool(bool value) {
    _isPool = value;
    if (pc) pc->isPool = value;
}

void UIComponent::setParent(const SceneObject& parent) {
    _parent = parent;
    setParent(engine::Handle<engine::Transform>(parent->transform()));
}

void UIComponent::SetDimensions(std::int32_t w, std::int32_t h) {
    _w = w;
    _h = h;
}

void UIComponent::color(const engine::Colour& value) {
    _color = oldColor = value;
}

void UIComponent::setGray(bool becomesGray) {
    if (std::exchange(isGray, becomesGray) == becomesGray) return;
    if (!becomesGray) return color(engine::Colour(oldColor));
    const engine::Colour previousColour = _color;
    color(gray);
    oldColor = previousColour;
}

void UIComponent::doWhenGetOutPool() {
    setEnable(true);
}

void UIComponent::doWhenReturnPool() {
    setEnable(false);
    if (content) {
        if (!_isDispose) removeAddedComponentsAndChildren(*content);
        content->layer(engine::layer::ui);
        content->tag("Untagged");
        content->parent(ContainerUtil::getConainer("pool"), engine::Keep::localTransform);
    }
    setLocation(0, 0, 0);
    setScale(1, 1, 1);
    setRot(0, 0, 0, 1);
    setDepth(0);
    setGray(false);
    _color = oldColor = {};
}

void UIComponent::resetChildControl(UIComponent& childControl) const {
    childControl.doWhenReturnPool();
    if (content && childControl.content) {
        childControl.setParent(content);
        childControl.name(std::string(childControl.getPoolType()->name()));
    }
    childControl.doWhenGetOutPool();
}

void UIComponent::dispose() {
    // Keeps the control alive during this function, because its scene object may own the last pointer to it.
    const auto self = shared_from_this();
    if (std::exchange(_isDispose, true)) return;
    doWhenReturnPool();
    DisplayObject::dispose();
}

void UIComponent::setReturnTime() {
    returnTime = engine::Clock::getInstance().realTime();
}

bool UIComponent::checkGetInternval() const {
    return engine::Clock::getInstance().realTime() - returnTime > minSecondsInPool;
}

}  // namespace client
