#include "client/scene/light/LightingMapManager.h"

#include "client/actor/ThingPlayer.h"
#include "client/actor/ThingUtil.h"
#include "client/scene/MapUtil.h"
#include "engine/core/Error.h"
#include "engine/core/Number.h"
#include "engine/core/Value.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>
#include <cstddef>

namespace client {
namespace {

std::int64_t actorId(const engine::Value& actorIdText) {
    const auto id = engine::tryReadNumber<std::int64_t>(actorIdText.text());
    if (!id) throw engine::ArgumentError("'{}' is no actor", actorIdText.text());
    return *id;
}

template <class Function>
void forEachMeshRenderer(const engine::SceneObject& model, const Function& function) {
    for (engine::Renderer& renderer : model.collect<engine::Renderer>())
        if (renderer.rendererKind() == engine::Renderer::Kind::mesh) function(renderer);
}

}  // namespace

std::function<engine::Handle<engine::SceneObject>(std::int64_t id)> LightingMapManager::modelOfActor =
    [](std::int64_t id) -> engine::Handle<engine::SceneObject> {
    const auto actor = ThingUtil::instance().getThingById(id);
    return actor ? actor->avatar() : nullptr;
};

LightingMapManager& LightingMapManager::instance() {
    static LightingMapManager& singleton = *new LightingMapManager;
    return singleton;
}

void LightingMapManager::saveRoomLightData(const engine::Value& actorIdText) {
    const std::int64_t id = actorId(actorIdText);
    const auto model = modelOfActor(id);
    if (!model || _defaultLightMapInfo.contains(id)) return;
    LightmapsByRenderer& lightmapsOfActor = _defaultLightMapInfo[id];
    const auto& allLightmaps = engine::lightmaps::all();
    forEachMeshRenderer(*model, [&](engine::Renderer& renderer) {
        const auto index = static_cast<std::size_t>(renderer.lightmapIndex);
        if (index >= allLightmaps.size() || !allLightmaps[index].colour)
            return;  // the renderer has no lightmap
        const engine::Lightmap& lightmap = allLightmaps[index];
        lightmapsOfActor[renderer.object().name()] = {renderer, renderer.lightmapRegion, lightmap.colour,
                                                      lightmap.direction, lightmap.colour->name()};
    });
}

void LightingMapManager::onSetRoomLight(const engine::Value& actorIdText) {
    const std::int64_t id = actorId(actorIdText);
    const auto model = modelOfActor(id);
    if (!model) return;
    const auto lightmapsOfActor = _defaultLightMapInfo.find(id);
    if (lightmapsOfActor == _defaultLightMapInfo.end()) return saveRoomLightData(actorIdText);
    std::vector<RendererLightMapInfo> savedLightmaps;
    forEachMeshRenderer(*model, [&](engine::Renderer& renderer) {
        const auto found = lightmapsOfActor->second.find(renderer.object().name());
        if (found == lightmapsOfActor->second.end()) return;
        savedLightmaps.push_back(found->second);
        savedLightmaps.back().renderer =
            renderer;  // the model may have been loaded again, with new renderers
    });
    applyLightmaps(savedLightmaps);
}

void LightingMapManager::applyLightmaps(const std::vector<RendererLightMapInfo>& savedLightmaps) {
    for (const RendererLightMapInfo& info : savedLightmaps) {
        const auto& allLightmaps = engine::lightmaps::all();
        const auto loadedLightmap = std::ranges::find_if(allLightmaps, [&](const engine::Lightmap& lightmap) {
            if (!lightmap.colour) return false;
            return info.colorTexture ? lightmap.colour == info.colorTexture
                                     : lightmap.colour->name() == info.colorName;
        });
        if (loadedLightmap != allLightmaps.end())
            info.renderer->lightmapIndex = static_cast<std::int32_t>(loadedLightmap - allLightmaps.begin());
        else if (info.colorTexture)
            info.renderer->lightmapIndex = MapUtil::addLightmap({info.colorTexture, info.dirTexture, {}});
        info.renderer->lightmapRegion = info.lightmapOffsetScale;
    }
}

}  // namespace client
