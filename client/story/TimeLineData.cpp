#include "client/story/TimeLineData.h"

#include "client/actor/NpcPlayer.h"
#include "client/actor/ThingUtil.h"
#include "client/camera/CamEffectItem.h"
#include "client/config/views/ConfigRow.h"
#include "client/core/EventsDefine.h"
#include "client/core/MsgUtil.h"
#include "client/data/AnKind.h"
#include "client/data/MonsterData.h"
#include "client/data/PlayerData.h"
#include "client/data/RoleData.h"
#include "client/effect/EffectManager.h"
#include "client/scene/Scene3DManager.h"
#include "client/story/ActingManager.h"
#include "client/ui/windows/WinParam.h"

namespace client {

class TimeListItem {
public:
    TimeListItem(const std::string& table, std::int32_t index) : path(table, "timeList", index) {}

    template <class T>
    void read(const char* field, T& value) const {
        value = TableCell(path / field).as<T>();
    }

private:
    ConfigPath path;
};

std::shared_ptr<TimeLineData> TimeLineData::makeByType(std::int32_t actType) {
    switch (actType) {
        case CREATE_OBJ: return engine::make<TimeLineCreateObject>();
        case MOVE_TO: return engine::make<TimeLineMoveTo>();
        case END: return engine::make<TimeLineEnd>();
        case DISPOSE_OBJ: return engine::make<TimeLineDisposeObj>();
        case SET_ACT: return engine::make<TimeLineSetAct>();
        case LUA_EVENT: return engine::make<TimeLineLuaEvent>();
        case OPEN_WIN: return engine::make<TimeLineOpenWin>();
        case ADD_CAM_EFFECT: return engine::make<TimeLineAddCamEffect>();
        case REMOVE_CAM_EFFECT: return engine::make<TimeLineRemoveCamEffect>();
        case ADD_EFFECT: return engine::make<TimeLineAddEffect>();
        case REMOVE_EFFECT: return engine::make<TimeLineRemoveEffect>();
        case PLAY_EFFECT: return engine::make<TimeLinePlayEffect>();
        default: return nullptr;
    }
}

void TimeLineData::decodeConfig(const std::string& table, std::int32_t index) {
    const TimeListItem item(table, index);
    std::int32_t milliseconds = 0;
    item.read("startTime", milliseconds);
    startTime = static_cast<float>(milliseconds) / 1000;
    item.read("targetId", targetId);
    read(item);
}

std::shared_ptr<AnimalPlayer> TimeLineData::getAnimalPlayer(std::int64_t id) {
    if (id == -1) id = PlayerData::getInstance().data().roleId;
    return std::dynamic_pointer_cast<AnimalPlayer>(ThingUtil::instance().getThingById(id));
}

// Adding and removing actors.

void TimeLineCreateObject::read(const TimeListItem& item) {
    item.read("pos", pos);
    item.read("objId", objId);
    item.read("dir", dir);
}

void TimeLineCreateObject::doAction() {
    const auto npcData = engine::make<MonsterData>();
    npcData->roleId = targetId;
    npcData->objId = objId;
    npcData->kind = AnKind::NPC;
    npcData->scene_id = Scene3DManager::instance().curShowSceneId();
    npcData->hp = npcData->maxHp = 1;
    npcData->px = pos.x, npcData->py = pos.y, npcData->pz = pos.z;
    npcData->dir(static_cast<float>(dir));
    npcData->mustShow = true;
    npcData->noDelay = true;
    ActingManager::getInstance().addCreateThing(targetId);
    ThingUtil::instance().addNpc(npcData->scene_id, npcData);
}

void TimeLineDisposeObj::doAction() {
    ThingUtil::instance().removeThing(targetId);
}

// Movements and actions of actors.

void TimeLineMoveTo::read(const TimeListItem& item) {
    item.read("speed", speed);
    item.read("pos", pos);
}

void TimeLineMoveTo::doAction() {
    const auto actor = getAnimalPlayer(targetId);
    if (!actor || !actor->anData()) return;
    if (speed > 0) ActingManager::getInstance().changeActorSpeed(actor->anData(), speed);
    actor->ac->setActionState(ActionControl::STATE_MOVE, {});
    actor->walkingPath.assign(1, pos);
    actor->faceTarget(pos, true);
}

void TimeLineSetAct::read(const TimeListItem& item) {
    item.read("action", action);
    item.read("actTime", actTime);
    item.read("endAct", endAct);
    item.read("endActionName", endActionName);
    item.read("actionName", actionName);
}

void TimeLineSetAct::doAction() {
    if (const auto actor = getAnimalPlayer(targetId))
        actor->setAction(action, actionName, actTime, endAct, endActionName);
}

// Effects.

void TimeLineAddEffect::read(const TimeListItem& item) {
    item.read("effectName", effectName);
    item.read("effectType", effectType);
}

void TimeLineAddEffect::doAction() {
    if (const auto actor = getAnimalPlayer(targetId)) actor->addHangerEffect(effectType, effectName);
}

void TimeLineRemoveEffect::read(const TimeListItem& item) {
    item.read("effectType", effectType);
}

void TimeLineRemoveEffect::doAction() {
    if (const auto actor = getAnimalPlayer(targetId)) actor->removeEffect(effectType, "");
}

void TimeLinePlayEffect::read(const TimeListItem& item) {
    item.read("effectName", effectName);
}

void TimeLinePlayEffect::doAction() {
    if (const auto actor = getAnimalPlayer(targetId))
        EffectManager::getInstance().playActionEffect(actor, effectName, {0, -1, 0}, actor);
}

void TimeLineAddCamEffect::read(const TimeListItem& item) {
    item.read("pos", pos);
    item.read("path", path);
    item.read("modelName", modelName);
}

void TimeLineAddCamEffect::doAction() {
    const auto effect = engine::make<CamEffectItem>();
    effect->cid = static_cast<std::int32_t>(targetId);
    effect->loadEffect(path, modelName);
    effect->setPos(pos);
    ActingManager::getInstance().addCreateCamEffect(effect->cid);
    ThingUtil::instance().addCamEffect(effect);
}

void TimeLineRemoveCamEffect::doAction() {
    ThingUtil::instance().removeCamEffect(static_cast<std::int32_t>(targetId));
}

// Windows, events and the end of the act.

void TimeLineOpenWin::read(const TimeListItem& item) {
    item.read("winName", winName);
    item.read("action", action);
    item.read("tobjId", tobjId);
}

void TimeLineOpenWin::doAction() {
    MsgUtil::callFunc(EventsDefine::WIN_SHOW_HIDE, WinParam::getWinParam(winName, action, tobjId));
}

void TimeLineLuaEvent::read(const TimeListItem& item) {
    item.read("eventName", eventName);
}

void TimeLineLuaEvent::doAction() {
    MsgUtil::callFunc(eventName);
}

void TimeLineEnd::doAction() {
    ActingManager::getInstance().endAct();
}

}  // namespace client
