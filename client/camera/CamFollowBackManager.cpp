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
    static CamFollowBackManager& only = *new CamFollowBackManager;
    return only;
}

void CamFollowBackManager::checkStartMove(bool val) {
    if (!val) setAutoToBack(false);
}

void CamFollowBackManager::setAutoToBack(bool val) {
    if (val == std::exchange(_isAuto, val)) return;
    auto& timers = FrameTimerManager::getInstance();
    if (val)
        timers.add("AutoToBack", 0.01f, {this, &CamFollowBackManager::onAutoToBack});
    else
        timers.removeCallback({this, &CamFollowBackManager::onAutoToBack});
}

void CamFollowBackManager::onAutoToBack(float /*deltaTime*/) {
    const auto role = ThingUtil::instance().getThingById(GlobalVar::roleId);
    const auto rig = CameraControl::Instance();
    if (!role || !rig) return;
    const float behind = -(role->direction() + 90);
    if (behind == std::exchange(_angle, behind)) return;
    const CameraViewHandle& view = *rig->cameraViewHandle();
    float pan = view.panAngle();
    if (behind - pan < -180)
        pan -= 360;
    else if (behind - pan > 180)
        pan += 360;
    constexpr float near = 30;
    if (std::abs(pan - behind) <= near) return;
    rig->rotCamTo(pan > behind ? behind + near : behind - near, view.tiltAngle(), 3);
}

}  // namespace client
