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

/// The ultra skill for which the 3D stage is shown. If another skill ends meanwhile, the 3D stage stays.
std::weak_ptr<AttackVO> skillOnStage;
/// The ultra skill whose animation moves the camera, or will move it when it is loaded. The 3D stage of this
/// skill may already be gone.
std::weak_ptr<AttackVO> skillWithUltraCam;

/// The position of the object that contains all fighters; null if there is no such object.
const engine::Transform* fighters() {
    const auto container = ContainerUtil::getConainer("Thing");
    return container ? &container->transform() : nullptr;
}

}  // namespace

// Starting an ultra skill.

void AttackVO::playUltraSkill() {
    const Unit attacker = attackPlayer();
    if (wasDisposed || ultra != Ultra::none || !attacker) return;
    exitCurrentUltraCam();
    ultra = Ultra::loadingCamera;
    ultraSkill = skillConfigData();
    skillOnStage = skillWithUltraCam = std::static_pointer_cast<AttackVO>(shared_from_this());
    GlobalVar::isMovingCam = true;
    if (const auto rig = CameraControl::Instance()) rig->updateFightCameraLoopMovePause(true);
    attacker->showHideBuffEffects(false);
    FightPlayManager::instance().hideAllUnitExceptSelf(attacker, nextHits());

    const std::string& name = ultraSkill->ultraAnimController();
    if (!name.empty()) cameraAnimationPath = "/effects/ultracam/" + UrlManager::fixFileSuffix(name);
    LoadManager& loader = LoadManager::getInstance();
    // LoadManager doesn't call back for a file that has failed too often.
    if (name.empty() || loader.comparedErrorMap(cameraAnimationPath))
        return playWithoutCameraAnimation(cameraAnimationPath);
    loader.LoadController(cameraAnimationPath, {this, &AttackVO::animaControllerLoaded},
                          {.errorFun = {this, &AttackVO::animaControllerLoadError}});
}

void AttackVO::animaControllerLoaded(LoadRequest& request, const engine::Value& /*param*/) {
    if (ultra != Ultra::loadingCamera) return;
    res = Held<ControllerLoadParam>(request, "UltraCamContrller");
    playOriginalEffect();
}

void AttackVO::animaControllerLoadError(LoadRequest& request) {
    if (ultra != Ultra::loadingCamera) return;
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
    if (ultra != Ultra::loadingCamera) return;
    ultra = Ultra::loadingEffect;
    const std::string& effect = ultraSkill->originalEffect();
    LogManager::getInstance().addFightLog(
        fmt::format("playOriginalEffect skillId {} originalEffect = {}", skillId(), effect), true);
    if (effect.empty()) return OriginalLoadedCallback();
    // If the effect can't be loaded, EffectManager destroys the callback without calling it. That also
    // destroys `awaited`, and checkOriginalEffectFailed() notices it.
    const auto awaited = std::make_shared<std::string>(effect);
    originalEffect = awaited;
    EffectManager::getInstance().playActionEffect(
        attackPlayer(), effect, {}, nullptr, 0, EffectManager::DISPOSE_TYPE_AUTO,
        [awaited, self = std::static_pointer_cast<AttackVO>(shared_from_this())] {
            self->OriginalLoadedCallback();
        });
    FrameTimerManager::getInstance().add("originalEffect", 0, {this, &AttackVO::checkOriginalEffectFailed});
}

void AttackVO::checkOriginalEffectFailed(float /*deltaTime*/) {
    if (originalEffect.expired()) OriginalLoadedCallback();
}

void AttackVO::OriginalLoadedCallback() {
    if (ultra != Ultra::loadingEffect) return;
    FrameTimerManager::getInstance().removeCallback({this, &AttackVO::checkOriginalEffectFailed});
    ultra = Ultra::on;
    engine::log::plain("---------------------- OriginalLoadedCallback");
    LogManager::getInstance().addFightLog(fmt::format("OriginalLoadedCallback skillId {} originalEffect = {}",
                                                      skillId(), ultraSkill->originalEffect()),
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
    const auto startTimerIfPositive = [](Wait& wait, std::int32_t frames) {
        if (frames > 0) begin(wait, static_cast<float>(frames));
    };
    startTimerIfPositive(waits.showUltraTargets, skill->ultraShowUnitTime());
    startTimerIfPositive(waits.exitUltraCam, skill->exitUltracamTime());
    startTimerIfPositive(waits.exitUltraSpace, skill->exitUltraSpaceTime());
    startTimerIfPositive(waits.hit, skill->firstHurtTime());
    if (!isEffectFlying) begin(waits.playEnd, skill->skillPlayTime());
    begin(waits.act, static_cast<float>(skill->getActPlayTimePointByStep(_skillActPlayStep)));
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
    const auto hurts = nextHits();
    if (hurts && isOnUltraStage()) FightPlayManager::instance().hideOtherTargetUnits(attackPlayer(), hurts);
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
    waits.exitUltraCam = {};
    releaseCamera();
    res.giveBack();
}

void AttackVO::releaseCamera() {
    FightPlayManager::instance().exitUltraCam();
    const auto rig = CameraControl::Instance();
    if (!rig) return;
    const engine::Transform* const place = fighters();
    if (_bActComplete) {
        engine::log::plain("exitUltraCam but _bActComplete = True");
        rig->fightingCamOffset(false);
        if (place) rig->SetFollowTarget(place->position(), rig->fightDefaultRot);
    }
    if (ultraSkill->isUltra() == 1) {
        if (const std::string& shout = ultraSkill->skillShoutSound(); !shout.empty())
            AudioManager::stop(AudioDefine::SKILL_PLAYER, shout);
        const std::int32_t scene = sceneId > 0 ? sceneId : Scene3DManager::instance().curShowSceneId();
        rig->transform().localRotation({});
        rig->mainCamera()->transform().localRotation({});
        rig->SetCameraFieldOfView(SceneConfigData::getConfigDataBySceneId(scene)->orthographicSize());
        rig->fightingCamOffset(false);
        if (FightPlayManager::instance().fightViewType() == 0 && place)
            rig->SetFollowTarget(place->localPosition(), rig->fightDefaultRot);
        rig->updateViewHandle(scene, true);
    }
    rig->updateFightCameraLoopMovePause(false);  // playUltraSkill() has paused it
    rig->setShowResetCamIcon(false);
}

void AttackVO::exitUltraSpace() {
    waits.showUltraTargets = waits.exitUltraSpace = {};
    if (const Unit attacker = attackPlayer()) attacker->showHideBuffEffects(true);
    if (!isOnUltraStage() && !skillOnStage.expired()) return;
    skillOnStage.reset();
    FightPlayManager::instance().exitUltraSpace();
}

void AttackVO::endUltraSkill() {
    const Ultra left = std::exchange(ultra, Ultra::over);
    if (left == Ultra::none || left == Ultra::over) return;
    if (left == Ultra::loadingCamera)
        LoadManager::getInstance().removeLoad(cameraAnimationPath, {this, &AttackVO::animaControllerLoaded});
    FrameTimerManager::getInstance().removeCallback({this, &AttackVO::checkOriginalEffectFailed});
    AttackVO::exitUltraCam();
    if (isOnUltraStage()) AttackVO::exitUltraSpace();
    res.giveBack();
}

}  // namespace client
