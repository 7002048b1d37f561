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

/// The saved lightmap of one renderer.
struct RendererLightMapInfo {
    engine::Handle<engine::Renderer> renderer;
    engine::Vector4 lightmapOffsetScale{};
    engine::Handle<engine::Texture> colorTexture;
    engine::Handle<engine::Texture> dirTexture;  ///< may be null
    std::string colorName;                       ///< name of colorTexture, to find it again after a reload
};

/// Saves the lightmaps of the models in the main hall's rooms, and restores them after another scene has
/// cleared the engine's list of lightmaps. Scripts use this class with callByName(), and pass an actor's id
/// as a text. Main thread only.
class LightingMapManager : public engine::Permanent {
public:
    static LightingMapManager& instance();

    /// Deletes all saved lightmaps.
    void Init() { _defaultLightMapInfo.clear(); }
    /// Saves the lightmaps of this actor's model, unless they are saved already.
    void saveRoomLightData(const engine::Value& actorIdText);
    /// Restores the lightmaps of this actor's model. If none are saved yet, saves them instead.
    void onSetRoomLight(const engine::Value& actorIdText);
    static void applyLightmaps(const std::vector<RendererLightMapInfo>& savedLightmaps);

    /// Returns the model of an actor, or null if the actor has none. Tests replace this function.
    static std::function<engine::Handle<engine::SceneObject>(std::int64_t id)> modelOfActor;

private:
    LightingMapManager() = default;

    using LightmapsByRenderer = std::unordered_map<std::string, RendererLightMapInfo>;
    std::unordered_map<std::int64_t, LightmapsByRenderer> _defaultLightMapInfo;
};

}  // namespace client
