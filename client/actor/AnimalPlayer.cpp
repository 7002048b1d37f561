#include "client/actor/AnimalPlayer.h"

#include "client/actor/PlayerEffect.h"
#include "client/actor/ThingUtil.h"
#include "client/data/AnData.h"
#include "client/data/AnKind.h"
#include "client/ui/controls/AtlasImage.h"
#include "engine/tween/Tween.h"

#include <utility>

namespace client {

void AnimalPlayer::onMade() {
    // The scripts get to see him in there.
    ac = engine::make<ActionControl>(std::static_pointer_cast<AnimalPlayer>(shared_from_this()));
    ThingPlayer::onMade();
}

void AnimalPlayer::dispose() {
    clearAction();
    if (!isDisposed()) stopMove(true);
    if (const auto ended = std::exchange(walk, nullptr)) ended->stop();
    _nextHitActionTime = -1;
    ThingPlayer::dispose();
    if (const auto record = anData()) record->clearBuffData();
}

std::shared_ptr<AnData> AnimalPlayer::anData() const {
    return std::dynamic_pointer_cast<AnData>(data());
}

void AnimalPlayer::initData(const std::shared_ptr<ThingData>& record) {
    ThingPlayer::initData(record);
    if (record && !record->isDead() && hasVanished) relive();
    refreshHpBar(true);
    checkDead(false);
}

void AnimalPlayer::frameScript(float deltaTime) {
    countDownToEnd(deltaTime);
    ThingPlayer::frameScript(deltaTime);
    if (isDisposed()) return;
    if (_flyStartTime != -1) animalFly();
    if (!walkingPath.empty()) animalMove(deltaTime);
    playNextHit(deltaTime);
}

void AnimalPlayer::loadBodyComplete() {
    ThingPlayer::loadBodyComplete();
    if (!avatar()) return;
    // What hung on an earlier model has gone with it.
    for (const auto& hanger : std::vector(effectList))
        if (hanger->data()->isOnModel()) addHangerEffect(hanger->data()->type, hanger->data()->srcId());
    checkSelected();
    const auto record = anData();
    if (!record) return updateEffectPos();
    if (record->isDead()) return PlayDeadEffect(true);
    playPlayerBuffList(record->buffDataList);
    updateEffectPos();
}

void AnimalPlayer::clearRes() {
    ThingPlayer::clearRes();
    clearEffectList();
}

bool AnimalPlayer::canBeSelected() const {
    return !data() || !data()->isDead();
}

void AnimalPlayer::selected(bool val) {
    if (val == selected()) return;
    ThingPlayer::selected(val);
    checkSelected();
}

/// The ring at his feet tells what a click on him does.
void AnimalPlayer::checkSelected() {
    removeEffect(PlayerEffect::SELECTED_EFFECT, "");
    if (!selected() || !data()) return;
    if (data()->kind == AnKind::NPC) return addHangerEffect(PlayerEffect::SELECTED_EFFECT, "target_1");
    if (data()->kind != AnKind::MONSTER) return;
    const bool isSuitable = ThingUtil::instance().isTargetSuit(data()->roleId, false);
    addHangerEffect(PlayerEffect::SELECTED_EFFECT, !isSuitable        ? "target_1"
                                                   : data()->isBoss() ? "target_3"
                                                                      : "target_2");
}

void AnimalPlayer::onFightModelClick() const {
    if (data()) callLuaFun("onFightModelClick", std::to_string(data()->roleId));
}

void AnimalPlayer::setShadowState(bool show) const {
    if (shadowSp) shadowSp->setEnable(show);
}

}  // namespace client
