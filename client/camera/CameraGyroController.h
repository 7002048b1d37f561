#pragma once

#include "engine/core/Handle.h"
#include "engine/math/Rotation.h"
#include "engine/math/Vector.h"
#include "engine/scene/Component.h"

namespace client {

/// For the camera of the world: when the phone turns, the view swings a little around a point in front of the
/// camera, and then springs back. The follower, an object close to the camera, swings with it; without one
/// nothing moves. The scene sets the follower and where both rest.
/// `CameraControl::setGyroEnable()` switches it on and off. Angles are degrees.
class CameraGyroController final : public engine::Component {
public:
    /// The camera at rest, relative to its parent. While it looks elsewhere, it doesn't swing.
    engine::Vector3 initEuler{};
    engine::Vector3 initLocation{};
    engine::Handle<engine::Transform> follower;
    /// The rotation at rest of the main scene's camera.
    static inline engine::Rotation initMainSceneCameraRotation = engine::Rotation::fromEuler({0, -134, 0});

    // Around which points of the world they swing, and how far with each axis of the phone.
    engine::Vector3 aroundP{3, 1.45f, -3};
    engine::Vector3 aroundP1{0, 1.45f, 0};
    float vertRotateRateScale = 0.1f;
    float horiRotateRateScale = 0.1f;
    float maxRotateRate = 3.1415927f;  ///< in radians per second; faster turns count as this

    // The part of the way that they spring back in each frame; up to twice as much while they swing.
    float restoreRate = 0.1f;
    float restoreRateFollower = 0.3f;

    /// Lets the camera rest where it stands now, and swing around the hero. Only in scenes with an object
    /// "camFollower", which becomes the follower. It gets the camera's local position and rotation, so its
    /// parent has to stand where the camera's parent does: at the point at which the camera looks. A child at
    /// [0, 0, 2] is then 2 units in front of the camera.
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
    float factor = 1;  ///< how strong the latest swing was, up to 1
};

}  // namespace client
