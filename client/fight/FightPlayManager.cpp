#include "client/fight/FightPlayManager.h"

#include "client/camera/CameraControl.h"

namespace client {

FightPlayManager& FightPlayManager::instance() {
    static FightPlayManager& only = *new FightPlayManager;
    return only;
}

void FightPlayManager::setFightViewType(std::int32_t type, std::int32_t sceneId) {
    _fightViewType = type;
    if (const auto rig = CameraControl::Instance()) rig->initFightCameraLoopMove(sceneId);
}

}  // namespace client
