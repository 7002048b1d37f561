#include "client/DescribeGame.h"

#include "client/actor/AnimationListener.h"
#include "client/actor/DynamicManager.h"
#include "client/actor/PropBehaviours.h"
#include "client/camera/CameraGyroController.h"
#include "client/camera/MirrorManager.h"
#include "client/effect/EffectUitl.h"
#include "client/effect/ParticleLOD.h"
#include "client/effect/RenderQueueModifier.h"
#include "client/scene/light/PrefabLightmapData.h"
#include "client/scene/light/XELightFogManager.h"
#include "client/scene/shadow/ShadowAdjust.h"
#include "client/story/SimpleClip.h"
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
    describe<CameraGyroController, Component>("CameraGyroController")
        .field<&CameraGyroController::initEuler>("initEuler")
        .field<&CameraGyroController::initLocation>("initLocation")
        .field<&CameraGyroController::follower>("follower")
        .field<&CameraGyroController::aroundP>("aroundP")
        .field<&CameraGyroController::aroundP1>("aroundP1")
        .field<&CameraGyroController::vertRotateRateScale>("vertRotateRateScale")
        .field<&CameraGyroController::horiRotateRateScale>("horiRotateRateScale")
        .field<&CameraGyroController::maxRotateRate>("maxRotateRate")
        .field<&CameraGyroController::restoreRate>("restoreRate")
        .field<&CameraGyroController::restoreRateFollower>("restoreRateFollower");
    describe<Flexil>("Flexil")
        .field<&Flexil::name>("name")
        .field<&Flexil::m_Root>("m_Root")
        .field<&Flexil::m_UpdateRate>("m_UpdateRate")
        .field<&Flexil::m_UpdateMode>("m_UpdateMode")
        .field<&Flexil::m_Damping>("m_Damping")
        .field<&Flexil::m_DampingDistrib>("m_DampingDistrib")
        .field<&Flexil::m_Elasticity>("m_Elasticity")
        .field<&Flexil::m_ElasticityDistrib>("m_ElasticityDistrib")
        .field<&Flexil::m_Stiffness>("m_Stiffness")
        .field<&Flexil::m_StiffnessDistrib>("m_StiffnessDistrib")
        .field<&Flexil::m_Inert>("m_Inert")
        .field<&Flexil::m_InertDistrib>("m_InertDistrib")
        .field<&Flexil::m_Radius>("m_Radius")
        .field<&Flexil::m_RadiusDistrib>("m_RadiusDistrib")
        .field<&Flexil::m_EndLength>("m_EndLength")
        .field<&Flexil::m_EndOffset>("m_EndOffset")
        .field<&Flexil::m_Gravity>("m_Gravity")
        .field<&Flexil::m_Force>("m_Force")
        .field<&Flexil::m_Colliders>("m_Colliders")
        .field<&Flexil::m_Exclusions>("m_Exclusions")
        .field<&Flexil::m_FreezeAxis>("m_FreezeAxis")
        .field<&Flexil::m_DistantDisable>("m_DistantDisable")
        .field<&Flexil::m_ReferenceObject>("m_ReferenceObject")
        .field<&Flexil::m_DistanceToObject>("m_DistanceToObject")
        .property<float, &Flexil::GetWeight, &Flexil::SetWeight>("m_Weight");
    describe<DynamicManager, Component>("DynamicManager").field<&DynamicManager::bones>("bones");
    describe<FlexilColliderBase, Component>("FlexilColliderBase")
        .field<&FlexilColliderBase::m_Direction>("m_Direction")
        .field<&FlexilColliderBase::m_Center>("m_Center")
        .field<&FlexilColliderBase::m_Bound>("m_Bound");
    describe<FlexilCollider, FlexilColliderBase>("FlexilCollider")
        .field<&FlexilCollider::m_Radius>("m_Radius")
        .field<&FlexilCollider::m_Height>("m_Height");
    describe<FlexilPlaneCollider, FlexilColliderBase>("FlexilPlaneCollider");
    describe<Floater, Component>("Floater")
        .field<&Floater::degreesPerSecond>("degreesPerSecond")
        .field<&Floater::amplitude>("amplitude")
        .field<&Floater::frequency>("frequency");
    describe<GiveValue, Component>("GiveValue")
        .field<&GiveValue::minSclae>("minSclae")
        .field<&GiveValue::maxSclae>("maxSclae")
        .field<&GiveValue::alphaNode>("alphaNode");
    describe<MirrorManager, Component>("MirrorManager").field<&MirrorManager::Mirrors>("Mirrors");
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
    describe<SimpleClip>("SimpleClip")
        .field<&SimpleClip::clipType>("clipType")
        .field<&SimpleClip::tweenPlay>("tweenPlay")
        .field<&SimpleClip::autoPlay>("autoPlay")
        .field<&SimpleClip::type>("type")
        .field<&SimpleClip::heroId>("heroId")
        .field<&SimpleClip::heroName>("heroName")
        .field<&SimpleClip::contentStr>("contentStr")
        .field<&SimpleClip::fontSize>("fontSize")
        .field<&SimpleClip::conEffectColor>("conEffectColor")
        .field<&SimpleClip::conColor>("conColor")
        .field<&SimpleClip::conFadeIn>("conFadeIn")
        .field<&SimpleClip::conStartAlpha>("conStartAlpha")
        .field<&SimpleClip::conFadeInTime>("conFadeInTime")
        .field<&SimpleClip::shakeLevel>("shakeLevel")
        .field<&SimpleClip::showHeroId>("showHeroId")
        .field<&SimpleClip::heroScale>("heroScale")
        .field<&SimpleClip::showDepth>("showDepth")
        .field<&SimpleClip::showStartPos>("showStartPos")
        .field<&SimpleClip::showTweenPos>("showTweenPos")
        .field<&SimpleClip::showEndPos>("showEndPos")
        .field<&SimpleClip::showTweenDura>("showTweenDura")
        .field<&SimpleClip::showFadeIn>("showFadeIn")
        .field<&SimpleClip::showStartAplha>("showStartAplha")
        .field<&SimpleClip::showFadeInTime>("showFadeInTime")
        .field<&SimpleClip::hideHeroIds>("hideHeroIds")
        .field<&SimpleClip::blackStartAplha>("blackStartAplha")
        .field<&SimpleClip::blackBlendTime>("blackBlendTime")
        .field<&SimpleClip::bgID>("bgID")
        .field<&SimpleClip::hitedType>("hitedType")
        .field<&SimpleClip::hitedEffX>("hitedEffX")
        .field<&SimpleClip::hitedEffY>("hitedEffY")
        .field<&SimpleClip::heroHeadId>("heroHeadId")
        .field<&SimpleClip::heroHeadStartPos>("heroHeadStartPos")
        .field<&SimpleClip::txtBgPos>("txtBgPos")
        .field<&SimpleClip::txtBgSize>("txtBgSize")
        .field<&SimpleClip::txtPos>("txtPos")
        .field<&SimpleClip::txtWidth>("txtWidth")
        .field<&SimpleClip::textSpeed>("textSpeed")
        .field<&SimpleClip::showInversion>("showInversion");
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
