#pragma once

#include "engine/image/Image.h"
#include "tools/atlas/Look.h"

#include <array>
#include <string>
#include <string_view>

/// Pixels for one unit of the user interface, so that sprites stay sharp on phones.
inline constexpr int pixelsPerUnit = 2;

/// The widths of a sprite's left, lower, right and upper border, in units of the user interface. When the
/// sprite is stretched, its borders keep their size.
using BorderWidths = std::array<int, 4>;

/// A sprite, as one line of an atlas's table describes it.
struct Sprite {
    std::string name;
    int width = 0;  ///< in units of the user interface, like the height
    int height = 0;
    std::string_view kind;  ///< like "button", see Drawing.cpp; "painted" is cut out of a painting
    SurfacePalette palette;
    std::string_view textOrIcon;  ///< the text on it, or an icon like "@cross"
    /// The sprite's position on the painting, in the same units, from the painting's upper left corner.
    int paintingLeft = 0;
    int paintingTop = 0;
    BorderWidths borderWidths{};  ///< only for sprites that are cut out of a painting

    // The position in the atlas, in pixels.
    int x = 0;
    int y = 0;
};

BorderWidths borderWidthsOf(const Sprite& sprite);

void drawSprite(engine::Image& atlas, const Sprite& sprite, const Look& look);

/// Cuts the sprite out of the painting. Transparent pixels get the colour of the pixels beside them, because
/// both mix when the sprite is scaled.
void cutOutSprite(engine::Image& atlas, const Sprite& sprite, const engine::Image& painting);
