#pragma once

#include "engine/math/Vector.h"
#include "engine/scene/Component.h"

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

class Material;
class Texture;

/// One large texture that contains many small pictures, the sprites. Its name is that of its object.
class Atlas : public Component {
public:
    struct Sprite {
        std::string name;
        std::int32_t x = 0;  ///< x and y: the sprite's lower left pixel in the texture
        std::int32_t y = 0;
        std::int32_t width = 0;
        std::int32_t height = 0;
        Vector4 border;  ///< left, bottom, right, top: pixels that DrawType::sliced doesn't stretch
    };
    std::vector<Sprite> sprites;
    Handle<Texture> texture;
    /// Units of the user interface per pixel. With 0.5, a unit has two pixels, which looks sharp on phones.
    float pixelSize = 1;

    ~Atlas() override;

    const std::string& name() const;
    /// Null if the atlas has no sprite of this name.
    const Sprite* find(std::string_view spriteName) const;
    /// The sprite's width and height, in units of the user interface.
    Vector2 sizeOf(const Sprite& sprite) const { return Vector2(sprite.width, sprite.height) * pixelSize; }

    /// All sprites of the atlas are drawn with this material, so a change of it is visible on all of them.
    const Handle<Material>& material() const;

private:
    mutable Handle<Material> ownMaterial;
};

}  // namespace engine
