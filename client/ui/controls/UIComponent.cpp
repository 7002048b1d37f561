#include "client/ui/controls/UIComponent.h"

#include "client/core/ContainerUtil.h"
#include "client/ui/controls/PoolConnect.h"
#include "engine/app/Clock.h"
#include "engine/scene/Layers.h"

#include <utility>

namespace client {
namespace {

constexpr engine::Colour gray{0.5f, 0.5f, 0.5f, 1};
constexpr double secondsInPool = 0.5;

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
    setParent(engine::Handle<engine::Transform>(parent->transform()));
}

void UIComponent::SetDimensions(std::int32_t w, std::int32_t h) {
    _w = w;
    _h = h;
}

void UIComponent::color(const engine::Colour& value) {
    _color = oldColor = value;
}

void UIComponent::setGray(bool show) {
    if (std::exchange(isGray, show) == show) return;
    if (!show) return color(engine::Colour(oldColor));
    const engine::Colour before = _color;
    color(gray);
    oldColor = before;
}

void UIComponent::doWhenGetOutPool() {
    setEnable(true);
}

void UIComponent::doWhenReturnPool() {
    setEnable(false);
    if (content) {
        engine::Transform& place = content->transform();
        place.localPosition({0, 0, 0});
        place.localRotation({});
        place.localScale({1, 1, 1});
        content->layer(engine::layer::ui);
        content->parent(ContainerUtil::getConainer("pool"), engine::Keep::localPlacement);
    }
    setGray(false);
    oldColor = {};
}

void UIComponent::dispose() {
    // It may be held by nothing but its scene object.
    const auto self = shared_from_this();
    if (_isDispose) return;
    doWhenReturnPool();
    DisplayObject::dispose();
    _isDispose = true;
}

void UIComponent::setReturnTime() {
    returnTime = engine::Clock::getInstance().realTime();
}

bool UIComponent::checkGetInternval() const {
    return engine::Clock::getInstance().realTime() - returnTime > secondsInPool;
}

}  // namespace client
