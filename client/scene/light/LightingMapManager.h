#pragma once

#include "engine/core/Shared.h"
#include "engine/render/Renderer.h"

#include <cstdint>
#include <functional>
#include <string>
#include <unordered_map>
#include <vector>

namespace engine {
class Value;
}

namespace client {

/// Which lightmap a renderer had.
struct RendererLightMapInfo {
    engine::Handle<engine::Renderer> renderer;
    engine::Vector4 lightmapOffsetScale{};
    engine::Handle<engine::Texture> colorTexture;
    engine::Handle<engine::Texture> dirTexture;  ///< may be none
    std::string colorName;                       ///< finds the texture again when its bundle was loaded anew
};

/// Remembers the lightmaps of the rooms of the main hall, and gives them back after another scene has cleared
/// the engine's list. Scripts reach it by callByName() and pass an actor's id as a text. Main thread only.
class LightingMapManager : public engine::Permanent {
public:
    static LightingMapManager& instance();

    /// Forgets all.
    void Init() { _defaultLightMapInfo.clear(); }
    /// Saves the lightmaps of this actor's model, the first time only.
    void saveRoomLightData(const engine::Value& actor);
    /// Restores the saved lightmaps. The first time it saves them.
    void onSetRoomLight(const engine::Value& actor);
    static void applyLightmaps(const std::vector<RendererLightMapInfo>& list);

    /// Gives the model of an actor, or none if he has none. Tests replace this function.
    static std::function<engine::Handle<engine::SceneObject>(std::int64_t id)> modelOf;

private:
    LightingMapManager() = default;

    using ByRenderer = std::unordered_map<std::string, RendererLightMapInfo>;
    std::unordered_map<std::int64_t, ByRenderer> _defaultLightMapInfo;
};

}  // namespace client
