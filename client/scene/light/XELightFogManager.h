#pragma once

#include "engine/math/Colour.h"
#include "engine/render/RenderTexture.h"
#include "engine/render/light/Light.h"
#include "engine/scene/Component.h"

#include <cstdint>
#include <vector>

namespace engine {
class Camera;
}

namespace client {

/// The fog and the sun of a scene, which shaders read as global values. A scene may also have a separate
/// light for the actors. If several scenes are loaded, the values of the latest one are used until it is
/// unloaded.
class XELightFogManager final : public engine::Component {
public:
    enum class ShadowMapResolution : std::int32_t {
        VeryLow = 128,
        Low = 256,
        Medium = 512,
        High = 1024,
        VeryHigh = 2048
    };

    engine::Colour m_fogColor{0.4f, 0.8f, 1, 1};
    float m_depthFogStart = 0;  ///< distance from the camera
    float m_depthFogEnd = 400;
    float m_heightFogStart = 0;
    float m_fogHeight = 40;
    engine::Handle<engine::Texture> m_fognoise;
    float m_skyboxFogIntensity = 0.3f;
    engine::Colour m_sunColor{1.2f, 0.5f, 0.4f, 1};
    bool m_SunOn = true;
    float m_mobileFix = 1;

    bool m_isCustomCharactorLight = false;
    engine::Handle<engine::Light> m_charactorLight;
    bool m_isUseCustomShadowmap = false;
    ShadowMapResolution m_shadowmapResolution = ShadowMapResolution::Medium;
    float customShadowStrengthen = 0.5f;

    void SetGlobalFog() const;
    /// Sets the shaders' values for the actors' light, and draws the shadow map of this light if it has one.
    void SetLight();
    /// Only resets the members. The shaders get the new values from SetGlobalFog().
    void clearData();

protected:
    void onEnabled() override;
    void onLateUpdate() override;
    void onDisabled() override;
    void onDestroyed() override;

private:
    void applySettings();
    void drawShadowMap();

    engine::Handle<engine::Camera> m_collectShadowMapCam;
    engine::Handle<engine::RenderTexture> m_shadowMapRT;

    static inline std::vector<XELightFogManager*> enabledManagers;  ///< in the order of enabling
};

/// Limits the level of detail of the shaders as soon as its scene has started.
class ShaderLOD final : public engine::Component {
public:
    enum class LODLevel : std::int32_t { Low = 200, Middle = 300, High = 600 };
    LODLevel LodLevel = LODLevel::High;

    void SetShaderLOD(LODLevel lod);

protected:
    void onStarted() override { SetShaderLOD(LodLevel); }
};

}  // namespace client
