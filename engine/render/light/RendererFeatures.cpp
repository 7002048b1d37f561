#include "engine/render/light/RendererFeatures.h"

#include "engine/scene/Layers.h"

#include <algorithm>

namespace engine {

RendererFeatures& RendererFeatures::getInstance() {
    static RendererFeatures& instance = *new RendererFeatures;
    return instance;
}

RendererFeatures::RendererFeatures() {
    const Handle<Material> shadowMaterial = Material::make("Model/Planar shadow");
    const std::uint32_t actorLayers = layer::mask(layer::actor, layer::uiModel);
    for (const bool drawsOpaqueModels : {true, false})
        features.push_back({.name = drawsOpaqueModels ? "PlanarShadowBefore" : "PlanarShadowAfter",
                            .isActive = false,
                            .overrideMaterial = shadowMaterial,
                            .layers = actorLayers,
                            .drawsOpaqueModels = drawsOpaqueModels,
                            .projectsOntoGround = true});
    features.push_back({.name = "PlanarReflection", .isActive = false});
}

RendererFeature* RendererFeatures::find(std::string_view name) {
    const auto found = std::ranges::find(features, name, &RendererFeature::name);
    return found == features.end() ? nullptr : &*found;
}

}  // namespace engine
