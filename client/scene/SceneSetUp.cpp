#include "client/actor/ModelPlayer.h"
#include "client/actor/ThingUtil.h"
#include "client/camera/CameraControl.h"
#include "client/core/CommonUtil.h"
#include "client/core/ContainerUtil.h"
#include "client/core/EventsDefine.h"
#include "client/core/GlobalVar.h"
#include "client/core/MsgUtil.h"
#include "client/fight/AttackVO.h"
#include "client/resource/UrlManager.h"
#include "client/resource/holders/ShaderMananger.h"
#include "client/scene/MapUtil.h"
#include "client/scene/PostProfile.h"
#include "client/scene/Scene3DCreater.h"
#include "client/scene/Scene3DManager.h"
#include "client/scene/light/FogManager.h"
#include "client/scene/light/ModelLightManager.h"
#include "client/scene/light/PrefabLightmapData.h"
#include "client/sdk/DeviceQuality.h"
#include "engine/animation/Animator.h"
#include "engine/app/Clock.h"
#include "engine/assets/SceneLoading.h"
#include "engine/core/Log.h"
#include "engine/physics/BoxCollider.h"
#include "engine/render/Camera.h"
#include "engine/render/MeshRenderer.h"
#include "engine/render/Quality.h"
#include "engine/render/light/Light.h"
#include "engine/render/light/PlanarMirror.h"
#include "engine/render/light/Surroundings.h"
#include "engine/scene/Scenes.h"

#include <glm/geometric.hpp>

#include <algorithm>
#include <string>
#include <utility>
#include <vector>

