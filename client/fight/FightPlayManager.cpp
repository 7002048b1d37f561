#include "client/fight/FightPlayManager.h"

#include "client/actor/AnimalPlayer.h"
#include "client/actor/ThingUtil.h"
#include "client/camera/CameraControl.h"
#include "client/data/AnData.h"
#include "engine/core/Log.h"

namespace client {

FightPlayManager& FightPlayManager::instance() {
    static FightPlayManager& only = *new FightPlayManager;
    return only;
}

void FightPlayManager::setFightViewType(std::int32_t type, std::int32_t sceneId) {
    _fightViewType = type;
    if (const auto rig = CameraControl::Instance()) rig->initFightCameraLoopMove(sceneId);
}

namespace {

void changeBuff(std::int64_t roleId, std::int32_t buffId, std::int32_t state, std::int32_t buffUid) {
    const auto actor = std::dynamic_pointer_cast<AnimalPlayer>(ThingUtil::instance().getThingById(roleId));
    if (!actor || !actor->anData()) return;
    engine::guarded("a buff in the scripts", [&, table = actor->playerLuaTable()] {
        table.call("updateBuff", buffId, state, buffUid);
    });
    constexpr std::int32_t toAdd = 0, toRemove = 1;
    if (state == toRemove) {
        actor->removeOneBuff(buffId, buffUid);
        actor->refreshBuffIcon();
    } else if (state == toAdd || !actor->anData()->findBuffVo(buffUid)) {
        const auto buff = engine::make<BuffVo>(buffUid);
        buff->buffId(buffId);
        actor->playOneBuff(buff);
        actor->refreshBuffIcon();
        actor->addBuffText(buffId);
    }
    actor->delayHideHeadRoot(state != toRemove);
}

}  // namespace

decltype(FightPlayManager::updateBuff) FightPlayManager::updateBuff = &changeBuff;

}  // namespace client
