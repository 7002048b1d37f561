#include "client/camera/CameraGyroController.h"

#include "client/actor/ModelPlayer.h"
#include "client/core/ContainerUtil.h"
#include "client/core/GlobalVar.h"
#include "engine/input/Input.h"
#include "engine/math/Blend.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace client {

using engine::Vector3;

void CameraGyroController::storeRestPose() {
    const auto near = ContainerUtil::getConainer("camFollower");
    if (!near) return;
    follower = near->transform();
    initLocation = transform().localPosition();
    initEuler = lastInitEuler = transform().localEuler();
    initMainSceneCameraRotation = transform().localRotation();
    constexpr Vector3 upperBodyOffset(0, 1.2f, 0);
    constexpr float defaultDistance = 5;
    const auto& hero = GlobalVar::mainUIModel;
    aroundP = hero && hero->root() ? hero->root()->transform().position() + upperBodyOffset
                                   : transform().position() + defaultDistance * transform().forward();
    restoreRestPose();
}

void CameraGyroController::restoreRestPose() {
    for (engine::Transform* moved : {&transform(), follower.get()}) {
        if (!moved) continue;
        moved->localPosition(initLocation);
        moved->localRotation(initMainSceneCameraRotation);
    }
}

/// Moves the camera and its follower back to their rest pose, because they may be in the middle of a swing.
void CameraGyroController::onDisabled() {
    if (follower) restoreRestPose();
}

bool CameraGyroController::canMove() const {
    return engine::Input::getInstance().gyroscope.isOn && follower;
}

void CameraGyroController::onUpdate() {
    if (canMove()) CameraRotateControl();
}

void CameraGyroController::CameraRotateControl() {
    if (std::exchange(lastInitEuler, initEuler) != initEuler)
        initMainSceneCameraRotation = engine::Rotation::fromEuler(initEuler);
    constexpr float maxDegreesFromRestPose = 3;
    const float away = engine::repeat(transform().localEuler().y - initEuler.y + 180, 360) - 180;
    if (std::abs(away) > maxDegreesFromRestPose) return;

    const Vector3 turnRate = engine::Input::getInstance().gyroscope.rotationRate;
    const float vertical = std::clamp(turnRate.x, -maxRotateRate, maxRotateRate);
    const float horizontal = std::clamp(turnRate.y, -maxRotateRate, maxRotateRate);
    factor = std::max(std::abs(vertical), std::abs(horizontal)) / maxRotateRate;
    const Vector3 axis(vertRotateRateScale * vertical, horiRotateRateScale * horizontal, 0);
    // The camera stops at maxDegreesFromRestPose. If it swung further, the check above would end the swing in
    // the next frame, and the camera would tremble.
    const bool turnsFurtherAway = away * horizontal > 0;
    const float angle = turnsFurtherAway ? std::min(factor, maxDegreesFromRestPose - std::abs(away)) : factor;
    transform().turnAround(aroundP, axis, angle);
    if (GlobalVar::mainUIModel && GlobalVar::mainUIModel->avatar()) aroundP1 = {0.43f, 0.14f, -8.28f};
    follower->turnAround(aroundP1, axis, angle);
}

void CameraGyroController::onLateUpdate() {
    if (!canMove()) return;
    const auto moveTowardsRestPose = [this](engine::Transform& moved, float rate) {
        const float part = rate * (1 + factor);
        const Vector3 angles =
            engine::slerp(moved.localRotation(), initMainSceneCameraRotation, part).euler();
        moved.localEuler({angles.x, angles.y, 0});
        moved.localPosition(engine::slerp(moved.localPosition(), initLocation, part));
    };
    moveTowardsRestPose(transform(), restoreRate);
    moveTowardsRestPose(*follower, restoreRateFollower);
}

}  // namespace client
