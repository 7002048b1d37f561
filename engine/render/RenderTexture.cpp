#include "engine/render/RenderTexture.h"

#include "engine/render/Material.h"
#include "engine/render/gl/GlDevice.h"

#include <algorithm>
#include <memory>
#include <vector>

namespace engine {
namespace {

/// Textures that were given back, the oldest first.
std::vector<Handle<RenderTexture>>& spareTextures() {
    static std::vector<Handle<RenderTexture>>& instance = *new std::vector<Handle<RenderTexture>>;
    return instance;
}
constexpr std::size_t maxSpareTextures = 8;

/// The nearest size that graphics devices accept.
int clampedSide(int side) {
    return std::clamp(side, 1, 16384);
}

}  // namespace

RenderTexture::RenderTexture(int width, int height, int depthBits, Format format)
    : Texture("", Image()),
      ownWidth(clampedSide(width)),
      ownHeight(clampedSide(height)),
      ownDepthBits(depthBits),
      ownFormat(format) {
    hasMipmaps = false;  // mip levels would have to be made again in each frame
}

RenderTexture& RenderTexture::make(int width, int height, int depthBits, Format format) {
    return giveToEngine(std::make_unique<RenderTexture>(width, height, depthBits, format));
}

RenderTexture& RenderTexture::takeTemporary(int width, int height, int depthBits, Format format) {
    for (const Handle<RenderTexture> texture : spareTextures())
        if (texture && texture->ownWidth == clampedSide(width) && texture->ownHeight == clampedSide(height) &&
            texture->ownDepthBits == depthBits && texture->ownFormat == format) {
            std::erase(spareTextures(), texture);
            return *texture;
        }
    return make(width, height, depthBits, format);
}

void RenderTexture::giveBack(const Handle<RenderTexture>& texture) {
    if (!texture || std::ranges::find(spareTextures(), texture) != spareTextures().end()) return;
    spareTextures().push_back(texture);
    if (spareTextures().size() <= maxSpareTextures) return;
    if (spareTextures().front()) spareTextures().front()->destroy();
    spareTextures().erase(spareTextures().begin());
}

void RenderTexture::resize(int width, int height) {
    ownWidth = clampedSide(width);
    ownHeight = clampedSide(height);
}

void RenderTexture::release() {
    GlDevice::release(*this);
}

bool RenderTexture::isBlank() const {
    return !GlDevice::current() || GlDevice::isBlank(*this);
}

Image RenderTexture::read() const {
    GlDevice* const device = GlDevice::current();
    return device ? device->read(*this) : Image();
}

void RenderTexture::fill(const Texture& source, Handle<Material> material) {
    GlDevice* const device = GlDevice::current();
    if (&source == this || !device) return;
    if (material) return device->copy(source, *material, *this);
    const std::unique_ptr<Material> defaultMaterial =
        std::make_unique<Material>(Shader::named("Unlit/Transparent Colored"));
    device->copy(source, *defaultMaterial, *this);
}

}  // namespace engine
