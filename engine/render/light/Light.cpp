#include "engine/render/light/Light.h"

#include <algorithm>

namespace engine {

std::vector<Light*>& Light::liveLights() {
    static std::vector<Light*>& instance = *new std::vector<Light*>;
    return instance;
}

SearchResults<Light> Light::all() {
    return SearchResults<Light>(std::vector<Handle<Light>>(liveLights().begin(), liveLights().end()));
}

void Light::onEnabled() {
    liveLights().push_back(this);
}
void Light::onDisabled() {
    std::erase(liveLights(), this);
}

const Light* Light::brightestDirectional(std::uint32_t layerMask, bool mustCastShadows) {
    const Light* brightestLight = nullptr;
    float maxBrightness = 0;
    for (const Light* light : liveLights()) {
        const float brightness = light->brightness();
        if (light->type != Type::directional || !(brightness > maxBrightness) ||
            !(static_cast<std::uint32_t>(light->layers) & layerMask) ||
            (mustCastShadows && (light->shadows == ShadowQuality::none || !(light->shadowStrength > 0))))
            continue;
        brightestLight = light;
        maxBrightness = brightness;
    }
    return brightestLight;
}

float Light::brightness() const {
    return intensity * std::max({colour.r, colour.g, colour.b});
}

}  // namespace engine
