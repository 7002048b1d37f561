#include "engine/ui/Sprite.h"

#include "engine/assets/Asset.h"
#include "engine/render/Material.h"
#include "engine/ui/Atlas.h"

namespace engine {

void Sprite::atlas(Handle<Atlas> atlas) {
    ownAtlas = atlas;
    looksChanged();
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
    if (knownPlace >= sprites.size() || sprites[knownPlace].name != ownName) {
        const Atlas::Sprite* found = ownAtlas->find(ownName);
        if (!found) return {};
        knownPlace = static_cast<std::size_t>(found - sprites.data());
    }
    const Atlas::Sprite& sprite = sprites[knownPlace];
    const Vector2 sheet(ownAtlas->texture->width(), ownAtlas->texture->height());
    const Vector2 place(sprite.x, sprite.y), pixels(sprite.width, sprite.height);
    return {{place.x / sheet.x, place.y / sheet.y, pixels.x / sheet.x, pixels.y / sheet.y},
            ownAtlas->sizeOf(sprite),
            sprite.border * ownAtlas->pixelSize};
}

}  // namespace engine
