#include "engine/ui/text/TextPainter.h"

#include "engine/ui/text/GlyphAtlas.h"

#include <algorithm>
#include <cmath>
#include <vector>

namespace engine {
namespace {

constexpr float maxLetterSize = 256;  // in pixels; larger letters are drawn in this size and then stretched

Colour operator*(const Colour& left, const Colour& right) {
    return {left.r * right.r, left.g * right.g, left.b * right.b, left.a * right.a};
}

Colour between(const Colour& low, const Colour& high, float share) {
    const auto mix = [share](float a, float b) { return a + (b - a) * share; };
    return {mix(low.r, high.r), mix(low.g, high.g), mix(low.b, high.b), mix(low.a, high.a)};
}

}  // namespace

void paintText(Painter& painter, const TextLayout& text, const Vector2& corner, float scale,
               const TextStyle& look) {
    GlyphAtlas& atlas = GlyphAtlas::getInstance();
    const auto size = static_cast<float>(text.fontSize());
    scale = std::min(scale, maxLetterSize / size);
    const float unit = 1 / scale;  // the size of one pixel of a letter, in units of the user interface

    std::vector<Colour> colours;  // one for each style of the text
    for (const FormattedText::Style& style : text.styles()) {
        colours.push_back(look.replacesMarkupColours ? look.colour : style.colour.value_or(look.colour));
        colours.back().a = look.colour.a;
    }
    const auto rectangle = [&](const Rect& box, const Rect& uv, const TextLayout::Letter& letter) {
        const Colour& colour = colours[letter.look];
        if (!look.gradient) return painter.rectangle(box, uv, colour);
        const auto at = [&](float y) {
            const float share = std::clamp((y - corner.y - letter.middle) / size + 0.5f, 0.0f, 1.0f);
            return colour * between(look.gradient->bottom, look.gradient->top, share);
        };
        painter.rectangle(box, uv, at(box.y + box.height), at(box.y));
    };
    for (const TextLayout::Letter& letter : text.letters()) {
        // Lines stand on whole pixels. Within its line, a letter can also stand at quarters of a pixel.
        const float pen =
            std::round(letter.place.x * scale * GlyphAtlas::stepsPerPixel) / GlyphAtlas::stepsPerPixel;
        const Vector2 pixel(std::floor(pen), std::round(letter.place.y * scale));
        const auto [uv, place] =
            atlas.stamp(*text.faces()[letter.face], letter.glyph,
                        {.form = {.size = size * scale,
                                  .moved = pen - pixel.x,
                                  .isBold = look.isBold || text.styles()[letter.look].isBold,
                                  .isItalic = look.isItalic || text.styles()[letter.look].isItalic},
                         .outline = look.outline * scale,
                         .outlineHasSquareCorners = look.outlineHasSquareCorners});
        if (place.width == 0) continue;

        rectangle({corner.x + (pixel.x + place.x) * unit, corner.y + (pixel.y + place.y) * unit,
                   place.width * unit, place.height * unit},
                  uv, letter);
    }

    // Underlines and strikes out letters. Neighbouring letters of the same style share one line.
    const auto& letters = text.letters();
    const float thickness = std::max(std::round(size * scale / 16), 1.0f) * unit;
    for (std::size_t begin = 0, end = 0; begin < letters.size(); begin = end) {
        const TextLayout::Letter& first = letters[begin];
        ++end;  // always at least one letter, or the loop would never end if a position is NaN
        while (end < letters.size() && letters[end].look == first.look && letters[end].middle == first.middle)
            ++end;
        const FormattedText::Style& style = text.styles()[first.look];
        const auto stroke = [&](float height) {
            const Vector2 start =
                corner + Vector2(first.place.x, std::round(height * scale) * unit) - look.outline;
            const float width = letters[end - 1].place.x + letters[end - 1].width - first.place.x;
            const Vector2 white = GlyphAtlas::getInstance().white();
            rectangle({start.x, start.y, width + 2 * look.outline.x, thickness + 2 * look.outline.y},
                      {white.x, white.y, 0, 0}, first);
        };
        if (style.isUnderlined) stroke(first.place.y - size * 0.15f);
        if (style.isStrikethrough) stroke(first.middle);
    }
}

void fillRectangle(Painter& painter, const Rect& place, const Colour& colour) {
    const Vector2 white = GlyphAtlas::getInstance().white();
    painter.rectangle(place, {white.x, white.y, 0, 0}, colour);
}

}  // namespace engine
