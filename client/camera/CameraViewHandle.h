#pragma once

#include "client/camera/HoverController.h"
#include "engine/core/Handle.h"
#include "engine/core/Shared.h"

#include <cstdint>

namespace engine {
class Transform;
}

namespace client {

/// Lets the camera of the world orbit the rig that it hangs on, and look there. What is asked of it before
/// there is a camera is how that one starts. Angles in degrees. Main thread only.
class CameraViewHandle : public engine::Shared {
public:
    /// Once in a frame: the camera goes on to where it is wanted.
    void enterFrame();

    /// Forced, it is there at once.
    void updateDefault(float panAngle, float tiltAngle, float dis, float minDis, float maxDis, bool force);
    void rotCamTo(float panAngle, float tiltAngle, std::int32_t steps);
    float panAngle() const { return hc.panAngle(); }
    float tiltAngle() const { return hc.tiltAngle(); }
    float distance() const { return hc.distance; }

    /// Two fingers have moved apart: from the old places to the new ones.
    static bool isEnlarge(const engine::Vector2& oP1, const engine::Vector2& oP2, const engine::Vector2& nP1,
                          const engine::Vector2& nP2);
    /// A small step away from the middle, or nearer.
    void ChangeFielofView(bool isMagnify);

private:
    void update(bool force);

    engine::Handle<engine::Transform> camera;
    HoverController hc{-170, 0, 60};
    float minDis = 2;
    float maxDis = 38;
};

}  // namespace client
