#pragma once

#include "engine/math/Vector.h"

#include <cstdint>
#include <string>
#include <unordered_map>

namespace client {

/// The lightmaps that a renderer uses by day and by night.
struct lightmapRenderInfo {
    std::string renderName;
    std::int32_t lightmapIndex = 0;
    engine::Vector4 lightmapOffsetScale{};

    const std::string& lightmapColorName_daytime() const { return _lightmapColorName_daytime; }
    const std::string& lightmapColorName_night() const { return _lightmapColorName_night; }
    const std::string& lightmapDirName_daytime() const { return _lightmapDirName_daytime; }
    const std::string& lightmapDirName_night() const { return _lightmapDirName_night; }
    // Both functions take the name for the day or for the night, and set both names. These differ only in the
    // words "daytime" and "night".
    void lightmapColorName(const std::string& name);
    void lightmapDirName(const std::string& name);

private:
    std::string _lightmapColorName_daytime;
    std::string _lightmapColorName_night;
    std::string _lightmapDirName_daytime;
    std::string _lightmapDirName_night;
};

/// Reads the JSON text of a lightmap bundle, which has one entry for each renderer:
///
///     {"wall": {"lightmapIndex": 1, "lightmapOffsetScale": [0.5, 0.5, 0, 0.5], "lightmapColorName":
///     "1_night"}}
class LightingMapInfoData {
public:
    /// Throws FormatError if the text isn't valid. An empty text has no entries.
    explicit LightingMapInfoData(const std::string& configStr);

    /// Returns null if there is no entry for this renderer.
    const lightmapRenderInfo* getRenderLightMapInfo(const std::string& renderName) const;

private:
    std::unordered_map<std::string, lightmapRenderInfo> lightmapInfoDic;
};

}  // namespace client
