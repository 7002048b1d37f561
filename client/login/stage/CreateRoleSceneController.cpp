#include "client/login/stage/CreateRoleSceneController.h"

#include "client/core/EventsDefine.h"
#include "client/core/FrameTimerManager.h"
#include "client/core/MsgUtil.h"
#include "client/login/stage/StageLoading.h"
#include "client/media/AudioManager.h"
#include "engine/app/Clock.h"
#include "engine/assets/SceneLoading.h"
#include "engine/scene/Scenes.h"

#include <utility>

namespace client {
namespace {

using engine::Handle;
using engine::SceneLoading;
using engine::Scenes;

constexpr const char* musicId = "chuangjuebgm";
constexpr const char* sceneEffectName = "cj_scene_efx_all";
constexpr const char* rippleEffectName = "xj_lianyi";
constexpr double minLoadSeconds = 2;  // a loading screen that disappears at once looks like a fault

}  // namespace

CreateRoleSceneController& CreateRoleSceneController::getInstance() {
    if (!instance) instance = engine::make<CreateRoleSceneController>();
    return *instance;
}

void CreateRoleSceneController::DestoryCreateRoleScene() {
    if (const auto oldInstance = std::exchange(instance, nullptr)) oldInstance->dispose();
}

void CreateRoleSceneController::LoadScene(const CallBack& callBack, bool needShuidiEff) {
    this->callBack = callBack;
    this->needShuidiEff = needShuidiEff;
    if (isEverythingLoaded) {
        if (!isVisable)
            setVisible(true);
        else if (ripples.createdModel())
            ripples.createdModel()->shown(needShuidiEff);
        else
            loadShuidiEff();
        return checkLoadComplete(false);
    }
    if (isLoading) {
        if (sceneEffect.createdModel()) loadShuidiEff();
        return checkLoadComplete(true);
    }
    dispose();  // frees what a failed attempt has left
    this->callBack = callBack;
    isLoading = true;
    starLoadTime = engine::Clock::getInstance().realSeconds();
    StageLoading::begin(StageLoading::scene);
    sceneBundle.load(createRoleSceneName, {this, &CreateRoleSceneController::OnLoadCreateRoleSceneComplete},
                     {this, &CreateRoleSceneController::OnLoadCreateRoleSceneError},
                     {this, &CreateRoleSceneController::OnProcessLoad});
}

void CreateRoleSceneController::OnLoadCreateRoleSceneComplete(LoadRequest& /*request*/,
                                                              const engine::Value& /*param*/) {
    if (!sceneBundle.isLoading()) return;
    sceneBundle.hold("Scene");
    async = SceneLoading::load(createRoleSceneName);
    FrameTimerManager::getInstance().add("CreateRoleSceneLoad", 0.01f,
                                         {this, &CreateRoleSceneController::OnLoadCreateRoleSceneFrame});
    sceneEffect.load(sceneEffectName, {this, &CreateRoleSceneController::loadEffectComplete},
                     {this, &CreateRoleSceneController::OnLoadCreateRoleEffError},
                     {this, &CreateRoleSceneController::OnProcessLoad});
    StageLoading::showFullProgress(StageLoading::scene);
}

void CreateRoleSceneController::OnLoadCreateRoleSceneFrame(float /*elapsed*/) {
    if (!async->isDone() || engine::Clock::getInstance().realSeconds() < starLoadTime + minLoadSeconds)
        return;
    FrameTimerManager::getInstance().removeCallback(
        {this, &CreateRoleSceneController::OnLoadCreateRoleSceneFrame});
    const Handle<engine::Scene> loadedScene = Scenes::getInstance().loaded(createRoleSceneName);
    if (!loadedScene) return handleLoadFailure();
    previousScene = Scenes::getInstance().active();
    Scenes::getInstance().active(*loadedScene);
    isInitScene = true;
    if (localPos != engine::Vector3() || localRot != engine::Vector3()) placeScene();
    if (!isVisable) setVisible(false);
    checkLoadComplete(true);
}

void CreateRoleSceneController::loadEffectComplete(LoadRequest& /*request*/, const engine::Value& /*param*/) {
    if (!sceneEffect.isLoading()) return;
    sceneEffect.hold(createRoleSceneName);
    if (!sceneEffect.createModel(sceneEffectName)) return handleLoadFailure();
    sceneEffect.createdModel()->shown(isVisable);
    loadShuidiEff();
    checkLoadComplete(true);
}

void CreateRoleSceneController::loadShuidiEff() {
    if (!needShuidiEff || ripples.createdModel() || ripples.isLoading()) return;
    isEverythingLoaded = false;
    isLoading = true;
    StageLoading::begin(StageLoading::scene);
    ripples.load(rippleEffectName, {this, &CreateRoleSceneController::loadShuidiEffectComplete},
                 {this, &CreateRoleSceneController::OnLoadShuidieEffError},
                 {this, &CreateRoleSceneController::OnProcessLoad});
}

void CreateRoleSceneController::loadShuidiEffectComplete(LoadRequest& /*request*/,
                                                         const engine::Value& /*param*/) {
    if (!ripples.isLoading()) return;
    ripples.hold(createRoleSceneName);
    if (!ripples.createModel(rippleEffectName)) return handleLoadFailure();
    ripples.createdModel()->shown(isVisable && needShuidiEff);
    checkLoadComplete(true);
}

void CreateRoleSceneController::checkLoadComplete(bool playMusic) {
    if (!isInitScene || !sceneEffect.createdModel() || (needShuidiEff && !ripples.createdModel())) return;
    if (playMusic && isVisable) AudioManager::play(musicId);
    isEverythingLoaded = true;
    isLoading = false;
    const CallBack onLoaded = std::exchange(callBack, nullptr);
    StageLoading::end(StageLoading::scene);
    onLoaded();
}

void CreateRoleSceneController::setVisible(bool visible) {
    isVisable = visible;
    if (sceneEffect.createdModel()) sceneEffect.createdModel()->shown(visible);
    if (ripples.createdModel())
        ripples.createdModel()->shown(visible && needShuidiEff);
    else if (visible && sceneEffect.createdModel())
        loadShuidiEff();
    if (isInitScene)
        if (const Handle<engine::Scene> loadedScene = Scenes::getInstance().loaded(createRoleSceneName))
            for (engine::SceneObject& object : loadedScene->roots()) object.shown(visible);
    if (isEverythingLoaded) visible ? AudioManager::play(musicId) : AudioManager::stopLogin(musicId);
}

void CreateRoleSceneController::setPosAndRotation(const engine::Vector3& position,
                                                  const engine::Vector3& rotation) {
    localPos = position;
    localRot = rotation;
    if (isInitScene) placeScene();
}

void CreateRoleSceneController::placeScene() const {
    const Handle<engine::Scene> loadedScene = Scenes::getInstance().loaded(createRoleSceneName);
    if (!loadedScene) return;
    for (engine::SceneObject& object : loadedScene->roots()) {
        object.transform().localPosition(localPos);
        object.transform().localEuler(localRot);
    }
}

void CreateRoleSceneController::dispose() {
    // Activates the previous scene again, which restores its sky, unless yet another scene has become active.
    if (previousScene && Scenes::getInstance().active().name() == createRoleSceneName)
        Scenes::getInstance().active(*previousScene);
    isEverythingLoaded = false;
    isLoading = false;
    isInitScene = false;
    callBack = nullptr;
    sceneEffect.release({this, &CreateRoleSceneController::loadEffectComplete});
    ripples.release({this, &CreateRoleSceneController::loadShuidiEffectComplete});
    // If the scene is still loading, it is unloaded as soon as it is loaded.
    if (std::exchange(async, nullptr))
        SceneLoading::unload(createRoleSceneName, {this, &CreateRoleSceneController::onCheckSceneDispose});
    sceneBundle.release({this, &CreateRoleSceneController::OnLoadCreateRoleSceneComplete});
    FrameTimerManager::getInstance().removeCallback(
        {this, &CreateRoleSceneController::OnLoadCreateRoleSceneFrame});
    AudioManager::stopLogin(musicId);
    StageLoading::end(StageLoading::scene);
}

void CreateRoleSceneController::onCheckSceneDispose() {
    MsgUtil::callFunc(EventNames::DISPOSE_SCENE_DONE);
}

void CreateRoleSceneController::OnProcessLoad(LoadRequest& /*request*/, float loadedFraction) {
    StageLoading::showProgress(StageLoading::scene, loadedFraction);
}

void CreateRoleSceneController::OnLoadCreateRoleSceneError(LoadRequest& request) {
    StageBundle::logLoadError("OnLoadCreateRoleSceneError", request);
    handleLoadFailure();
}
void CreateRoleSceneController::OnLoadCreateRoleEffError(LoadRequest& request) {
    StageBundle::logLoadError("OnLoadCreateRoleEffError", request);
    handleLoadFailure();
}
void CreateRoleSceneController::OnLoadShuidieEffError(LoadRequest& request) {
    StageBundle::logLoadError("OnLoadShuidieEffError", request);
    handleLoadFailure();
}

/// Ends the loading screen after a failure. If something is still missing when LoadScene() is called again,
/// that call loads everything from the beginning.
void CreateRoleSceneController::handleLoadFailure() {
    isLoading = false;
    StageLoading::end(StageLoading::scene);
}

}  // namespace client
