#include "client/actor/AnimalPlayer.h"
#include "client/config/views/EffectConfigData.h"
#include "client/config/views/SkillConfigData.h"
#include "client/core/EventsDefine.h"
#include "client/core/MsgUtil.h"
#include "client/data/AnData.h"
#include "client/data/FightConst.h"
#include "client/data/LargeNumbers.h"
#include "client/effect/EffectManager.h"
#include "client/fight/AttackVO.h"
#include "client/fight/FightPlayManager.h"
#include "engine/core/Log.h"
#include "engine/core/Number.h"

#include <fmt/format.h>

#include <algorithm>
#include <utility>

namespace client {

// This file shows the hits that the server has computed. First the effect of the hit is shown on each target,
// and a moment later the targets lose health. A skill hits in one or more steps. The first step is 1, but in
// hurtListVo it is 0.

using HurtList = FightHurtListVo::HurtList;

/// How many times the skill hits: once, or once for each copy of its flying effect. Each element of
/// multiHurtTime() adds one more hit.
std::int32_t AttackVO::hurtTimes() {
    if (_hurtTimes != -1) return _hurtTimes;
    const auto skill = skillConfigData();
    if (hasFlyingEffect())
        _flyEffNum = std::max(EffectConfigData::getEffectConfig(skill->flyEffStr())->num(), 1);
    _hurtTimes = static_cast<std::int32_t>(skill->multiHurtTime().size()) + std::max(_flyEffNum, 1);
    return _hurtTimes;
}

std::shared_ptr<HurtList> AttackVO::currentStepHits() const {
    return hurtListVo ? hurtListVo->getHurtListByStep(_skillShowHurtStep - 1) : nullptr;
}

HurtList AttackVO::hitsFromStepToEnd(std::int32_t step) const {
    HurtList hits;
    const std::int32_t count = hurtListVo ? hurtListVo->HurtStepLen() : 0;
    for (; step < count; ++step)
        if (const auto stepHits = hurtListVo->getHurtListByStep(step))
            hits.insert(hits.end(), stepHits->begin(), stepHits->end());
    std::erase(hits, nullptr);  // scripts may have added nil to the lists
    return hits;
}

/// The hits of the current step, or all hits if the skill has only one step. If the server hasn't sent hits
/// for this step, logs an error and returns no value.
std::optional<HurtList> AttackVO::hitsToShow() {
    if (hurtTimes() <= 1) {
        const std::int32_t count = hurtListVo->HurtStepLen();
        for (std::int32_t step = 0; step < count; ++step)
            if (!hurtListVo->getHurtListByStep(step))
                engine::log::error(
                    "hurtListVo.getHurtListByStep {} is null But hurtListVo.HurtStepLen = {} skillId = {}",
                    step, count, skillId());
        return hitsFromStepToEnd(0);
    }
    const auto hits = currentStepHits();
    if (!hits) {
        engine::log::error(
            "skillId: {} isFlyEffect: {} multiHurtTimeCount: {} hurtTimes: {} _skillShowHurtStep:{}",
            skillId(), engine::toText(hasFlyingEffect()), skillConfigData()->multiHurtTime().size(),
            hurtTimes(), _skillShowHurtStep);
        return {};
    }
    HurtList stepHits = *hits;
    std::erase(stepHits, nullptr);
    return stepHits;
}

/// In the last step, returns the hits that the server has sent for steps that the skill doesn't have. That is
/// an error of the server, but these hits must be applied, too.
HurtList AttackVO::hitsBeyondLastStep() {
    const std::int32_t lastStep = hurtTimes();
    if (lastStep <= 1 || _skillShowHurtStep != lastStep || !hurtListVo ||
        hurtListVo->HurtStepLen() <= lastStep)
        return {};
    engine::log::error(
        "_skillShowHurtStep == hurtTimes && hurtListVo.HurtStepLen > _skillShowHurtStep skillId = {}",
        skillId());
    return hitsFromStepToEnd(lastStep);
}

void AttackVO::showAttackedEffect() {
    if (!isPlaying()) return;
    // The hits of the previous step must be applied before their timer is restarted below.
    if (timers.damage.startTime >= 0) doShowHurt();
    if (!isPlaying()) return;
    hasShownHits = true;
    const auto skill = skillConfigData();
    const std::int32_t step = _skillShowHurtStep;
    if (!hurtListVo || hurtListVo->HurtStepLen() == 0) {
        showTargetsAsHit();
    } else if (step <= hurtTimes()) {
        const auto hits = hitsToShow();
        if (!hits) return;
        showHitEffects(*hits);
        showHitEffects(hitsBeyondLastStep());
        // The hits in multiHurtTime() begin when the last copy of the flying effect has landed.
        const std::int32_t repetitionIndex = step - std::max(_flyEffNum, 1);
        const std::vector<std::int32_t>& repetitionDelays = skill->multiHurtTime();
        if (repetitionIndex >= 0 && repetitionIndex < static_cast<std::int32_t>(repetitionDelays.size()))
            begin(timers.hitEffect,
                  static_cast<float>(repetitionDelays[static_cast<std::size_t>(repetitionIndex)]));
    }
    const std::int32_t delayFrames = skill->getShowHurtWaitTime(step - 1);
    if (delayFrames > 0)
        begin(timers.damage, static_cast<float>(delayFrames));
    else
        doShowHurt();
}

/// Called for a skill without hits. Shows the effect of a hit on the actors whose buffs the skill changes, or
/// on its targets if it changes no buffs.
void AttackVO::showTargetsAsHit() {
    const std::string* const key = FightConst::getHurtTypeEffectKey(FightConst::FIGHTPLAY_HURTTYPE_NORMAL);
    if (!key) return;
    const std::string effectId = skillConfigData()->getHurtEffByStep(1, *key);
    std::vector<std::int64_t> buffTargetIds;
    for (const auto& buff : triggerBuffVoList)
        if (buff) buffTargetIds.push_back(buff->Target);
    for (const std::int64_t id : buffTargetIds.empty() ? targets : buffTargetIds)
        doShowHurtEfftct(id, effectId, 1);
}

void AttackVO::showHitEffects(const HurtList& hurtList) {
    const auto skill = skillConfigData();
    if (!skill->getIsShowHitEffectByStep(_skillShowHurtStep)) return;
    for (const auto& hurt : hurtList)
        if (const std::string* const key = FightConst::getHurtTypeEffectKey(hurt->Type))
            doShowHurtEfftct(hurt->Target, skill->getHurtEffByStep(_skillShowHurtStep, *key), hurt->Client);
}

void AttackVO::doShowHurtEfftct(std::int64_t targetId, const std::string& effectId, std::int32_t effectFlag) {
    const Unit unit = findUnit(targetId);
    if (!unit) return;
    addAffectedActor(unit);
    if (effectFlag == 1 || (_guardTargetId != 0 && _guardSkillId != 0))
        EffectManager::getInstance().playActionEffect(unit, effectId, {}, unit);
}

void AttackVO::addAffectedActor(const Unit& unit) {
    if (std::ranges::find(affectedActors, unit) == affectedActors.end()) affectedActors.push_back(unit);
}

void AttackVO::doShowHurt() {
    timers.damage = {};
    if (!isPlaying()) return;
    if (!hurtListVo || hurtListVo->HurtStepLen() == 0) return checkTriggerBuff(false);
    if (_skillShowHurtStep > hurtTimes()) return;
    const auto hits = hitsToShow();
    if (!hits) return;
    const bool isLastStep = _skillShowHurtStep >= hurtTimes();
    doHurtByHurtVo(*hits, isLastStep);
    if (const HurtList extraHits = hitsBeyondLastStep(); !extraHits.empty()) doHurtByHurtVo(extraHits, true);
    ++_skillShowHurtStep;
    if (!isLastStep) return;
    checkTriggerBuff(false);
    checkUnitsDead();
}

void AttackVO::doHurtByHurtVo(const HurtList& hurtList, bool isLastAtk) {
    const auto skill = skillConfigData();
    const auto attackerData = _attackPlayer ? _attackPlayer->data() : nullptr;
    const std::int32_t flyHurtType = attackerData ? attackerData->flyHurtType() : 0;
    const bool isDiaup = skill->checkIsDiaupByHurtStep(_skillShowHurtStep);
    const bool isHealing = skill->isOnlyAddBlood();
    const bool playAttSound = isLastAtk || _skillShowHurtStep == 1;
    bool hasDamage = false;
    std::int64_t totalHurtValue = 0;
    for (const auto& hurt : hurtList) {
        hurt->flyHurtType = flyHurtType;
        hurt->isLastAtk = isLastAtk;
        hurt->playAttSound = playAttSound;
        hurt->isDiaup = isDiaup;
        hurt->setGuardData(_guardId, _guardTargetId, _guardSkillId);
        const bool isDamage = hurt->Type == FightConst::FIGHTPLAY_HURTTYPE_NORMAL ||
                              hurt->Type == FightConst::FIGHTPLAY_HURTTYPE_BAOJI;
        hasDamage |= isDamage;
        if (isDamage || isHealing) totalHurtValue = saturatingAdd(totalHurtValue, hurt->HurtValue);
        if (const Unit unit = findUnit(hurt->Target)) {
            unit->fightUpdate(*hurt);
            if (wasDisposed) return;  // scripts may end the fight when they are notified of the hit
            addAffectedActor(unit);
        }
    }
    if (!hasDamage && !isHealing) return;
    engine::runGuarded("the damage of a skill", [&] {
        MsgUtil::callFunc(EventNames::UPDATE_TOTAL_HURT,
                          fmt::format("{}_{}_{}", isHealing ? 2 : 1,
                                      hurtList.empty() ? -1 : hurtList.front()->Idx, totalHurtValue));
    });
}

void AttackVO::checkTriggerBuff(bool isBeforeSkill) {
    for (const auto& buff : std::exchange(isBeforeSkill ? beforeTriggerBuffVoList : triggerBuffVoList, {})) {
        const Unit unit = buff && !wasDisposed ? findUnit(buff->Target) : nullptr;
        if (!unit) continue;
        addAffectedActor(unit);
        unit->showHideHeadContainer(true);
        FightPlayManager::updateBuff(buff->Target, buff->BuffId, buff->Flag, buff->buffUid);
    }
    if (isBeforeSkill) return;
    for (const auto& energy : std::exchange(energyVoList, {}))
        if (const Unit unit = energy && !wasDisposed ? findUnit(energy->Target) : nullptr)
            unit->callLuaHpOrMpHandle(energy->Value, -1, 0);
}

void AttackVO::checkUnitsDead() {
    for (const Unit& unit : List<AnimalPlayer>(affectedActors))
        if (!wasDisposed) unit->checkDead(false);
}

}  // namespace client
