#pragma once

#include "engine/core/Shared.h"
#include "engine/render/light/Lightmaps.h"

#include <cstdint>

namespace client {

/// Helpers for whatever stands on a map. Main thread only.
class MapUtil : public engine::Permanent {
public:
    /// The place of this lightmap in the engine's list. The same textures lie there once, however many models
    /// bring them along.
    static std::int32_t addLightmap(const engine::Lightmap& map);
    /// Takes those that models have brought along out of the list. A scene's own leave with the scene, so
    /// that one which is still on the screen keeps its light.
    static void DestoryAllLightmapData();
    /// Frees its textures.
    static void DestoryLightMapData(const engine::Lightmap& map);
};

}  // namespace client
