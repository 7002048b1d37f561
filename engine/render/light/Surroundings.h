#pragma once

#include "engine/math/Colour.h"
#include "engine/render/Material.h"
#include "engine/scene/Component.h"

#include <cstdint>

namespace engine {

enum class FogMode : std::int32_t { linear = 1, exponential = 2, exponentialSquared = 3 };

/// The light from everywhere and the air of a scene. A scene brings one along on any of its objects; it
/// counts while that scene is the active one.
class Surroundings final : public Component {
public:
    /// Those that count now. A scene without any has these values, and may change them until another one is
    /// active.
    static Surroundings& current();

    Colour ambient{0.21f, 0.23f, 0.26f, 1};
    float ambientIntensity = 1;  ///< kept: it would count for light from the sky, not for one plain colour

    bool hasFog = false;
    Colour fogColour{0.5f, 0.5f, 0.5f, 1};
    FogMode fogMode = FogMode::exponentialSquared;
    float fogDensity = 0.01f;  ///< of the two exponential ones
    float fogStart = 0;        ///< of the linear one, as a distance from the camera
    float fogEnd = 300;

    /// What cameras that clear to the sky see behind everything; their background colour without one.
    Handle<Material> sky;

    /// Light probes would have to be put in order when lights change. There are none here.
    static void arrangeLightProbes() {}

protected:
    void onCreated() override;
    void onDestroyed() override;
};

}  // namespace engine
