#include "engine/render/light/RendererFeatures.h"

#include "engine/scene/Layers.h"

#include <algorithm>

namespace engine {

RendererFeatures& RendererFeatures::getInstance() {
    static RendererFeatures& instance = *new RendererFeatures;
    return instance;
}

RendererFeatures::RendererFeatures() {
    const Handle<Material> shadow = Material::make("Model/Planar shadow");
    const std::uint32_t actors = layer::mask(layer::actor, layer::uiModel);
    for (const bool isBefore : {true, false})
        all.push_back({.name = isBefore ? "PlanarShadowBefore" : "PlanarShadowAfter",
                       .isActive = false,
                       .overrideMaterial = shadow,
                       .layers = actors,
                       .drawsOpaqueModels = isBefore,
                       .projectsOntoGround = true});
    all.push_back({.name = "PlanarReflection", .isActive = false});
}

RendererFeature* RendererFeatures::find(std::string_view name) {
    const auto found = std::ranges::find(all, name, &RendererFeature::name);
    return found == all.end() ? nullptr : &*found;
}

}  // namespace engine
