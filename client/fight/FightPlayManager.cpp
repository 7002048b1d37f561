#include "client/fight/FightPlayManager.h"

#include "client/actor/AnimalPlayer.h"
#include "client/actor/AnimatorControl.h"
#include "client/actor/SceneEffect.h"
#include "client/actor/ThingUtil.h"
#include "client/camera/CameraControl.h"
#include "client/camera/LensAnimationManager.h"
#include "client/config/views/ConfigRow.h"
#include "client/core/ContainerUtil.h"
#include "client/core/EventsDefine.h"
#include "client/core/FrameTimerManager.h"
#include "client/core/GlobalVar.h"
#include "client/core/MsgUtil.h"
#include "client/data/AnConst.h"
#include "client/data/AnData.h"
#include "client/data/AnKind.h"
#include "client/effect/EffectManager.h"
#include "client/effect/TextShowEffect.h"
#include "client/effect/TextTweenDelay.h"
#include "client/fight/AttackVO.h"
#include "client/media/AudioDefine.h"
#include "client/media/AudioManager.h"
#include "client/scene/Scene3DManager.h"
#include "client/scene/light/FogManager.h"
#include "client/sdk/DeviceQuality.h"
#include "engine/animation/Animator.h"
#include "engine/app/Clock.h"
#include "engine/core/Log.h"

#include <algorithm>
#include <utility>