namespace client {

// This file has the functions of Scene3DCreater that set up the camera, the lights and the actors for a
// loaded scene, or change the scene while it is visible.

namespace {

constexpr const char* defaultPostProcessingPath = "/volume/ty_profile";
constexpr const char* modelLightName = "UIModelLight";  // the light for models in the user interface

std::string postProcessingPathOf(const SceneConfigData& scene) {
    return UrlManager::fixFileSuffix(scene.volume_profile().empty() ? defaultPostProcessingPath
                                                                    : scene.volume_profile());
}

}  // namespace

/// Called when the scene is loaded, or couldn't be loaded. Even if its file is missing or damaged, the other
/// scenes are unloaded and "SCENE_LOADED" is raised, because other code waits for this event.
void Scene3DCreater::_LoadCompleteCallBack() {
    engine::log::info("end--------------------OpenSceneBySceneId {} , time:{}", _sceneId,
                      engine::Clock::getInstance().realTime());
    showProgress(98);
    const bool hasSceneFile = !_sceneConfig->scene().empty();
    if (hasSceneFile && Scene3DManager::instance().curShowSceneId() == _sceneId) replaceOtherScenes();
    if (!sceneLoading) return;
    if (!std::exchange(areEffectsAdded, true)) ThingUtil::instance().initSceneConfigObject(_sceneId);
    ThingUtil::instance().showScenePlayer(_sceneId);
    // The scene that became visible last sets the light, even if it isn't the current scene.
    applyEnvironment();
}

void Scene3DCreater::replaceOtherScenes() {
    if (sceneLoading) becomeCurrentScene();
    for (auto& unloadingScene : Scene3DManager::instance().checkSceneShowOrHide())
        unloadingScenes.push_back(std::move(unloadingScene));
    // The lightmaps of models are removed only after the other scenes are hidden, or the models in these
    // scenes would become dark.
    MapUtil::DestoryAllLightmapData();
    PrefabLightmapData::restoreAllLightmaps();
    CommonUtil::clearMemory(isMainScene(), true, {}, false);
    const auto rig = CameraControl::Instance();
    // The player may have been on his way to a room of the main hall when this scene was opened.
    if (rig && !isMainScene() && rig->curRoomId != 0) rig->exitMainUIScene();
    // An ultra skill may still move the camera, because the scripts may not have ended the fight yet.
    AttackVO::exitCurrentUltraCam();
    if (rig) rig->updateToDefault(_sceneId, true);
    if (const auto& hero = GlobalVar::mainUIModel) hero->setActive(isMainScene());
    ModelLightManager::instance().showHideModelMainLight(isMainScene());
    if (rig && isMainScene()) {
        rig->hideOtherRoom();
        if (rig->curRoomId != 0) {  // the player has come from another scene straight into a room
            rig->applyCameraSettings(_sceneId);
            rig->setUpCurrentRoom();
        }
    }
    if (_sceneRoot) {
        refreshRelefctionObj();
        setDefaultFog();
        ShaderMananger::SetPropertiesInMeshDefaultValue(*_sceneRoot, ShaderKeywordDefine::PROP_PBS, 0);
    }
    // An error in a script's listener must not leave the player behind the loading screen.
    engine::runGuarded("SCENE_LOADED", [this] { MsgUtil::callFunc(EventsDefine::SCENE_LOADED, _sceneId); });
}

/// Makes this the engine's active scene, whose light and fog are used. Then prepares the objects that the
/// game needs.
void Scene3DCreater::becomeCurrentScene() {
    engine::Scene& engineScene = *sceneLoading->scene();
    engine::Scenes::getInstance().active(engineScene);
    for (engine::SceneObject& rootObject : engineScene.roots())
        if (!_sceneRoot && rootObject.name() == "scene") _sceneRoot = rootObject;
    if (!_sceneRoot) return;
    _sceneRoot->transform().euler({0, _sceneConfig->sceneYRot(), 0});
    if (_sceneConfig->isFightScene() == 2) {
        auto& ground = _sceneRoot->getOrAdd<engine::BoxCollider>();
        ground.centre({23, 0, 4});
        ground.size({100, 1, 20});
    }
    if (!isMainScene()) return;
    ModelLightManager::setHallSceneDirectionalLight(_sceneRoot->find("Directional Light"));
    const auto door = ContainerUtil::getConainer("men");
    const auto animator = door ? door->get<engine::Animator>() : nullptr;
    if (animator && doorAnimatorController)
        animator->controller(doorAnimatorController->animatorController());
}

void Scene3DCreater::applyEnvironment() const {
    const SceneConfigData& config = *_sceneConfig;
    if (config.post_volume() == 1)
        PostProfile::getInstance().useSceneProfile(postProcessingPathOf(config));
    else
        PostProfile::getInstance().switchOff();
    ShowHideDirectLight(true);
    engine::Surroundings& surroundings = engine::Surroundings::current();
    surroundings.ambient = config.enviromentColor();
    surroundings.ambientIntensity = 0;

    engine::Quality& quality = engine::Quality::getInstance();
    DeviceQuality::setRenderScale(config.render_precision() * DeviceQuality::playerRenderScale, false);
    quality.shadowDistance = config.shadow_distance();
    const std::int32_t cascades = config.shadow_cascades();
    if (cascades == 0 || cascades == 2 || cascades == 4) quality.shadowCascades = std::max(cascades, 1);
    ModelLightManager::instance().SetHightQualityShadowEnable(config.high_quality_shadow_enable());
    updatePlanarShadows();
    if (config.isFightScene() == 1)
        quality.samplesPerPixel = 1;
    else
        DeviceQuality::revertSettingAntiAliasing();
}

void Scene3DCreater::updatePlanarShadows() const {
    const auto camera = CameraControl::mainCamera();
    const bool hasPlanarShadows = _sceneConfig->isFightScene() == 1 && (!camera || camera->rendersShadows);
    ModelLightManager::instance().SetPlanarShadowEnable(hasPlanarShadows,
                                                        _sceneConfig->fightPosCenter().y + 0.02f);
}

void Scene3DCreater::ShowHideDirectLight(bool show) const {
    if (!_sceneRoot) return;
    for (engine::Light& light : _sceneRoot->collect<engine::Light>())
        if (light.type == engine::Light::Type::directional) light.enabled(show);
    engine::Surroundings::rebuildLightProbes();
}

void Scene3DCreater::hideOtherSpotLight(const engine::Vector3& pos) const {
    if (!_sceneRoot) return;
    const auto lights = _sceneRoot->collect<engine::Light>(engine::SearchScope::liveAndHidden);
    engine::log::info("scene light count:{}", lights.size());
    if (lights.size() == 1 && GlobalVar::testDisablingKeywords) lights[0]->object().shown(false);
    if (lights.size() < 2) return;

    const auto distance = [&](const engine::Light& light) {
        return glm::distance(light.transform().position(), pos);
    };
    const engine::Light* nearest = nullptr;
    for (const engine::Light& light : lights)
        if (light.type == engine::Light::Type::spot && (!nearest || distance(light) < distance(*nearest)))
            nearest = &light;
    for (engine::Light& light : lights)
        if (light.type == engine::Light::Type::spot && light.object().name() != modelLightName)
            light.object().shown(&light == nearest);
}

void Scene3DCreater::refreshRelefctionObj() const {
    const auto mirror = _sceneRoot ? _sceneRoot->find("fs_jb") : nullptr;
    if (!mirror) return;
    if (const auto planarMirror = mirror->get<engine::PlanarMirror>()) {
        planarMirror->layers = 0;
        for (const char* layerName : {"Default", "guang", "UIModel", "Actor"})
            if (const int layer = engine::layer::named(layerName); layer >= 0)
                planarMirror->layers |= 1 << layer;
    }
    mirror->shown(false);
    mirror->shown(true);
}

void Scene3DCreater::setDefaultFog() const {
    const engine::Surroundings& surroundings = engine::Surroundings::current();
    FogSetting fog;
    fog._fogEnable = surroundings.hasFog;
    if (surroundings.hasFog) {
        fog._fogColor = surroundings.fogColour;
        fog._fogMode = surroundings.fogMode;
        fog._fogDensity = surroundings.fogDensity;
        fog._fogStartDistance = surroundings.fogStart;
        fog._fogEndDistance = surroundings.fogEnd;
    }
    FogManager::Instance().defaultFog(fog);
}

void Scene3DCreater::initShader() const {
    if (!_sceneRoot) return;
    for (const engine::Renderer& renderer : _sceneRoot->collect<engine::Renderer>())
        for (const auto& material : renderer.sharedMaterials()) {
            const auto currentShader = material ? material->shader() : nullptr;
            const auto bundledShader =
                currentShader ? ShaderMananger::getInstance().getShader(currentShader->name()) : nullptr;
            if (bundledShader) material->shader(bundledShader);
        }
}

void Scene3DCreater::resetShader() const {
    const auto shader = ShaderMananger::getInstance().getShader("receiveShadow");
    if (!shader || !sceneLoading || !sceneLoading->scene()) return;
    for (const engine::SceneObject& rootObject : sceneLoading->scene()->roots())
        for (const engine::Renderer& renderer : rootObject.collect<engine::Renderer>())
            if (const auto material = renderer.sharedMaterial()) material->shader(shader);
}

void Scene3DCreater::showSceneMesh(bool show) const {
    constexpr const char* name = "MapMeshObj";
    auto object = ContainerUtil::getConainer(name);
    if (!show) {
        if (object) object->shown(false);
        return;
    }
    if (!object) object = engine::SceneObject::make(name);
    object->shown(true);
    object->getOrAdd<engine::MeshHolder>();
    object->getOrAdd<engine::MeshRenderer>().material(ShaderMananger::getInstance().getMaterial("wireframe"));
}

void Scene3DCreater::hideEffectAndModel() const {
    if (!_sceneRoot) return;
    for (const char* name : {"effect", "model"})
        if (const auto child = _sceneRoot->find(name)) child->shown(false);
}

void Scene3DCreater::OnScene3DClick() const {
    MsgUtil::callFunc(EventsDefine::ON_SCENE_CLICK, _sceneId);
}

}  // namespace client
