#include "client/ui/controls/SimpleComponent.h"

#include "client/data/PlayerData.h"
#include "client/media/AudioManager.h"
#include "client/ui/controls/CallEachListener.h"
#include "engine/core/Error.h"
#include "engine/core/Log.h"
#include "engine/core/Number.h"
#include "engine/script/CallbackConvert.h"
#include "engine/script/Caller.h"

#include <algorithm>
#include <cmath>

namespace client {
namespace {

using engine::Vector3;

constexpr float pressedScaleFactor = 1.1f;

SimpleComponent::ClickFunction toClickFunction(const engine::script::Table& table,
                                               const engine::script::Function& fun) {
    return engine::script::makeMethodCallback<const SimpleComponent::SceneObject&>(table, fun);
}

}  // namespace

engine::Vector2 offsetToCentre(engine::Pivot pivot, const engine::Vector2& size) {
    const auto pivotIndex = static_cast<int>(pivot);
    return glm::trunc(size / 2.0f) * engine::Vector2(1 - pivotIndex % 3, pivotIndex / 3 - 1);
}

engine::Colour colourFromText(const std::string& text) {
    if (text.empty()) return {0, 0, 0, 1};
    const auto argb = engine::readNumber<std::uint32_t>(text);
    const auto channel = [argb](int shift) { return static_cast<float>(argb >> shift & 255) / 255; };
    return {channel(16), channel(8), channel(0), channel(24)};
}

engine::Colour SimpleComponent::tinted(const engine::Colour& colour) {
    const engine::Colour& tint = PlayerData::getInstance().phpData.color();
    return {colour.r * tint.r, colour.g * tint.g, colour.b * tint.b, colour.a * tint.a};
}

void SimpleComponent::setParent(const engine::Handle<engine::Transform>& transform) {
    UIComponent::setParent(transform);
    updateParent();
}

void SimpleComponent::updateParent() const {
    if (widget) widget->parentChanged();
}

void SimpleComponent::pivot(engine::Pivot value) {
    _pivot = value;
    if (!widget) return;
    widget->pivot(value);
    setLocation(_pos.x, _pos.y, _pos.z);
    resetzBoxPos();
}

void SimpleComponent::alpha(float value) {
    _alpha = value;
    if (widget) widget->alpha(value);
}

void SimpleComponent::SetDimensions(std::int32_t w, std::int32_t h) {
    UIComponent::SetDimensions(w, h);
    if (!widget) return;
    widget->size(w, h);
    resetzBoxPos();
}

void SimpleComponent::setDepth(std::int32_t value) {
    UIComponent::setDepth(value);
    if (widget) widget->depth(value);
}

void SimpleComponent::color(const engine::Colour& value) {
    UIComponent::color(value);
    if (widget) widget->colour(tinted(value));
}

void SimpleComponent::colorStr(const std::string& value) {
    if (value == _colorStr) return;
    const engine::Colour colour = colourFromText(value);
    // Store the text only after colourFromText() has accepted it, because setGray(false) converts it again.
    _colorStr = value;
    if (widget) widget->colour(value.empty() ? colour : tinted(colour));
}

void SimpleComponent::setGray(bool becomesGray) {
    if (becomesGray || !isGray || _colorStr.empty()) return UIComponent::setGray(becomesGray);
    isGray = false;
    _color = oldColor;
    colorStr(std::exchange(_colorStr, {}));
}

void SimpleComponent::mouseEnable(bool value) {
    _mouseEnable = value;
    if (value && widget) return checkListener();
    if (!value && isPressed) updatePressedScale(false);
    if (listener) listener->enabled(value);
    if (box) box->enabled(value);
}

void SimpleComponent::checkListener() {
    if (!widget) return;
    if (!listener || !box) {
        engine::SceneObject& object = widget->object();
        listener = engine::EventListener::of(object);
        listener->press = {this, &SimpleComponent::onPress};
        box = object.getOrAdd<engine::BoxCollider>();
    }
    listener->enabled(_mouseEnable);
    box->enabled(_mouseEnable);
    updateCollider();
}

void SimpleComponent::updateCollider() {
    // A size from setBoxClliderSize() stays when the widget gets another size.
    if (widget) widget->resizesCollider(!_boxSize);
    if (_boxSize) box->size(*_boxSize);
    resetzBoxPos();
}

void SimpleComponent::resetzBoxPos() {
    if (!box) return;
    const engine::Vector2 size = _boxSize ? engine::Vector2(std::trunc(_boxSize->x), std::trunc(_boxSize->y))
                                          : engine::Vector2(_w, _h);
    box->centre(Vector3(offsetToCentre(_pivot, size) + _boxCenterOffset, 0));
}

void SimpleComponent::setBoxClliderCenterOffset(float x, float y) {
    _boxCenterOffset = {x, y};
    resetzBoxPos();
}

void SimpleComponent::setBoxClliderSize(float x, float y, float z) {
    if (!box) return;
    _boxSize = Vector3(x, y, z);
    updateCollider();
}

bool SimpleComponent::checkBounds(const Vector3& point) const {
    if (!content || !box || !box->enabled()) return false;
    const Vector3 localPoint = content->transform().pointToLocal(point) - box->centre();
    return std::abs(localPoint.x) <= box->size().x / 2 && std::abs(localPoint.y) <= box->size().y / 2;
}

void SimpleComponent::addListener(std::vector<ClickFunction>& listeners, const ClickFunction& fun) {
    if (content && !widget) throw engine::ArgumentError("{} has no widget that could be pressed", name());
    checkListener();
    if (!fun)
        engine::log::warn("{}what a press of {} calls is nil", engine::script::callerLocation(), name());
    if (std::ranges::find(listeners, fun) == listeners.end()) listeners.push_back(fun);
}

void SimpleComponent::addClickFuntion(const ClickFunction& fun) {
    addListener(clickListeners.nativeCallbacks, fun);
}

void SimpleComponent::addClickFuntion(const Table& table, const Function& fun) {
    addListener(clickListeners.scriptCallbacks, toClickFunction(table, fun));
}

void SimpleComponent::removeClickFuntion(const Table& table, const Function& fun) {
    std::erase(clickListeners.scriptCallbacks, toClickFunction(table, fun));
}

void SimpleComponent::addMouseUpFuntion(const ClickFunction& fun) {
    addListener(mouseUpListeners.nativeCallbacks, fun);
}

void SimpleComponent::addMouseUpFuntion(const Table& table, const Function& fun) {
    addListener(mouseUpListeners.scriptCallbacks, toClickFunction(table, fun));
}

void SimpleComponent::removeMouseUpFuntion(const Table& table, const Function& fun) {
    std::erase(mouseUpListeners.scriptCallbacks, toClickFunction(table, fun));
}

void SimpleComponent::ClickListeners::call(const SceneObject& obj) const {
    callEachListener({&nativeCallbacks, &scriptCallbacks}, obj);
}

void SimpleComponent::ClickListeners::clear() {
    nativeCallbacks.clear();
    scriptCallbacks.clear();
}

void SimpleComponent::updatePressedScale(bool pressed) const {
    if (clickScale && content)
        content->transform().localScale(pressed ? _scale * pressedScaleFactor : _scale);
}

void SimpleComponent::onPress(engine::SceneObject& obj, bool pressed) {
    const bool wasPressed = std::exchange(isPressed, pressed);
    if (!_mouseEnable) return;
    if (!pressed && !wasPressed) return;  // the press was before the control returned to its pool
    const auto self = shared_from_this();
    const SceneObject pressedObject = obj;
    updatePressedScale(pressed);
    if (!pressed) AudioManager::play(clickSound);
    (pressed ? clickListeners : mouseUpListeners).call(pressedObject);
}

void SimpleComponent::callUIItemClick() {
    const auto self = shared_from_this();
    const SceneObject pressedObject = widget ? SceneObject(widget->object()) : content;
    AudioManager::play(clickSound);
    const bool wasPressed = std::exchange(isPressed, true);
    clickListeners.call(pressedObject);
    if (!isPressed) return;  // a listener has returned the control to its pool
    isPressed = wasPressed;
    mouseUpListeners.call(pressedObject);
}

void SimpleComponent::clearListener() {
    if (box) box->enabled(false);
    if (listener) listener->enabled(false);
    clickListeners.clear();
    mouseUpListeners.clear();
    clickScale = true;
}

void SimpleComponent::doWhenGetOutPool() {
    UIComponent::doWhenGetOutPool();
    if (widget) widget->enabled(true);
    _mouseEnable = true;
}

void SimpleComponent::doWhenReturnPool() {
    if (content) widget = content->get<engine::Widget>();  // scripts may have set another widget
    _colorStr.clear();
    UIComponent::doWhenReturnPool();
    clearListener();
    alpha(1);
    color({});
    pivot(engine::Pivot::centre);
    _boxSize = std::nullopt;
    _mouseEnable = true;
    isPressed = false;
    clickSound = "UIClick";
    _boxCenterOffset = {};
}

}  // namespace client
