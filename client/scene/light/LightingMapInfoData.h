#pragma once

#include "engine/math/Vector.h"

#include <cstdint>
#include <string>
#include <unordered_map>

namespace client {

/// Which lightmap a renderer takes, by day and by night.
struct lightmapRenderInfo {
    std::string renderName;
    std::int32_t lightmapIndex = 0;
    engine::Vector4 lightmapOffsetScale{};

    const std::string& lightmapColorName_daytime() const { return _lightmapColorName_daytime; }
    const std::string& lightmapColorName_night() const { return _lightmapColorName_night; }
    const std::string& lightmapDirName_daytime() const { return _lightmapDirName_daytime; }
    const std::string& lightmapDirName_night() const { return _lightmapDirName_night; }
    // Each takes the name by day or by night and sets both: they differ only in "daytime" and "night".
    void lightmapColorName(const std::string& name);
    void lightmapDirName(const std::string& name);

private:
    std::string _lightmapColorName_daytime;
    std::string _lightmapColorName_night;
    std::string _lightmapDirName_daytime;
    std::string _lightmapDirName_night;
};

/// The text of a lightmap bundle. It has an entry for each renderer, by its name:
///
///     {"wall": {"lightmapIndex": 1, "lightmapOffsetScale": [0.5, 0.5, 0, 0.5], "lightmapColorName":
///     "1_night"}}
class LightingMapInfoData {
public:
    /// Throws for a text that makes no sense. An empty one has nothing.
    explicit LightingMapInfoData(const std::string& configStr);

    /// Null when there is none.
    const lightmapRenderInfo* getRenderLightMapInfo(const std::string& renderName) const;

private:
    std::unordered_map<std::string, lightmapRenderInfo> lightmapInfoDic;
};

}  // namespace client
