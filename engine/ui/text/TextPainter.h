#pragma once

#include "engine/math/Colour.h"
#include "engine/ui/Painter.h"
#include "engine/ui/text/TextLayout.h"

#include <optional>

namespace engine {

/// What a written text looks like.
struct TextLook {
    Colour colour;
    /// `colour` also replaces the colours of the marks.
    bool hasOneColour = false;
    bool isBold = false;
    bool isItalic = false;
    Vector2 outline{};  ///< how much wider the letters are on each side
    bool hasFullCorners = false;

    struct Gradient {
        Colour top, bottom;  ///< of each line; they multiply the other colours
    };
    std::optional<Gradient> gradient;
};

/// `corner` is the upper left corner of the text. Its letters are drawn for `scale` pixels per unit.
void paintText(Painter& painter, const TextLayout& text, const Vector2& corner, float scale,
               const TextLook& look);

/// A plain surface that is drawn together with texts.
void paintBar(Painter& painter, const Rect& place, const Colour& colour);

}  // namespace engine
