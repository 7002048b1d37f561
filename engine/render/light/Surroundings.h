#pragma once

#include "engine/math/Colour.h"
#include "engine/render/Material.h"
#include "engine/scene/Component.h"

#include <cstdint>

namespace engine {

enum class FogMode : std::int32_t { linear = 1, exponential = 2, exponentialSquared = 3 };

/// The ambient light, fog and sky of a scene. The component may be on any object of the scene, and counts
/// while that scene is the active one.
class Surroundings final : public Component {
public:
    /// Those of the active scene. If it has none, these are default values, which can be changed until
    /// another scene is active.
    static Surroundings& current();

    Colour ambient{0.21f, 0.23f, 0.26f, 1};
    float ambientIntensity = 1;  ///< without effect: it is for light from the sky, not for a plain colour

    bool hasFog = false;
    Colour fogColour{0.5f, 0.5f, 0.5f, 1};
    FogMode fogMode = FogMode::exponentialSquared;
    float fogDensity = 0.01f;  ///< of the two exponential ones
    float fogStart = 0;        ///< of the linear one, as a distance from the camera
    float fogEnd = 300;

    /// Drawn behind everything by cameras that clear to the sky. Without it, their background colour shows.
    Handle<Material> sky;

    /// Does nothing, because there are no light probes here.
    static void arrangeLightProbes() {}

protected:
    void onCreated() override;
    void onDestroyed() override;
};

}  // namespace engine
