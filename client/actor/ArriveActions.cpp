#include "client/actor/ArriveActions.h"

#include "client/actor/RolePlayer.h"
#include "client/actor/ThingUtil.h"
#include "client/core/EventsDefine.h"
#include "client/core/MsgUtil.h"
#include "client/data/AnConst.h"
#include "client/data/PlayerData.h"
#include "client/data/RoleData.h"
#include "client/fight/AttackVO.h"
#include "client/lua/LuaManager.h"

#include <string>

namespace client {

void TalkArriveAction::exce(RolePlayer& actor) {
    const auto target = ThingUtil::instance().getThingById(targetId, 0);
    if (!target) return;
    if (target->data()->talkFaceTarget) target->faceTarget(actor, true);
    actor.faceTarget(*target, true);
    MsgUtil::callFunc(EventNames::SHOW_NPC_TALK, std::to_string(targetId));
}

void MoveArriveAction::exce(RolePlayer& actor) {
    actor.moveTo(point, next);
}

void MoveArriveAction::exce(AnimalPlayer& actor) {
    actor.walking({point}, next, AnConst::WALK, 0.5f);
}

void WaitArriveAction::exce(RolePlayer& actor) {
    if (next && (waitScene == 0 || waitScene == PlayerData::getInstance().data().scene_id)) next->exce(actor);
}

void MoveToNpcAction::exce(RolePlayer& actor) {
    if (const auto target = ThingUtil::instance().getThingById(targetId, 0))
        actor.moveTo(target->currentPoint(), next);
}

void MoveCompleteCallBackAction::exce() {
    MsgUtil::callFunc(EventNames::MoveCompleteCallBack, std::to_string(targetId));
}

void RideFloatingAction::exce(RolePlayer& actor) {
    LuaManager::getInstance().getFuntion("c_rideOn").call();
    if (next) next->exce(actor);
}

void ExcuTaskAction::exce(RolePlayer& /*actor*/) {
    LuaManager::getInstance().getFuntion("c_excuTask").call(_taskId);
}

void FightArriveAction::exce(AnimalPlayer& actor) {
    if (actVo) actVo->playerMoveToEndCallBcak();
    actor.showGhost(false);
}

void MoveBackAction::exce(AnimalPlayer& /*actor*/) {
    if (_atkVo) _atkVo->playerMoveToEndCallBcak();
}

}  // namespace client
