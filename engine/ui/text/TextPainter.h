#pragma once

#include "engine/math/Colour.h"
#include "engine/ui/Painter.h"
#include "engine/ui/text/TextLayout.h"

#include <optional>

namespace engine {

struct TextStyle {
    Colour colour;
    /// If this is true, `colour` also replaces the colours that marks in the text have set.
    bool replacesMarkupColours = false;
    bool isBold = false;
    bool isItalic = false;
    Vector2 outline{};  ///< how much wider the glyphs are on each side, in units of the user interface
    bool outlineHasSquareCorners = false;

    struct Gradient {
        /// The colours of the text are multiplied by these, from the top to the bottom of each line.
        Colour top, bottom;
    };
    std::optional<Gradient> gradient;
};

/// Paints a text whose upper left corner is `upperLeft`. The glyphs are drawn at a resolution of
/// `pixelsPerUnit` pixels per unit.
void paintText(Painter& painter, const TextLayout& layout, const Vector2& upperLeft, float pixelsPerUnit,
               const TextStyle& textStyle);

/// Paints a rectangle in one colour, in the same draw call as texts.
void fillRectangle(Painter& painter, const Rect& area, const Colour& colour);

}  // namespace engine
