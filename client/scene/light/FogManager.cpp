#include "client/scene/light/FogManager.h"

namespace client {

using engine::FogMode;
using engine::Surroundings;

const FogSetting FogManager::UltraSpaceFogSetting{true, FogMode::exponential, 0, 0, 0, 255, 0.003f, 0, 0.01f};

FogManager& FogManager::Instance() {
    static FogManager& only = *new FogManager;
    return only;
}

void FogManager::setFogEffect(bool setDefault, const std::optional<FogSetting>& setting) const {
    const FogSetting& fog = setDefault || !setting ? _defaultFog : *setting;
    Surroundings& air = Surroundings::current();
    air.hasFog = fog._fogEnable;
    if (!fog._fogEnable) return;
    air.fogColour = fog._fogColor;
    air.fogMode = fog._fogMode;
    if (fog._fogMode == FogMode::linear) {
        air.fogStart = fog._fogStartDistance;
        air.fogEnd = fog._fogEndDistance;
    } else {
        air.fogDensity = fog._fogDensity;
    }
}

void FogManager::SetFog() {
    Surroundings& air = Surroundings::current();
    air.hasFog = true;
    air.fogColour = {1, 1, 1, 1};
    air.fogMode = FogMode::exponential;
    air.fogDensity = 1;
    air.fogStart = air.fogEnd = 0;
}

}  // namespace client
