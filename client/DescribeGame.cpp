#include "client/DescribeGame.h"

#include "client/actor/AnimationListener.h"
#include "client/actor/PropBehaviours.h"
#include "client/effect/EffectUitl.h"
#include "client/effect/ParticleLOD.h"
#include "client/effect/RenderQueueModifier.h"
#include "client/scene/light/PrefabLightmapData.h"
#include "client/scene/light/XELightFogManager.h"
#include "client/scene/shadow/ShadowAdjust.h"
#include "client/world/SceneBehaviours.h"
#include "engine/core/Class.h"

namespace client {

void describeGame() {
    using engine::Component;
    using engine::describe;

    describe<AnimationListener, Component>("AnimationListener")
        .method<&AnimationListener::OnAttack>("OnAttack")
        .method<&AnimationListener::OnfukongAnimation>("OnfukongAnimation")
        .method<&AnimationListener::OnIntoAnimation>("OnIntoAnimation")
        .method<&AnimationListener::OnExitAnimation>("OnExitAnimation")
        .method<&AnimationListener::OnSpecialEventCall>("OnSpecialEventCall")
        .method<&AnimationListener::OnCompleteRushing>("OnCompleteRushing")
        .method<&AnimationListener::RushToWait>("RushToWait")
        .method<&AnimationListener::dunpa>("dunpa");
    describe<BillBoard, Component>("BillBoard")
        .field<&BillBoard::tx>("tx")
        .field<&BillBoard::ty>("ty")
        .field<&BillBoard::tz>("tz")
        .field<&BillBoard::faceMain>("faceMain");
    describe<Floater, Component>("Floater")
        .field<&Floater::degreesPerSecond>("degreesPerSecond")
        .field<&Floater::amplitude>("amplitude")
        .field<&Floater::frequency>("frequency");
    describe<GiveValue, Component>("GiveValue")
        .field<&GiveValue::minSclae>("minSclae")
        .field<&GiveValue::maxSclae>("maxSclae")
        .field<&GiveValue::alphaNode>("alphaNode");
    describe<ModelRandomPos, Component>("ModelRandomPos")
        .field<&ModelRandomPos::min>("min")
        .field<&ModelRandomPos::max>("max")
        .field<&ModelRandomPos::speed>("speed")
        .field<&ModelRandomPos::mspeed>("mspeed");
    describe<NeverChangeShader, Component>("NeverChangeShader");
    describe<ParticleLOD::ParticleCout>("ParticleCout")
        .field<&ParticleLOD::ParticleCout::particlel>("particlel")
        .field<&ParticleLOD::ParticleCout::cout>("cout");
    describe<ParticleLOD, Component>("ParticleLOD")
        .field<&ParticleLOD::LODLevel>("LODLevel")
        .field<&ParticleLOD::m_High>("m_High")
        .field<&ParticleLOD::particleActive>("particleActive")
        .method<&ParticleLOD::SetLevel>("SetLevel");
    describe<PrefabLightmapData::RendererInfo>("RendererInfo")
        .field<&PrefabLightmapData::RendererInfo::renderer>("renderer")
        .field<&PrefabLightmapData::RendererInfo::lightmapIndex>("lightmapIndex")
        .field<&PrefabLightmapData::RendererInfo::lightmapOffsetScale>("lightmapOffsetScale");
    describe<PrefabLightmapData, Component>("PrefabLightmapData")
        .field<&PrefabLightmapData::m_RendererInfo>("m_RendererInfo")
        .field<&PrefabLightmapData::m_LightmapsColor>("m_LightmapsColor")
        .field<&PrefabLightmapData::_lightmapsDir>("_lightmapsDir")
        .field<&PrefabLightmapData::_shadowsMask>("_shadowsMask");
    describe<RenderQueueModifier, Component>("RenderQueueModifier")
        .field<&RenderQueueModifier::m_target>("m_target")
        .field<&RenderQueueModifier::offset>("offset")
        .field<&RenderQueueModifier::m_type>("m_type")
        .field<&RenderQueueModifier::m_sortType>("m_sortType");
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
