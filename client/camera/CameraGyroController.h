#pragma once

#include "engine/core/Handle.h"
#include "engine/math/Rotation.h"
#include "engine/math/Vector.h"
#include "engine/scene/Component.h"

namespace client {

/// A component of the main camera. When the player turns the phone, the camera swings a little around a point
/// in front of it, and then returns to its rest pose. The `follower`, an object close to the camera, swings
/// with it. Without a follower nothing moves. The scene sets the follower and the rest pose of both.
/// `CameraControl::setGyroEnable()` switches the swinging on and off. Angles are in degrees.
class CameraGyroController final : public engine::Component {
public:
    /// The camera's rotation and position at rest, relative to its parent. The camera swings only while it is
    /// turned at most 3 degrees to the left or right of this rotation.
    engine::Vector3 initEuler{};
    engine::Vector3 initLocation{};
    engine::Handle<engine::Transform> follower;
    /// The rotation to which the camera and its follower return. It changes together with `initEuler`.
    static inline engine::Rotation initMainSceneCameraRotation = engine::Rotation::fromEuler({0, -134, 0});

    // Points of the world around which the camera and the follower swing. The two scales say how much
    // the phone's turns around its x and y axis count for the direction of the swing.
    engine::Vector3 aroundP{3, 1.45f, -3};
    engine::Vector3 aroundP1{0, 1.45f, 0};
    float vertRotateRateScale = 0.1f;
    float horiRotateRateScale = 0.1f;
    /// Radians per second. A phone that turns faster counts as turning at this rate.
    float maxRotateRate = 3.1415927f;

    // How fast the camera and the follower return to their rest pose. With 0.1, they move by a tenth of the
    // remaining distance in each frame. While the phone turns, they return up to twice as fast.
    float restoreRate = 0.1f;
    float restoreRateFollower = 0.3f;

    /// Makes the camera's current pose its rest pose, and lets it swing around the hero. The object
    /// "camFollower" becomes the follower; without it, this function does nothing. The follower gets the
    /// camera's local position and rotation. So its parent must stand at the same place as the camera's
    /// parent.
    void storeRestPose();

protected:
    void onDisabled() override;
    void onUpdate() override;
    void onLateUpdate() override;

private:
    void restoreRestPose();
    bool canMove() const;
    void CameraRotateControl();

    engine::Vector3 lastInitEuler{};
    float factor = 1;  ///< how fast the phone turned last, from 0 to 1; 1 means maxRotateRate
};

}  // namespace client
