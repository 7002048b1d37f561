#pragma once

#include "client/ui/controls/AtlasImage.h"

namespace client {

/// One character of a NumberSprite.
class FlyNumSprite final : public AtlasImage {
public:
    using AtlasImage::AtlasImage;

    /// 0 until the sprite is loaded.
    std::int32_t width() const override { return _w; }

    const engine::Class* getPoolType() const override { return &engine::Class::of<FlyNumSprite>(); }

protected:
    void buildShowItem() override {
        AtlasImage::buildShowItem();
        if (content) name("FlyNumSprite");
    }
};

}  // namespace client
