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

std::set<std::int64_t> targetsOf(const FightPlayManager::HurtListPointer& hurtList) {
    std::set<std::int64_t> targets;
    if (hurtList)
        for (const auto& hurt : *hurtList)
            if (hurt) targets.insert(hurt->Target);
    return targets;
}

}  // namespace

FightPlayManager& FightPlayManager::instance() {
    static FightPlayManager& only = *new FightPlayManager;
    return only;
}

void FightPlayManager::setFightViewType(std::int32_t type, std::int32_t sceneId) {
    _fightViewType = type;
    if (const auto rig = CameraControl::Instance()) rig->initFightCameraLoopMove(sceneId);
}

// Skills.

bool FightPlayManager::playAction(const std::shared_ptr<AttackVO>& avo) {
    if (!avo) return false;
    std::erase_if(playing, [&](const auto& other) { return other == avo || other->isDisposed(); });
    playing.push_back(avo);
    _curAttackVo = avo;
    avo->updateGamePause(isPaused());
    avo->start();
    return true;
}

void FightPlayManager::cleanAttackVo() {
    if (const auto last = std::exchange(_curAttackVo, nullptr)) endSkills({last});
}

/// Some of the skills are played by scripts. If one of these throws an error, the others must still end.
void FightPlayManager::endSkills(const std::vector<std::shared_ptr<AttackVO>>& skills) {
    for (const auto& skill : skills) {
        if (skill->isDisposed()) continue;
        engine::guarded("the camera of a skill", [&] { skill->exitUltraCam(); });
        engine::guarded("the stage of a skill", [&] { skill->exitUltraSpace(); });
        engine::guarded("the end of a skill", [&] { skill->dispose(); });
    }
}

void FightPlayManager::exitFight() {
    setOnSettingTeam(false);
    if (const auto lens = LensAnimationManager::instance())
        lens->onExitCam();  // also cancels an animation that is still loading
    exitUltraCam();
    EffectManager::getInstance().disposeAllEffect();
    AudioManager::stop(AudioDefine::SKILL_PLAYER);
    TextShowEffect::instance().clear();
    TextTweenDelay::getInstance().clear();
    _curAttackVo = nullptr;
    endSkills(std::exchange(playing, {}));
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
    for (const auto& skill : std::vector(playing)) {
        engine::guarded("the pause of a skill", [&] { skill->updateGamePause(isPause); });
        engine::guarded("the start of a skill", [&] { skill->start(); });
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

void FightPlayManager::playActionEffect(std::int64_t uid, const std::string& eid) {
    if (const Unit unit = findUnit(uid)) EffectManager::getInstance().playActionEffect(unit, eid, {}, unit);
}

void FightPlayManager::playEnterAction(std::int64_t uid, const std::string& eid,
                                       const engine::script::Table& table,
                                       const engine::script::Function& fun) {
    engine::log::plain("playEnterAction {} {} ", uid, eid);
    const Unit unit = findUnit(uid);
    if (!unit) return;
    unit->forceUpdate(AnConst::DEBUT, true, 1);
    if (!eid.empty()) playActionEffect(uid, eid);
    const AnimatorControl* const control = unit->animationControl();
    if (unit->curAction() == AnConst::DEBUT && control && control->willReportActionEnd() &&
        !control->iaActionEnd())
        return unit->enterActionCallBack(table, fun);
    // If the unit has no model or no animation for the action DEBUT, the end is reported here, because
    // nothing else would report it.
    engine::guarded("the end of an entrance", [&] { fun.call(table, uid); });
}

namespace {

void addOrRemoveBuff(std::int64_t roleId, std::int32_t buffId, std::int32_t state, std::int32_t buffUid) {
    const auto actor = findUnit(roleId);
    if (!actor || !actor->anData()) return;
    engine::guarded("a buff in the scripts", [&, table = actor->playerLuaTable()] {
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

void FightPlayManager::showHideUltraSpace(bool show) {
    ThingUtil& things = ThingUtil::instance();
    if (const auto before = std::exchange(ultraStage, nullptr)) things.removeThing(before);
    FrameTimerManager::getInstance().removeCallback({this, &FightPlayManager::checkUltraStageLoaded});
    if (show) {
        const auto data = engine::make<SceneEffectData>();
        data->roleId = 70001;
        while (things.getThingById(data->roleId)) ++data->roleId;  // an effect of the scene may have this id
        data->kind = AnKind::SCENE_EFFECT;
        data->scene_id = Scene3DManager::instance().curShowSceneId();
        if (const auto fighters = ContainerUtil::getConainer("Thing")) {
            const engine::Vector3& place = fighters->transform().localPosition();
            data->px = place.x, data->py = place.y, data->pz = place.z;
        }
        data->effectFile = data->effectName =
            TableCell({"tb_fight_const", "aoyikongjian", "strvalue"}).as<std::string>();
        data->isShowName(false);
        data->canBeClick(false);
        data->showShadow(false);
        data->mustShow = data->noDelay = true;
        engine::log::plain("sceneeffect load ultraspace time:{}", engine::Clock::getInstance().realTime());
        const auto added = things.addSceneEffect(data->scene_id, data);
        // addSceneEffect() notifies the scripts, and they may have started another ultra skill meanwhile.
        if (const auto other = std::exchange(ultraStage, added)) things.removeThing(other);
    } else {
        Scene3DManager::instance().showHideSceneContent(true);
    }
    FogManager::Instance().setFogEffect(
        !show, show ? std::optional(FogManager::UltraSpaceFogSetting) : std::nullopt);
    DeviceQuality::SetDepthOfFieldEnable(!show);
    engine::guarded("the windows of a skill",
                    [show] { MsgUtil::callFunc(EventNames::ON_PLAY_ULTRA_SKILL_SHOW_HIDE_WINDOW, show); });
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
    hideUnitsExcept(attacker, targetsOf(hurtList));
}

void FightPlayManager::hideOtherTargetUnits(const Unit& attacker, const HurtListPointer& hurtList) {
    hurtListId.merge(targetsOf(hurtList));
    hideUnitsExcept(attacker, hurtListId);
}

void FightPlayManager::hideUnitsExcept(const Unit& attacker, const std::set<std::int64_t>& targets) {
    const auto stays = [&](const Unit& unit) {
        return unit == attacker || targets.contains(unit->data()->roleId);
    };
    for (const auto& thing : ThingUtil::instance().getAllSceneThings()) {
        const auto unit = std::dynamic_pointer_cast<AnimalPlayer>(thing);
        if (!unit || stays(unit) || isDead(*unit)) continue;
        const std::int32_t kind = unit->data()->kind;
        if (kind != AnKind::PLAYER && kind != AnKind::USER && kind != AnKind::MONSTER) continue;
        if (std::ranges::find(hidden, unit) == hidden.end()) hidden.push_back(unit);
        unit->hide(ThingPlayer::duringSkill, true);
    }
    std::erase_if(hidden, [&](const Unit& unit) {
        if (stays(unit)) unit->hide(ThingPlayer::duringSkill, false);
        return stays(unit);
    });
}

void FightPlayManager::revertHideUnit() {
    for (const Unit& unit : std::exchange(hidden, {})) {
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
