#pragma once

#include "engine/core/Shared.h"
#include "engine/render/Material.h"

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

/// An additional pass, which draws some models again in each frame, with another material.
struct RendererFeature {
    std::string name;
    bool isActive = true;
    Handle<Material> overrideMaterial{};

    std::uint32_t layers = 0;       ///< of the models that are drawn again, one bit for each layer
    bool drawsOpaqueModels = true;  ///< true for models with opaque materials, false for all others
    /// Projects the models onto the ground along the rays of the main light, so that they look like shadows.
    /// The material's "_GroundHeight" is the height of the ground.
    bool projectsOntoGround = false;
};

/// The list of all renderer features. The render queue of a feature's material decides when the feature is
/// drawn. At the start, the list has "PlanarShadowBefore" for opaque actors and "PlanarShadowAfter" for all
/// others. Both are switched off, and share a material. "PlanarReflection" has no effect: use a PlanarMirror.
/// Main thread only.
class RendererFeatures : public Permanent {
public:
    static RendererFeatures& getInstance();

    std::vector<RendererFeature> features;
    /// The first feature with this name, or null.
    RendererFeature* find(std::string_view name);

private:
    RendererFeatures();
};

}  // namespace engine
