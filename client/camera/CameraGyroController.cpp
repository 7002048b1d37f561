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
    const auto followerObject = ContainerUtil::getConainer("camFollower");
    if (!followerObject) return;
    follower = followerObject->transform();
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
    for (engine::Transform* movedTransform : {&transform(), follower.get()}) {
        if (!movedTransform) continue;
        movedTransform->localPosition(initLocation);
        movedTransform->localRotation(initMainSceneCameraRotation);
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
    const float degreesFromRestPose =
        engine::repeat(transform().localEuler().y - initEuler.y + 180, 360) - 180;
    if (std::abs(degreesFromRestPose) > maxDegreesFromRestPose) return;

    const Vector3 turnRate = engine::Input::getInstance().gyroscope.rotationRate;
    const float verticalRate = std::clamp(turnRate.x, -maxRotateRate, maxRotateRate);
    const float horizontalRate = std::clamp(turnRate.y, -maxRotateRate, maxRotateRate);
    factor = std::max(std::abs(verticalRate), std::abs(horizontalRate)) / maxRotateRate;
    const Vector3 axis(vertRotateRateScale * verticalRate, horiRotateRateScale * horizontalRate, 0);
    // The camera stops at maxDegreesFromRestPose. If it swung further, the check above would end the swing in
    // the next frame, and the camera would tremble.
    const bool turnsFurtherAway = degreesFromRestPose * horizontalRate > 0;
    const float angle =
        turnsFurtherAway ? std::min(factor, maxDegreesFromRestPose - std::abs(degreesFromRestPose)) : factor;
    transform().turnAround(aroundP, axis, angle);
    if (GlobalVar::mainUIModel && GlobalVar::mainUIModel->avatar()) aroundP1 = {0.43f, 0.14f, -8.28f};
    follower->turnAround(aroundP1, axis, angle);
}

void CameraGyroController::onLateUpdate() {
    if (!canMove()) return;
    const auto moveTowardsRestPose = [this](engine::Transform& movedTransform, float rate) {
        const float restoredFraction = rate * (1 + factor);
        const Vector3 angles =
            engine::slerp(movedTransform.localRotation(), initMainSceneCameraRotation, restoredFraction)
                .euler();
        movedTransform.localEuler({angles.x, angles.y, 0});
        movedTransform.localPosition(
            engine::slerp(movedTransform.localPosition(), initLocation, restoredFraction));
    };
    moveTowardsRestPose(transform(), restoreRate);
    moveTowardsRestPose(*follower, restoreRateFollower);
}

}  // namespace client
