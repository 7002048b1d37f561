#include "engine/ui/text/TextPainter.h"

#include "engine/ui/text/GlyphAtlas.h"

#include <algorithm>
#include <cmath>
#include <vector>

namespace engine {
namespace {

constexpr float maxGlyphSize = 256;  // in pixels; larger glyphs are drawn in this size and then stretched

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
    pixelsPerUnit = std::min(pixelsPerUnit, maxGlyphSize / size);
    const float pixelSize =
        1 / pixelsPerUnit;  // the size of one pixel of a glyph, in units of the user interface

    std::vector<Colour> colours;  // one for each style of the text
    for (const FormattedText::Style& style : layout.styles()) {
        colours.push_back(textStyle.replacesMarkupColours ? textStyle.colour
                                                          : style.colour.value_or(textStyle.colour));
        colours.back().a = textStyle.colour.a;
    }
    const auto paintRectangle = [&](const Rect& area, const Rect& uv,
                                    const TextLayout::Character& character) {
        const Colour& colour = colours[character.styleIndex];
        if (!textStyle.gradient) return painter.paintRectangle(area, uv, colour);
        const auto colourAt = [&](float y) {
            const float fraction =
                std::clamp((y - upperLeft.y - character.lineMiddle) / size + 0.5f, 0.0f, 1.0f);
            return colour * mixColours(textStyle.gradient->bottom, textStyle.gradient->top, fraction);
        };
        painter.paintRectangle(area, uv, colourAt(area.y + area.height), colourAt(area.y));
    };
    for (const TextLayout::Character& character : layout.characters()) {
        // Lines stand on whole pixels. Within its line, a character can also stand at quarters of a pixel.
        const float penX = std::round(character.position.x * pixelsPerUnit * GlyphAtlas::stepsPerPixel) /
                           GlyphAtlas::stepsPerPixel;
        const Vector2 pixelPosition(std::floor(penX), std::round(character.position.y * pixelsPerUnit));
        const auto [uv, glyphBounds] = atlas.findOrDrawGlyph(
            *layout.faces()[character.faceIndex], character.glyphIndex,
            {.rasterOptions = {.size = size * pixelsPerUnit,
                               .subpixelOffset = penX - pixelPosition.x,
                               .isBold = textStyle.isBold || layout.styles()[character.styleIndex].isBold,
                               .isItalic =
                                   textStyle.isItalic || layout.styles()[character.styleIndex].isItalic},
             .outline = textStyle.outline * pixelsPerUnit,
             .outlineHasSquareCorners = textStyle.outlineHasSquareCorners});
        if (glyphBounds.width == 0) continue;

        paintRectangle({upperLeft.x + (pixelPosition.x + glyphBounds.x) * pixelSize,
                        upperLeft.y + (pixelPosition.y + glyphBounds.y) * pixelSize,
                        glyphBounds.width * pixelSize, glyphBounds.height * pixelSize},
                       uv, character);
    }

    // Underlines and strikes out characters. Neighbouring characters of the same style share one line.
    const auto& characters = layout.characters();
    const float thickness = std::max(std::round(size * pixelsPerUnit / 16), 1.0f) * pixelSize;
    for (std::size_t begin = 0, end = 0; begin < characters.size(); begin = end) {
        const TextLayout::Character& firstCharacter = characters[begin];
        ++end;  // always at least one character, or the loop would never end if a position is NaN
        while (end < characters.size() && characters[end].styleIndex == firstCharacter.styleIndex &&
               characters[end].lineMiddle == firstCharacter.lineMiddle)
            ++end;
        const FormattedText::Style& style = layout.styles()[firstCharacter.styleIndex];
        const auto stroke = [&](float y) {
            const Vector2 start =
                upperLeft + Vector2(firstCharacter.position.x, std::round(y * pixelsPerUnit) * pixelSize) -
                textStyle.outline;
            const float width =
                characters[end - 1].position.x + characters[end - 1].width - firstCharacter.position.x;
            const Vector2 whiteUv = GlyphAtlas::getInstance().whiteUv();
            paintRectangle(
                {start.x, start.y, width + 2 * textStyle.outline.x, thickness + 2 * textStyle.outline.y},
                {whiteUv.x, whiteUv.y, 0, 0}, firstCharacter);
        };
        if (style.isUnderlined) stroke(firstCharacter.position.y - size * 0.15f);
        if (style.isStrikethrough) stroke(firstCharacter.lineMiddle);
    }
}

void fillRectangle(Painter& painter, const Rect& area, const Colour& colour) {
    const Vector2 whiteUv = GlyphAtlas::getInstance().whiteUv();
    painter.paintRectangle(area, {whiteUv.x, whiteUv.y, 0, 0}, colour);
}

}  // namespace engine
