#pragma once

#include "engine/ui/PictureWidget.h"

#include <cstddef>
#include <string>

namespace engine {

class Atlas;

/// A widget that shows one sprite of an atlas. If the atlas or the sprite is missing, nothing is drawn.
class Sprite final : public PictureWidget {
public:
    const Handle<Atlas>& atlas() const { return ownAtlas; }
    void atlas(Handle<Atlas> atlas);
    const std::string& spriteName() const { return ownSpriteName; }
    void spriteName(const std::string& name);

    Handle<Material> material() const override;

protected:
    TextureRegion textureRegion() const override;
    void paint(Painter& painter) const override;

private:
    Handle<Atlas> ownAtlas;
    std::string ownSpriteName;
    mutable std::size_t cachedSpriteIndex = 0;
};

}  // namespace engine