namespace client {
namespace {

using Unit = FightPlayManager::Unit;

Unit findUnit(std::int64_t id) {
    return std::dynamic_pointer_cast<AnimalPlayer>(ThingUtil::instance().getThingById(id));
}

bool isDead(const AnimalPlayer& unit) {
    return unit.data() && unit.data()->isDead();
}

bool isPaused() {
    return engine::Clock::getInstance().timeScale() == 0;
}

std::set<std::int64_t> targetIdsOf(const FightPlayManager::HurtListPointer& hurtList) {
    std::set<std::int64_t> targetIds;
    if (hurtList)
        for (const auto& hurt : *hurtList)
            if (hurt) targetIds.insert(hurt->Target);
    return targetIds;
}

}  // namespace

FightPlayManager& FightPlayManager::instance() {
    static FightPlayManager& singleton = *new FightPlayManager;
    return singleton;
}

void FightPlayManager::setFightViewType(std::int32_t type, std::int32_t sceneId) {
    _fightViewType = type;
    if (const auto rig = CameraControl::Instance()) rig->initFightCameraLoopMove(sceneId);
}

// Skills.

bool FightPlayManager::playAction(const std::shared_ptr<AttackVO>& skill) {
    if (!skill) return false;
    std::erase_if(playingSkills, [&](const auto& playingSkill) {
        return playingSkill == skill || playingSkill->isDisposed();
    });
    playingSkills.push_back(skill);
    _curAttackVo = skill;
    skill->updateGamePause(isPaused());
    skill->start();
    return true;
}

void FightPlayManager::cleanAttackVo() {
    if (const auto lastSkill = std::exchange(_curAttackVo, nullptr)) endSkills({lastSkill});
}

/// Some of the skills are played by scripts. If one of these throws an error, the others must still end.
void FightPlayManager::endSkills(const std::vector<std::shared_ptr<AttackVO>>& skills) {
    for (const auto& skill : skills) {
        if (skill->isDisposed()) continue;
        engine::runGuarded("the camera of a skill", [&] { skill->exitUltraCam(); });
        engine::runGuarded("the stage of a skill", [&] { skill->exitUltraSpace(); });
        engine::runGuarded("the end of a skill", [&] { skill->dispose(); });
    }
}

void FightPlayManager::exitFight() {
    setOnSettingTeam(false);
    if (const auto lensAnimation = LensAnimationManager::instance())
        lensAnimation->onExitCam();  // also cancels an animation that is still loading
    exitUltraCam();
    EffectManager::getInstance().disposeAllEffect();
    AudioManager::stop(AudioDefine::SKILL_PLAYER);
    TextShowEffect::instance().clear();
    TextTweenDelay::getInstance().clear();
    _curAttackVo = nullptr;
    endSkills(std::exchange(playingSkills, {}));
    exitUltraSpace();
    updateGamePause(false);
}

void FightPlayManager::resetAtLogout() {
    exitFight();
    isInFight = false;
    setIsCartoon(false);
    setFightViewType(0, -1);
    const auto rig = CameraControl::Instance();
    if (!rig) return;
    rig->SetCanRotation(false);
    rig->setCamRotLimitType(1);  // 1 selects the rotation limits of fights
    rig->setShowResetCamIcon(false);
}

// Speed and pauses.

void FightPlayManager::setFightPlaySpeed(float speed) {
    if (!(speed > 0)) return;
    _curShowFightPlaySpeed = speed;
    updateCameraAnimationSpeed();
    EffectManager::getInstance().updateAllEffectSpeed();
    for (const auto& thing : ThingUtil::instance().getAllSceneThings())
        if (thing->data() && thing->data()->isFightData) thing->setAniSpeed(speed);
    AudioManager::updateSpeed();
}

void FightPlayManager::updateCameraAnimationSpeed() const {
    if (const auto animator = CameraControl::mainCameraAnimator())
        animator->speed = isPaused() ? 0 : _curShowFightPlaySpeed;
}

void FightPlayManager::updateGamePause(bool isPause) {
    engine::Clock& clock = engine::Clock::getInstance();
    const float timeScale = isPause ? 0 : 1;
    if (clock.timeScale() == timeScale) return;
    clock.timeScale(timeScale);
    for (const auto& skill : std::vector(playingSkills)) {
        engine::runGuarded("the pause of a skill", [&] { skill->updateGamePause(isPause); });
        engine::runGuarded("the start of a skill", [&] { skill->start(); });
    }
    AudioManager::updateAudioPause(AudioDefine::SKILL_PLAYER, isPause);
    updateCameraAnimationSpeed();
    EffectManager::getInstance().updateGamePause(isPause);
}

// Actions and effects of a unit that don't belong to a skill.

bool FightPlayManager::playAction(std::int64_t uid, std::int32_t actionType, std::int64_t value,
                                  std::int32_t flag, std::int64_t changeHp) {
    const Unit unit = findUnit(uid);
    if (unit) unit->fightUpdate(actionType, value, flag, changeHp);
    return unit != nullptr;
}

void FightPlayManager::playHurtVo(const FightHurtVo& hurtVo) {
    if (const Unit unit = findUnit(hurtVo.Target)) unit->fightUpdate(hurtVo);
}

void FightPlayManager::playActionEffect(std::int64_t uid, const std::string& effectId) {
    if (const Unit unit = findUnit(uid))
        EffectManager::getInstance().playActionEffect(unit, effectId, {}, unit);
}

void FightPlayManager::playEnterAction(std::int64_t uid, const std::string& effectId,
                                       const engine::script::Table& table,
                                       const engine::script::Function& callback) {
    engine::log::info("playEnterAction {} {} ", uid, effectId);
    const Unit unit = findUnit(uid);
    if (!unit) return;
    unit->forceUpdate(AnConst::DEBUT, true, 1);
    if (!effectId.empty()) playActionEffect(uid, effectId);
    const AnimatorControl* const control = unit->animationControl();
    if (unit->curAction() == AnConst::DEBUT && control && control->willReportActionEnd() &&
        !control->iaActionEnd())
        return unit->enterActionCallBack(table, callback);
    // If the unit has no model or no animation for the action DEBUT, the end is reported here, because
    // nothing else would report it.
    engine::runGuarded("the end of an entrance", [&] { callback.call(table, uid); });
}

namespace {

void addOrRemoveBuff(std::int64_t roleId, std::int32_t buffId, std::int32_t state, std::int32_t buffUid) {
    const auto actor = findUnit(roleId);
    if (!actor || !actor->anData()) return;
    engine::runGuarded("a buff in the scripts", [&, table = actor->playerLuaTable()] {
        table.call("updateBuff", buffId, state, buffUid);
    });
    constexpr std::int32_t buffStateAdded = 0, buffStateRemoved = 1;
    if (state == buffStateRemoved) {
        actor->removeOneBuff(buffId, buffUid);
        actor->refreshBuffIcon();
    } else if (state == buffStateAdded || !actor->anData()->findBuffVo(buffUid)) {
        const auto buff = engine::make<BuffVo>(buffUid);
        buff->buffId(buffId);
        actor->playOneBuff(buff);
        actor->refreshBuffIcon();
        actor->addBuffText(buffId);
    }
    actor->delayHideHeadRoot(state != buffStateRemoved);
}

}  // namespace

decltype(FightPlayManager::updateBuff) FightPlayManager::updateBuff = &addOrRemoveBuff;

// The 3D stage that replaces the scene during an ultra skill.

void FightPlayManager::showHideUltraSpace(bool isShown) {
    ThingUtil& things = ThingUtil::instance();
    if (const auto previousStage = std::exchange(ultraStage, nullptr)) things.removeThing(previousStage);
    FrameTimerManager::getInstance().removeCallback({this, &FightPlayManager::checkUltraStageLoaded});
    if (isShown) {
        const auto stageData = engine::make<SceneEffectData>();
        stageData->roleId = 70001;
        while (things.getThingById(stageData->roleId))
            ++stageData->roleId;  // an effect of the scene may have this id
        stageData->kind = AnKind::SCENE_EFFECT;
        stageData->scene_id = Scene3DManager::instance().curShowSceneId();
        if (const auto fighters = ContainerUtil::getConainer("Thing")) {
            const engine::Vector3& fightersPosition = fighters->transform().localPosition();
            stageData->px = fightersPosition.x, stageData->py = fightersPosition.y,
            stageData->pz = fightersPosition.z;
        }
        stageData->effectFile = stageData->effectName =
            TableCell({"tb_fight_const", "aoyikongjian", "strvalue"}).as<std::string>();
        stageData->isShowName(false);
        stageData->canBeClick(false);
        stageData->showShadow(false);
        stageData->mustShow = stageData->noDelay = true;
        engine::log::info("sceneeffect load ultraspace time:{}", engine::Clock::getInstance().realTime());
        const auto newStage = things.addSceneEffect(stageData->scene_id, stageData);
        // addSceneEffect() notifies the scripts, and they may have started another ultra skill meanwhile.
        if (const auto replacedStage = std::exchange(ultraStage, newStage)) things.removeThing(replacedStage);
    } else {
        Scene3DManager::instance().showHideSceneContent(true);
    }
    FogManager::Instance().setFogEffect(
        !isShown, isShown ? std::optional(FogManager::UltraSpaceFogSetting) : std::nullopt);
    DeviceQuality::SetDepthOfFieldEnable(!isShown);
    engine::runGuarded("the windows of a skill", [isShown] {
        MsgUtil::callFunc(EventNames::ON_PLAY_ULTRA_SKILL_SHOW_HIDE_WINDOW, isShown);
    });
}

void FightPlayManager::hideSceneWhenStageLoaded() {
    FrameTimerManager::getInstance().add("ultra space", 0, {this, &FightPlayManager::checkUltraStageLoaded});
}

void FightPlayManager::checkUltraStageLoaded(float /*deltaTime*/) {
    if (!ultraStage || ultraStage->loadState != ThingPlayer::ready) return;
    FrameTimerManager::getInstance().removeCallback({this, &FightPlayManager::checkUltraStageLoaded});
    Scene3DManager::instance().showHideSceneContent(false);
}

void FightPlayManager::hideAllUnitExceptSelf(const Unit& attacker, const HurtListPointer& hurtList) {
    hideUnitsExcept(attacker, targetIdsOf(hurtList));
}

void FightPlayManager::hideOtherTargetUnits(const Unit& attacker, const HurtListPointer& hurtList) {
    hurtListId.merge(targetIdsOf(hurtList));
    hideUnitsExcept(attacker, hurtListId);
}

void FightPlayManager::hideUnitsExcept(const Unit& attacker, const std::set<std::int64_t>& targetIds) {
    const auto staysVisible = [&](const Unit& unit) {
        return unit == attacker || targetIds.contains(unit->data()->roleId);
    };
    for (const auto& thing : ThingUtil::instance().getAllSceneThings()) {
        const auto unit = std::dynamic_pointer_cast<AnimalPlayer>(thing);
        if (!unit || staysVisible(unit) || isDead(*unit)) continue;
        const std::int32_t kind = unit->data()->kind;
        if (kind != AnKind::PLAYER && kind != AnKind::USER && kind != AnKind::MONSTER) continue;
        if (std::ranges::find(hiddenUnits, unit) == hiddenUnits.end()) hiddenUnits.push_back(unit);
        unit->hide(ThingPlayer::duringSkill, true);
    }
    std::erase_if(hiddenUnits, [&](const Unit& unit) {
        if (staysVisible(unit)) unit->hide(ThingPlayer::duringSkill, false);
        return staysVisible(unit);
    });
}

void FightPlayManager::revertHideUnit() {
    for (const Unit& unit : std::exchange(hiddenUnits, {})) {
        // A unit that died while it was hidden stays hidden until it is revived.
        if (isDead(*unit) && !hurtListId.contains(unit->data()->roleId))
            unit->hide(ThingPlayer::afterDeath, true);
        unit->hide(ThingPlayer::duringSkill, false);
    }
    hurtListId.clear();
}

void FightPlayManager::exitUltraCam() {
    GlobalVar::isMovingCam = false;
    if (const auto animator = CameraControl::mainCameraAnimator()) animator->destroy();
}

void FightPlayManager::exitUltraSpace() {
    showHideUltraSpace(false);
    revertHideUnit();
}

}  // namespace client
