#pragma once

#include "engine/core/Shared.h"
#include "engine/math/Colour.h"
#include "engine/render/light/Surroundings.h"

#include <cstdint>
#include <optional>

namespace client {

/// Settings for the engine's fog, in a scene or during a skill.
struct FogSetting {
    FogSetting() = default;
    /// r, g, b and a are from 0 to 255.
    FogSetting(bool fogEnable, engine::FogMode fogMode, std::int32_t r, std::int32_t g, std::int32_t b,
               std::int32_t a, float fogDensity, float fogStartDistance, float fogEndDistance)
        : _fogEnable(fogEnable),
          _fogColor(static_cast<float>(r) / 255, static_cast<float>(g) / 255, static_cast<float>(b) / 255,
                    static_cast<float>(a) / 255),
          _fogDensity(fogDensity),
          _fogStartDistance(fogStartDistance),
          _fogEndDistance(fogEndDistance),
          _fogMode(fogMode) {}

    bool _fogEnable = false;
    engine::Colour _fogColor{0, 0, 0, 0};
    float _fogDensity = 0;
    float _fogStartDistance = 0;
    float _fogEndDistance = 0.01f;
    engine::FogMode _fogMode = engine::FogMode::exponential;
};

/// Stores the fog of the current scene while an ultra skill shows another fog. Main thread only.
class FogManager : public engine::Permanent {
public:
    static FogManager& Instance();

    /// The fog of the 3D stage that replaces the scene during an ultra skill.
    static const FogSetting UltraSpaceFogSetting;

    /// The current scene's own fog. If there is no scene, this fog is disabled.
    const FogSetting& defaultFog() const { return _defaultFog; }
    void defaultFog(const FogSetting& fog) { _defaultFog = fog; }
    /// Shows this fog. If setDefault is true or there is no setting, shows the scene's own fog again.
    void setFogEffect(bool setDefault, const std::optional<FogSetting>& setting) const;
    /// Covers the whole scene with white fog.
    static void SetFog();

private:
    FogManager() = default;

    FogSetting _defaultFog;
};

}  // namespace client
