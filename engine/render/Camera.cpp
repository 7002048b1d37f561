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

SearchResults<Camera> Camera::all() {
    return SearchResults<Camera>(cameras());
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

Vector2 Camera::pictureSize() const {
    // An overlay camera draws to the same screen or texture as its base camera.
    const auto isThisCamera = [this](const Handle<Camera>& other) { return other.get() == this; };
    if (isOverlay)
        for (const Handle<Camera>& base : cameras())
            if (base && !base->isOverlay && std::ranges::any_of(base->stack, isThisCamera))
                return base->pictureSize();
    const Screen& screen = Screen::getInstance();
    return target ? Vector2(target->width(), target->height()) : Vector2(screen.width(), screen.height());
}

/// Half the width and height of the area that the camera sees at this distance.
Vector2 Camera::halfVisibleSize(float distance, const Vector2& sizeInPixels) const {
    const float halfHeight =
        isOrthographic ? orthographicSize : distance * std::tan(glm::radians(fieldOfView) / 2);
    return {halfHeight * sizeInPixels.x / sizeInPixels.y, halfHeight};
}

Vector3 Camera::viewportToWorld(const Vector2& viewportPoint, float distance) const {
    const Vector2 offset = (viewportPoint * 2.0f - 1.0f) * halfVisibleSize(distance, pictureSize());
    return transform().position() + transform().rotation() * Vector3(offset, distance);
}

Vector3 Camera::screenToWorld(const Vector3& point) const {
    return viewportToWorld(Vector2(point) / pictureSize(), point.z);
}

Vector3 Camera::worldToScreen(const Vector3& point) const {
    const Vector3 cameraSpacePoint = transform().rotation().inverse() * (point - transform().position());
    // A point exactly beside the camera has no position in the picture, and would cause a division by zero.
    // This distance gives it a position far outside.
    const float distance = std::abs(cameraSpacePoint.z) < 1e-6f ? 1e-6f : cameraSpacePoint.z;
    const Vector2 size = pictureSize();
    const Vector2 viewportPoint = Vector2(cameraSpacePoint) / halfVisibleSize(distance, size) * 0.5f + 0.5f;
    return {viewportPoint * size, cameraSpacePoint.z};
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

Matrix Camera::viewMatrix() const {
    Matrix flipZ(1);
    flipZ[2][2] = -1;
    return flipZ * inverse(composeMatrix(transform().position(), transform().rotation(), {1, 1, 1}));
}

Matrix Camera::projectionMatrix(const Vector2& sizeInPixels) const {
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
        const Vector2 halfSize = halfVisibleSize(0, sizeInPixels);
        return glm::orthoRH_NO(-halfSize.x, halfSize.x, -halfSize.y, halfSize.y, near, far);
    }
    return glm::perspectiveRH_NO(glm::radians(std::clamp(fieldOfView, 0.01f, 179.0f)),
                                 sizeInPixels.x / sizeInPixels.y, near, far);
}

}  // namespace engine
