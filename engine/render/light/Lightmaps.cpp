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
void removeLightmap(const Lightmap& lightmap) {
    std::vector<Lightmap>& list = lightmapList();
    const auto found = std::ranges::find(list, lightmap);
    if (found == list.end()) return;
    const auto index = static_cast<std::int32_t>(found - list.begin());
    list.erase(found);
    // A scene that is loaded twice adds equal lightmaps. Renderers that used the removed one then get the
    // other one.
    const auto duplicate = std::ranges::find(list, lightmap);
    const auto replacement =
        duplicate == list.end() ? -1 : static_cast<std::int32_t>(duplicate - list.begin());
    for (Renderer& renderer : Scenes::getInstance().collect<Renderer>(SearchScope::liveAndHidden)) {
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
    const auto firstIndex = static_cast<std::int32_t>(list.size());
    list.insert(list.end(), maps.begin(), maps.end());
    for (SceneObject& root : object().scene()->roots())
        for (Renderer& renderer : root.collect<Renderer>(SearchScope::liveAndHidden))
            if (renderer.lightmapIndex >= 0) renderer.lightmapIndex += firstIndex;
}

void SceneLightmaps::onDestroyed() {
    for (const Lightmap& lightmap : maps) removeLightmap(lightmap);
}

}  // namespace engine
