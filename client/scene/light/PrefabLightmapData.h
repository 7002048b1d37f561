#pragma once

#include "engine/render/Renderer.h"
#include "engine/scene/Component.h"

#include <cstdint>
#include <vector>

namespace client {

/// On a model with lightmaps of its own: adds them to the engine's list whenever the model appears, because
/// another scene may have cleared the list.
class PrefabLightmapData final : public engine::Component {
public:
    struct RendererInfo {
        engine::Handle<engine::Renderer> renderer;
        std::int32_t lightmapIndex = 0;  ///< among the maps below
        engine::Vector4 lightmapOffsetScale{1, 1, 0, 0};
    };
    std::vector<RendererInfo> m_RendererInfo;

    // One of each for each map; the latter two may be missing.
    std::vector<engine::Handle<engine::Texture>> m_LightmapsColor;
    std::vector<engine::Handle<engine::Texture>> _lightmapsDir;
    std::vector<engine::Handle<engine::Texture>> _shadowsMask;

    /// Adds the lightmaps of all visible models again, after the list was cleared.
    static void bringBackAll();

protected:
    void onEnabled() override;

private:
    /// `places` are those of the maps in the engine's list.
    void ApplyRendererInfo(const std::vector<std::int32_t>& places) const;
};

}  // namespace client
