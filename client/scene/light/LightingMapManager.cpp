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

std::int64_t actorId(const engine::Value& actor) {
    const auto id = engine::tryReadNumber<std::int64_t>(actor.text());
    if (!id) throw engine::ArgumentError("'{}' is no actor", actor.text());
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
    static LightingMapManager& only = *new LightingMapManager;
    return only;
}

void LightingMapManager::saveRoomLightData(const engine::Value& actor) {
    const std::int64_t id = actorId(actor);
    const auto model = modelOfActor(id);
    if (!model || _defaultLightMapInfo.contains(id)) return;
    LightmapsByRenderer& saved = _defaultLightMapInfo[id];
    const auto& maps = engine::lightmaps::all();
    forEachMeshRenderer(*model, [&](engine::Renderer& renderer) {
        const auto index = static_cast<std::size_t>(renderer.lightmapIndex);
        if (index >= maps.size() || !maps[index].colour) return;  // the renderer has no lightmap
        const engine::Lightmap& map = maps[index];
        saved[renderer.object().name()] = {renderer, renderer.lightmapPlace, map.colour, map.direction,
                                           map.colour->name()};
    });
}

void LightingMapManager::onSetRoomLight(const engine::Value& actor) {
    const std::int64_t id = actorId(actor);
    const auto model = modelOfActor(id);
    if (!model) return;
    const auto saved = _defaultLightMapInfo.find(id);
    if (saved == _defaultLightMapInfo.end()) return saveRoomLightData(actor);
    std::vector<RendererLightMapInfo> list;
    forEachMeshRenderer(*model, [&](engine::Renderer& renderer) {
        const auto found = saved->second.find(renderer.object().name());
        if (found == saved->second.end()) return;
        list.push_back(found->second);
        list.back().renderer = renderer;  // the model may have been loaded again, with new renderers
    });
    applyLightmaps(list);
}

void LightingMapManager::applyLightmaps(const std::vector<RendererLightMapInfo>& list) {
    for (const RendererLightMapInfo& info : list) {
        const auto& maps = engine::lightmaps::all();
        const auto place = std::ranges::find_if(maps, [&](const engine::Lightmap& map) {
            if (!map.colour) return false;
            return info.colorTexture ? map.colour == info.colorTexture : map.colour->name() == info.colorName;
        });
        if (place != maps.end())
            info.renderer->lightmapIndex = static_cast<std::int32_t>(place - maps.begin());
        else if (info.colorTexture)
            info.renderer->lightmapIndex = MapUtil::addLightmap({info.colorTexture, info.dirTexture, {}});
        info.renderer->lightmapPlace = info.lightmapOffsetScale;
    }
}

}  // namespace client
