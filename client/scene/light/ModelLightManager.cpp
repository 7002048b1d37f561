#include "client/scene/light/ModelLightManager.h"

#include "client/camera/CameraControl.h"
#include "client/config/views/ConfigRow.h"
#include "client/core/ContainerUtil.h"
#include "client/scene/PostProfile.h"
#include "client/scene/Scene3DManager.h"
#include "client/scene/UIRoomDefine.h"
#include "client/scene/shadow/PlanarShadowManager.h"
#include "client/ui/controls/UICreate.h"
#include "engine/core/Log.h"
#include "engine/core/Number.h"
#include "engine/render/Camera.h"
#include "engine/render/volume/Volume.h"

namespace client {

using engine::Colour;
using engine::Handle;
using engine::Light;
using engine::SceneObject;
using engine::Vector3;
using engine::Vector4;

namespace {

const Vector3 hallSunAngles(45, 191, 0);

Colour colourFromBytes(const Vector4& bytes) {
    return {bytes.x / 255, bytes.y / 255, bytes.z / 255, bytes.w / 255};
}

Light& addLight(const Handle<SceneObject>& container, const char* name) {
    SceneObject& object = UICreate::createHolon(container);
    object.name(name);
    Light& light = object.add<Light>();
    light.layers = engine::layer::mask(engine::layer::uiModel);
    return light;
}

Light& addSpotLight(const Handle<SceneObject>& container, const char* name, const Vector3& position,
                    const Vector3& euler, const Colour& colour) {
    Light& light = addLight(container, name);
    light.transform().localPosition(position);
    light.transform().localEuler(euler);
    light.type = Light::Type::spot;
    light.colour = colour;
    light.intensity = 10;
    light.range = 10;
    light.innerSpotAngle = 14;
    light.spotAngle = 22.2f;
    light.bounceIntensity = 0;
    return light;
}

void setSpotLight(const Handle<Light>& light, float range, float innerAngle, float outerAngle,
                  float intensity, const Vector4& lightColor) {
    if (!light) return;
    light->range = range;
    light->spotAngle = outerAngle;
    light->innerSpotAngle = innerAngle;
    light->intensity = intensity;
    light->colour = colourFromBytes(lightColor);
}

Handle<SceneObject> currentSceneRoot() {
    const auto scene = Scene3DManager::instance().curShowScene();
    return scene ? scene->sceneRoot() : nullptr;
}

}  // namespace

ModelLightManager& ModelLightManager::instance() {
    static ModelLightManager& singleton = *new ModelLightManager;
    return singleton;
}

void ModelLightManager::initModelLight(const Handle<SceneObject>& thingRoot) {
    if (ContainerUtil::getConainer("lightContainer")) return;
    SceneObject& container = UICreate::createHolon(thingRoot);
    container.name("lightContainer");

    Light& sun = addLight(container, "UIModelLight");
    sun.type = Light::Type::directional;
    sun.intensity = 1.5f;
    sun.shadows = engine::ShadowQuality::soft;
    sun.shadowNearPlane = 0.2f;
    sun.transform().localEuler(hallSunAngles);
    sun.transform().position({-9.67f, 5.57f, -14.74f});
    _modelMainLight = sun;
    if (const auto camera = CameraControl::mainCamera()) {
        hightQualityShadow = camera->object().getOrAdd<HighQualityShadowControl>();
        hightQualityShadow->mainLight = sun;
    }

    _leftAtmoshpereLight =
        addSpotLight(container, "leftAtmoshpereLight", {-10.85f, 6.58f, -12.77f}, {45, 39, 0}, {1, 0, 0, 1});
    _rightAtmoshpereLight =
        addSpotLight(container, "rightAtmoshpereLight", {-7.67f, 6.58f, -16}, {45, -51, 0}, {0, 0, 1, 1});
    // ContainerUtil finds hidden objects only if it has found them before. So each light is requested once
    // here.
    for (const char* name : {"lightContainer", "UIModelLight", "leftAtmoshpereLight", "rightAtmoshpereLight"})
        ContainerUtil::getConainer(name);
}

void ModelLightManager::resetModelLight() {
    if (_modelMainLight) _modelMainLight->intensity = 1.5f;
}

void ModelLightManager::setMainDirectLightSetting(const Vector4& lightColor, float intensity) {
    if (!_modelMainLight) return;
    _modelMainLight->intensity = intensity;
    _modelMainLight->colour = colourFromBytes(lightColor);
}

void ModelLightManager::showHideModelMainLight(bool show) {
    if (!_modelMainLight) return;
    _modelMainLight->object().shown(show);
    if (!show) return;
    TableCell rotation({"tb_global_const", "mainscene_hall_directlight_rot", "jsonvalue"});
    if (rotation.exists()) setHalSceneDirectionalLightRot(rotation.as<Vector3>());
    TableCell strength({"tb_global_const", "mainscene_hall_directlight_shadow_strength", "strvalue"});
    if (!strength.exists()) return;
    if (const auto number = engine::tryReadNumber<float>(strength.as<std::string>()))
        setHallSceneDirectionalLightShadowStrength(*number);
}

void ModelLightManager::setHalSceneDirectionalLightRot(const Vector3& rot) {
    if (!_modelMainLight) return;
    engine::log::info("setHalSceneDirectionalLightRot");
    _modelMainLight->transform().localEuler(rot);
}

void ModelLightManager::setHallSceneDirectionalLightShadowStrength(float strength) {
    if (_modelMainLight) _modelMainLight->shadowStrength = strength;
}

void ModelLightManager::setTranformWithModel(const Handle<engine::Transform>& modelTrans,
                                             const Vector3& lookAtOffset, const Vector3& leftLightPosOffset,
                                             const Vector3& rightLightPosOffset) {
    if (!modelTrans) return engine::log::info("_modelTransform is null");
    const Vector3 modelPosition = modelTrans->position();
    const auto placeLight = [&](const Handle<Light>& light, const Vector3& offset) {
        if (!light) return;
        light->transform().position(modelPosition + offset);
        light->transform().lookAt(modelPosition + lookAtOffset);
    };
    placeLight(_leftAtmoshpereLight, leftLightPosOffset);
    placeLight(_rightAtmoshpereLight, rightLightPosOffset);
}

void ModelLightManager::lightEnable(bool isLeftOn, bool isRightOn) {
    if (_leftAtmoshpereLight) _leftAtmoshpereLight->object().shown(isLeftOn);
    if (_rightAtmoshpereLight) _rightAtmoshpereLight->object().shown(isRightOn);
}

void ModelLightManager::setLeftLightSetting(float range, float innerAngle, float outerAngle, float intensity,
                                            const Vector4& lightColor) {
    setSpotLight(_leftAtmoshpereLight, range, innerAngle, outerAngle, intensity, lightColor);
}
void ModelLightManager::setRightLightSetting(float range, float innerAngle, float outerAngle, float intensity,
                                             const Vector4& lightColor) {
    setSpotLight(_rightAtmoshpereLight, range, innerAngle, outerAngle, intensity, lightColor);
}

void ModelLightManager::SetModelPlayerHighQualityShadow(const Handle<engine::Transform>& modelPlayerTrans) {
    if (hightQualityShadow) hightQualityShadow->shadowCaster(modelPlayerTrans);
}

void ModelLightManager::SetHightQualityShadowEnable(bool enabled) {
    if (hightQualityShadow) hightQualityShadow->enabled(enabled);
}

void ModelLightManager::SetPlanarShadowEnable(bool enabled, float groundHeight) {
    _planarShadowEnable = enabled;
    PlanarShadowManager::SetRenderEnable(enabled);
    if (!enabled) return;
    PlanarShadowManager::SetGroundHeight(groundHeight);
    if (const auto root = currentSceneRoot())
        for (Light& light : root->collect<Light>())
            if (light.type == Light::Type::directional) light.shadows = engine::ShadowQuality::none;
}

void ModelLightManager::setHallSceneDirectionalLight(const Handle<SceneObject>& lightObj) {
    if (lightObj) lightObj->transform().localEuler(hallSunAngles);
}

void ModelLightManager::checkRoomLightSetting(std::int32_t clothesId) {
    const auto rig = CameraControl::Instance();
    if (!rig || !Scene3DManager::instance().isInMainScene()) return;
    const bool isRoleRoom = rig->curRoomId == UIRoomDefine::UIROOM_MAIN_JUESE;
    if (!isRoleRoom && rig->curRoomId != UIRoomDefine::UIROOM_MAIN_ZHAOHUAN) return;

    const ConfigPath roomLightPath{"tb_global_const", isRoleRoom ? "mainscene_roleroom_lightsetting"
                                                                 : "mainscene_summonroom_lightsetting"};
    const auto root = currentSceneRoot();
    const auto lightTransform =
        root ? ContainerUtil::findBoneTransform(root->transform(),
                                                LuaConfigUtil::getConfigString(roomLightPath / "strvalue"))
             : nullptr;
    const auto light = lightTransform ? lightTransform->object().get<Light>() : nullptr;
    if (!light) return;
    const ConfigPath clothesLightPath{"tb_hero_clothes", clothesId,
                                      isRoleRoom ? "roleroom_light" : "summonroom_light"};
    const TableCell setting(LuaConfigUtil::hasConfig(clothesLightPath) ? clothesLightPath
                                                                       : roomLightPath / "jsonvalue");
    const auto settingNumber = [&](std::int32_t element) { return setting[element].as<float>(); };
    light->colour = colourFromBytes({settingNumber(1), settingNumber(2), settingNumber(3), settingNumber(4)});
    light->intensity = settingNumber(5);
}

void ModelLightManager::setBloomIntensity(float intensityValue) {
    const auto volume = PostProfile::globalPostProcessingVolume();
    if (!volume || !volume->profile) return;
    for (const auto& effect : volume->profile->effects())
        if (effect->kind == engine::VolumeEffect::Kind::bloom) effect->set("intensity", intensityValue);
}

}  // namespace client
