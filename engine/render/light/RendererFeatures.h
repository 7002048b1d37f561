#pragma once

#include "engine/core/Shared.h"
#include "engine/render/Material.h"

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

/// Draws some models once more in each picture, with another material.
struct RendererFeature {
    std::string name;
    bool isActive = true;
    Handle<Material> overrideMaterial{};

    std::uint32_t layers = 0;  ///< of the models that it draws, one bit for each
    bool drawsSolid = true;    ///< models with solid materials, or else the others
    /// Lays the models flat along the rays of the main light, like shadows on the ground. The material's
    /// "_GroundHeight" tells how high that is.
    bool flattens = false;
};

/// All features, in the order in which they are drawn at the queues of their materials. From the start there
/// are "PlanarShadowBefore" for solid actors and "PlanarShadowAfter" for all others, both switched off and
/// with one material. "PlanarReflection" has no effect: use a PlanarMirror. Main thread only.
class RendererFeatures : public Permanent {
public:
    static RendererFeatures& getInstance();

    std::vector<RendererFeature> all;
    /// The first of that name, or null.
    RendererFeature* find(std::string_view name);

private:
    RendererFeatures();
};

}  // namespace engine
