#pragma once

#include "engine/core/Handle.h"
#include "engine/math/Rotation.h"
#include "engine/math/Vector.h"
#include "engine/scene/Component.h"

namespace client {

/// On the camera of the world: the phone's turning swings the view a little, around a point before it, and
/// then it springs back. Something that hangs close before the camera swings with it; without that, nothing
/// moves. The scene says what that is and where both rest.
/// `CameraControl::setGyroEnable()` switches it on and off. Angles are degrees.
class CameraGyroController final : public engine::Component {
public:
    /// At rest, within the parent. It doesn't swing while it looks elsewhere.
    engine::Vector3 initEuler{};
    engine::Vector3 initLocation{};
    engine::Handle<engine::Transform> follower;
    /// How the camera of the main scene stands.
    static inline engine::Rotation initMainSceneCameraRotation = engine::Rotation::fromEuler({0, -134, 0});

    // Around which points of the world they swing, and how far with each axis of the phone.
    engine::Vector3 aroundP{3, 1.45f, -3};
    engine::Vector3 aroundP1{0, 1.45f, 0};
    float vertRotateRateScale = 0.1f;
    float horiRotateRateScale = 0.1f;
    float maxRotateRate = 3.1415927f;  ///< in radians a second; whatever is faster counts as much

    // The part of the way that they spring back in each frame; up to twice as much while they swing.
    float restoreRate = 0.1f;
    float restoreRateFollower = 0.3f;

    /// In a scene with an object "camFollower", which swings with the camera, that one rests where it stands
    /// now and swings around the hero. That follower lies in an object that stands where the camera looks;
    /// what hangs on it is seen from the camera, so [0, 0, 2] is 2 steps before it.
    void restHere();

protected:
    void onDisabled() override;
    void onUpdate() override;
    void onLateUpdate() override;

private:
    void goToRest();
    bool canMove() const;
    void CameraRotateControl();

    engine::Vector3 lastInitEuler{};
    float factor = 1;  ///< how strong the latest swing was, up to 1
};

}  // namespace client
