#include "engine/ui/Sprite.h"

#include "engine/assets/Asset.h"
#include "engine/render/Material.h"
#include "engine/ui/Atlas.h"

#include <algorithm>

namespace engine {

void Sprite::atlas(Handle<Atlas> atlas) {
    ownAtlas = atlas;
    refreshMaterial();
}

void Sprite::spriteName(const std::string& name) {
    if (name == ownSpriteName) return;
    ownSpriteName = name;
    drawAnew();
}

Handle<Material> Sprite::material() const {
    return ownAtlas ? ownAtlas->material() : nullptr;
}

PictureWidget::TextureRegion Sprite::textureRegion() const {
    if (!ownAtlas || !ownAtlas->texture) return {};
    const std::vector<Atlas::Sprite>& sprites = ownAtlas->sprites;
    if (cachedSpriteIndex >= sprites.size() || sprites[cachedSpriteIndex].name != ownSpriteName) {
        const Atlas::Sprite* found = ownAtlas->find(ownSpriteName);
        if (!found) return {};
        cachedSpriteIndex = static_cast<std::size_t>(found - sprites.data());
    }
    const Atlas::Sprite& sprite = sprites[cachedSpriteIndex];
    const Vector2 textureSize(ownAtlas->texture->width(), ownAtlas->texture->height());
    const Vector2 pixelPosition(sprite.x, sprite.y), sizeInPixels(sprite.width, sprite.height);
    return {{pixelPosition.x / textureSize.x, pixelPosition.y / textureSize.y, sizeInPixels.x / textureSize.x,
             sizeInPixels.y / textureSize.y},
            ownAtlas->sizeOf(sprite),
            sprite.border * ownAtlas->pixelSize};
}

/// Paints the sprite. Also turns on the texture's mip levels if the sprite is drawn at less than about half
/// its size. A moving or growing sprite doesn't turn them on, because it may be small only for a moment. A
/// sprite that is too small to be seen doesn't either.
void Sprite::paint(Painter& painter) const {
    PictureWidget::paint(painter);
    const Vector2 originalSize = textureRegion().size, shownSize(width(), height());
    if (!(originalSize.x > 0 && originalSize.y > 0) || !painter.isWidgetStationary()) return;
    float scale = std::max(shownSize.x / originalSize.x, shownSize.y / originalSize.y);
    // If a tiled or sliced sprite is enlarged, its tiles or its border keep their original size.
    if (drawType() != DrawType::simple && drawType() != DrawType::filled) scale = std::min(scale, 1.0f);
    const float pixelsPerTexel = scale * ownAtlas->pixelSize * painter.pixelsPerUnit();
    if (pixelsPerTexel > 0.05f && pixelsPerTexel < 0.45f) ownAtlas->texture->hasMipmaps = true;
}

}  // namespace engine
