#include "client/camera/CameraViewHandle2.h"

#include "client/camera/CameraViewHandle.h"
#include "client/world/Joystick.h"
#include "engine/app/Clock.h"
#include "engine/core/Log.h"
#include "engine/input/Input.h"
#include "engine/math/Blend.h"
#include "engine/render/Camera.h"
#include "engine/scene/Scenes.h"

#include <glm/geometric.hpp>
#include <glm/trigonometric.hpp>

#include <algorithm>
#include <cmath>
#include <utility>

namespace client {

using engine::Touch;
using engine::TouchPhase;
using engine::Vector2;
using engine::Vector3;

namespace {

constexpr float firstTickDelay = 0.01f;
constexpr float tweenTickSeconds = 0.03f;

bool isSameAngle(float angle1, float angle2) {
    return std::abs(engine::repeat(angle1 - angle2 + 180, 360) - 180) <= 0.1f;
}

}  // namespace

void CameraViewHandle2::onStarted() {
    if (const auto model = engine::Scenes::getInstance().find("ModelPlayer")) player = model->transform();
    if (const auto camera = object().get<engine::Camera>()) camera->fieldOfView = 45;
    rotate();
}

void CameraViewHandle2::_RotateMove(float currAngleX, float currAngleY) {
    const auto cameraParent = object().parent();
    if (!player || !cameraParent) return;
    const float elevation = glm::radians(currAngleX);
    const float azimuth = glm::radians(currAngleY + 180);
    transform().localPosition(distance * Vector3(std::sin(azimuth) * std::cos(elevation), std::sin(elevation),
                                                 std::cos(azimuth) * std::cos(elevation)));
    const Vector3 playerPosition = player->localPosition();
    cameraParent->transform().localPosition(playerPosition);
    transform().lookAt(player->position());
    constexpr float upperBodyHeight = 1.2f;
    cameraParent->transform().localPosition({playerPosition.x, upperBodyHeight, playerPosition.z});
}

// The distance between the camera and the model.

void CameraViewHandle2::cameraFieldOfView(float value) {
    distance = _lastSlideFieldOfView = value;
    const Vector3 angles = transform().localEuler();
    _RotateMove(angles.x, angles.y);
}

void CameraViewHandle2::ChangeFielofView(bool isMagnify, float step, bool isLastSave) {
    const float value =
        isMagnify ? std::max(distance - step, MIN_FIELOFVIEW) : std::min(distance + step, MAX_FIELOFVIEW);
    isLastSave ? cameraFieldOfView(value) : cameraFieldOfViewNotLastSave(value);
    if (!isPauseNewCameraTo) PauseCameraTo();
}

void CameraViewHandle2::DelectInvoke() {
    cancelCalls(&CameraViewHandle2::_SetFov0);
    cancelCalls(&CameraViewHandle2::_SetLastSlideFieldOfView);
    cancelCalls(&CameraViewHandle2::_TweenToFOV0);
    cancelCalls(&CameraViewHandle2::_TweenToFov);
}

void CameraViewHandle2::SetFov(float delay, float targetFov, float restorTime) {
    DelectInvoke();
    now_TargetFov = targetFov;
    now_restorTime = restorTime;
    delay > 0 ? callLater(delay, &CameraViewHandle2::_SetFov0) : _SetFov0();
}

void CameraViewHandle2::SetFovDiffValue(float delay, float fovDiffValue, float restorTime) {
    SetFov(delay, distance + fovDiffValue, restorTime);
}

void CameraViewHandle2::_SetFov0() {
    cameraFieldOfViewNotLastSave(now_TargetFov);
    callLater(now_restorTime > 0 ? now_restorTime : 1, &CameraViewHandle2::_SetLastSlideFieldOfView);
}

void CameraViewHandle2::_SetLastSlideFieldOfView() {
    cameraFieldOfView(_lastSlideFieldOfView);
}

void CameraViewHandle2::TweenToFOV(float delay, float targetFOV, float tweenStep,
                                   const FovEndCallback& fovEndCall) {
    DelectInvoke();
    this->tweenStep = tweenStep;
    tweenFovEndCall = fovEndCall;
    tweenTargetFov = std::clamp(targetFOV, MIN_FIELOFVIEW, MAX_FIELOFVIEW);
    tweenIsMagnify = distance > tweenTargetFov;
    delay > 0 ? callLater(delay, &CameraViewHandle2::_TweenToFOV0) : _TweenToFOV0();
}

void CameraViewHandle2::TweenToFOVDiffValue(float delay, float fovDiffValue, float tweenStep,
                                            const FovEndCallback& fovEndCall) {
    TweenToFOV(delay, distance + fovDiffValue, tweenStep, fovEndCall);
}

void CameraViewHandle2::RestortNormalFieldOfView(float tweenStep) {
    _lastSlideFieldOfView = NORMAL_FIELOFVIEW;
    TweenToFOV(0, NORMAL_FIELOFVIEW, tweenStep);
}

void CameraViewHandle2::RestortLastSlideFieldOfView(float tweenStep) {
    TweenToFOV(0, _lastSlideFieldOfView, tweenStep);
}

void CameraViewHandle2::_TweenToFOV0() {
    callRepeatedly(firstTickDelay, tweenTickSeconds, &CameraViewHandle2::_TweenToFov);
}

void CameraViewHandle2::_TweenToFov() {
    ChangeFielofView(tweenIsMagnify, tweenStep, false);
    if (tweenIsMagnify ? distance > tweenTargetFov : distance < tweenTargetFov) return;
    cancelCalls(&CameraViewHandle2::_TweenToFov);
    distance = tweenTargetFov;
    std::exchange(tweenFovEndCall, nullptr)(tweenStep);
}

// Turning the camera around the model.

void CameraViewHandle2::UpdateRotateMove(float currAngleX, float currAngleY) {
    if (!isPauseNewCameraTo) PauseCameraTo();
    _RotateMove(currAngleX, currAngleY);
}

void CameraViewHandle2::UpdateRotateMoveStep(float axisX, float axisY) {
    if (axisX == 0 && axisY == 0) return;
    _clearCameraToTargetFrame();
    constexpr Vector2 step(3, 1.5f);
    const auto sign = [](float axis) { return axis > 0 ? 1.0f : axis < 0 ? -1.0f : 0.0f; };
    const Vector3 angles = transform().localEuler();
    _RotateMove(angles.x - sign(axisY) * step.y, angles.y + sign(axisX) * step.x);
}

void CameraViewHandle2::rotate() {
    if (enabled()) _RotateMove(normalAngle.x, normalAngle.y);
}

void CameraViewHandle2::NowRestoreNormalCamera() {
    engine::log::info("-----------NowRestoreNormalCamera--------------");
    distance = _lastSlideFieldOfView = NORMAL_FIELOFVIEW;
    _RotateMove(normalAngle.x, normalAngle.y);
    cancelCalls(&CameraViewHandle2::_CameraToTargetFrame);
}

// Letting the camera glide to given angles and a given distance.

void CameraViewHandle2::CameraToTarget(float toAngleX, float toAngleY, float toFov, float toSleep,
                                       float toFovSleep) {
    const Vector3 target(std::clamp(toAngleX, MIN_ANGLE_X, MAX_ANGLE_X), toAngleY, toFov);
    const Vector3 targetDifference = glm::abs(target - cameraToTarget);
    if (isPauseNewCameraTo || std::max({targetDifference.x, targetDifference.y, targetDifference.z}) <= 0.05f)
        return;
    cameraToTarget = target;
    cameraToSleep = toSleep;
    cameraToFovSleep = toFovSleep;
    isCameraToTarget = isOperCamera = true;
    cancelCalls(&CameraViewHandle2::_CameraToTargetFrame);
    callRepeatedly(firstTickDelay, tweenTickSeconds, &CameraViewHandle2::_CameraToTargetFrame);
}

void CameraViewHandle2::_CameraToTargetFrame() {
    const Vector3 angles = transform().localEuler();
    const Vector3& target = cameraToTarget;
    const auto isCameraAt = [&](float angleX, float angleY, float fov) {
        return isSameAngle(angles.x, angleX) && isSameAngle(angles.y, angleY) &&
               std::abs(distance - fov) <= 0.1f;
    };
    if (isCameraAt(target.x, target.y, target.z)) {
        if (isCameraAt(normalAngle.x, normalAngle.y, NORMAL_FIELOFVIEW)) NowRestoreNormalCamera();
        return _clearCameraToTargetFrame();
    }
    const float frameTime = engine::Clock::getInstance().frameTime();
    distance = _lastSlideFieldOfView = engine::blend(distance, target.z, frameTime * cameraToFovSleep);
    const float blendFraction = frameTime * cameraToSleep;
    _RotateMove(engine::blendAngle(angles.x, target.x, blendFraction),
                engine::blendAngle(angles.y, target.y, blendFraction));
}

void CameraViewHandle2::_clearCameraToTargetFrame() {
    isCameraToTarget = isOperCamera = isNotCheckMoveOver = false;
    cancelCalls(&CameraViewHandle2::_CameraToTargetFrame);
}

void CameraViewHandle2::PauseCameraTo() {
    _clearCameraToTargetFrame();
    isPauseNewCameraTo = true;
}

void CameraViewHandle2::RecoverCameraTo() {
    if (!isNotCheckMoveOver) isPauseNewCameraTo = false;
}

void CameraViewHandle2::SetNotCheckMoveOver(bool isBlocked) {
    isPauseNewCameraTo = isNotCheckMoveOver = isBlocked;
}

// The player's touches.

void CameraViewHandle2::onFixedStep() {
    if (Joystick::isLocation) return;
    if (!isCameraToTarget) isOperCamera = false;
    const std::vector<Touch>& touches = engine::Input::getInstance().touches();
    updateTouchingFingers(touches);
    checkPinch(touches);
    _MoveCheck(touches);
}

/// Updates the list of fingers on the screen. It can't rely on the phases `began` and `ended` alone, because
/// they may be over before the next fixed step.
void CameraViewHandle2::updateTouchingFingers(const std::vector<Touch>& touches) {
    std::erase_if(touchValidCount, [&](int finger) {
        const auto touch = std::ranges::find(touches, finger, &Touch::finger);
        return touch == touches.end() || touch->phase >= TouchPhase::ended;
    });
    for (const Touch& touch : touches)
        if ((touch.phase == TouchPhase::began || touch.phase == TouchPhase::stationary) &&
            std::ranges::find(touchValidCount, touch.finger) == touchValidCount.end())
            touchValidCount.push_back(touch.finger);
}

void CameraViewHandle2::checkPinch(const std::vector<Touch>& touches) {
    const auto isFingerDown = [this](const Touch& touch) {
        return std::ranges::find(touchValidCount, touch.finger) != touchValidCount.end();
    };
    if (touches.size() < 2 || !isFingerDown(touches[0]) || !isFingerDown(touches[1])) {
        isPinching = false;
        return;
    }
    const Vector2 previousPosition1 = std::exchange(oldPosition1, touches[0].position);
    const Vector2 previousPosition2 = std::exchange(oldPosition2, touches[1].position);
    if (!std::exchange(isPinching, true)) return;
    if (glm::distance(previousPosition1, previousPosition2) == glm::distance(oldPosition1, oldPosition2))
        return;
    ChangeFielofView(
        CameraViewHandle::isEnlarge(previousPosition1, previousPosition2, oldPosition1, oldPosition2), 0.8f,
        true);
    isOperCamera = true;
}

void CameraViewHandle2::_MoveCheck(const std::vector<Touch>& touches) {
    const Touch* touch = nullptr;
    if (touchValidCount.size() == 1) touch = &*std::ranges::find(touches, touchValidCount[0], &Touch::finger);
    if (touch && touch->phase == TouchPhase::stationary) return;
    if (!touch || touch->phase != TouchPhase::moved) {
        if (!touch && moveFingerId == -1) return;
        moveFingerId = -1;
        return RecoverCameraTo();
    }

    const Vector2 fingerPosition = touch->position;
    if (std::exchange(moveFingerId, touch->finger) != touch->finger) {
        isMove = false;
        oldMove = oldUpMove = fingerPosition;
    }
    if (std::exchange(oldUpMove, fingerPosition) == fingerPosition) return;
    const Vector2 dragVector = fingerPosition - oldMove;
    if (!isMove) {
        constexpr float dragThreshold = 80;
        if (glm::dot(dragVector, dragVector) < dragThreshold * dragThreshold) return;
        isMove = true;
        oldMove = fingerPosition;
        oldAngle = transform().localEuler();
        return;
    }
    constexpr float pixelsPerDegree = 8;
    const float unclampedAngleX = oldAngle.x - dragVector.y / pixelsPerDegree;
    const float angleX = std::clamp(unclampedAngleX, MIN_ANGLE_X, MAX_ANGLE_X);
    const float angleY = oldAngle.y + dragVector.x / pixelsPerDegree;
    // When the angle reaches its limit, the drag is measured from the current point. So the camera turns back
    // as soon as the finger moves back.
    if (angleX != unclampedAngleX) {
        oldAngle.x = angleX;
        oldMove.y = fingerPosition.y;
    }
    UpdateRotateMove(angleX, angleY);
    isOperCamera = true;
}

}  // namespace client
