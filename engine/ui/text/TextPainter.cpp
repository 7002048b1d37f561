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

Colour mixColours(const Colour& low, const Colour& high, float fraction) {
    const auto mix = [fraction](float a, float b) { return a + (b - a) * fraction; };
    return {mix(low.r, high.r), mix(low.g, high.g), mix(low.b, high.b), mix(low.a, high.a)};
}

}  // namespace

void paintText(Painter& painter, const TextLayout& layout, const Vector2& upperLeft, float pixelsPerUnit,
               const TextStyle& textStyle) {
    GlyphAtlas& atlas = GlyphAtlas::getInstance();
    const auto size = static_cast<float>(layout.fontSize());
    pixelsPerUnit = std::min(pixelsPerUnit, maxLetterSize / size);
    const float pixelSize =
        1 / pixelsPerUnit;  // the size of one pixel of a letter, in units of the user interface

    std::vector<Colour> colours;  // one for each style of the text
    for (const FormattedText::Style& style : layout.styles()) {
        colours.push_back(textStyle.replacesMarkupColours ? textStyle.colour
                                                          : style.colour.value_or(textStyle.colour));
        colours.back().a = textStyle.colour.a;
    }
    const auto paintRectangle = [&](const Rect& area, const Rect& uv, const TextLayout::Letter& letter) {
        const Colour& colour = colours[letter.styleIndex];
        if (!textStyle.gradient) return painter.paintRectangle(area, uv, colour);
        const auto colourAt = [&](float y) {
            const float fraction =
                std::clamp((y - upperLeft.y - letter.lineMiddle) / size + 0.5f, 0.0f, 1.0f);
            return colour * mixColours(textStyle.gradient->bottom, textStyle.gradient->top, fraction);
        };
        painter.paintRectangle(area, uv, colourAt(area.y + area.height), colourAt(area.y));
    };
    for (const TextLayout::Letter& letter : layout.letters()) {
        // Lines stand on whole pixels. Within its line, a letter can also stand at quarters of a pixel.
        const float penX = std::round(letter.position.x * pixelsPerUnit * GlyphAtlas::stepsPerPixel) /
                           GlyphAtlas::stepsPerPixel;
        const Vector2 pixelPosition(std::floor(penX), std::round(letter.position.y * pixelsPerUnit));
        const auto [uv, letterBounds] = atlas.findOrDrawLetter(
            *layout.faces()[letter.faceIndex], letter.glyphIndex,
            {.rasterOptions = {.size = size * pixelsPerUnit,
                               .subpixelOffset = penX - pixelPosition.x,
                               .isBold = textStyle.isBold || layout.styles()[letter.styleIndex].isBold,
                               .isItalic = textStyle.isItalic || layout.styles()[letter.styleIndex].isItalic},
             .outline = textStyle.outline * pixelsPerUnit,
             .outlineHasSquareCorners = textStyle.outlineHasSquareCorners});
        if (letterBounds.width == 0) continue;

        paintRectangle({upperLeft.x + (pixelPosition.x + letterBounds.x) * pixelSize,
                        upperLeft.y + (pixelPosition.y + letterBounds.y) * pixelSize,
                        letterBounds.width * pixelSize, letterBounds.height * pixelSize},
                       uv, letter);
    }

    // Underlines and strikes out letters. Neighbouring letters of the same style share one line.
    const auto& letters = layout.letters();
    const float thickness = std::max(std::round(size * pixelsPerUnit / 16), 1.0f) * pixelSize;
    for (std::size_t begin = 0, end = 0; begin < letters.size(); begin = end) {
        const TextLayout::Letter& firstLetter = letters[begin];
        ++end;  // always at least one letter, or the loop would never end if a position is NaN
        while (end < letters.size() && letters[end].styleIndex == firstLetter.styleIndex &&
               letters[end].lineMiddle == firstLetter.lineMiddle)
            ++end;
        const FormattedText::Style& style = layout.styles()[firstLetter.styleIndex];
        const auto stroke = [&](float y) {
            const Vector2 start = upperLeft +
                                  Vector2(firstLetter.position.x, std::round(y * pixelsPerUnit) * pixelSize) -
                                  textStyle.outline;
            const float width = letters[end - 1].position.x + letters[end - 1].width - firstLetter.position.x;
            const Vector2 whiteUv = GlyphAtlas::getInstance().whiteUv();
            paintRectangle(
                {start.x, start.y, width + 2 * textStyle.outline.x, thickness + 2 * textStyle.outline.y},
                {whiteUv.x, whiteUv.y, 0, 0}, firstLetter);
        };
        if (style.isUnderlined) stroke(firstLetter.position.y - size * 0.15f);
        if (style.isStrikethrough) stroke(firstLetter.lineMiddle);
    }
}

void fillRectangle(Painter& painter, const Rect& area, const Colour& colour) {
    const Vector2 whiteUv = GlyphAtlas::getInstance().whiteUv();
    painter.paintRectangle(area, {whiteUv.x, whiteUv.y, 0, 0}, colour);
}

}  // namespace engine
