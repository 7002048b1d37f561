#include "client/world/Joystick.h"

#include "client/core/GlobalVar.h"
#include "engine/assets/Asset.h"
#include "engine/input/Input.h"
#include "engine/physics/BoxCollider.h"
#include "engine/render/Camera.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/EventCamera.h"
#include "engine/ui/EventListener.h"
#include "engine/ui/Picture.h"

#include <glm/geometric.hpp>

#include <algorithm>
#include <utility>

namespace client {

using engine::SceneObject;
using engine::Vector2;
using engine::Vector3;

namespace {

constexpr float maxKnobDistance = 80;  ///< in units of the user interface

/// A white disc.
engine::Texture& makeDiscTexture() {
    constexpr int size = 128;
    engine::Image image(size, size);
    for (int y = 0; y < size; ++y)
        for (int x = 0; x < size; ++x) {
            const float distanceFromMiddle = glm::length(Vector2(x, y) - Vector2(size - 1) * 0.5f);
            image.pixel(x, y, {1, 1, 1, std::clamp(size * 0.5f - 1 - distanceFromMiddle, 0.0f, 1.0f)});
        }
    return engine::Texture::make(std::move(image));
}

void showDisc(SceneObject& object, engine::Texture& texture, float radius, int depth, float alpha) {
    auto& picture = object.add<engine::Picture>();
    picture.texture(texture);
    picture.size(static_cast<int>(radius * 2), static_cast<int>(radius * 2));
    picture.depth(depth);
    picture.colour({1, 1, 1, alpha});
}

}  // namespace

void Joystick::onCreated() {
    engine::Texture& texture = makeDiscTexture();
    showDisc(object(), texture, maxKnobDistance * 1.5f, 0, 0.25f);
    SceneObject& knobObject = SceneObject::make("knob", object());
    knobObject.layer(object().layer());
    showDisc(knobObject, texture, maxKnobDistance * 0.6f, 1, 0.6f);
    knob = knobObject.transform();
    object().add<engine::BoxCollider>();
    object().get<engine::Picture>()->resizesCollider(true);
    engine::EventListener::of(object()).press = {this, &Joystick::onPress};
}

void Joystick::onPress(SceneObject& /*pressed*/, bool isDown) {
    isPressed = isDown;
    if (isDown) {
        touchId = engine::EventListener::currentTouchId();
        dragStart = fingerPosition();
        return;
    }
    isLocation = false;
    position = {};
    if (knob) knob->localPosition({});
}

void Joystick::onUpdate() {
    if (!isPressed) return;
    const Vector2 knobOffset = (fingerPosition() - dragStart) / maxKnobDistance;
    const float length = glm::length(knobOffset);
    constexpr float deadZone = 0.1f;
    isLocation = length > deadZone;
    position = isLocation ? knobOffset / std::max(length, 1.0f) : Vector2();
    if (knob) knob->localPosition({position * maxKnobDistance, 0});
}

/// Where the finger is, in this object's space.
Vector2 Joystick::fingerPosition() const {
    const engine::Input& input = engine::Input::getInstance();
    const auto heldTouch = std::ranges::find(input.touches(), touchId, &engine::Touch::finger);
    const Vector2 pixel = heldTouch == input.touches().end() ? input.pointer() : heldTouch->position;
    const auto eventCamera = GlobalVar::uiCam2D();
    const auto camera = eventCamera ? eventCamera->camera() : nullptr;
    return Vector2(transform().pointToLocal(camera ? camera->screenToWorld({pixel, 0}) : Vector3(pixel, 0)));
}

}  // namespace client
