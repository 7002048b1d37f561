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

constexpr float reach = 80;  ///< how far the joystick's knob can move, in units of the user interface

/// A white disc.
engine::Texture& disc() {
    constexpr int size = 128;
    engine::Image picture(size, size);
    for (int y = 0; y < size; ++y)
        for (int x = 0; x < size; ++x) {
            const float distanceFromMiddle = glm::length(Vector2(x, y) - Vector2(size - 1) * 0.5f);
            picture.pixel(x, y, {1, 1, 1, std::clamp(size * 0.5f - 1 - distanceFromMiddle, 0.0f, 1.0f)});
        }
    return engine::Texture::make(std::move(picture));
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
    engine::Texture& texture = disc();
    showDisc(object(), texture, reach * 1.5f, 0, 0.25f);
    SceneObject& inner = SceneObject::make("knob", object());
    inner.layer(object().layer());
    showDisc(inner, texture, reach * 0.6f, 1, 0.6f);
    knob = inner.transform();
    object().add<engine::BoxCollider>();
    object().get<engine::Picture>()->resizesCollider(true);
    engine::EventListener::of(object()).press = {this, &Joystick::onPress};
}

void Joystick::onPress(SceneObject& /*pressed*/, bool isDown) {
    isPressed = isDown;
    if (isDown) {
        touch = engine::EventListener::touch();
        begin = finger();
        return;
    }
    isLocation = false;
    position = {};
    if (knob) knob->localPosition({});
}

void Joystick::onUpdate() {
    if (!isPressed) return;
    const Vector2 way = (finger() - begin) / reach;
    const float length = glm::length(way);
    constexpr float still = 0.1f;
    isLocation = length > still;
    position = isLocation ? way / std::max(length, 1.0f) : Vector2();
    if (knob) knob->localPosition({position * reach, 0});
}

/// Where the finger is, in this object's space.
Vector2 Joystick::finger() const {
    const engine::Input& input = engine::Input::getInstance();
    const auto held = std::ranges::find(input.touches(), touch, &engine::Touch::finger);
    const Vector2 pixel = held == input.touches().end() ? input.pointer() : held->position;
    const auto events = GlobalVar::uiCam2D();
    const auto camera = events ? events->camera() : nullptr;
    return Vector2(transform().pointToLocal(camera ? camera->screenToWorld({pixel, 0}) : Vector3(pixel, 0)));
}

}  // namespace client
