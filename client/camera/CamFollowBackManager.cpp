#include "client/camera/CamFollowBackManager.h"

#include "client/actor/ThingPlayer.h"
#include "client/actor/ThingUtil.h"
#include "client/camera/CameraControl.h"
#include "client/core/FrameTimerManager.h"
#include "client/core/GlobalVar.h"

#include <cmath>
#include <utility>

namespace client {

CamFollowBackManager& CamFollowBackManager::getInstance() {
    static CamFollowBackManager& instance = *new CamFollowBackManager;
    return instance;
}

void CamFollowBackManager::checkStartMove(bool isMoving) {
    if (!isMoving) setAutoToBack(false);
}

void CamFollowBackManager::setAutoToBack(bool isOn) {
    if (isOn == std::exchange(_isAuto, isOn)) return;
    auto& timers = FrameTimerManager::getInstance();
    if (isOn)
        timers.add("AutoToBack", 0.01f, {this, &CamFollowBackManager::onAutoToBack});
    else
        timers.removeCallback({this, &CamFollowBackManager::onAutoToBack});
}

void CamFollowBackManager::onAutoToBack(float /*deltaTime*/) {
    const auto role = ThingUtil::instance().getThingById(GlobalVar::roleId);
    const auto rig = CameraControl::Instance();
    if (!role || !rig) return;
    const float panAngleBehindRole = -(role->direction() + 90);
    if (panAngleBehindRole == std::exchange(_angle, panAngleBehindRole)) return;
    const CameraViewHandle& view = *rig->cameraViewHandle();
    float pan = view.panAngle();
    if (panAngleBehindRole - pan < -180)
        pan -= 360;
    else if (panAngleBehindRole - pan > 180)
        pan += 360;
    constexpr float maxDegreesFromBack = 30;
    if (std::abs(pan - panAngleBehindRole) <= maxDegreesFromBack) return;
    rig->rotCamTo(pan > panAngleBehindRole ? panAngleBehindRole + maxDegreesFromBack
                                           : panAngleBehindRole - maxDegreesFromBack,
                  view.tiltAngle(), 3);
}

}  // namespace client
