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

/// For a camera that looks at one model, "ModelPlayer": one finger leads it around the model, two fingers
/// bring it nearer or take it away. CameraToTarget() sends it somewhere, until the player moves it.
///
/// Here a "field of view" is the distance from the model, from 3 to 20. Angles are degrees, X up and Y around
/// the model; delays are seconds of game time.
class CameraViewHandle2 final : public engine::Component {
public:
    static constexpr float NORMAL_FIELOFVIEW = 8;
    static constexpr float MAX_FIELOFVIEW = 20;
    static constexpr float MIN_FIELOFVIEW = 3;
    static constexpr float MAX_ANGLE_X = 75;
    static constexpr float MIN_ANGLE_X = 10;

    /// True while the player or CameraToTarget() moves the camera.
    bool isOperCamera = false;

    // How far away it is.
    float cameraFieldOfView() const { return distance; }
    /// Also sets the distance to which the camera comes back after a temporary one.
    void cameraFieldOfView(float value);
    /// Sets a temporary distance. It is seen when the camera moves next.
    void cameraFieldOfViewNotLastSave(float value) { distance = value; }
    void ChangeFielofView(bool isMagnify, float step, bool isLastSave);
    /// Sets a temporary distance for `restorTime` seconds; 0 counts as 1.
    void SetFov(float delay, float targetFov, float restorTime);
    void SetFovDiffValue(float delay, float fovDiffValue, float restorTime);
    using FovEndCall = engine::Callback<void(float tweenStep)>;
    /// Changes the distance gradually, by `tweenStep` at a time.
    void TweenToFOV(float delay, float targetFOV, float tweenStep, const FovEndCall& fovEndCall = {});
    void TweenToFOVDiffValue(float delay, float fovDiffValue, float tweenStep,
                             const FovEndCall& fovEndCall = {});
    void RestortNormalFieldOfView(float tweenStep);
    void RestortLastSlideFieldOfView(float tweenStep);
    void DelectInvoke();

    // Around the model.
    void UpdateRotateMove(float currAngleX, float currAngleY);
    /// As keys do it: only the signs count.
    void UpdateRotateMoveStep(float axisX, float axisY);
    void rotate();
    void NowRestoreNormalCamera();

    /// Glides to these angles and this distance, the faster the larger the two last numbers are.
    void CameraToTarget(float toAngleX, float toAngleY, float toFov, float toSleep = 3, float toFovSleep = 3);
    /// Ends the glide and refuses new ones until the player lifts his finger.
    void PauseCameraTo();
    void RecoverCameraTo();
    /// With true, glides are refused also after that; with false they are allowed again.
    void SetNotCheckMoveOver(bool isTrue);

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
    void checkTouches(const std::vector<engine::Touch>& touches);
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
    FovEndCall tweenFovEndCall;

    bool isCameraToTarget = false;
    engine::Vector3 cameraToTarget{};  ///< the two angles and the distance
    float cameraToSleep = 3;
    float cameraToFovSleep = 3;
    bool isPauseNewCameraTo = false;
    bool isNotCheckMoveOver = false;

    // The player's fingers, in pixels.
    std::vector<int> touchValidCount;  ///< numbers of the fingers that are down
    bool isPinching = false;
    engine::Vector2 oldPosition1, oldPosition2;
    int moveFingerId = -1;      ///< that leads the camera
    bool isMove = false;        ///< it has gone far enough for that
    engine::Vector2 oldMove;    ///< where it began
    engine::Vector2 oldUpMove;  ///< where it was last
    engine::Vector2 oldAngle;   ///< of the camera, when it began
};

}  // namespace client
