#include "engine/render/RenderTexture.h"

#include "engine/render/Material.h"
#include "engine/render/gl/GlDevice.h"

#include <algorithm>
#include <memory>
#include <vector>

namespace engine {
namespace {

/// Textures that were given back, the oldest first.
std::vector<Handle<RenderTexture>>& spare() {
    static std::vector<Handle<RenderTexture>>& instance = *new std::vector<Handle<RenderTexture>>;
    return instance;
}
constexpr std::size_t maxSpareTextures = 8;

/// The nearest size that graphics devices accept.
int checked(int side) {
    return std::clamp(side, 1, 16384);
}

}  // namespace

RenderTexture::RenderTexture(int width, int height, int depthBits, Format format)
    : Texture("", Image()),
      columns(checked(width)),
      rows(checked(height)),
      depth(depthBits),
      content(format) {
    hasMipmaps = false;  // mip levels would have to be made again in each frame
}

RenderTexture& RenderTexture::make(int width, int height, int depthBits, Format format) {
    return keep(std::make_unique<RenderTexture>(width, height, depthBits, format));
}

RenderTexture& RenderTexture::take(int width, int height, int depthBits, Format format) {
    for (const Handle<RenderTexture> texture : spare())
        if (texture && texture->columns == checked(width) && texture->rows == checked(height) &&
            texture->depth == depthBits && texture->content == format) {
            std::erase(spare(), texture);
            return *texture;
        }
    return make(width, height, depthBits, format);
}

void RenderTexture::giveBack(const Handle<RenderTexture>& texture) {
    if (!texture || std::ranges::find(spare(), texture) != spare().end()) return;
    spare().push_back(texture);
    if (spare().size() <= maxSpareTextures) return;
    if (spare().front()) spare().front()->destroy();
    spare().erase(spare().begin());
}

void RenderTexture::resize(int width, int height) {
    columns = checked(width);
    rows = checked(height);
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

void RenderTexture::fill(const Texture& source, Handle<Material> through) {
    GlDevice* const device = GlDevice::current();
    if (&source == this || !device) return;
    if (through) return device->copy(source, *through, *this);
    const std::unique_ptr<Material> plain =
        std::make_unique<Material>(Shader::named("Unlit/Transparent Colored"));
    device->copy(source, *plain, *this);
}

}  // namespace engine
