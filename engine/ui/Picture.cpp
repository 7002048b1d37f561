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
    given = material;
    refreshMaterial();
}

Handle<Material> Picture::material() const {
    if (given) return given;
    if (ownTexture == Handle<Texture>()) return nullptr;
    return sharedMaterial(ownShader ? ownShader : defaultWidgetShader());
}

PictureWidget::TextureRegion Picture::source() const {
    Handle<Texture> shown = ownTexture;
    if (!shown && given) shown = given->mainTexture();
    if (!shown) return {.uv = ownUv, .size = given ? Vector2(1, 1) : Vector2(), .border = {}};
    const Vector2 pixels(shown->width(), shown->height());
    // `ownUv` has a negative width or height if the picture is mirrored.
    return {ownUv, {std::abs(pixels.x * ownUv.width), std::abs(pixels.y * ownUv.height)}, ownBorder};
}

}  // namespace engine
