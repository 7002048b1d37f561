#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace engine {

/// How much memory all loaded textures use, including those that nothing shows. The values about streaming
/// say that no texture is streamed, because textures are always loaded with all their mip levels.
struct TextureReport {
    struct Texture {
        std::string name;
        std::int64_t bytes = 0;
        std::string format;
        bool isStreamed = false;
        int mipLevelCount = 0;
        float mipBias = 0;
        int calculatedMipLevel = 0;
        int loadedMipLevel = 0;
        int requestedMipLevel = 0;
        int minMipLevel = 0;
        int desiredMipLevel = 0;
        bool isRequestedMipLevelLoaded = false;
    };
    std::vector<Texture> textures;

    std::int64_t currentBytes = 0;
    std::int64_t targetBytes = 0;
    std::int64_t desiredBytes = 0;
    std::int64_t notStreamedBytes = 0;
    std::int64_t streamedTextureCount = 0;
    std::int64_t notStreamedTextureCount = 0;
    std::int64_t streamingRendererCount = 0;
};

TextureReport textureReport();

}  // namespace engine
