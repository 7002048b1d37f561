#include "client/scene/light/FogManager.h"

namespace client {

using engine::FogMode;
using engine::Surroundings;

const FogSetting FogManager::UltraSpaceFogSetting{true, FogMode::exponential, 0, 0, 0, 255, 0.003f, 0, 0.01f};

FogManager& FogManager::Instance() {
    static FogManager& instance = *new FogManager;
    return instance;
}

void FogManager::setFogEffect(bool setDefault, const std::optional<FogSetting>& setting) const {
    const FogSetting& fog = setDefault || !setting ? _defaultFog : *setting;
    Surroundings& surroundings = Surroundings::current();
    surroundings.hasFog = fog._fogEnable;
    if (!fog._fogEnable) return;
    surroundings.fogColour = fog._fogColor;
    surroundings.fogMode = fog._fogMode;
    if (fog._fogMode == FogMode::linear) {
        surroundings.fogStart = fog._fogStartDistance;
        surroundings.fogEnd = fog._fogEndDistance;
    } else {
        surroundings.fogDensity = fog._fogDensity;
    }
}

void FogManager::SetFog() {
    Surroundings& surroundings = Surroundings::current();
    surroundings.hasFog = true;
    surroundings.fogColour = {1, 1, 1, 1};
    surroundings.fogMode = FogMode::exponential;
    surroundings.fogDensity = 1;
    surroundings.fogStart = surroundings.fogEnd = 0;
}

}  // namespace client
