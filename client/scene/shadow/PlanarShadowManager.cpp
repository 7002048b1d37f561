#include "client/scene/shadow/PlanarShadowManager.h"

#include "engine/core/Log.h"
#include "engine/core/Number.h"
#include "engine/render/light/RendererFeatures.h"

#include <algorithm>

namespace client {
namespace {

bool isPlanarShadowFeature(const engine::RendererFeature& feature) {
    return feature.name == "PlanarShadowBefore" || feature.name == "PlanarShadowAfter";
}

}  // namespace

void PlanarShadowManager::SetRenderEnable(bool enabled) {
    for (engine::RendererFeature& feature : engine::RendererFeatures::getInstance().features)
        if (isPlanarShadowFeature(feature)) feature.isActive = enabled;
}

void PlanarShadowManager::SetGroundHeight(float height) {
    const auto& features = engine::RendererFeatures::getInstance().features;
    // All these features share one material, so it is enough to set the height for the first one.
    const auto shadowFeature = std::ranges::find_if(features, isPlanarShadowFeature);
    if (shadowFeature == features.end()) return;
    engine::log::info("PlanarShadowManager  SetGroundHeight {}", engine::toText(height));
    shadowFeature->overrideMaterial->set("_GroundHeight", height);
}

}  // namespace client
