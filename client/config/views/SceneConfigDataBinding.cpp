#include "client/config/views/ColumnBinding.h"
#include "client/config/views/SceneConfigData.h"
#include "client/lua/TextOrNil.h"

namespace client {

void bindSceneConfigData(const engine::script::Module& module) {
    using Scene = SceneConfigData;
    module.bindClass<Scene>("SceneConfigData")
        .constructors<Scene(std::int32_t)>()
        .function<&Scene::getConfigDataBySceneId>("getConfigDataBySceneId")
        .function<&Scene::getConfigDataByFightType>("getConfigDataByFightType")
        .constant("sceneConfigStr", Scene::sceneConfigStr)
        .getter<&Scene::sceneId>("sceneId")
        .readOnlyField<&Scene::name>("name")
        .readOnlyField<&Scene::music>("music")
        .readOnlyField<&Scene::minLv>("minLv")
        .readOnlyField<&Scene::maxLv>("maxLv")
        .readOnlyField<&Scene::keepTime>("keepTime")
        .readOnlyField<&Scene::sceneEffects>("sceneEffects")
        .readOnlyField<&Scene::sceneConstructionIds>("sceneConstructionIds")
        .readOnlyField<&Scene::scene>("scene")
        .getter<&Scene::resRoot>("resRoot")
        .getter<&Scene::res_ab>("res_ab")
        .getter<&Scene::res_mpt>("res_mpt")
        .getter<&Scene::daytimeLightMapSrc>("daytimeLightMapSrc")
        .getter<&Scene::nightLightMapSrc>("nightLightMapSrc")
        .getter<[](const Scene& scene) { return textOrNil(scene.lightMapInfoSrc()); }>("lightMapInfoSrc")
        .readOnlyField<&Scene::volume_profile>("volume_profile")
        .readOnlyField<&Scene::isFightScene>("isFightScene")
        .readOnlyField<&Scene::fightPosCenter>("fightPosCenter")
        .getter<&Scene::fightViewRotY>("fightViewRotY")
        .readOnlyField<&Scene::sceneYRot>("sceneYRot")
        .readOnlyField<&Scene::defaultLookPos>("defaultLookPos")
        .readOnlyField<&Scene::defaultPanAngle>("defaultPanAngle")
        .readOnlyField<&Scene::defaultTiltAngle>("defaultTiltAngle")
        .readOnlyField<&Scene::defaultDistance>("defaultDistance")
        .readOnlyField<&Scene::isOrthographic>("isOrthographic")
        .readOnlyField<&Scene::orthographicSize>("orthographicSize")
        .readOnlyField<&Scene::nearClipPlaneCfgVal>("nearClipPlaneCfgVal")
        .readOnlyField<&Scene::farClipPlaneCfgVal>("farClipPlaneCfgVal")
        .readOnlyField<&Scene::canDrag>("canDrag")
        .readOnlyField<&Scene::dragSectionH_min>("dragSectionH_min")
        .readOnlyField<&Scene::dragSectionH_max>("dragSectionH_max")
        .readOnlyField<&Scene::dragSectionV_min>("dragSectionV_min")
        .readOnlyField<&Scene::dragSectionV_max>("dragSectionV_max")
        .readOnlyField<&Scene::enviromentColor>("enviromentColor")
        .readOnlyField<&Scene::post_volume>("post_volume")
        .readOnlyField<&Scene::support_skybox>("support_skybox")
        .readOnlyField<&Scene::skybox_rot>("skybox_rot")
        .readOnlyField<&Scene::occlusionCulling>("occlusionCulling")
        .readOnlyField<&Scene::rendringPath>("rendringPath")
        .readOnlyField<&Scene::depthTexture>("depthTexture")
        .readOnlyField<&Scene::opaqueTexture>("opaqueTexture")
        .readOnlyField<&Scene::render_precision>("render_precision")
        .readOnlyField<&Scene::shadow_distance>("shadow_distance")
        .readOnlyField<&Scene::shadow_cascades>("shadow_cascades")
        .readOnlyField<&Scene::high_quality_shadow_enable>("high_quality_shadow_enable");
}

}  // namespace client
