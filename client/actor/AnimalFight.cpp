#include "client/actor/AnimalPlayer.h"
#include "client/actor/AnimatorControl.h"
#include "client/actor/LuaFightArriveAction.h"
#include "client/actor/PlayerEffect.h"
#include "client/actor/ThingUtil.h"
#include "client/config/views/SkillConfigData.h"
#include "client/core/GlobalVar.h"
#include "client/data/AnConst.h"
#include "client/data/AnData.h"
#include "client/data/FightActionRecords.h"
#include "client/data/FightConst.h"
#include "client/data/LargeNumbers.h"
#include "client/effect/EffectManager.h"
#include "client/effect/TextTweenDefine.h"
#include "client/fight/AttackVO.h"
#include "client/fight/FightPlayManager.h"
#include "client/fight/VornCallLua_AttackVo.h"
#include "client/media/AudioDefine.h"
#include "client/media/AudioManager.h"
#include "client/scene/Scene3DManager.h"
#include "client/ui/controls/AtlasImage.h"
#include "engine/core/Log.h"
#include "engine/physics/BoxCollider.h"

#include <algorithm>
#include <utility>

namespace client {

// Hits, death, revival and buffs of an actor.

namespace {

constexpr float DEAD_REMOVE_TIME = 3;
constexpr float hitActionReplayDelay = 0.1f;

/// Shows a number above the actor. Returns the delay in seconds until it appears.
float showFlyingNumber(ThingPlayer& actor, std::int64_t number, std::int32_t flyType) {
    return actor.addFightText(static_cast<double>(number), 0, "", "", flyType, 1);
}

void heal(AnData& record, std::int64_t amount) {
    record.hp = std::min(saturatingAdd(record.hp, amount), record.maxHp);
}

}  // namespace

void AnimalPlayer::fightUpdate(std::int32_t actionType, std::int64_t value, std::int32_t flag,
                               std::int64_t changeHp) {
    const auto record = anData();
    if (!record) return;
    addActionText(actionType, value);
    if (changeHp == -1) changeHp = value;
    bool showsHealthBar = true;
    bool onlyRefresh = true;
    switch (actionType) {
        case FightConst::FIGHT_ACTION_TYPE_BLEED: {
            const bool isBuffDamage = LuaConfigUtil::hasConfig({"tb_buff", flag});
            const std::int32_t flyType = isBuffDamage ? BuffConfigData::getBuffConfig(flag)->hurt_type() : 0;
            onlyShowHurtFlyNum(value, flyType, false, changeHp);
            if (record->hp > 0) PlayInjurySound();
            showInjuryAction(true);
            onlyRefresh = false;
            break;
        }
        case FightConst::FIGHT_ACTION_TYPE_REVIVE:
            record->hp = std::min(changeHp, record->maxHp);
            if (_removeDeadActTime <= 0) relive();  // otherwise updateDeathTimer() calls relive() later
            showFlyingNumber(*this, value, TextTweenDefine::FLY_TYPE_RENEW);
            break;
        case FightConst::FIGHT_ACTION_TYPE_ZHUFU:
            record->maxHp = std::max(record->maxHp, changeHp);
            [[fallthrough]];
        case FightConst::FIGHT_ACTION_TYPE_CHIXUZHILIAO:
            heal(*record, changeHp);
            showFlyingNumber(*this, value, TextTweenDefine::FLY_TYPE_RENEW);
            break;
        case FightConst::FIGHT_ACTION_TYPE_1027:
            heal(*record, saturatingAbs(changeHp));
            showFlyingNumber(*this, saturatingAbs(value), TextTweenDefine::FLY_TYPE_RENEW);
            break;
        case FightConst::FIGHT_ACTION_TYPE_1016: break;
        default:
            showsHealthBar = false;
            if (actionType == FightConst::FIGHT_ACTION_TYPE_2 ||
                actionType == FightConst::FIGHT_ACTION_TYPE_HUDUN)
                record->shieldHp = changeHp;
            else if (actionType == FightConst::FIGHT_ACTION_TYPE_1026)
                record->shieldHp = saturatingAdd(record->shieldHp, changeHp);
            else if (actionType == FightConst::FIGHT_ACTION_TYPE_1010)
                playEffectsOfSkill(static_cast<std::int32_t>(value));
    }
    delayHideHeadRoot(showsHealthBar);
    refreshHpBar(onlyRefresh);
    checkDead(false);
}

void AnimalPlayer::playEffectsOfSkill(std::int32_t skillId) {
    const auto self = std::static_pointer_cast<ThingPlayer>(shared_from_this());
    for (const std::string& effect : SkillConfigData::getBaseSkill(skillId)->targetEffsList())
        if (!effect.empty())
            EffectManager::getInstance().playActionEffect(self, effect, engine::Vector3(0), self);
}

float AnimalPlayer::fightUpdate(const FightHurtVo& hurtVo) {
    const auto record = anData();
    if (!record) return 0;
    const std::int64_t value = hurtVo.HurtValue;
    float delay = 0;
    switch (hurtVo.Type) {
        case FightConst::FIGHTPLAY_HURTTYPE_NORMAL:
            delay = onlyShowHurtFlyNum(value, hurtVo.flyHurtType, false, hurtVo.HPChange);
            break;
        case FightConst::FIGHTPLAY_HURTTYPE_BAOJI:
            delay = onlyShowHurtFlyNum(value, TextTweenDefine::FLY_TYPE_CRI, false, hurtVo.HPChange);
            break;
        case FightConst::FIGHTPLAY_HURTTYPE_ZHILIAO:
            heal(*record, hurtVo.HPChange);
            delay = showFlyingNumber(*this, value, TextTweenDefine::FLY_TYPE_RENEW);
            break;
        case FightConst::FIGHTPLAY_HURTTYPE_HUDUN:
            delay = showFlyingNumber(*this, value, TextTweenDefine::FLY_TYPE_ADD_SHIELD);
            record->shieldHp = hurtVo.HPChange;
            break;
        case FightConst::FIGHTPLAY_HURTTYPE_IGNORESHIELD:
            delay = onlyShowHurtFlyNum(value, hurtVo.flyHurtType, true, hurtVo.HPChange);
            break;
        default: break;
    }
    callLuaHpOrMpHandle(hurtVo.HPChange, hurtVo.Type, 1);
    showHideHeadContainer(true);
    const bool isHit = hurtVo.Type == FightConst::FIGHTPLAY_HURTTYPE_NORMAL ||
                       hurtVo.Type == FightConst::FIGHTPLAY_HURTTYPE_BAOJI;
    // An actor that takes a hit in place of another one doesn't play the hurt action.
    if (isHit && hurtVo.guardId() != hurtVo.Target) {
        if (hurtVo.isLastAtk ? record->hp > 0 : hurtVo.playAttSound) PlayInjurySound();
        const auto parameter = [](std::int32_t index) { return FightConst::getDiaupParams(index); };
        if (hurtVo.isDiaup && !record->isBoss())
            doDiaup(parameter(FightConst::DIAUP_PARAMS_IDX_UP_TIME),
                    parameter(FightConst::DIAUP_PARAMS_IDX_DOWN_TIME),
                    static_cast<std::int32_t>(parameter(FightConst::DIAUP_PARAMS_IDX_UP)),
                    static_cast<std::int32_t>(parameter(FightConst::DIAUP_PARAMS_IDX_DOWN)),
                    parameter(FightConst::DIAUP_PARAMS_IDX_HEIGHT));
        else if (diaupState() == standing)
            showInjuryAction(true);
    }
    refreshHpBar(!isHit);
    return delay;
}

float AnimalPlayer::onlyShowHurtFlyNum(std::int64_t changeValue, std::int32_t flyType, bool ignoreShield,
                                       std::int64_t changeHp) {
    const auto record = anData();
    if (!record) return -1;
    if (changeHp == -1) changeHp = changeValue;
    std::int64_t& shield = record->shieldHp;
    const auto reduceHp = [&](std::int64_t amount) {
        record->hp = std::max<std::int64_t>(saturatingSubtract(record->hp, amount), 0);
    };
    if (ignoreShield || shield < 1) {
        reduceHp(changeHp);
        return showFlyingNumber(*this, changeValue, flyType);
    }
    if (shield >= changeHp) {
        shield = saturatingSubtract(shield, changeHp);
        return showFlyingNumber(*this, changeValue, TextTweenDefine::FLY_TYPE_SUB_SHIELD);
    }
    const std::int64_t absorbedDamage = std::exchange(shield, 0);
    reduceHp(saturatingSubtract(changeHp, absorbedDamage));
    return showFlyingNumber(*this, absorbedDamage, TextTweenDefine::FLY_TYPE_SUB_SHIELD) +
           showFlyingNumber(*this, saturatingSubtract(changeValue, absorbedDamage), flyType);
}

// The hurt action.

void AnimalPlayer::showInjuryAction(bool /*isAtt*/) {
    // A hit must not make a dead actor stand up.
    if (_removeDeadActTime > 0 || hasVanished) return;
    if (curAction() != AnConst::HIT && curAction() != AnConst::HIT2)
        return forceUpdate(AnConst::HIT, true, 1);
    // The animator can't restart an action that still plays, so the actor stands still for a moment first.
    forceUpdate(AnConst::STAND, true, -1, 0, true);
    _nextHitActionTime = hitActionReplayDelay;
}

void AnimalPlayer::replayHitActionWhenDue(float deltaTime) {
    if (_nextHitActionTime < 0) return;
    _nextHitActionTime -= deltaTime;
    if (_nextHitActionTime > 0) return;
    _nextHitActionTime = -1;
    forceUpdate(AnConst::HIT, true, 1);
}

void AnimalPlayer::resetToStandAction() {
    _nextHitActionTime = -1;
    // The current action ends here. If a skill that scripts play waits for that end, isActing stays true, and
    // endStuckSkillAction() notifies the skill.
    if (!currentLuaSkill()) isActing = false;
    if (!data() || data()->isDead()) return;
    if (std::exchange(_removeDeadActTime, 0) > 0)
        relive();
    else
        forceUpdate(AnConst::STAND, true);
}

// Death and revival.

void AnimalPlayer::checkDead(bool showRelive) {
    const auto record = anData();
    if (!record || record->hp > 0) return;
    selected(false);
    callLuaFun("dead");
    const auto arriveAction =
        std::dynamic_pointer_cast<LuaFightArriveAction>(std::exchange(_actionVo, nullptr));
    stopStraightWalk();
    PlayDeadEffect(showRelive);
    ac->disableActionState(ActionControl::STATE_MOVE);
    _removeDeadActTime = DEAD_REMOVE_TIME / record->aniSpeed;
    showHideHeadContainer(false);
    if (boxCollider) boxCollider->enabled(false);
    setShadowState(false);
    // The skill's script waits for the end of the walk, so it is notified even if the actor has died.
    if (arriveAction && currentLuaSkill()) arriveAction->exce(*this);
}

void AnimalPlayer::PlayDeadEffect(bool /*showRelive*/) {
    _nextHitActionTime = -1;  // otherwise the next HIT would make the dead actor stand up
    if (data()) playSound(data()->deadSound());
    forceUpdate(AnConst::DEATH, true);
}

void AnimalPlayer::updateDeathTimer(float deltaTime) {
    if (_removeDeadActTime <= 0) return;
    _removeDeadActTime = std::max(_removeDeadActTime - deltaTime, 0.0f);
    if (_removeDeadActTime > 0) return;
    const auto record = anData();
    if (record && record->hp >= 1) {
        relive();
        return;
    }
    EffectManager::getInstance().checkDisposeEffectByPlayer(*this);
    hasVanished = true;
    hide(afterDeath, true);
}

void AnimalPlayer::clearDeathState() {
    if (std::exchange(_removeDeadActTime, 0) > 0)
        EffectManager::getInstance().checkDisposeEffectByPlayer(*this);
    hasVanished = false;
    hide(afterDeath, false);
    if (FightPlayManager::instance().isInFight && checkShowInCurScene())
        delayHideHeadRoot(true);  // in a fight, the health bar disappears again after a second
    else
        showHideHeadContainer(true);
    if (canShowName()) initBoxCollider();
    setShowHideShadow();
    if (const auto control = animationControl(); control && control->playerAnimator())
        control->playerAnimator()->restart();
}

void AnimalPlayer::relive() {
    const auto record = anData();
    if (!record || record->hp < 1) return;
    clearDeathState();
    isBuffStealth = record->getBuffStealth();
    // If the actor has died somewhere else, he returns to his position, unless his skill will move him back.
    const bool willSkillMoveActorBack = record->attacking && record->attacking->willMoveBack();
    if (const MapPoint& homePosition = record->orginPos();
        record->isFightData && !willSkillMoveActorBack && homePosition != MapPoint(0)) {
        cancelWalk();
        setPosPoint(homePosition.x, homePosition.y, homePosition.z);
        resetDefaultFace(false);
    }
    forceUpdate(AnConst::STAND, true);
    playPlayerBuffList(record->buffDataList);  // a model loaded while the actor was dead shows no buffs yet
}

void AnimalPlayer::setAniSpeed(float speed) {
    if (data() && speed > 0) _removeDeadActTime *= data()->aniSpeed / speed;
    ThingPlayer::setAniSpeed(speed);
}

void AnimalPlayer::PlayInjurySound() {
    if (data()) playSound(data()->strikeSound());
}

void AnimalPlayer::showHideBuffEffects(bool isShown) {
    for (const auto& hanger : effectList)
        if (hanger->data()->type == PlayerEffect::BUFF_EFFECT) hanger->setEnable(isShown);
}

void AnimalPlayer::playSound(const std::string& id) const {
    if (id.empty() || !checkShowInCurScene()) return;
    AudioManager::stop(AudioDefine::SKILL_PLAYER, id);
    AudioManager::play(id);
}

bool AnimalPlayer::checkShowInCurScene() const {
    return data() && data()->scene_id == Scene3DManager::instance().curShowSceneId() &&
           (data()->fightPlayRecordId <= 0 ||
            data()->fightPlayRecordId == FightPlayManager::instance().curShowRecordId());
}

bool AnimalPlayer::canShowAttackEffect(const ThingPlayer& attacker) const {
    return !GlobalVar::isFullWindow && !attacker.checkIsShield();
}

void AnimalPlayer::resetCamp(std::int32_t camp) {
    if (!data() || camp == data()->camp_id) return;
    data()->camp_id = camp;
    refreshName();
}

// Notifying the scripts.

void AnimalPlayer::callLuaHpOrMpHandle(std::int64_t value, std::int32_t hurtType, std::int32_t isHp) {
    if (!data()) return;
    engine::runGuarded("the health of an actor", [&, table = playerLuaTable()] {
        if (isHp == 1)
            table.call("handleBuckleBlood", data()->roleId, hurtType, value);
        else
            table.call("handleBuckleEnergy", data()->roleId, value);
    });
}

void AnimalPlayer::refreshHpBar(bool onlyRefresh) {
    if (!data() || !data()->isShowHpBar()) return;
    engine::runGuarded("the bar of an actor",
                       [&, table = playerLuaTable()] { table.call("refreshHpBar", onlyRefresh); });
}

void AnimalPlayer::completeFightAct() {
    const auto record = anData();
    if (const auto attack = record ? std::exchange(record->attacking, nullptr) : nullptr) attack->dispose();
    callLuaFun("completeFightAct");
}

void AnimalPlayer::completeAttackAct() {
    const auto record = anData();
    const auto attack = record ? record->attacking : nullptr;
    callLuaFun("completeAttackAct", attack ? std::to_string(attack->skillId()) : "");
}

void AnimalPlayer::OnAttack() {
    hasHitTarget = true;
    const auto record = anData();
    if (const auto attack = record ? record->attacking : nullptr) attack->onActAttack();
}

void AnimalPlayer::actionEnd() {
    const bool wasActing = curAction() != AnConst::HIT && std::exchange(isActing, false);
    ThingPlayer::actionEnd();
    const auto record = anData();
    if (const auto attack = record && wasActing ? record->attacking : nullptr) {
        attack->onActEnd();
        completeAttackAct();
    }
}

/// Ends the current action of a skill that scripts play, if no animation clip will report the end: there is
/// no model, or something has interrupted the action. Otherwise the scripts would wait forever.
void AnimalPlayer::endStuckSkillAction() {
    const auto record = anData();
    // If isActing stayed true, the actor's next skill would be notified of the end of this action.
    if (record && !record->attacking) isActing = false;
    const auto attack = currentLuaSkill();
    const bool isHitActionPending = _nextHitActionTime >= 0;
    if (!attack || !isActing || isHitActionPending ||
        (_playTime > 0 && animationControl() && animationControl()->willReportActionEnd()))
        return;
    if (!hasHitTarget) return OnAttack();  // the next call of this function ends the action
    isActing = false;
    attack->onActEnd();  // this may begin the skill's next action, which sets isActing again
    completeAttackAct();
}

/// The actor's current skill if scripts play it, otherwise null.
std::shared_ptr<AttackVO> AnimalPlayer::currentLuaSkill() const {
    const auto record = anData();
    return record ? std::dynamic_pointer_cast<VornCallLua_AttackVo>(record->attacking) : nullptr;
}

void AnimalPlayer::testHurt() {
    showFlyingNumber(*this, 1566897, 0);
}

void AnimalPlayer::forceUpdate(std::int32_t action, bool isForce, std::int32_t playTime,
                               std::int32_t endAction, bool ignoreDead) {
    ThingPlayer::forceUpdate(action, isForce, playTime, endAction, ignoreDead);
    // An actor's first action other than STAND removes all his attached models of the type SKILL_EFFECT.
    // Later, AttackVO removes them at the beginning of each skill.
    if (action != AnConst::STAND && std::exchange(mustNextActionRemoveSkillEffects, false))
        removeEffect(PlayerEffect::SKILL_EFFECT, "");
}

// Buffs.

void AnimalPlayer::playOneBuff(const std::shared_ptr<BuffVo>& buff) {
    const auto record = anData();
    if (!record || !buff) return;
    record->addBuffData(buff->buffId(), buff->buffUid());
    const std::int32_t action = buff->showAction();
    const bool isLyingDead = curAction() == AnConst::DEATH;  // relive() will play the buff's action later
    if (action != -1 && !isLyingDead && animationControl() && animationControl()->curAction() != action)
        setAction(action, "", -1, action);
    isBuffStealth = record->getBuffStealth();
    const std::string& hangerId = buff->hangerId();
    if (avatar() && !hangerId.empty() && buff->showState() &&
        !hasHangerEffect(PlayerEffect::BUFF_EFFECT, hangerId))
        addHangerEffect(PlayerEffect::BUFF_EFFECT, hangerId);
}

std::int32_t AnimalPlayer::displayedAction() const {
    return animationControl() ? animationControl()->curAction() : curAction();
}

void AnimalPlayer::removeOneBuff(std::int32_t buffId, std::int32_t buffUid) {
    const auto record = anData();
    if (!record) return;
    record->removeBuffData(buffUid);
    const auto row = BuffConfigData::getBuffConfig(buffId);
    if (row->showAction() != -1 && row->showAction() == displayedAction()) setAction(AnConst::STAND, "");
    isBuffStealth = record->getBuffStealth();
    if (record->checkRemoveBuffEffect(buffId) && !row->hangerId().empty())
        removeEffect(PlayerEffect::BUFF_EFFECT, row->hangerId());
}

void AnimalPlayer::playPlayerBuffList(std::vector<std::shared_ptr<BuffVo>> buffs) {
    for (const auto& buff : buffs) playOneBuff(buff);
}

void AnimalPlayer::replaceBuffEffects(const AnData& previousRecord) {
    const auto record = anData();
    if (!record) return;
    for (const auto& buff : previousRecord.buffDataList) {
        if (!buff->hangerId().empty() && record->checkRemoveBuffEffect(buff->buffId()))
            removeEffect(PlayerEffect::BUFF_EFFECT, buff->hangerId());
        if (buff->showAction() != -1 && buff->showAction() == displayedAction())
            forceUpdate(record->defaultAction);
    }
    isBuffStealth = record->getBuffStealth();
    playPlayerBuffList(record->buffDataList);
}

void AnimalPlayer::startKongju(const std::shared_ptr<BuffVo>& /*buff*/) {
    if (const auto record = anData()) record->kongjuState = 1;
}

void AnimalPlayer::stopKongju() {
    if (const auto record = anData()) record->kongjuState = 0;
}

void AnimalPlayer::startBianXing(const std::shared_ptr<BuffVo>& /*buff*/) {
    if (const auto record = anData()) record->bianXingState = 1;
    loadBody();
}

void AnimalPlayer::stopBianXing() {
    if (const auto record = anData()) record->bianXingState = 0;
    loadBody();
}

}  // namespace client
