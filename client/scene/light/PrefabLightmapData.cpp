#include "client/scene/light/PrefabLightmapData.h"

#include "client/scene/MapUtil.h"
#include "engine/scene/Scenes.h"

#include <cstddef>

namespace client {

void PrefabLightmapData::restoreAllLightmaps() {
    for (PrefabLightmapData& model : engine::Scenes::getInstance().collect<PrefabLightmapData>())
        model.onEnabled();
}

void PrefabLightmapData::onEnabled() {
    if (m_RendererInfo.empty()) return;
    const auto at = [](const auto& textures, std::size_t i) {
        return i < textures.size() ? textures[i] : nullptr;
    };
    std::vector<std::int32_t> places;
    for (std::size_t i = 0; i < m_LightmapsColor.size(); ++i)
        places.push_back(
            MapUtil::addLightmap({m_LightmapsColor[i], at(_lightmapsDir, i), at(_shadowsMask, i)}));
    ApplyRendererInfo(places);
}

void PrefabLightmapData::ApplyRendererInfo(const std::vector<std::int32_t>& places) const {
    for (const RendererInfo& info : m_RendererInfo) {
        const auto map = static_cast<std::size_t>(info.lightmapIndex);
        if (!info.renderer || map >= places.size()) continue;
        info.renderer->lightmapIndex = places[map];
        info.renderer->lightmapPlace = info.lightmapOffsetScale;
    }
}

}  // namespace client
