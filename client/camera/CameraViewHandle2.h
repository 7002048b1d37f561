#pragma once

#include "engine/core/Callback.h"
#include "engine/core/Handle.h"
#include "engine/math/Vector.h"
#include "engine/scene/Component.h"

#include <vector>

namespace engine {
struct Touch;
}

namespace client {

/// Moves a camera that looks at the model "ModelPlayer". The player turns the camera around the model with
/// one finger, and zooms with two. CameraToTarget() moves it to given angles, until the player turns it or
/// zooms.
///
/// In these names, "field of view" or "fov" means the distance from the model, from 3 to 20. Angles are in
/// degrees: X is the camera's angle above the ground, Y its angle around the model. Delays are in seconds of
/// game time.
class CameraViewHandle2 final : public engine::Component {
public:
    static constexpr float NORMAL_FIELOFVIEW = 8;
    static constexpr float MAX_FIELOFVIEW = 20;
    static constexpr float MIN_FIELOFVIEW = 3;
    static constexpr float MAX_ANGLE_X = 75;
    static constexpr float MIN_ANGLE_X = 10;

    /// True while the player or CameraToTarget() moves the camera.
    bool isOperCamera = false;

    // The distance between the camera and the model.
    float cameraFieldOfView() const { return distance; }
    /// Sets the permanent distance, to which SetFov() and RestortLastSlideFieldOfView() return.
    void cameraFieldOfView(float value);
    /// Sets a temporary distance, which applies when the camera moves next.
    void cameraFieldOfViewNotLastSave(float value) { distance = value; }
    void ChangeFielofView(bool isMagnify, float step, bool isLastSave);
    /// Sets a temporary distance for `restorTime` seconds; 0 counts as 1.
    void SetFov(float delay, float targetFov, float restorTime);
    void SetFovDiffValue(float delay, float fovDiffValue, float restorTime);
    using FovEndCallback = engine::Callback<void(float tweenStep)>;
    /// Changes the temporary distance gradually: by `tweenStep` every 0.03 seconds.
    void TweenToFOV(float delay, float targetFOV, float tweenStep, const FovEndCallback& fovEndCall = {});
    void TweenToFOVDiffValue(float delay, float fovDiffValue, float tweenStep,
                             const FovEndCallback& fovEndCall = {});
    void RestortNormalFieldOfView(float tweenStep);
    void RestortLastSlideFieldOfView(float tweenStep);
    void DelectInvoke();

    // Turning the camera around the model.
    void UpdateRotateMove(float currAngleX, float currAngleY);
    /// Turns the camera by one step of a fixed size. Only the signs of the arguments are used.
    void UpdateRotateMoveStep(float axisX, float axisY);
    void rotate();
    void NowRestoreNormalCamera();

    /// Lets the camera glide to these angles and this distance. The larger toSleep and toFovSleep are, the
    /// faster it glides. The target of the previous glide is ignored, even if the player has turned the
    /// camera since.
    void CameraToTarget(float toAngleX, float toAngleY, float toFov, float toSleep = 3, float toFovSleep = 3);
    /// Ends the glide of CameraToTarget() and ignores new ones until the player lifts his finger.
    void PauseCameraTo();
    void RecoverCameraTo();
    /// With true, CameraToTarget() is ignored, also while no finger touches the screen. With false, it works
    /// again.
    void SetNotCheckMoveOver(bool isBlocked);

protected:
    void onStarted() override;
    void onFixedStep() override;

private:
    void _RotateMove(float currAngleX, float currAngleY);
    void _SetFov0();
    void _SetLastSlideFieldOfView();
    void _TweenToFOV0();
    void _TweenToFov();
    void _CameraToTargetFrame();
    void _clearCameraToTargetFrame();
    void updateTouchingFingers(const std::vector<engine::Touch>& touches);
    void checkPinch(const std::vector<engine::Touch>& touches);
    void _MoveCheck(const std::vector<engine::Touch>& touches);

    engine::Handle<engine::Transform> player;
    engine::Vector2 normalAngle{12.3f, 176.1f};
    float distance = NORMAL_FIELOFVIEW;
    float _lastSlideFieldOfView = NORMAL_FIELOFVIEW;

    float now_TargetFov = NORMAL_FIELOFVIEW;
    float now_restorTime = 0;
    float tweenTargetFov = 0;
    float tweenStep = 1;
    bool tweenIsMagnify = false;
    FovEndCallback tweenFovEndCall;

    bool isCameraToTarget = false;
    engine::Vector3 cameraToTarget{};  ///< x and y: target angles; z: target distance from the model
    float cameraToSleep = 3;
    float cameraToFovSleep = 3;
    bool isPauseNewCameraTo = false;
    bool isNotCheckMoveOver = false;

    // The fingers that touch the screen. Positions are in pixels.
    std::vector<int> touchValidCount;  ///< ids of the fingers on the screen
    bool isPinching = false;
    engine::Vector2 oldPosition1, oldPosition2;
    int moveFingerId = -1;      ///< the finger that turns the camera; -1 for none
    bool isMove = false;        ///< that finger has moved far enough to turn the camera
    engine::Vector2 oldMove;    ///< position from which the drag is measured
    engine::Vector2 oldUpMove;  ///< previous position of that finger
    engine::Vector2 oldAngle;   ///< the camera's angles when that finger was at oldMove
};

}  // namespace client
