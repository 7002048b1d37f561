#include "engine/render/Camera.h"

#include "engine/core/Log.h"
#include "engine/device/Screen.h"
#include "engine/render/DrawList.h"
#include "engine/render/RenderTexture.h"
#include "engine/render/gl/GlDevice.h"

#include <glm/ext/matrix_clip_space.hpp>
#include <glm/trigonometric.hpp>

#include <algorithm>
#include <cmath>
#include <optional>
#include <utility>

namespace engine {
namespace {

constexpr std::string_view mainCameraTag = "MainCamera";

/// All live cameras, in the order in which they became live.
std::vector<Handle<Camera>>& cameras() {
    static std::vector<Handle<Camera>>& instance = *new std::vector<Handle<Camera>>;
    return instance;
}

}  // namespace

Handle<Camera> Camera::main() {
    for (const Handle<Camera>& camera : cameras())
        if (camera && camera->object().tag() == mainCameraTag) return camera;
    return nullptr;
}

Found<Camera> Camera::all() {
    return Found<Camera>(cameras());
}

void Camera::onEnabled() {
    cameras().emplace_back(this);
}
void Camera::onDisabled() {
    std::erase(cameras(), Handle<Camera>(this));
}

void Camera::removeOverlaysExcept(const Handle<Camera>& overlay) {
    std::erase_if(stack, [&](const Handle<Camera>& other) { return other != overlay; });
}

Vector2 Camera::pixels() const {
    // An overlay camera draws to the same screen or texture as its base camera.
    const auto isThisCamera = [this](const Handle<Camera>& other) { return other.get() == this; };
    if (isOverlay)
        for (const Handle<Camera>& base : cameras())
            if (base && !base->isOverlay && std::ranges::any_of(base->stack, isThisCamera))
                return base->pixels();
    const Screen& screen = Screen::getInstance();
    return target ? Vector2(target->width(), target->height()) : Vector2(screen.width(), screen.height());
}

/// Half the width and height of the area that the camera sees at this distance.
Vector2 Camera::extent(float distance, const Vector2& pixels) const {
    const float height =
        isOrthographic ? orthographicSize : distance * std::tan(glm::radians(fieldOfView) / 2);
    return {height * pixels.x / pixels.y, height};
}

Vector3 Camera::viewToWorld(const Vector2& place, float distance) const {
    const Vector2 offset = (place * 2.0f - 1.0f) * extent(distance, pixels());
    return transform().position() + transform().rotation() * Vector3(offset, distance);
}

Vector3 Camera::screenToWorld(const Vector3& point) const {
    return viewToWorld(Vector2(point) / pixels(), point.z);
}

Vector3 Camera::worldToScreen(const Vector3& point) const {
    const Vector3 seen = transform().rotation().inverse() * (point - transform().position());
    // A point exactly beside the camera has no position in the picture, and would cause a division by zero.
    // This distance gives it a position far outside.
    const float distance = std::abs(seen.z) < 1e-6f ? 1e-6f : seen.z;
    const Vector2 size = pixels();
    const Vector2 place = Vector2(seen) / extent(distance, size) * 0.5f + 0.5f;
    return {place * size, seen.z};
}

Ray Camera::rayThrough(const Vector2& point) const {
    const Vector3 start = screenToWorld({point, nearPlane});
    return {start, normalized(isOrthographic ? transform().forward()
                                             : screenToWorld({point, nearPlane + 1}) - start)};
}

void Camera::drawNow(const Handle<Shader>& overrideShader) const {
    GlDevice* const device = GlDevice::current();
    if (!device || !target) return;
    device->begin(*target, 1);
    if (clear != Clear::nothing)
        device->clear(clear == Clear::depth ? std::nullopt : std::optional(background));
    device->draw(DrawList(*this), false, overrideShader.get());
    device->finish();
}

Matrix Camera::view() const {
    Matrix flipZ(1);
    flipZ[2][2] = -1;
    return flipZ * inverse(placement(transform().position(), transform().rotation(), {1, 1, 1}));
}

Matrix Camera::projection(const Vector2& pixels) const {
    const float near = isOrthographic ? nearPlane : std::max(nearPlane, 0.001f);
    // The far plane is at most this far behind the near one. All that can be seen is nearer, and a longer
    // range would make the depth buffer too coarse.
    constexpr float maxDepthRange = 1e5f;
    float far = std::min(farPlane, near + maxDepthRange);
    if (!(far > near)) {
        if (!std::exchange(hasWarnedAboutFarPlane, true))
            log::warn("camera \"{}\": its far plane {} doesn't lie behind the near one {}, so it is left out",
                      object().name(), farPlane, near);
        far = near + maxDepthRange;
    }
    if (isOrthographic) {
        const Vector2 half = extent(0, pixels);
        return glm::orthoRH_NO(-half.x, half.x, -half.y, half.y, near, far);
    }
    return glm::perspectiveRH_NO(glm::radians(std::clamp(fieldOfView, 0.01f, 179.0f)), pixels.x / pixels.y,
                                 near, far);
}

}  // namespace engine
