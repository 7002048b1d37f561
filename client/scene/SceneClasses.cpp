#include "client/scene/light/PrefabLightmapData.h"
#include "client/scene/light/XELightFogManager.h"
#include "client/scene/shadow/ShadowAdjust.h"
#include "engine/core/Class.h"

namespace client {

void registerSceneClasses() {
    using engine::Component;
    using engine::describe;

    describe<PrefabLightmapData::RendererInfo>("RendererInfo")
        .field<&PrefabLightmapData::RendererInfo::renderer>("renderer")
        .field<&PrefabLightmapData::RendererInfo::lightmapIndex>("lightmapIndex")
        .field<&PrefabLightmapData::RendererInfo::lightmapOffsetScale>("lightmapOffsetScale");
    describe<PrefabLightmapData, Component>("PrefabLightmapData")
        .field<&PrefabLightmapData::m_RendererInfo>("m_RendererInfo")
        .field<&PrefabLightmapData::m_LightmapsColor>("m_LightmapsColor")
        .field<&PrefabLightmapData::_lightmapsDir>("_lightmapsDir")
        .field<&PrefabLightmapData::_shadowsMask>("_shadowsMask");
    describe<ShaderLOD, Component>("ShaderLOD").field<&ShaderLOD::LodLevel>("LodLevel");
    describe<ShadowAdjust, Component>("ShadowAdjust")
        .field<&ShadowAdjust::r>("r")
        .field<&ShadowAdjust::angle1>("angle1")
        .field<&ShadowAdjust::angle2>("angle2")
        .field<&ShadowAdjust::canAdjust>("canAdjust")
        .field<&ShadowAdjust::target>("target");
    describe<XELightFogManager, Component>("XELightFogManager")
        .field<&XELightFogManager::m_fogColor>("m_fogColor")
        .field<&XELightFogManager::m_depthFogStart>("m_depthFogStart")
        .field<&XELightFogManager::m_depthFogEnd>("m_depthFogEnd")
        .field<&XELightFogManager::m_heightFogStart>("m_heightFogStart")
        .field<&XELightFogManager::m_fogHeight>("m_fogHeight")
        .field<&XELightFogManager::m_fognoise>("m_fognoise")
        .field<&XELightFogManager::m_skyboxFogIntensity>("m_skyboxFogIntensity")
        .field<&XELightFogManager::m_sunColor>("m_sunColor")
        .field<&XELightFogManager::m_SunOn>("m_SunOn")
        .field<&XELightFogManager::m_mobileFix>("m_mobileFix")
        .field<&XELightFogManager::m_isCustomCharactorLight>("m_isCustomCharactorLight")
        .field<&XELightFogManager::m_charactorLight>("m_charactorLight")
        .field<&XELightFogManager::m_isUseCustomShadowmap>("m_isUseCustomShadowmap")
        .field<&XELightFogManager::m_shadowmapResolution>("m_shadowmapResolution")
        .field<&XELightFogManager::customShadowStrengthen>("customShadowStrengthen");
}

}  // namespace client
