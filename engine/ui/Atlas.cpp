#include "engine/ui/Atlas.h"

#include "engine/assets/Asset.h"
#include "engine/render/Material.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/SharedMaterial.h"

#include <algorithm>

namespace engine {

Atlas::~Atlas() {
    if (ownMaterial) ownMaterial->destroy();
}

const std::string& Atlas::name() const {
    return object().name();
}

const Atlas::Sprite* Atlas::find(std::string_view spriteName) const {
    const auto found = std::ranges::find(sprites, spriteName, &Sprite::name);
    return found == sprites.end() ? nullptr : &*found;
}

const Handle<Material>& Atlas::material() const {
    if (!ownMaterial) {
        ownMaterial = Material::make(defaultWidgetShader());
        ownMaterial->mainTexture(texture);
        // Mip levels take a third more memory. Sprite::paint() turns them on if a sprite is drawn at less
        // than half its size.
        if (texture) texture->hasMipmaps = false;
    }
    return ownMaterial;
}

}  // namespace engine
