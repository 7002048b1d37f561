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
    const auto textureOrNull = [](const auto& textures, std::size_t i) {
        return i < textures.size() ? textures[i] : nullptr;
    };
    std::vector<std::int32_t> engineLightmapIndices;
    for (std::size_t i = 0; i < m_LightmapsColor.size(); ++i)
        engineLightmapIndices.push_back(MapUtil::addLightmap(
            {m_LightmapsColor[i], textureOrNull(_lightmapsDir, i), textureOrNull(_shadowsMask, i)}));
    ApplyRendererInfo(engineLightmapIndices);
}

void PrefabLightmapData::ApplyRendererInfo(const std::vector<std::int32_t>& engineLightmapIndices) const {
    for (const RendererInfo& info : m_RendererInfo) {
        const auto ownLightmapIndex = static_cast<std::size_t>(info.lightmapIndex);
        if (!info.renderer || ownLightmapIndex >= engineLightmapIndices.size()) continue;
        info.renderer->lightmapIndex = engineLightmapIndices[ownLightmapIndex];
        info.renderer->lightmapRegion = info.lightmapOffsetScale;
    }
}

}  // namespace client
