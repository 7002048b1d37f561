#include "client/actor/AnimalPlayer.h"
#include "client/actor/AnimatorControl.h"
#include "client/actor/ArriveActions.h"
#include "client/actor/PlayerEffect.h"
#include "client/actor/ThingUtil.h"
#include "client/config/views/EffectConfigData.h"
#include "client/config/views/SkillConfigData.h"
#include "client/data/AnConst.h"
#include "client/data/AnData.h"
#include "client/data/FightConst.h"
#include "client/effect/EffectManager.h"
#include "client/fight/AttackVO.h"
#include "client/media/AudioManager.h"
#include "client/scene/GameWorld.h"
#include "client/scene/Scene3DManager.h"
#include "engine/app/Clock.h"
#include "engine/core/Number.h"
#include "engine/physics/Physics.h"
#include "engine/render/Camera.h"
#include "engine/scene/Layers.h"

#include <glm/geometric.hpp>

#include <algorithm>
#include <cmath>
#include <utility>

namespace client {

// This file contains the functions for the movements of all actors, the actions of the attacker, and the
// effects of a skill.

using engine::Vector3;

namespace {

constexpr float walkSeconds = 0.5f;
constexpr float guardTargetRecessionDistance = 125;

/// True if the attacker teleports to positions of this type. To positions of other types, he walks.
bool teleportsTo(std::int32_t posType) {
    return posType == FightConst::FIGHTPLAY_SKILL_RELEASETYPE_DISTANCE_FROMTARGET ||
           posType == FightConst::FIGHTPLAY_SKILL_RELEASETYPE_FRONT_SELF ||
           posType == FightConst::FIGHTPLAY_SKILL_RELEASETYPE_DISTANCE_FROM_ENEMY;
}

void teleport(AnimalPlayer& unit, const Vector3& point) {
    unit.cancelWalk();
    unit.setPosPoint(point.x, point.y, point.z);
}

void playEffects(const AttackVO::Unit& owner, const std::vector<std::string>& effectIds,
                 const Vector3& point = {}, const AttackVO::Unit& target = nullptr) {
    for (const std::string& effectId : effectIds)
        EffectManager::getInstance().playActionEffect(owner, effectId, point, target);
}

}  // namespace

// Moving the actors to their attack positions.

Vector3 AttackVO::getTargetPoint(const Unit& target) const {
    if (!_attackPlayer || !_attackPlayer->anData()) return {};
    const Vector3 ownPosition = _attackPlayer->currentPoint();
    if (!target) return ownPosition;
    const Vector3 targetPosition = target->currentPoint();
    const auto skill = skillConfigData();
    const bool isAttackerOnLeft = _attackPlayer->anData()->formationType == FightConst::FIGHTPLAY_ATTACKER;
    const float directionToOwnSide = isAttackerOnLeft ? -1.0f : 1.0f;
    const auto distance = [&] { return 100 * skill->distanceFromtarget(); };
    switch (skill->getPosTypeByStep(std::max(_skillActPlayStep, 1))) {
        case FightConst::FIGHTPLAY_SKILL_RELEASETYPE_CENTER: return FightConst::FIGHTPLAY_STAGE_CENTER();
        case FightConst::FIGHTPLAY_SKILL_RELEASETYPE_TARGET:
            return targetPosition +
                   Vector3(directionToOwnSide * FightConst::FIGHTPLAY_ATTACK_TARGET_STAND_OFFSET_X, 0, 0);
        case FightConst::FIGHTPLAY_SKILL_RELEASETYPE_DISTANCE_FROMTARGET:
            return targetPosition + Vector3(directionToOwnSide * distance(), 0, 0);
        case FightConst::FIGHTPLAY_SKILL_RELEASETYPE_FRONT_SELF:
            return {directionToOwnSide * 100, targetPosition.y, targetPosition.z};
        case FightConst::FIGHTPLAY_SKILL_RELEASETYPE_DISTANCE_FROM_ENEMY:
            return {directionToOwnSide * (distance() - 3.75f), 0, 0};
        case FightConst::FIGHTPLAY_SKILL_RELEASETYPE_FIRST_COLUMN_CENTER:
            return FightConst::FIGHTPLAY_STAGE_CENTER() - Vector3(0, 0, 250);
        case FightConst::FIGHTPLAY_SKILL_RELEASETYPE_FRONT_ENEMY:
            return {-directionToOwnSide * 50, targetPosition.y, targetPosition.z};
        default: return ownPosition;
    }
}

void AttackVO::skillPlayPreInfo() {
    if (!isPlaying()) return;
    const Unit guardedUnit = guardTargetPlayer();
    const Vector3 destination = getTargetPoint(guardedUnit ? guardedUnit : targetPlayer());
    otherMovePoint();
    if (!isPlaying()) return;
    const Vector3 startPosition = _attackPlayer->currentPoint();
    if (destination != startPosition && !_attackPlayer->data()->isDead()) {
        if (!teleportsTo(skillConfigData()->getPosTypeByStep(_skillActPlayStep))) {
            arriveAction =
                engine::make<FightArriveAction>(std::static_pointer_cast<AttackVO>(shared_from_this()));
            arriveAction->resetToStandAction = false;
            _attackPlayer->data()->spd =
                static_cast<std::int32_t>(std::lrint(glm::distance(startPosition, destination)));
            _attackPlayer->walking({destination}, arriveAction, AnConst::WALK, walkSeconds);
            return;
        }
        showBlinkEffect(FightConst::BLINK_ORIGIN_EFFECT_ID, startPosition);
        teleport(*_attackPlayer, destination);
        showBlinkEffect(FightConst::BLINK_END_EFFECT_ID, destination);
    }
    playerMoveToEndCallBcak();
}

void AttackVO::showBlinkEffect(const char* effectId, const Vector3& point) const {
    if (skillConfigData()->isUltra() != 1)
        EffectManager::getInstance().playActionEffect(_attackPlayer, effectId, point, nullptr);
}

/// The guard moves to the position of the target that he protects, and the target moves behind him.
void AttackVO::otherMovePoint() {
    const auto movers = _otherMovePlayerList;
    if (movers.size() == 2) {
        const Unit &guardedUnit = movers[0], &guard = movers[1];
        const Vector3 guardedPosition = guardedUnit->currentPoint();
        const bool isAttackerOnLeft =
            _attackPlayer->anData()->formationType == FightConst::FIGHTPLAY_ATTACKER;
        teleport(*guardedUnit, guardedPosition + Vector3(isAttackerOnLeft ? guardTargetRecessionDistance
                                                                          : -guardTargetRecessionDistance,
                                                         0, 0));
        teleport(*guard, guardedPosition);
        if (_guardSkillId != 0) {
            const auto skill = SkillConfigData::getBaseSkill(_guardSkillId);
            for (const std::string& effectId : skill->targetEffsList())
                EffectManager::getInstance().playActionEffect(guard, effectId, {}, _attackPlayer, 0,
                                                              EffectManager::DISPOSE_TYPE_GUARD);
            if (const std::int32_t action = skill->getActionByStep(_skillActPlayStep); action > 0)
                guard->setAction(action, "", -1, action);
        }
    }
    for (std::size_t i = 0; i < movers.size(); ++i) playerMoveToEndCallBcak();
}

void AttackVO::playerMoveToEndCallBcak() {
    if (!isPlaying()) return;
    if (arriveAction && _attackPlayer->actionVo() != arriveAction)
        arriveAction = nullptr;  // the attacker has arrived
    if (_isMoveBack) {
        _movePlayerNum = std::min(_movePlayerNum + 1, _maxMovePlayerNum);
        if (_movePlayerNum < _maxMovePlayerNum) return;
    } else {
        _movePlayerNum = std::max(_movePlayerNum - 1, 0);
        if (_movePlayerNum > 0) return;
        _isMoveBack = true;
    }
    playSkillAct();
}

// Moving the actors back to their own positions.

void AttackVO::moveToDefaultPos() {
    if (!isPlaying()) return;
    showHideBlockPlayer(true);
    const auto attackerData = _attackPlayer->anData();
    const bool willNextSkillMoveAttackerBack =
        attackerData->attacking && !isAttackersCurrentSkill() && attackerData->attacking->willMoveBack();
    if (willNextSkillMoveAttackerBack || attackerData->isDead()) {
        // The next skill will move the attacker back. A dead attacker stays where he fell.
    } else if (_attackPlayer->currentPoint() == attackerData->orginPos()) {
        _attackPlayer->forceUpdate(AnConst::STAND, true);
    } else {
        const auto skill = skillConfigData();
        const std::int32_t posType = skill->getPosTypeByStep(std::max(_skillActPlayStep - 1, 1));
        if (!teleportsTo(posType)) {
            arriveAction =
                engine::make<MoveBackAction>(std::static_pointer_cast<AttackVO>(shared_from_this()));
            const bool wasAtTarget = posType == FightConst::FIGHTPLAY_SKILL_RELEASETYPE_TARGET;
            _attackPlayer->walking({attackerData->orginPos()}, arriveAction, AnConst::WALKBACK,
                                   wasAtTarget ? skill->moveBackTime() : walkSeconds);
            return otherMoveBackPoint();
        }
        teleport(*_attackPlayer, attackerData->orginPos());
        _attackPlayer->resetToStandAction();
    }
    playerMoveToEndCallBcak();
    otherMoveBackPoint();
}

void AttackVO::otherMoveBackPoint() {
    for (const Unit& mover : std::exchange(_otherMovePlayerList, {})) {
        if (const auto moverData = mover->anData()) teleport(*mover, moverData->orginPos());
        mover->resetToStandAction();
        playerMoveToEndCallBcak();
    }
    if (_guardTargetId != 0)
        EffectManager::getInstance().disposeEffectByDisposeType(EffectManager::DISPOSE_TYPE_GUARD);
}

// The attacker's actions.

void AttackVO::playSkillAct() {
    if (!isPlaying()) return;
    const auto skill = skillConfigData();
    if (_skillActPlayStep == 1 && _startPlaySkillTime < 0) {
        beginFirstAction();
        // An ultra skill continues in onUltraStageReady(), when its files are loaded.
        if (!isPlaying() || skill->isUltra() > 0) return;
    }
    if (_skillActPlayStep <= skill->actionsCount()) {
        const std::int32_t frames = skill->getActPlayTimePointByStep(_skillActPlayStep);
        if (frames > 0)
            begin(timers.nextAction, static_cast<float>(frames));
        else
            playAtkAction();
    } else if (_movePlayerNum == _maxMovePlayerNum) {
        _bActComplete = true;
        checkComplete();
    } else if (skill->finishHoldTime() == 0) {
        moveToDefaultPos();
    } else {
        _attackPlayer->forceUpdate(AnConst::STAND, true);
        begin(timers.moveBack, skill->finishHoldTime());
    }
}

void AttackVO::beginFirstAction() {
    const auto skill = skillConfigData();
    const bool isUltra = skill->isUltra() > 0;
    _startPlaySkillTime = engine::Clock::getInstance().realSeconds();
    _attackPlayer->removeEffect(PlayerEffect::SKILL_EFFECT, "");
    playAttackEffect();
    playTargetEffect();
    playEveryOtherEffect();
    playEveryOwnEffect();
    playFlyEffect();
    if (skill->skillShoutPlayFrame() < 1)
        playShoutSound();
    else
        begin(timers.shout, static_cast<float>(skill->skillShoutPlayFrame()));
    AudioManager::play(skill->skillKillSound());
    AudioManager::play(skill->skillBackSound());
    // playUltraSkill() uses isEffectFlying, so playFlyEffect() must be called before it.
    if (isUltra) return playUltraSkill();
    if (skill->firstHurtTime() != 0) begin(timers.hitEffect, static_cast<float>(skill->firstHurtTime()));
    if (!isEffectFlying) begin(timers.playEnd, skill->skillPlayTime());
}

void AttackVO::playAtkAction() {
    if (!isPlaying()) return;
    const auto skill = skillConfigData();
    _attackPlayer->ac->disableActionState(ActionControl::STATE_MOVE);
    _attackPlayer->walkingPath.clear();
    isActing = true;
    const std::int32_t action = skill->getActionByStep(_skillActPlayStep);
    // If the attacker has died during the skill, he must not stand up to play the remaining actions.
    const bool hasDiedDuringSkill = attackerWasAlive && _attackPlayer->data()->isDead();
    if (action > 0 && isAttackersCurrentSkill() && !hasDiedDuringSkill)
        _attackPlayer->setAction(action, "", 1);
    if (sceneId < 1 || sceneId == Scene3DManager::instance().curShowSceneId())
        AudioManager::play(skill->getSoundByStep(_skillActPlayStep));
    if (!willReportActionEnd()) endActionNow();
}

/// True for the attacker's latest skill. Only that one is notified of his actions and flying effects.
bool AttackVO::isAttackersCurrentSkill() const {
    return _attackPlayer->anData()->attacking.get() == this;
}

/// True if the attacker will call onActEnd() at the end of his current action.
bool AttackVO::willReportActionEnd() const {
    const std::int32_t action = _attackPlayer->curAction();
    // If the attacker is hit during his action, he plays AnConst::HIT. The skill waits until that has ended.
    const bool isActionRunning =
        action == skillConfigData()->getActionByStep(_skillActPlayStep) || action == AnConst::HIT;
    const AnimatorControl* const control = _attackPlayer->animationControl();
    // If the model has no animation for this action, the animator stays at the end of the previous animation.
    // Then iaActionEnd() is true, and nothing will report the end of this action.
    return action > 0 && isActionRunning && isAttackersCurrentSkill() && !_attackPlayer->data()->isDead() &&
           control && control->willReportActionEnd() && !control->iaActionEnd();
}

void AttackVO::endActionNow() {
    // The attacker's actions apply the hits. If none has done so when the last one is skipped, they are
    // applied here.
    if (!hasShownHits && _skillActPlayStep >= skillConfigData()->actionsCount()) onActAttack();
    if (!isPlaying()) return;  // scripts may end the fight when they are notified of the hits
    const Unit attacker = isAttackersCurrentSkill() ? _attackPlayer : nullptr;
    onActEnd();
    // Usually, AnimalPlayer::actionEnd() calls onActEnd() and completeAttackAct(). It isn't called for this
    // action, so both functions are called here.
    if (attacker) attacker->completeAttackAct();
}

void AttackVO::onActAttack() {
    if (!isPlaying() || skillConfigData()->firstHurtTime() != 0 || hasFlyingEffect()) return;
    timers.hitEffect = {};
    showAttackedEffect();
}

void AttackVO::onActEnd() {
    // onActEnd() may be called for another action of the attacker, or for one that has already ended.
    if (!std::exchange(isActing, false) || !isPlaying()) return;
    ++_skillActPlayStep;
    playSkillAct();
}

// Effects.

bool AttackVO::hasFlyingEffect() const {
    const std::string& id = skillConfigData()->flyEffStr();
    const auto effect = id.empty() ? nullptr : EffectConfigData::getEffectConfig(id);
    // If inLua() is 1, a Lua table moves the effect and calls onActEffMoveEnd().
    return effect && (effect->moveSpeed() > 0 || effect->inLua() == 1);
}

void AttackVO::playAttackEffect() {
    playEffects(_attackPlayer, skillConfigData()->actEffsList(), targetPoint(), targetPlayer());
}

void AttackVO::playTargetEffect() {
    if (const Unit target = targetPlayer())
        playEffects(_attackPlayer, skillConfigData()->targetEffsList(), {}, target);
}

void AttackVO::playEveryOtherEffect() {
    playEffectsOnSide(skillConfigData()->everyOtherEffsList(), false);
}

void AttackVO::playEveryOwnEffect() {
    playEffectsOnSide(skillConfigData()->everyOwnEffsList(), true);
}

void AttackVO::playEffectsOnSide(const std::vector<std::string>& effectIds, bool isOwnSide) {
    if (effectIds.empty()) return;
    const std::int32_t attackerSide = _attackPlayer->anData()->formationType;
    for (const auto& thing : ThingUtil::instance().getAllSceneThings(sceneId)) {
        const auto unit = std::dynamic_pointer_cast<AnimalPlayer>(thing);
        const auto unitData = unit ? unit->anData() : nullptr;
        if (unitData && (unitData->formationType == attackerSide) == isOwnSide) playEffects(unit, effectIds);
    }
}

void AttackVO::playFlyEffect() {
    const auto skill = skillConfigData();
    isEffectFlying = hasFlyingEffect() && !(skill->everyFlyEff() && targets.empty());
    const std::vector<std::string> flyEffectIds{skill->flyEffStr()};
    if (!skill->everyFlyEff()) return playEffects(_attackPlayer, flyEffectIds, targetPoint(), targetPlayer());
    for (const std::int64_t id : targets) {
        const Unit target = findUnit(id);
        playEffects(_attackPlayer, flyEffectIds, getTargetPoint(target), target);
    }
}

void AttackVO::onActEffMoveEnd() {
    if (!isPlaying() || _startPlaySkillTime < 0 || !hasFlyingEffect()) return;
    isEffectFlying = false;
    const auto skill = skillConfigData();
    begin(timers.playEnd, skill->skillPlayTime());
    playEveryOtherEffect();
    playEveryOwnEffect();
    showAttackedEffect();
    if (isPlaying()) playEffects(_attackPlayer, {skill->flyEndEff()}, targetPoint(), targetPlayer());
}

// Hiding the actor that stands between the camera and the target.

void AttackVO::castRayToHideBlockUnit() {
    const Unit target = targetPlayer();
    const auto& camera = GameWorld::main_camera;
    if (wasDisposed || _bActComplete || _bEffComplete || isCastRayEnd || targets.size() > 1 || !target ||
        !target->root() || !camera)
        return;
    const Vector3 screenPosition = camera->worldToScreen(target->root()->transform().position());
    const auto rayHit = engine::castRay(camera->rayThrough({screenPosition.x, screenPosition.y}), 100,
                                        engine::layer::mask(engine::layer::actor));
    const auto id =
        rayHit && rayHit->object ? engine::tryReadNumber<std::int64_t>(rayHit->object->name()) : std::nullopt;
    const auto unit = id ? ThingUtil::instance().getThingById(*id) : nullptr;
    const auto unitData = unit ? unit->data() : nullptr;
    if (unitData && unitData->isFightData && !unitData->isDead() && unit != target && unit != _attackPlayer)
        blockPlayerIdList.push_back(*id);
    showHideBlockPlayer(false);
}

void AttackVO::showHideBlockPlayer(bool isShown) {
    isCastRayEnd = true;
    for (const std::int64_t id : blockPlayerIdList)
        if (const auto unit = ThingUtil::instance().getThingById(id)) unit->isFightCastRayStealth(!isShown);
    if (isShown) blockPlayerIdList.clear();
}

}  // namespace client
