#pragma once

#include "engine/math/Colour.h"
#include "engine/ui/Painter.h"
#include "engine/ui/text/TextLayout.h"

#include <optional>

namespace engine {

/// What a written text looks like.
struct TextLook {
    Colour colour;
    /// In place of the colours of the marks, too.
    bool hasOneColour = false;
    bool isBold = false;
    bool isItalic = false;
    Vector2 outline{};  ///< by so much the letters are wider on each side
    bool hasFullCorners = false;

    struct Gradient {
        Colour top, bottom;  ///< of each line; they multiply the other colours
    };
    std::optional<Gradient> gradient;
};

/// `corner` is the upper left one of the text, `scale` the pixels for which its letters are drawn in one
/// unit.
void paintText(Painter& painter, const TextLayout& text, const Vector2& corner, float scale,
               const TextLook& look);

/// A plain surface that is drawn together with texts.
void paintBar(Painter& painter, const Rect& place, const Colour& colour);

}  // namespace engine
