#include "client/scene/MapUtil.h"

#include "engine/scene/Scenes.h"

#include <algorithm>
#include <utility>
#include <vector>

namespace client {

using engine::Lightmap;

std::int32_t MapUtil::addLightmap(const Lightmap& map) {
    std::vector<Lightmap> maps = engine::lightmaps::all();
    auto place = std::ranges::find(maps, map);
    // Others count by their places, so one whose textures are gone leaves an empty place.
    if (place == maps.end())
        place = std::ranges::find_if(
            maps, [](const Lightmap& old) { return !old.colour && !old.direction && !old.shadowMask; });
    if (place == maps.end()) place = maps.insert(place, map);
    *place = map;
    const auto index = static_cast<std::int32_t>(place - maps.begin());
    engine::lightmaps::replace(std::move(maps));
    return index;
}

void MapUtil::DestoryAllLightmapData() {
    std::vector<Lightmap> ofScenes;
    for (const engine::SceneLightmaps& scene :
         engine::Scenes::getInstance().collect<engine::SceneLightmaps>(engine::Take::hiddenToo))
        ofScenes.insert(ofScenes.end(), scene.maps.begin(), scene.maps.end());
    std::vector<Lightmap> maps = engine::lightmaps::all();
    for (Lightmap& map : maps)
        if (std::ranges::find(ofScenes, map) == ofScenes.end()) map = {};
    while (!maps.empty() && maps.back() == Lightmap()) maps.pop_back();
    engine::lightmaps::replace(std::move(maps));
}

void MapUtil::DestoryLightMapData(const Lightmap& map) {
    for (const auto& texture : {map.colour, map.direction}) engine::destroy(texture);
}

}  // namespace client
