#pragma once

#include "engine/render/Renderer.h"
#include "engine/scene/Component.h"

#include <cstdint>
#include <vector>

namespace client {

/// A component of models with their own lightmaps. Each time the model becomes visible, adds these lightmaps
/// to the engine's list, because another scene may have cleared the list.
class PrefabLightmapData final : public engine::Component {
public:
    struct RendererInfo {
        engine::Handle<engine::Renderer> renderer;
        std::int32_t lightmapIndex = 0;  ///< index in the three lists of textures below
        engine::Vector4 lightmapOffsetScale{1, 1, 0, 0};
    };
    std::vector<RendererInfo> m_RendererInfo;

    // The textures of lightmap number i are at index i in each list. The last two lists may be shorter.
    std::vector<engine::Handle<engine::Texture>> m_LightmapsColor;
    std::vector<engine::Handle<engine::Texture>> _lightmapsDir;
    std::vector<engine::Handle<engine::Texture>> _shadowsMask;

    /// Adds the lightmaps of all visible models to the engine's list again. Called after the list was
    /// cleared.
    static void restoreAllLightmaps();

protected:
    void onEnabled() override;

private:
    /// `engineLightmapIndices` has the index of each of the model's lightmaps in the engine's list.
    void ApplyRendererInfo(const std::vector<std::int32_t>& engineLightmapIndices) const;
};

}  // namespace client
