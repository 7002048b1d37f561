#include "engine/ui/Picture.h"

#include "engine/assets/Asset.h"
#include "engine/render/Material.h"
#include "engine/ui/SharedMaterial.h"

#include <cmath>

namespace engine {

void Picture::texture(Handle<Texture> texture) {
    if (texture == ownTexture) return;
    ownTexture = texture;
    refreshMaterial();
}

void Picture::uv(const Rect& uv) {
    ownUv = uv;
    drawAnew();
}

void Picture::border(const Vector4& border) {
    ownBorder = border;
    drawAnew();
}

void Picture::shader(Handle<Shader> shader) {
    if (!shader) return;
    ownShader = shader;
    refreshMaterial();
}

void Picture::ownMaterial(Handle<Material> material) {
    customMaterial = material;
    refreshMaterial();
}

Handle<Material> Picture::material() const {
    if (customMaterial) return customMaterial;
    if (ownTexture == Handle<Texture>()) return nullptr;
    return sharedMaterial(ownShader ? ownShader : defaultWidgetShader());
}

PictureWidget::TextureRegion Picture::textureRegion() const {
    Handle<Texture> shownTexture = ownTexture;
    if (!shownTexture && customMaterial) shownTexture = customMaterial->mainTexture();
    if (!shownTexture) return {.uv = ownUv, .size = customMaterial ? Vector2(1, 1) : Vector2(), .border = {}};
    const Vector2 textureSize(shownTexture->width(), shownTexture->height());
    // `ownUv` has a negative width or height if the picture is mirrored.
    return {
        ownUv, {std::abs(textureSize.x * ownUv.width), std::abs(textureSize.y * ownUv.height)}, ownBorder};
}

}  // namespace engine
