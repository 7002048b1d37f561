#include "client/actor/AnimalPlayer.h"
#include "client/camera/CameraControl.h"
#include "client/config/views/SceneConfigData.h"
#include "client/config/views/SkillConfigData.h"
#include "client/core/ContainerUtil.h"
#include "client/core/FrameTimerManager.h"
#include "client/core/GlobalVar.h"
#include "client/core/LogManager.h"
#include "client/effect/EffectManager.h"
#include "client/fight/AttackVO.h"
#include "client/fight/FightPlayManager.h"
#include "client/media/AudioDefine.h"
#include "client/media/AudioManager.h"
#include "client/resource/UrlManager.h"
#include "client/scene/Scene3DManager.h"
#include "engine/animation/Animator.h"
#include "engine/core/Log.h"
#include "engine/render/Camera.h"

#include <fmt/format.h>

#include <utility>

namespace client {

// This file contains the functions for ultra skills. During an ultra skill, all other actors are hidden, a 3D
// stage replaces the scene, and an animation moves the camera around the attacker. If the 3D stage or the
// animation can't be loaded, the skill is played without it.

using engine::Vector3;

namespace {

/// The ultra skill for which the 3D stage is shown, or will be shown when the skill's files are loaded. If
/// another skill ends meanwhile, the 3D stage stays.
std::weak_ptr<AttackVO> skillOnStage;
/// The ultra skill whose animation moves the camera, or will move it when it is loaded. The 3D stage of this
/// skill may already be gone.
std::weak_ptr<AttackVO> skillWithUltraCam;

/// The transform of the object that contains all fighters; null if there is no such object.
const engine::Transform* fightersTransform() {
    const auto container = ContainerUtil::getConainer("Thing");
    return container ? &container->transform() : nullptr;
}

}  // namespace

// Starting an ultra skill.

void AttackVO::playUltraSkill() {
    const Unit attacker = attackPlayer();
    if (wasDisposed || ultraPhase != UltraPhase::none || !attacker) return;
    exitCurrentUltraCam();
    ultraPhase = UltraPhase::loadingCamera;
    ultraSkillConfig = skillConfigData();
    skillOnStage = skillWithUltraCam = std::static_pointer_cast<AttackVO>(shared_from_this());
    GlobalVar::isMovingCam = true;
    if (const auto rig = CameraControl::Instance()) rig->updateFightCameraLoopMovePause(true);
    attacker->showHideBuffEffects(false);
    FightPlayManager::instance().hideAllUnitExceptSelf(attacker, currentStepHits());

    const std::string& name = ultraSkillConfig->ultraAnimController();
    if (!name.empty()) cameraAnimationPath = "/effects/ultracam/" + UrlManager::fixFileSuffix(name);
    LoadManager& loader = LoadManager::getInstance();
    // LoadManager doesn't call back for a file that has failed too often.
    if (name.empty() || loader.comparedErrorMap(cameraAnimationPath))
        return playWithoutCameraAnimation(cameraAnimationPath);
    loader.LoadController(cameraAnimationPath, {this, &AttackVO::animaControllerLoaded},
                          {.errorFun = {this, &AttackVO::animaControllerLoadError}});
}

void AttackVO::animaControllerLoaded(LoadRequest& request, const engine::Value& /*param*/) {
    if (ultraPhase != UltraPhase::loadingCamera) return;
    res = HeldFile<ControllerLoadParam>(request, "UltraCamContrller");
    playOriginalEffect();
}

void AttackVO::animaControllerLoadError(LoadRequest& request) {
    if (ultraPhase != UltraPhase::loadingCamera) return;
    // removeLoad() isn't called here, because LoadManager would forget the failure, and the next ultra skill
    // would wait for this file again.
    playWithoutCameraAnimation(request.requestURl());
}

void AttackVO::playWithoutCameraAnimation(const std::string& url) {
    LogManager::getInstance().addFightLog(
        fmt::format("animaControllerLoadError skillId {} {}", skillId(), url), true);
    playOriginalEffect();
}

void AttackVO::playOriginalEffect() {
    if (ultraPhase != UltraPhase::loadingCamera) return;
    ultraPhase = UltraPhase::loadingEffect;
    const std::string& effectId = ultraSkillConfig->originalEffect();
    LogManager::getInstance().addFightLog(
        fmt::format("playOriginalEffect skillId {} originalEffect = {}", skillId(), effectId), true);
    if (effectId.empty()) return OriginalLoadedCallback();
    // If the effect can't be loaded, EffectManager destroys the callback without calling it. That also
    // destroys `callbackToken`, and checkOriginalEffectFailed() notices it.
    const auto callbackToken = std::make_shared<std::string>(effectId);
    originalEffect = callbackToken;
    EffectManager::getInstance().playActionEffect(
        attackPlayer(), effectId, {}, nullptr, 0, EffectManager::DISPOSE_TYPE_AUTO,
        [callbackToken, self = std::static_pointer_cast<AttackVO>(shared_from_this())] {
            self->OriginalLoadedCallback();
        });
    FrameTimerManager::getInstance().add("originalEffect", 0, {this, &AttackVO::checkOriginalEffectFailed});
}

void AttackVO::checkOriginalEffectFailed(float /*deltaTime*/) {
    if (originalEffect.expired()) OriginalLoadedCallback();
}

void AttackVO::OriginalLoadedCallback() {
    if (ultraPhase != UltraPhase::loadingEffect) return;
    FrameTimerManager::getInstance().removeCallback({this, &AttackVO::checkOriginalEffectFailed});
    ultraPhase = UltraPhase::playing;
    engine::log::info("---------------------- OriginalLoadedCallback");
    LogManager::getInstance().addFightLog(fmt::format("OriginalLoadedCallback skillId {} originalEffect = {}",
                                                      skillId(), ultraSkillConfig->originalEffect()),
                                          true);
    if (isOnUltraStage()) {
        FightPlayManager::instance().showHideUltraSpace(true);
        if (wasDisposed) return AttackVO::exitUltraSpace();  // scripts may have ended the fight meanwhile
        FightPlayManager::instance().hideAllUnitExceptSelf(attackPlayer(), nullptr);
    }
    onUltraStageReady();
    if (hasUltraCam() && res && res->animatorController()) handleCamAnimator(res->animatorController());
}

void AttackVO::onUltraStageReady() {
    const auto skill = skillConfigData();
    const auto startTimerIfPositive = [](EventTimer& timer, std::int32_t frames) {
        if (frames > 0) begin(timer, static_cast<float>(frames));
    };
    startTimerIfPositive(timers.showUltraTargets, skill->ultraShowUnitTime());
    startTimerIfPositive(timers.exitUltraCam, skill->exitUltracamTime());
    startTimerIfPositive(timers.exitUltraSpace, skill->exitUltraSpaceTime());
    startTimerIfPositive(timers.hitEffect, skill->firstHurtTime());
    if (!isEffectFlying) begin(timers.playEnd, skill->skillPlayTime());
    begin(timers.nextAction, static_cast<float>(skill->getActPlayTimePointByStep(_skillActPlayStep)));
}

/// The animation moves the camera relative to the object "camRoot", so camRoot is first moved to the
/// attacker's position.
void AttackVO::handleCamAnimator(const engine::Handle<engine::AnimatorController>& controller) {
    const auto camera = CameraControl::mainCamera();
    const auto rig = CameraControl::Instance();
    const Unit attacker = attackPlayer();
    const auto model = attacker && attacker->avatar() ? attacker->avatar() : nullptr;
    if (!camera || !rig || !model) return;
    auto& animator = camera->object().getOrAdd<engine::Animator>();
    animator.enabled(true);
    animator.controller(controller);
    animator.speed = isPause() ? 0 : FightPlayManager::instance().curShowFightPlaySpeed();
    camera->transform().localPosition({});
    rig->setTweenCamCancel();
    rig->transform().localPosition(model->transform().position());
    rig->transform().localRotation(model->transform().localRotation());
    FightPlayManager::instance().hideSceneWhenStageLoaded();
}

void AttackVO::showUltraTargets() {
    const auto hits = currentStepHits();
    if (hits && isOnUltraStage()) FightPlayManager::instance().hideOtherTargetUnits(attackPlayer(), hits);
}

// Ending an ultra skill.

bool AttackVO::isOnUltraStage() const {
    return skillOnStage.lock().get() == this;
}

bool AttackVO::hasUltraCam() const {
    return skillWithUltraCam.lock().get() == this;
}

void AttackVO::exitCurrentUltraCam() {
    const auto skill = skillWithUltraCam.lock();
    if (!skill) return;
    skill->AttackVO::exitUltraCam();  // not the override, which would call the scripts
    // The object "camRoot" must move back to its target now, and the camera with it. It can't do that later,
    // when the next ultra skill has set GlobalVar::isMovingCam.
    if (const auto rig = CameraControl::Instance(); rig && rig->isLive()) rig->onLateUpdate();
}

void AttackVO::exitUltraCam() {
    if (!hasUltraCam()) return;
    skillWithUltraCam.reset();
    timers.exitUltraCam = {};
    releaseCamera();
    res.giveBack();
}

void AttackVO::releaseCamera() {
    FightPlayManager::instance().exitUltraCam();
    const auto rig = CameraControl::Instance();
    if (!rig) return;
    const engine::Transform* const followTarget = fightersTransform();
    if (_bActComplete) {
        engine::log::info("exitUltraCam but _bActComplete = True");
        rig->fightingCamOffset(false);
        if (followTarget) rig->SetFollowTarget(followTarget->position(), rig->fightDefaultRot);
    }
    if (ultraSkillConfig->isUltra() == 1) {
        if (const std::string& shoutSound = ultraSkillConfig->skillShoutSound(); !shoutSound.empty())
            AudioManager::stop(AudioDefine::SKILL_PLAYER, shoutSound);
        const std::int32_t fightSceneId = sceneId > 0 ? sceneId : Scene3DManager::instance().curShowSceneId();
        rig->transform().localRotation({});
        rig->mainCamera()->transform().localRotation({});
        rig->SetCameraFieldOfView(SceneConfigData::getConfigDataBySceneId(fightSceneId)->orthographicSize());
        rig->fightingCamOffset(false);
        if (FightPlayManager::instance().fightViewType() == 0 && followTarget)
            rig->SetFollowTarget(followTarget->localPosition(), rig->fightDefaultRot);
        rig->updateViewHandle(fightSceneId, true);
    }
    rig->updateFightCameraLoopMovePause(false);  // playUltraSkill() has paused it
    rig->setShowResetCamIcon(false);
}

void AttackVO::exitUltraSpace() {
    timers.showUltraTargets = timers.exitUltraSpace = {};
    if (const Unit attacker = attackPlayer()) attacker->showHideBuffEffects(true);
    if (!isOnUltraStage() && !skillOnStage.expired()) return;
    skillOnStage.reset();
    FightPlayManager::instance().exitUltraSpace();
}

void AttackVO::endUltraSkill() {
    const UltraPhase previousPhase = std::exchange(ultraPhase, UltraPhase::over);
    if (previousPhase == UltraPhase::none || previousPhase == UltraPhase::over) return;
    if (previousPhase == UltraPhase::loadingCamera)
        LoadManager::getInstance().removeLoad(cameraAnimationPath, {this, &AttackVO::animaControllerLoaded});
    FrameTimerManager::getInstance().removeCallback({this, &AttackVO::checkOriginalEffectFailed});
    AttackVO::exitUltraCam();
    if (isOnUltraStage()) AttackVO::exitUltraSpace();
    res.giveBack();
}

}  // namespace client
