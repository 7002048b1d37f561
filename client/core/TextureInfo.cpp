#include "client/core/TextureInfo.h"

#include "engine/core/Number.h"

#include <fmt/format.h>

namespace client {

std::string describeTexture(const engine::TextureReport::Texture& texture) {
    using engine::toText;
    return fmt::format(
        "Texture: {}: Memory: {}  mipLevels:{} mipBias:{}  calculatedMipmapLevel :{} loadedMipmapLevel:{} "
        "requestedMipmapLevel:{} minimumMipmapLevel:{} requestedMipmapLeveLoaded:{}  desiredMipmapLevel: {}",
        texture.name, toText(static_cast<float>(texture.bytes) / 1000000), texture.mipLevelCount,
        toText(texture.mipBias), texture.calculatedMipLevel, texture.loadedMipLevel,
        texture.requestedMipLevel, texture.minMipLevel, toText(texture.isRequestedMipLevelLoaded),
        texture.desiredMipLevel);
}

std::string describeTextureTotals(const engine::TextureReport& report) {
    using engine::toTextWithCommas;
    return fmt::format(
        "纹理内存：{},串内存：{},非串内存：{},串纹理数：{},非串纹理数：{},串纹理染数：{}"
        "desiredTextureMemory:{}",
        toTextWithCommas(report.currentBytes), toTextWithCommas(report.targetBytes),
        toTextWithCommas(report.notStreamedBytes), report.streamedTextureCount,
        report.notStreamedTextureCount, report.streamingRendererCount, toTextWithCommas(report.desiredBytes));
}

}  // namespace client
