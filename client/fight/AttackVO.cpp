#include "client/fight/AttackVO.h"

#include "client/actor/AnimalPlayer.h"
#include "client/actor/ThingUtil.h"
#include "client/camera/CameraShake.h"
#include "client/config/views/SkillConfigData.h"
#include "client/core/Direction2D.h"
#include "client/core/EventsDefine.h"
#include "client/core/FrameTimerManager.h"
#include "client/core/MsgUtil.h"
#include "client/data/AnData.h"
#include "client/data/SkillCamShakeData.h"
#include "client/effect/EffectManager.h"
#include "client/fight/FightPlayManager.h"
#include "client/media/AudioDefine.h"
#include "client/media/AudioManager.h"
#include "engine/app/Clock.h"
#include "engine/core/Log.h"

#include <algorithm>
#include <utility>

namespace client {

// This file contains the functions that play a skill from its start to its end.

namespace {

constexpr float fps = 30;

const AttackVO* skillShakingCamera = nullptr;

}  // namespace

// The skill and its actors.

AttackVO::Unit AttackVO::findUnit(std::int64_t id) const {
    return std::dynamic_pointer_cast<AnimalPlayer>(ThingUtil::instance().getThingById(id, sceneId));
}

void AttackVO::attackerId(std::int64_t id) {
    _attackerId = id;
    if (!_attackPlayer) attackPlayer(findUnit(id));
}

void AttackVO::attackPlayer(const Unit& unit) {
    _attackPlayer = unit;
    attackerLuaTable = unit ? unit->playerLuaTable() : engine::script::Table();
    if (unit && unit->data()) _attackerId = unit->data()->roleId;
}

void AttackVO::skillId(std::int32_t id) {
    _skillId = id;
    _skillConfigData = nullptr;
}

std::shared_ptr<SkillConfigData> AttackVO::skillConfigData() const {
    if (!_skillConfigData) _skillConfigData = SkillConfigData::getBaseSkill(skillId());
    return _skillConfigData;
}

void AttackVO::setGuardData(std::int64_t guardId, std::int64_t guardTargetId, std::int32_t guardSkillId) {
    _guardId = guardId;
    _guardTargetId = guardTargetId;
    _guardSkillId = guardSkillId;
}

AttackVO::Unit AttackVO::targetPlayer() const {
    return targets.empty() ? nullptr : findUnit(targets.front());
}

AttackVO::Unit AttackVO::guardTargetPlayer() const {
    return _guardTargetId == 0 ? nullptr : findUnit(_guardTargetId);
}

engine::Vector3 AttackVO::camMoveToPoint() {
    if (!_camMoveToPoint)
        _camMoveToPoint = getTargetPoint(_guardTargetId == 0 ? targetPlayer() : guardTargetPlayer()) *
                          Direction2D::MAP_RATE;
    return *_camMoveToPoint;
}

// Timers and pauses.

void AttackVO::begin(EventTimer& timer, float frames) {
    timer = {.startTime = engine::realSeconds(), .delaySeconds = frames / fps};
}

double AttackVO::getDeltaTime(double nowTime, double startTime) const {
    double seconds = nowTime - startTime;
    for (const auto& pause : _pauseTimeRecordList)
        // If startTime is in the middle of a pause, only the rest of that pause counts.
        seconds -= std::clamp(pause->endTime() - startTime, 0.0, pause->pauseTime());
    return seconds;
}

void AttackVO::updateGamePause(bool isPause) {
    if (isPause == _isPause) return;
    _isPause = isPause;
    if (!_isStart) return;
    if (isPause)
        _pauseTimeRecordList.push_back(engine::make<PauseTimeRecording>(engine::realSeconds()));
    else if (!_pauseTimeRecordList.empty())
        _pauseTimeRecordList.back()->setEndTime(engine::realSeconds());
}

// Playing the skill.

void AttackVO::start() {
    if (_isStart || _isPause || wasDisposed) return;
    _isStart = true;
    _skillActPlayStep = 1;
    _skillShowHurtStep = 1;
    FrameTimerManager::getInstance().add("playSkillFrameScript", 0, {this, &AttackVO::playSkillFrameScript});
    if (!isPlaying()) return;  // without an attacker, the next playSkillFrameScript() ends the skill

    attackerWasAlive = !_attackPlayer->data()->isDead();
    _attackPlayer->resetToStandAction();
    _attackPlayer->anData()->attacking = std::static_pointer_cast<AttackVO>(shared_from_this());
    if (_guardTargetId != 0 && _guardId != 0)
        for (const std::int64_t id : {_guardTargetId, _guardId})
            if (const Unit mover = findUnit(id)) _otherMovePlayerList.push_back(mover);
    _maxMovePlayerNum = static_cast<std::int32_t>(_otherMovePlayerList.size()) + 1;
    _movePlayerNum = _maxMovePlayerNum;
    checkTriggerBuff(true);
    skillPlayPreInfo();
}

bool AttackVO::isPlaying() const {
    return _isStart && !wasDisposed && _attackPlayer && !_attackPlayer->isDisposed() &&
           _attackPlayer->anData();
}

void AttackVO::playSkillFrameScript(float /*deltaTime*/) {
    if (isPlaying() && !_attackPlayer->data()->isDead()) attackerWasAlive = true;
    handleMissingCallbacks();
    if (!isPlaying() || !hasPendingEvents()) return completeSkillNow();
    runDueTimers();
}

void AttackVO::runDueTimers() {
    struct TimedCall {
        EventTimer SkillTimers::*timer;
        void (AttackVO::*handler)();
    };
    static constexpr TimedCall callsInOrder[] = {
        {&SkillTimers::shout, &AttackVO::playShoutSound},
        {&SkillTimers::showUltraTargets, &AttackVO::showUltraTargets},
        {&SkillTimers::nextAction, &AttackVO::playAtkAction},
        {&SkillTimers::hitEffect, &AttackVO::showAttackedEffect},
        {&SkillTimers::damage, &AttackVO::doShowHurt},
        {&SkillTimers::playEnd, &AttackVO::onActEffEnd},
        {&SkillTimers::moveBack, &AttackVO::moveToDefaultPos},
        {&SkillTimers::exitUltraCam, &AttackVO::exitUltraCam},
        {&SkillTimers::exitUltraSpace, &AttackVO::exitUltraSpace},
    };
    const double now = engine::realSeconds();
    const float speed = FightPlayManager::instance().curShowFightPlaySpeed();
    if (_startPlaySkillTime >= 0) shakeCamera(now, speed);
    for (const auto& [timerMember, handler] : callsInOrder) {
        EventTimer& timer = timers.*timerMember;
        if (timer.startTime < 0 || getDeltaTime(now, timer.startTime) * speed < timer.delaySeconds) continue;
        timer = {};
        (this->*handler)();
    }
}

void AttackVO::shakeCamera(double now, float speed) {
    const auto playedSeconds = static_cast<float>(getDeltaTime(now, _startPlaySkillTime));
    const auto shake = skillConfigData()->getSkillCamShakeData(0, playedSeconds, speed, fps);
    if (!shake) return stopCameraShake();
    if (std::exchange(_camShakeStep, shake->step) == shake->step) return;
    skillShakingCamera = this;
    if (const auto cameraShake = CameraShake::Instance())
        cameraShake->doCamShake((shake->endFrame - shake->startFrame) / fps, shake->strengthAndDirection,
                                shake->vibrato);
}

/// Stops the camera shake, unless another skill has started a new one meanwhile.
void AttackVO::stopCameraShake() {
    _camShakeStep = -1;
    if (skillShakingCamera != this) return;
    skillShakingCamera = nullptr;
    if (const auto cameraShake = CameraShake::Instance()) cameraShake->killCamShake();
}

void AttackVO::playShoutSound() {
    AudioManager::play(skillConfigData()->skillShoutSound());
}

/// Some callbacks are never called, for example if other code has started another action of the attacker.
/// Then the skill continues without them.
void AttackVO::handleMissingCallbacks() {
    if (isPlaying() && arriveAction && _attackPlayer->actionVo() != arriveAction) playerMoveToEndCallBcak();
    if (isPlaying() && isActing && !willReportActionEnd()) endActionNow();
    const auto effectExists = [this] {
        return isAttackersCurrentSkill() &&
               EffectManager::getInstance().hasEffect(skillConfigData()->flyEffStr());
    };
    if (isPlaying() && isEffectFlying && !effectExists()) onActEffMoveEnd();
}

bool AttackVO::hasPendingEvents() const {
    const auto isTimerRunning = [](const EventTimer& timer) { return timer.startTime >= 0; };
    return isActing || isEffectFlying || arriveAction || ultraPhase == UltraPhase::loadingCamera ||
           ultraPhase == UltraPhase::loadingEffect || isTimerRunning(timers.nextAction) ||
           isTimerRunning(timers.hitEffect) || isTimerRunning(timers.damage) ||
           isTimerRunning(timers.playEnd) || isTimerRunning(timers.moveBack);
}

void AttackVO::onActEffEnd() {
    _bEffComplete = true;
    checkComplete();
}

void AttackVO::completeSkillNow() {
    if (!_isStart) return;
    _bActComplete = true;
    onActEffEnd();
}

void AttackVO::checkComplete() {
    if (!_bActComplete || !_bEffComplete || wasDisposed) return;
    AudioManager::stop(AudioDefine::SKILL_PLAYER);
    stopCameraShake();
    engine::runGuarded("the last hits of a skill", [this] { applyRemainingHits(); });
    if (wasDisposed) return;  // scripts may end the fight when they are notified of the hits
    exitUltraCam();
    exitUltraSpace();
    showHideBlockPlayer(true);

    for (const Unit& unit : List<AnimalPlayer>(affectedActors)) {
        unit->showHideHeadContainer(false);
        unit->resetToStandAction();
    }
    for (const Unit& unit : {guardTargetPlayer(), _attackPlayer})
        if (unit) unit->resetToStandAction();
    engine::runGuarded("the end of a skill", [this] {
        MsgUtil::callFunc(EventNames::FIGHTPLAY_RECORD_UPDATE_INFO, std::to_string(skillId()) + "技能结束");
    });
    if (wasDisposed) return;
    const auto table = attackerLuaTable;
    dispose();
    // AnimalPlayer::completeFightAct() isn't used here. It would also end the attacker's next skill, if that
    // has already begun.
    engine::runGuarded("completeFightAct of a thing", [&] { table.call("completeFightAct", ""); });
}

/// Applies the hits and buffs that haven't been shown yet, because the server's result includes them.
void AttackVO::applyRemainingHits() {
    checkTriggerBuff(true);
    if (hurtListVo && hurtListVo->HurtStepLen() > 0 && _skillShowHurtStep <= hurtTimes()) {
        if (_skillShowHurtStep < hurtTimes())
            engine::log::error(
                "checkComplete _skillShowHurtStep < hurtTimes skillId = {} _skillShowHurtStep = {} "
                "hurtTimes = hurtTimes{}",
                skillId(), _skillShowHurtStep, hurtTimes());
        doHurtByHurtVo(hitsFromStepToEnd(_skillShowHurtStep - 1), true);
        checkTriggerBuff(false);
        checkUnitsDead();
    }
    checkTriggerBuff(false);
}

void AttackVO::dispose() {
    if (wasDisposed) return;
    endUltraSkill();
    if (std::exchange(wasDisposed, true)) return;  // endUltraSkill() may notify scripts that call dispose()
    FrameTimerManager::getInstance().removeCallback({this, &AttackVO::playSkillFrameScript});
    timers = {};
    stopCameraShake();
    showHideBlockPlayer(true);
    EffectManager::getInstance().disposeEffectByDisposeType(EffectManager::DISPOSE_TYPE_GUARD);
    if (const auto oldHurtList = std::exchange(hurtListVo, nullptr)) oldHurtList->dispose();
    affectedActors.clear();
    otherMoveBackPoint();
    arriveAction = nullptr;
    attackerLuaTable = {};
    const Unit attacker = std::exchange(_attackPlayer, nullptr);
    const auto attackerData = attacker ? attacker->anData() : nullptr;
    if (attackerData && attackerData->attacking.get() == this) attackerData->attacking = nullptr;
}

}  // namespace client
