#pragma once

#include "engine/math/Colour.h"
#include "engine/render/Quality.h"
#include "engine/scene/SceneObject.h"

#include <cstdint>
#include <vector>

namespace engine {

/// A light for models whose material can be lit. A point light shines in all directions, the others shine
/// along the object's forward axis. If several directional lights reach a model, only the brightest one
/// shines on it.
class Light final : public Component {
public:
    enum class Type : std::int32_t { spot = 0, directional = 1, point = 2 };
    Type type = Type::point;
    Colour colour;
    float intensity = 1;
    std::int32_t layers = -1;  ///< one bit for each layer that the light reaches

    // For spot and point lights.
    float range = 10;
    float spotAngle = 30;       ///< of the whole cone, in degrees
    float innerSpotAngle = 20;  ///< inside this angle, the light is as bright as in the middle

    // Of all directional lights with shadows, only the brightest casts them. Other lights cast none.
    ShadowQuality shadows = ShadowQuality::none;
    float shadowStrength = 1;
    float shadowNearPlane = 0.2f;  ///< no effect: models cast shadows however near to the light they are

    float bounceIntensity = 1;  ///< no effect: only needed when lightmaps are computed

    /// All live lights.
    static SearchResults<Light> all();

protected:
    void onEnabled() override;
    void onDisabled() override;

private:
    friend class DrawList;
    friend class Lighting;

    static std::vector<Light*>& liveLights();
    /// The brightest directional light that reaches any of these layers, or null. With `mustCastShadows`,
    /// only lights that cast shadows count.
    static const Light* brightestDirectional(std::uint32_t layerMask, bool mustCastShadows);
    float brightness() const;
};

}  // namespace engine
