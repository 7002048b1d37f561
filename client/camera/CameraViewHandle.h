#pragma once

#include "client/camera/HoverController.h"
#include "engine/core/Handle.h"
#include "engine/core/Shared.h"

#include <cstdint>

namespace engine {
class Transform;
}

namespace client {

/// Lets the camera of the world orbit the rig that it hangs on, and look at it. What is set before there is a
/// camera applies as soon as there is one. Angles in degrees. Main thread only.
class CameraViewHandle : public engine::Shared {
public:
    /// To be called once per frame. Moves the camera on towards the angles that were set.
    void enterFrame();

    /// With `force` the camera is there at once.
    void updateDefault(float panAngle, float tiltAngle, float dis, float minDis, float maxDis, bool force);
    void rotCamTo(float panAngle, float tiltAngle, std::int32_t steps);
    float panAngle() const { return hc.panAngle(); }
    float tiltAngle() const { return hc.tiltAngle(); }
    float distance() const { return hc.distance; }

    /// Whether two fingers have moved apart, from the old places oP1 and oP2 to the new ones.
    static bool isEnlarge(const engine::Vector2& oP1, const engine::Vector2& oP2, const engine::Vector2& nP1,
                          const engine::Vector2& nP2);
    /// Moves the camera a small step away from the rig, or with false nearer.
    void ChangeFielofView(bool isMagnify);

private:
    void update(bool force);

    engine::Handle<engine::Transform> camera;
    HoverController hc{-170, 0, 60};
    float minDis = 2;
    float maxDis = 38;
};

}  // namespace client
