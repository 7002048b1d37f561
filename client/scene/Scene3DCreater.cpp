#include "client/scene/Scene3DCreater.h"

#include "client/actor/ThingUtil.h"
#include "client/camera/CameraControl.h"
#include "client/config/LanUtil.h"
#include "client/core/GlobalVar.h"
#include "client/resource/UrlManager.h"
#include "client/resource/loader/AwaitedFile.h"
#include "client/scene/PostProfile.h"
#include "client/scene/Scene3DManager.h"
#include "client/scene/SceneRoutines.h"
#include "client/sdk/DeviceQuality.h"
#include "client/ui/windows/LoadingScreenData.h"
#include "engine/app/Clock.h"
#include "engine/assets/SceneLoading.h"
#include "engine/core/Error.h"
#include "engine/core/Log.h"
#include "engine/render/Graphics.h"
#include "engine/scene/Scenes.h"

#include <algorithm>
#include <utility>

namespace client {
namespace {

constexpr const char* GAME_OBJECT_NAME = "Scene3DCreater";
constexpr std::int32_t loadingTextId = 105033;
constexpr std::int32_t downloadingTextId = 105031;

}  // namespace

Scene3DCreater::Scene3DCreater(std::int32_t sceneId)
    : _sceneId(sceneId), _sceneConfig(SceneConfigData::getConfigDataBySceneId(sceneId)) {}

void Scene3DCreater::open(const SceneOpener& opener, bool bShowProgressBar) {
    _bShowProgressBar = bShowProgressBar && _loadState != loaded;
    addOpener(opener);
    if (!std::exchange(_bShowScene, true)) ++_useCount;
    startShowing();
}

void Scene3DCreater::addOpener(const SceneOpener& opener) {
    if (opener.isFromScript) lastScriptOpener = {};
    const auto hasSameCallback = [&](const SceneOpener& other) { return other.onReady == opener.onReady; };
    if (opener.onReady && std::ranges::none_of(openers, hasSameCallback)) openers.push_back(opener);
}

void Scene3DCreater::callBackWhenShown(const SceneOpener& opener) {
    if (stage == Stage::visible) return opener.onReady(_sceneId, 0);
    addOpener(opener);
}

std::shared_ptr<engine::SceneLoading> Scene3DCreater::showOrHideSceneThing(bool bShow) {
    if (std::exchange(_bShowScene, bShow) == bShow) return nullptr;
    _useCount += bShow ? 1 : -1;
    if (bShow) {
        _bShowProgressBar = false;
        startShowing();
    } else if (stage != Stage::loading) {
        return unloadScene();
    }
    return nullptr;
}

/// Loads and shows the scene. If it is visible already, only sets up the camera, the lights and the actors
/// for it again.
void Scene3DCreater::startShowing() {
    if (stage == Stage::loading) return;
    stage = sceneLoading ? Stage::unloadingOtherScenes : Stage::loading;
    loadAndShowRoutine.stop();
    loadAndShowRoutine = runDespiteSceneChanges(loadAndShow());
}

engine::Routine Scene3DCreater::loadAndShow() {
    const auto self = shared_from_this();  // keeps this object alive, because a callback may remove it
    co_await engine::nextFrame();
    std::int32_t errorId = 0;
    try {
        if (!sceneRes) co_await loadBundles();
        if (_bShowScene && isMainScene() && !doorAnimatorController) co_await loadDoorAnimations();
        // The scene's objects are loaded last, because they are visible at once. Until then, the previous
        // scene stays visible.
        if (_bShowScene && !sceneLoading) co_await loadSceneObjects();
        _loadState = loaded;
    } catch (const engine::Error& error) {
        engine::log::error("Load 3d Scene error {}: {}", _sceneId, error.what());
        errorId = LOAD_FAILED;
        releaseFiles(true);  // so that the next attempt loads the files again
    }
    if (!_bShowScene) unloadScene();
    stage = sceneLoading ? Stage::unloadingOtherScenes : Stage::hidden;
    engine::runGuarded("the set-up of a scene", [this] { _LoadCompleteCallBack(); });
    if (stage == Stage::loading) co_return;  // a listener has opened the scene again

    // The callers of open() are called back only after the other scenes are unloaded and this one is drawn.
    while (!unloadingScenes.empty()) {
        const auto unloadingScene = unloadingScenes.back();
        co_await unloadingScene;
        unloadingScenes.pop_back();
    }
    while (PostProfile::getInstance().isLoading()) co_await engine::nextFrame();
    if (stage == Stage::unloadingOtherScenes) co_await waitUntilDrawn();
    if (stage == Stage::unloadingOtherScenes) stage = Stage::visible;
    callBackDelegate(errorId);
}

/// Waits until the whole scene is drawn, so that no object appears late when the loading screen closes.
engine::Routine Scene3DCreater::waitUntilDrawn() {
    constexpr double maxWaitSeconds = 15;
    const double startSeconds = engine::realSeconds();
    do co_await engine::nextFrame();
    while (_bShowScene && !engine::Graphics::isPictureComplete() &&
           engine::realSeconds() < startSeconds + maxWaitSeconds);
}

engine::Routine Scene3DCreater::loadBundles() {
    if (_sceneConfig->scene().empty()) throw engine::Error("its row of \"tb_scene\" names no scene file");
    _loadState = loadingBundles;
    const std::string path = UrlManager::fixFileSuffix(_sceneConfig->res_ab());
    _lanNum = UrlManager::isNewestFileInInlay(path) == 2 ? downloadingTextId : loadingTextId;
    showProgress(5);

    for (const std::string& name : Scene3DManager::instance().dependenciesOf(path)) {
        AwaitedFile<SceneABLoadParam> dependencyFile(LoadFileType::SCENE_AB, "/" + name, GAME_OBJECT_NAME);
        co_await dependencyFile;
        if (!dependencyFile.file()) throw engine::Error("{}: {}", name, dependencyFile.failureReason());
        dependencies.push_back(std::move(dependencyFile.file()));
    }

    starLoadTime = engine::realSeconds();
    AwaitedFile<SceneABLoadParam> bundle(LoadFileType::SCENE_AB, path, GAME_OBJECT_NAME,
                                         {.priority = 199, .keepTime = isMainScene() ? 30 : 1});
    while (!bundle.isDone()) {
        showProgress(5 + 43 * bundle.progress());
        co_await engine::nextFrame();
    }
    if (!bundle.file()) throw engine::Error("{}: {}", path, bundle.failureReason());
    sceneRes = std::move(bundle.file());
}

engine::Routine Scene3DCreater::loadSceneObjects() {
    if (_loadState != loaded) _loadState = loadingScene;
    DeviceQuality::SetAsyncUploadTimeSlice(8);
    Scene3DManager::instance().isLoadSceneAsync = true;
    sceneLoading = engine::SceneLoading::load(_sceneConfig->scene());
    sceneLoading->priority = 999;
    while (!sceneLoading->isDone()) {
        showProgress(48 + 40 * sceneLoading->progress());
        co_await engine::nextFrame();
    }
    resetSceneLoadingSettings();
    if (sceneLoading->hasFailed())
        throw engine::Error("{} has no good scene \"{}\"", sceneRes->url, _sceneConfig->scene());

    for (double elapsedSeconds = 0; _bShowProgressBar && _bShowScene &&
                                    (elapsedSeconds = engine::realSeconds() - starLoadTime) < MIN_TIME;) {
        showProgress(88 + 10 * static_cast<float>(elapsedSeconds));
        co_await engine::nextFrame();
    }
    showProgress(98);
}

void Scene3DCreater::resetSceneLoadingSettings() {
    Scene3DManager::instance().isLoadSceneAsync = false;
    DeviceQuality::resetDefaultAsyncUploadTimeSlice();
}

/// Loads the animations for the doors of the main hall. The hall can be shown without them.
engine::Routine Scene3DCreater::loadDoorAnimations() {
    const std::string path = "/model/uiroom/" + UrlManager::fixFileSuffix("door_animator");
    AwaitedFile<ControllerLoadParam> controllerFile(LoadFileType::CONTROLLER, path, "UltraCamContrller",
                                                    {.priority = 402, .keepTime = 0});
    co_await controllerFile;
    doorAnimatorController = std::move(controllerFile.file());
}

std::shared_ptr<engine::SceneLoading> Scene3DCreater::unloadScene() {
    stage = Stage::hidden;
    _sceneRoot = nullptr;
    if (!sceneLoading) return nullptr;
    const std::int32_t sceneId = _sceneConfig->sceneId();  // not _sceneId, because destory() sets that to 0
    ThingUtil::instance().hideScenePlayer(sceneId);
    const auto rig = sceneId == GlobalVar::mainSceneID ? CameraControl::Instance() : nullptr;
    if (rig) rig->exitMainUIScene();
    engine::log::info("unload scene:{}", _sceneConfig->scene());
    PostProfile::getInstance().curGlobalVolume.clear();
    // The objects are hidden at once, because unloading takes some frames and the camera already shows the
    // next scene.
    if (const auto engineScene = sceneLoading->scene())
        for (engine::SceneObject& rootObject : engineScene->roots()) rootObject.shown(false);
    return engine::SceneLoading::unload(std::exchange(sceneLoading, nullptr));
}

void Scene3DCreater::callBackDelegate(std::int32_t errorId) {
    std::vector<SceneOpener> waitingOpeners = std::exchange(openers, {});
    if (lastScriptOpener.onReady) waitingOpeners.push_back(lastScriptOpener);
    // A callback may open this scene again, which adds to `openers`, or destroy it, which sets _sceneId to 0.
    for (const SceneOpener& opener : waitingOpeners) {
        if (_sceneId == 0) return;
        if (opener.isFromScript) lastScriptOpener = opener;
        engine::runGuarded("whoever opened a scene", [&] { opener.onReady(_sceneId, errorId); });
    }
}

void Scene3DCreater::releaseFiles(bool removeNow) {
    unloadScene();
    sceneRes.giveBack(removeNow);
    dependencies.clear();
    doorAnimatorController.giveBack();
    _loadState = none;
}

void Scene3DCreater::destory() {
    if (_sceneId == 0) return;
    engine::log::info("destorySceneBySceneId destory {}", _sceneId);
    const std::int32_t sceneId = std::exchange(_sceneId, 0);
    if (sceneLoading && !sceneLoading->isDone()) resetSceneLoadingSettings();
    const bool wasShown = isShown();
    loadAndShowRoutine.stop();
    releaseFiles(false);
    if (wasShown) PostProfile::getInstance().releaseProfile();
    openers.clear();
    lastScriptOpener = {};
    ThingUtil::instance().removeAll(0, sceneId);
}

bool Scene3DCreater::isMainScene() const {
    return _sceneId == GlobalVar::mainSceneID;
}

void Scene3DCreater::showProgress(float percent) {
    const auto wholePercent = static_cast<std::int32_t>(percent);
    if (!_bShowProgressBar || !_bShowScene || std::exchange(shownProgress, wholePercent) == wholePercent)
        return;
    LoadingScreenData::show(100, wholePercent, LanUtil::getValue(_lanNum), LoadingScreenData::LOADING_NOR);
}

}  // namespace client
