#pragma once

#include "engine/math/Colour.h"
#include "engine/render/Material.h"
#include "engine/scene/Component.h"

#include <cstdint>

namespace engine {

enum class FogMode : std::int32_t { linear = 1, exponential = 2, exponentialSquared = 3 };

/// The ambient light, fog and sky of a scene. The component may be on any object of the scene, and has an
/// effect while that scene is the active one, even if the component isn't live.
class Surroundings final : public Component {
public:
    /// The surroundings of the active scene. If the scene has none, this returns default values. The caller
    /// may change them, but they are reset when another scene without surroundings becomes active.
    static Surroundings& current();

    Colour ambient{0.21f, 0.23f, 0.26f, 1};
    float ambientIntensity = 1;  ///< no effect, because the ambient light doesn't come from the sky

    bool hasFog = false;
    Colour fogColour{0.5f, 0.5f, 0.5f, 1};
    FogMode fogMode = FogMode::exponentialSquared;
    float fogDensity = 0.01f;  ///< for the two exponential modes
    float fogStart = 0;        ///< for the linear mode: distance from the camera
    float fogEnd = 300;

    /// The material of the sky. Cameras with Camera::Clear::sky draw it behind everything. Without it, or if
    /// they are orthographic, they show their background colour.
    Handle<Material> sky;

    /// Does nothing, because there are no light probes here.
    static void rebuildLightProbes() {}

protected:
    void onCreated() override;
    void onDestroyed() override;
};

}  // namespace engine
