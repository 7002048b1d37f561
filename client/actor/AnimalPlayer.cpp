#include "client/actor/AnimalPlayer.h"

#include "client/actor/PlayerEffect.h"
#include "client/data/AnConst.h"
#include "client/data/AnData.h"
#include "engine/tween/Tween.h"

#include <utility>

namespace client {

void AnimalPlayer::onConstructed() {
    // Created first, because ThingPlayer::onConstructed() passes the actor to scripts that may use `ac`.
    ac = engine::make<ActionControl>(std::static_pointer_cast<AnimalPlayer>(shared_from_this()));
    ThingPlayer::onConstructed();
}

void AnimalPlayer::dispose() {
    clearAction();
    if (!isDisposed()) stopMove(true);
    if (const auto previousWalk = std::exchange(straightWalk, nullptr)) previousWalk->stop();
    _nextHitActionTime = -1;
    ThingPlayer::dispose();
    if (const auto record = anData()) record->clearBuffData();
}

std::shared_ptr<AnData> AnimalPlayer::anData() const {
    return std::dynamic_pointer_cast<AnData>(data());
}

void AnimalPlayer::initData(const std::shared_ptr<ThingData>& record) {
    const auto previousRecord = anData();
    const bool isDifferentRole = record && data() && record->roleId != data()->roleId;
    if (isDifferentRole) cancelWalk();  // only the previous role was walking
    ThingPlayer::initData(record);
    if (loadState != none) loadBody();  // the new record may have another model
    if (isDifferentRole) {
        if (hasVanished || _removeDeadActTime > 0) clearDeathState();  // only the previous role was dead
        forceUpdate(record->defaultAction);
    }
    if (previousRecord && previousRecord != record) replaceBuffEffects(*previousRecord);
    if (record && !record->isDead() && hasVanished) relive();
    refreshHpBar(true);
    checkDead(false);
}

void AnimalPlayer::frameScript(float deltaTime) {
    updateDeathTimer(deltaTime);
    ThingPlayer::frameScript(deltaTime);
    if (isDisposed()) return;
    if (_flyStartTime != -1) animalFly();
    if (!walkingPath.empty())
        animalMove(deltaTime);
    else if (curAction() == AnConst::WALK && actionCountAtLastStep == startedActionCount)
        forceUpdate(AnConst::STAND);  // the actor was stopped on his path, and hasn't begun another action
    replayHitActionWhenDue(deltaTime);
    endStuckSkillAction();
}

void AnimalPlayer::loadBodyComplete() {
    ThingPlayer::loadBodyComplete();
    if (!avatar()) return;
    restoreAttachments();
    const auto record = anData();
    if (!record) return;
    if (record->isDead()) return PlayDeadEffect(true);
    playPlayerBuffList(record->buffDataList);
}

bool AnimalPlayer::canBeSelected() const {
    return !data() || !data()->isDead();
}

void AnimalPlayer::onFightModelClick() const {
    if (data()) callLuaFun("onFightModelClick", std::to_string(data()->roleId));
}

}  // namespace client
