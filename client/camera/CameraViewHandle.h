#pragma once

#include "client/camera/HoverController.h"
#include "engine/core/Handle.h"
#include "engine/core/Shared.h"

#include <cstdint>

namespace engine {
class Transform;
}

namespace client {

/// Lets the main camera orbit the object "camRoot", to which it is attached, and look at it. Angles and
/// distance may be set before there is a camera, and apply as soon as there is one. Angles are in degrees.
/// Main thread only.
class CameraViewHandle : public engine::Shared {
public:
    /// To be called once per frame. Turns the camera a step towards the angles that were set.
    void enterFrame();

    /// With `force`, the camera jumps to these angles instead of turning there.
    void updateDefault(float panAngle, float tiltAngle, float newDistance, float minDis, float maxDis,
                       bool force);
    void rotCamTo(float panAngle, float tiltAngle, std::int32_t steps);
    float panAngle() const { return hc.panAngle(); }
    float tiltAngle() const { return hc.tiltAngle(); }
    float distance() const { return hc.distance; }

    /// True if two fingers have moved apart, from the old positions oldPosition1 and oldPosition2 to the new
    /// ones newPosition1 and newPosition2.
    static bool isEnlarge(const engine::Vector2& oldPosition1, const engine::Vector2& oldPosition2,
                          const engine::Vector2& newPosition1, const engine::Vector2& newPosition2);
    /// Moves the camera a small step away from camRoot (true) or towards it (false). Has no effect after
    /// CameraControl::updateViewHandle(), which allows only one distance.
    void ChangeFielofView(bool isMagnify);

private:
    void update(bool force);

    engine::Handle<engine::Transform> camera;
    HoverController hc{-170, 0, 60};
    float minDis = 2;
    float maxDis = 38;
};

}  // namespace client
