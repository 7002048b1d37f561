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

/// Many small pictures on one large one. It has the name of its object, each sprite has one of its own.
class Atlas : public Component {
public:
    struct Sprite {
        std::string name;
        std::int32_t x = 0;  ///< of its lower left pixel
        std::int32_t y = 0;
        std::int32_t width = 0;
        std::int32_t height = 0;
        Vector4 border;  ///< left, bottom, right, top: pixels that keep their size when it is drawn sliced
    };
    std::vector<Sprite> sprites;
    Handle<Texture> texture;
    /// Units per pixel: 0.5 if the sprites have twice as many pixels as units, to be sharp on phones.
    float pixelSize = 1;

    ~Atlas() override;

    const std::string& name() const;
    /// Null when there is none of this name.
    const Sprite* find(std::string_view sprite) const;
    /// Width and height in units.
    Vector2 sizeOf(const Sprite& sprite) const { return Vector2(sprite.width, sprite.height) * pixelSize; }

    /// The material with which all its sprites are drawn: a change shows on each of them.
    const Handle<Material>& material() const;

private:
    mutable Handle<Material> ownMaterial;
};

}  // namespace engine
