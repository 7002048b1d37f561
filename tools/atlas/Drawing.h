#pragma once

#include "engine/image/Image.h"
#include "tools/atlas/Look.h"

#include <array>
#include <string>
#include <string_view>

/// Pixels for one unit of the user interface, so that sprites stay sharp on phones.
inline constexpr int density = 2;

/// The left, lower, right and upper one, in units.
using Edges = std::array<int, 4>;

/// One line of an atlas's table.
struct Sprite {
    std::string name;
    int width = 0;  ///< in units, like the height
    int height = 0;
    std::string_view make;  ///< "button", see Drawing.cpp; "painted" is cut out of a painting
    Paint paint;
    std::string_view letters;  ///< "@cross" is an icon
    int left = 0;              ///< where it lies on the painting, in units from its upper left corner
    int top = 0;
    Edges border{};  ///< of a painted one

    // On the sheet, in pixels.
    int x = 0;
    int y = 0;
};

/// How much of each edge keeps its size when the sprite is stretched.
Edges borderOf(const Sprite& sprite);

void draw(engine::Image& sheet, const Sprite& sprite, const Look& look);

/// Cuts the sprite out of the painting. Transparent pixels get the colour of their neighbours, because they
/// mix with those when the sprite is scaled.
void cut(engine::Image& sheet, const Sprite& sprite, const engine::Image& painting);
