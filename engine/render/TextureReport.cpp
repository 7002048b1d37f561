#include "engine/render/TextureReport.h"

#include "engine/assets/Asset.h"

#include <algorithm>
#include <bit>

namespace engine {

TextureReport textureReport() {
    TextureReport report;
    for (const Handle<Asset>& asset : Asset::all()) {
        const auto* texture = dynamic_cast<const Texture*>(asset.get());
        if (!texture) continue;
        const int width = texture->width(), height = texture->height();
        const std::int64_t bytes = std::int64_t{4} * width * height;
        report.textures.push_back({.name = texture->name(),
                                   .bytes = bytes,
                                   .format = "RGBA32",
                                   .mipLevelCount = texture->hasMipmaps
                                                        ? static_cast<int>(std::bit_width(
                                                              static_cast<unsigned>(std::max(width, height))))
                                                        : 1});
        report.notStreamedBytes += bytes;
    }
    report.notStreamedTextureCount = static_cast<std::int64_t>(report.textures.size());
    report.currentBytes = report.targetBytes = report.desiredBytes = report.notStreamedBytes;
    return report;
}

}  // namespace engine
