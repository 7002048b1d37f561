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
    if (name == ownName) return;
    ownName = name;
    drawAnew();
}

Handle<Material> Sprite::material() const {
    return ownAtlas ? ownAtlas->material() : nullptr;
}

PictureWidget::Source Sprite::source() const {
    if (!ownAtlas || !ownAtlas->texture) return {};
    const std::vector<Atlas::Sprite>& sprites = ownAtlas->sprites;
    if (cachedIndex >= sprites.size() || sprites[cachedIndex].name != ownName) {
        const Atlas::Sprite* found = ownAtlas->find(ownName);
        if (!found) return {};
        cachedIndex = static_cast<std::size_t>(found - sprites.data());
    }
    const Atlas::Sprite& sprite = sprites[cachedIndex];
    const Vector2 textureSize(ownAtlas->texture->width(), ownAtlas->texture->height());
    const Vector2 place(sprite.x, sprite.y), pixels(sprite.width, sprite.height);
    return {{place.x / textureSize.x, place.y / textureSize.y, pixels.x / textureSize.x,
             pixels.y / textureSize.y},
            ownAtlas->sizeOf(sprite),
            sprite.border * ownAtlas->pixelSize};
}

/// Also turns on the texture's mip levels if the sprite is drawn at less than about half its size. Sprites
/// that move or grow don't count, since they may be small only for a moment, nor do invisibly small ones.
void Sprite::paint(Painter& painter) const {
    PictureWidget::paint(painter);
    const Vector2 own = source().size, shown(width(), height());
    if (!(own.x > 0 && own.y > 0) || !painter.isResting()) return;
    float size = std::max(shown.x / own.x, shown.y / own.y);
    // If a tiled or sliced sprite is enlarged, its tiles or its border keep their original size.
    if (drawType() != DrawType::simple && drawType() != DrawType::filled) size = std::min(size, 1.0f);
    const float pixels = size * ownAtlas->pixelSize * painter.pixelScale();
    if (pixels > 0.05f && pixels < 0.45f) ownAtlas->texture->hasMipmaps = true;
}

}  // namespace engine
