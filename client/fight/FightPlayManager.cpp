#include "client/fight/FightPlayManager.h"

#include "client/core/StillToCome.h"

namespace client {

FightPlayManager& FightPlayManager::instance() {
    static FightPlayManager& only = *new FightPlayManager;
    return only;
}

void FightPlayManager::setFightViewType(std::int32_t type, std::int32_t sceneId) {
    _fightViewType = type;
    CameraControl::initFightCameraLoopMove(sceneId);
}

}  // namespace client
