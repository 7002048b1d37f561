#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace engine {

/// How much memory all loaded textures use, including those that nothing shows. "Streamed" textures would
/// load only the mip levels that are needed. There are none, because textures are always loaded as a whole.
struct TextureReport {
    struct Texture {
        std::string name;
        std::int64_t bytes = 0;
        std::string format;
        bool isStreamed = false;
        int mipCount = 0;
        float mipBias = 0;
        int calculatedLevel = 0;
        int loadedLevel = 0;
        int requestedLevel = 0;
        int smallestLevel = 0;
        int desiredLevel = 0;
        bool isRequestedLevelLoaded = false;
    };
    std::vector<Texture> textures;

    std::int64_t currentBytes = 0;
    std::int64_t targetBytes = 0;
    std::int64_t desiredBytes = 0;
    std::int64_t notStreamedBytes = 0;
    std::int64_t streamedCount = 0;
    std::int64_t notStreamedCount = 0;
    std::int64_t streamingRendererCount = 0;
};

TextureReport textureReport();

}  // namespace engine
