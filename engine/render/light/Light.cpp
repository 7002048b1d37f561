#include "engine/render/light/Light.h"

#include <algorithm>

namespace engine {

std::vector<Light*>& Light::live() {
    static std::vector<Light*>& instance = *new std::vector<Light*>;
    return instance;
}

Found<Light> Light::all() {
    return Found<Light>(std::vector<Handle<Light>>(live().begin(), live().end()));
}

void Light::onEnabled() {
    live().push_back(this);
}
void Light::onDisabled() {
    std::erase(live(), this);
}

const Light* Light::brightest(std::uint32_t layerMask, bool casts) {
    const Light* found = nullptr;
    float most = 0;
    for (const Light* light : live()) {
        const float brightness = light->brightness();
        if (light->type != Type::directional || !(brightness > most) ||
            !(static_cast<std::uint32_t>(light->layers) & layerMask) ||
            (casts && (light->shadows == ShadowQuality::none || !(light->shadowStrength > 0))))
            continue;
        found = light;
        most = brightness;
    }
    return found;
}

float Light::brightness() const {
    return intensity * std::max({colour.r, colour.g, colour.b});
}

}  // namespace engine
