#include "client/scene/Scene3DManager.h"

#include "client/actor/ThingUtil.h"
#include "client/camera/CameraControl.h"
#include "client/core/EventsDefine.h"
#include "client/core/FrameTimerManager.h"
#include "client/core/GlobalVar.h"
#include "client/core/MsgUtil.h"
#include "client/media/AudioManager.h"
#include "client/scene/MapUtil.h"
#include "client/scene/light/FogManager.h"
#include "client/ui/windows/LoadingScreenData.h"
#include "client/world/TownSceneManager.h"
#include "engine/app/Clock.h"
#include "engine/assets/SceneLoading.h"
#include "engine/core/Log.h"
#include "engine/render/Camera.h"
#include "engine/scene/Scenes.h"
#include "engine/script/CallbackConvert.h"

#include <algorithm>
#include <utility>

namespace client {

Scene3DManager& Scene3DManager::instance() {
    static Scene3DManager& singleton = *new Scene3DManager;
    return singleton;
}

void Scene3DManager::OpenSceneBySceneId(std::int32_t sceneId, const LoadScene3DCompleteDelegate& onComplete,
                                        bool bShowProgressBar, std::int32_t fightRecordId) {
    _curFightRecordId = fightRecordId;
    if (sceneId < 1) sceneId = sceneIdToReturnTo();
    const auto onReady = [onComplete](std::int32_t, std::int32_t errorId) { onComplete(errorId); };
    if (sceneId != _curShowSceneId && fightRecordId < 1) _oldShowSceneId = sceneId;
    open(sceneId, {onReady}, bShowProgressBar);
}

void Scene3DManager::OpenSceneBySceneId(std::int32_t sceneId, const engine::script::Table& tab,
                                        const engine::script::Function& fun, bool bShowProgressBar) {
    engine::log::info("start--------------------OpenSceneBySceneId {} , time:{}", sceneId,
                      engine::Clock::getInstance().realTime());
    if (sceneId < 1) sceneId = sceneIdToReturnTo();
    SceneOpener opener;
    opener.isFromScript = true;
    if (tab) opener.onReady = engine::script::makeMethodCallback<std::int32_t, std::int32_t>(tab, fun);
    if (sceneId != _curShowSceneId) {
        ShowHideDirectLight(false);
        if (_curFightRecordId < 0) _oldShowSceneId = sceneId;
    }
    open(sceneId, opener, bShowProgressBar);
}

std::int32_t Scene3DManager::sceneIdToReturnTo() const {
    return _oldShowSceneId < 1 ? TownSceneManager::instance().townSceneId() : _oldShowSceneId;
}

void Scene3DManager::open(std::int32_t sceneId, const SceneOpener& opener, bool bShowProgressBar) {
    auto scene = getSceneBySceneId(sceneId);
    if (sceneId == _curShowSceneId && scene && scene->isShown()) return scene->callBackWhenShown(opener);
    if (sceneId != _curShowSceneId) {
        curShowSceneId(sceneId);
        // Hides the other scenes that are still loading, so that they don't become visible later.
        for (const auto& otherScene : scenes)
            if (otherScene != scene && otherScene->isMapLoading() == 1)
                otherScene->showOrHideSceneThing(false);
        MsgUtil::callFunc(EventsDefine::SCENE_CHANGE, sceneId);
        scene = getSceneBySceneId(sceneId);  // listeners may have opened or removed the scene
    }
    if (!scene) scenes.push_back(scene = engine::make<Scene3DCreater>(sceneId));
    scene->open(opener, bShowProgressBar);
    // If a listener has opened another scene meanwhile, this scene is hidden.
    if (sceneId != _curShowSceneId) scene->showOrHideSceneThing(false);
}

void Scene3DManager::curShowSceneId(std::int32_t sceneId) {
    if (std::exchange(_curShowSceneId, sceneId) != sceneId) AudioManager::resetBeforeLoadMap();
    if (sceneId == 0) FogManager::Instance().defaultFog({});  // without a scene, there is no fog
}

std::shared_ptr<Scene3DCreater> Scene3DManager::getSceneBySceneId(std::int32_t sceneId) const {
    const auto found = std::ranges::find(scenes, sceneId, &Scene3DCreater::sceneId);
    return found == scenes.end() ? nullptr : *found;
}

bool Scene3DManager::isInMainScene() const {
    return _curShowSceneId == GlobalVar::mainSceneID;
}

std::vector<std::shared_ptr<engine::SceneLoading>> Scene3DManager::checkSceneShowOrHide() const {
    std::vector<std::shared_ptr<engine::SceneLoading>> unloadingScenes;
    for (const auto& scene : scenes)
        if (scene->sceneId() != _curShowSceneId)
            if (auto unloadingScene = scene->showOrHideSceneThing(false))
                unloadingScenes.push_back(std::move(unloadingScene));
    return unloadingScenes;
}

void Scene3DManager::checkSceneShowOrHide(std::int32_t sceneId, bool show) {
    const auto scene = getSceneBySceneId(sceneId);
    if (scene && show && _curShowSceneId == 0) curShowSceneId(sceneId);
    if (scene) scene->showOrHideSceneThing(show);
    if (!show && sceneId == _curShowSceneId) curShowSceneId(0);
}

void Scene3DManager::closeLoadingScreen() const {
    const auto scene = curShowScene();
    const bool isStillLoading = scene && scene->showsProgress();
    if (!isStillLoading && !LoadingScreenData::isShownByScripts) LoadingScreenData::hide();
}

void Scene3DManager::destorySceneBySceneId(std::int32_t sceneId) {
    const bool meansCurrentScene = sceneId < 1;
    if (meansCurrentScene) sceneId = _curShowSceneId;
    if (sceneId == _curShowSceneId) curShowSceneId(0);
    engine::log::info("destorySceneBySceneId {}", _curShowSceneId);
    const auto scene = getSceneBySceneId(sceneId);
    if (scene && sceneId != GlobalVar::mainSceneID) {
        std::erase(scenes, scene);
        scene->destory();
        FrameTimerManager::getInstance().add(
            "MapLoad", 0.01f, {this, &Scene3DManager::OnUnLoadSceneProgressFrame}, {.repeat = 1});
    }
    // This event is raised last, because a listener may open the same scene again.
    if (meansCurrentScene) MsgUtil::callFunc(EventsDefine::SCENE_LOADED, 0);
}

/// Without a scene, nothing would draw over the last frame. So the camera fills the screen with a colour.
void Scene3DManager::OnUnLoadSceneProgressFrame(float /*delta*/) {
    const auto camera = CameraControl::mainCamera();
    if (camera && engine::Scenes::getInstance().loaded().size() <= 1)
        camera->clear = engine::Camera::Clear::colour;
}

void Scene3DManager::destoryAllScene() {
    curShowSceneId(0);
    _curFightRecordId = _oldShowSceneId = 0;
    MapUtil::DestoryAllLightmapData();
    while (!scenes.empty()) {
        const auto scene = scenes.back();
        scenes.pop_back();
        scene->destory();
    }
    ThingUtil::instance().clear();  // also removes the things of scenes that were never opened
}

void Scene3DManager::showSceneMesh(bool show) const {
    if (const auto scene = curShowScene()) scene->showSceneMesh(show);
}

void Scene3DManager::resetShader() const {
    if (const auto scene = curShowScene()) scene->resetShader();
}

void Scene3DManager::showHideSceneContent(bool show) const {
    const auto scene = curShowScene();
    if (scene && scene->sceneRoot()) scene->sceneRoot()->shown(show);
}

void Scene3DManager::ShowHideDirectLight(bool show) const {
    const auto scene = curShowScene();
    if (scene && scene->sceneConfig()->isFightScene() == 2) scene->ShowHideDirectLight(show);
}

std::vector<std::string> Scene3DManager::dependenciesOf(const std::string& bundle) const {
    const auto found = sceneDependsDic.find(bundle.substr(bundle.find('/') + 1));
    if (found == sceneDependsDic.end()) return {};
    std::vector<std::string> dependencies = found->second;
    std::erase(dependencies, "");  // a scene without dependencies has one empty name
    return dependencies;
}

}  // namespace client
