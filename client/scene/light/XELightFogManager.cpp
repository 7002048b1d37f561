#include "client/scene/light/XELightFogManager.h"

#include "engine/core/Log.h"
#include "engine/render/Camera.h"
#include "engine/render/Quality.h"
#include "engine/render/ShaderValues.h"

namespace client {

using engine::Camera;
using engine::Colour;
using engine::RenderTexture;
using engine::ShaderInputName;
namespace shaderGlobals = engine::shaderGlobals;

void XELightFogManager::SetGlobalFog() const {
    shaderGlobals::set("_XEFogColor", m_fogColor);
    shaderGlobals::set("_XEDepthFogStart", m_depthFogStart);
    shaderGlobals::set("_MobileFix", m_mobileFix);
    shaderGlobals::set("_XEDepthFogEnd", m_depthFogEnd);
    shaderGlobals::set("_HeighFogStart", m_heightFogStart);
    shaderGlobals::set("_HeighFogEnd", m_fogHeight);
    shaderGlobals::set("_XESkyboxFogIntensity", m_skyboxFogIntensity);
    shaderGlobals::set("_XESunColor", m_sunColor);
    shaderGlobals::set("_FogNoiseTex", engine::ShaderValue(m_fognoise));
    shaderGlobals::keyword("SUN_ON", m_SunOn);
}

void XELightFogManager::SetLight() {
    if (m_isCustomCharactorLight && m_charactorLight) {
        shaderGlobals::set("_CustomCharactorLightColor", m_charactorLight->colour);
        shaderGlobals::set("_CustomCharactorLightIntensity", m_charactorLight->intensity);
        shaderGlobals::set("_CustomCharactorLightDir",
                           engine::ShaderValue(engine::Vector4(m_charactorLight->transform().euler(), 0)));
        if (m_isUseCustomShadowmap) drawShadowMap();
    }
    if (!m_isUseCustomShadowmap && m_shadowMapRT) m_shadowMapRT->release();
    shaderGlobals::keyword("CUSTOMLIGHT_ON", m_isCustomCharactorLight);
}

void XELightFogManager::drawShadowMap() {
    engine::SceneObject& light = m_charactorLight->object();
    m_collectShadowMapCam = light.get<Camera>();
    if (!m_collectShadowMapCam) {
        Camera& camera = light.add<Camera>();
        camera.enabled(false);  // the camera draws only when drawNow() is called
        camera.clear = Camera::Clear::colour;
        camera.background = {1, 1, 1, 1};
        camera.isOrthographic = true;
        camera.farPlane = 50;
        m_collectShadowMapCam = camera;
    }
    const auto size = static_cast<int>(m_shadowmapResolution);
    if (!m_shadowMapRT || m_shadowMapRT->width() != size) {
        RenderTexture::giveBack(m_shadowMapRT);
        m_shadowMapRT = RenderTexture::takeTemporary(size, size, 0, RenderTexture::Format::redAndGreen);
        m_collectShadowMapCam->target = m_shadowMapRT;
        shaderGlobals::set("_CustomShadowMap",
                           engine::ShaderValue(engine::Handle<engine::Texture>(m_shadowMapRT)));
    }
    m_collectShadowMapCam->drawNow();
}

void XELightFogManager::onEnabled() {
    engine::log::info("XELightFogManager .enable {}", m_depthFogStart);
    enabledManagers.push_back(this);
    applySettings();
}

void XELightFogManager::applySettings() {
    engine::Quality::getInstance().shaderLevel = static_cast<std::int32_t>(ShaderLOD::LODLevel::High);
    SetGlobalFog();
    shaderGlobals::keyword("FOG_ON", true);
    shaderGlobals::keyword("FOG_LINEAR", false);
    // The sun is on even if m_SunOn is false, because scenes were designed with the sun.
    shaderGlobals::keyword("SUN_ON", true);
    SetLight();
}

void XELightFogManager::onLateUpdate() {
    if (enabledManagers.back() != this || !m_collectShadowMapCam || !m_charactorLight) return;
    shaderGlobals::set("_CustomShadowMapLightSpaceMatrix",
                       engine::ShaderValue(m_collectShadowMapCam->projectionForShaders(false) *
                                           m_collectShadowMapCam->viewMatrix()));
    shaderGlobals::set("_CustomShadowStrengthen", customShadowStrengthen);
    SetLight();
}

void XELightFogManager::onDisabled() {
    const bool wasInUse = enabledManagers.back() == this;
    std::erase(enabledManagers, this);
    if (!wasInUse) return;  // the shaders use the values of another scene
    if (!enabledManagers.empty()) return enabledManagers.back()->applySettings();
    shaderGlobals::keyword("FOG_ON", false);
    shaderGlobals::keyword("FOG_LINEAR", true);
    shaderGlobals::keyword("SUN_ON", false);
    shaderGlobals::keyword("CUSTOMLIGHT_ON", m_isCustomCharactorLight);
    for (const char* colourName : {"_XEFogColor", "_XESunColor"})
        shaderGlobals::set(colourName, Colour{0, 0, 0, 1});
    for (const char* numberName :
         {"_XEDepthFogStart", "_XEDepthFogEnd", "_HeighFogStart", "_HeighFogEnd", "_XESkyboxFogIntensity"})
        shaderGlobals::set(numberName, 0.0f);
}

void XELightFogManager::onDestroyed() {
    // The actors keep their light until the scene is unloaded, so it is switched off only here. If another
    // scene is loaded, that scene has already set the light.
    if (enabledManagers.empty()) shaderGlobals::keyword("CUSTOMLIGHT_ON", false);
    RenderTexture::giveBack(m_shadowMapRT);
}

void XELightFogManager::clearData() {
    m_depthFogStart = m_depthFogEnd = m_heightFogStart = m_fogHeight = 0;
    m_sunColor = m_fogColor = {0, 0, 0, 1};
}

void ShaderLOD::SetShaderLOD(LODLevel lod) {
    LodLevel = lod;
    engine::Quality::getInstance().shaderLevel = static_cast<std::int32_t>(lod);
}

}  // namespace client
