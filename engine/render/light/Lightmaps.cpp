#include "engine/render/light/Lightmaps.h"

#include "engine/render/Renderer.h"
#include "engine/scene/Scenes.h"

#include <algorithm>
#include <utility>

namespace engine {
namespace {

std::vector<Lightmap>& lightmapList() {
    static std::vector<Lightmap>& instance = *new std::vector<Lightmap>;
    return instance;
}

/// The later lightmaps move up in the list, so the indices of their renderers are changed, too.
void removeLightmap(const Lightmap& map) {
    std::vector<Lightmap>& list = lightmapList();
    const auto found = std::ranges::find(list, map);
    if (found == list.end()) return;
    const auto index = static_cast<std::int32_t>(found - list.begin());
    list.erase(found);
    // A scene that is loaded twice adds equal lightmaps. Renderers that used the removed one then get the
    // other one.
    const auto same = std::ranges::find(list, map);
    const auto replacement = same == list.end() ? -1 : static_cast<std::int32_t>(same - list.begin());
    for (Renderer& renderer : Scenes::getInstance().collect<Renderer>(Take::liveAndHidden)) {
        if (renderer.lightmapIndex == index)
            renderer.lightmapIndex = replacement;
        else if (renderer.lightmapIndex > index)
            --renderer.lightmapIndex;
    }
}

}  // namespace

namespace lightmaps {

const std::vector<Lightmap>& all() {
    return lightmapList();
}
void replace(std::vector<Lightmap> maps) {
    lightmapList() = std::move(maps);
}

}  // namespace lightmaps

void SceneLightmaps::onCreated() {
    std::vector<Lightmap>& list = lightmapList();
    const auto first = static_cast<std::int32_t>(list.size());
    list.insert(list.end(), maps.begin(), maps.end());
    for (SceneObject& top : object().scene()->roots())
        for (Renderer& renderer : top.collect<Renderer>(Take::liveAndHidden))
            if (renderer.lightmapIndex >= 0) renderer.lightmapIndex += first;
}

void SceneLightmaps::onDestroyed() {
    for (const Lightmap& map : maps) removeLightmap(map);
}

}  // namespace engine
