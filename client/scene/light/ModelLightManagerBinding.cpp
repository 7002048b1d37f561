#include "client/scene/light/ModelLightManager.h"
#include "engine/script/BoundClass.h"

namespace client {

void bindModelLightManager(const engine::script::Module& module) {
    using Manager = ModelLightManager;
    module.bindClass<Manager>("ModelLightManager")
        .variableWithGetter<&Manager::instance>("instance")
        .readOnlyProperty<bool, &Manager::PlanarShadowEnable>("PlanarShadowEnable")
        .method<&Manager::initModelLight>("initModelLight")
        .method<&Manager::resetModelLight>("resetModelLight")
        .method<&Manager::setMainDirectLightSetting>("setMainDirectLightSetting")
        .method<&Manager::showHideModelMainLight>("showHideModelMainLight")
        .method<&Manager::setHalSceneDirectionalLightRot>("setHalSceneDirectionalLightRot")
        .method<&Manager::setHallSceneDirectionalLightShadowStrength>(
            "setHallSceneDirectionalLightShadowStrength")
        .method<&Manager::setTranformWithModel>("setTranformWithModel")
        .method<&Manager::lightEnable>("lightEnable")
        .method<&Manager::setLeftLightSetting>("setLeftLightSetting")
        .method<&Manager::setRightLightSetting>("setRightLightSetting")
        .method<&Manager::SetModelPlayerHighQualityShadow>("SetModelPlayerHighQualityShadow")
        .method<&Manager::SetHightQualityShadowEnable>("SetHightQualityShadowEnable")
        .method<&Manager::SetPlanarShadowEnable>("SetPlanarShadowEnable")
        .method<[](Manager&, const engine::Handle<engine::SceneObject>& lightObj) {
            Manager::setHallSceneDirectionalLight(lightObj);
        }>("setHallSceneDirectionalLight")
        .method<[](Manager&, std::int32_t clothesId) { Manager::checkRoomLightSetting(clothesId); }>(
            "checkRoomLightSetting")
        .method<[](Manager&, float intensityValue) { Manager::setBloomIntensity(intensityValue); }>(
            "setBloomIntensity");
}

}  // namespace client
