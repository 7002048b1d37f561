#pragma once

#include "engine/math/Colour.h"
#include "engine/render/Quality.h"
#include "engine/scene/SceneObject.h"

#include <cstdint>
#include <vector>

namespace engine {

/// Shines along its forward axis, or from its place in all directions, on models whose material can be lit.
/// Of the directional ones only the brightest shines on each model.
class Light final : public Component {
public:
    enum class Type : std::int32_t { spot = 0, directional = 1, point = 2 };
    Type type = Type::point;
    Colour colour;
    float intensity = 1;
    std::int32_t layers = -1;  ///< one bit for each layer that it lights

    // Of spot and point lights.
    float range = 10;
    float spotAngle = 30;       ///< of the whole cone, in degrees
    float innerSpotAngle = 20;  ///< up to here it is as bright as in the middle

    // Of all directional lights with shadows, only the brightest casts them.
    ShadowQuality shadows = ShadowQuality::none;
    float shadowStrength = 1;
    float shadowNearPlane = 0.2f;  ///< without effect: the shadow map holds all that casts, however near

    float bounceIntensity = 1;  ///< without effect: it is for baking lightmaps

    /// All live ones.
    static Found<Light> all();

protected:
    void onEnabled() override;
    void onDisabled() override;

private:
    friend class DrawList;
    friend class Lighting;

    static std::vector<Light*>& live();
    /// The brightest directional light for any of these layers, or null. `casts` asks for one with shadows.
    static const Light* brightest(std::uint32_t seenLayers, bool casts);
    float brightness() const;
};

}  // namespace engine
