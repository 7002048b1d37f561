#pragma once

#include "engine/core/Members.h"
#include "engine/render/Camera.h"
#include "engine/render/RenderTexture.h"

namespace engine {

consteval auto cameraMembers() {
    return Members<Camera>()
        .field<&Camera::isOrthographic>("isOrthographic")
        .field<&Camera::fieldOfView>("fieldOfView")
        .field<&Camera::orthographicSize>("orthographicSize")
        .field<&Camera::nearPlane>("nearPlane")
        .field<&Camera::farPlane>("farPlane")
        .field<&Camera::layers>("layers")
        .field<&Camera::clear>("clear")
        .field<&Camera::background>("background")
        .field<&Camera::depth>("depth")
        .field<&Camera::isOverlay>("isOverlay")
        .field<&Camera::stack>("stack")
        .field<&Camera::target>("target");
}

}  // namespace engine
