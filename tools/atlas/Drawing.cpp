#include "tools/atlas/Drawing.h"

#include "engine/core/Error.h"
#include "engine/core/Text.h"
#include "engine/math/Blend.h"
#include "engine/math/Vector.h"
#include "engine/ui/text/FontFace.h"

#include <glm/common.hpp>
#include <glm/geometric.hpp>

#include <algorithm>
#include <cmath>
#include <numeric>
#include <utility>

namespace {

using engine::Colour;
using engine::FormatError;
using engine::Image;
using engine::Vector2;

/// The style of one kind of sprite, like a button. The coloured area of a sprite doesn't include the shadow
/// around it. Lengths are in units of the user interface, strengths from 0 to 1.
struct SpriteStyle {
    std::string_view name;
    float cornerRadius = 0;         ///< limited to half the shorter side
    engine::Vector4 padding{};      ///< space around the coloured area: left, bottom, right, top
    float outlineWidth = 0;         ///< width of the line around the coloured area
    float upperEdgeBrightness = 0;  ///< brightness of the coloured area's upper edge
    float darkLowerEdgeHeight = 0;
    float innerShadow = 0;              ///< darkness of the upper edge's shadow on the coloured area
    float shadow = 0;                   ///< darkness of the shadow around the coloured area
    bool hasOnlyLettersOrIcon = false;  ///< the sprite has no coloured area, only letters or an icon
    bool fadesTowardEdges = false;
};
constexpr float fullyRounded = 1000;
// Space for the shadow of a sprite that looks raised. Panels look higher than buttons.
constexpr engine::Vector4 buttonPadding{2, 4, 2, 1}, panelPadding{5, 8, 5, 3};
constexpr SpriteStyle spriteStyles[]{
    {.name = "plain"},
    {.name = "glow", .fadesTowardEdges = true},
    {.name = "digit", .hasOnlyLettersOrIcon = true},
    {.name = "bare", .hasOnlyLettersOrIcon = true},
    {.name = "button",
     .cornerRadius = 12,
     .padding = buttonPadding,
     .outlineWidth = 1,
     .upperEdgeBrightness = 0.5f,
     .darkLowerEdgeHeight = 3,
     .shadow = 0.5f},
    {.name = "pressed", .cornerRadius = 12, .padding = {2, 2, 2, 3}, .outlineWidth = 1, .innerShadow = 0.35f},
    {.name = "round",
     .cornerRadius = fullyRounded,
     .padding = buttonPadding,
     .outlineWidth = 1,
     .upperEdgeBrightness = 0.5f,
     .darkLowerEdgeHeight = 3,
     .shadow = 0.5f},
    {.name = "panel",
     .cornerRadius = 12,
     .padding = panelPadding,
     .outlineWidth = 2,
     .upperEdgeBrightness = 0.2f,
     .darkLowerEdgeHeight = 1,
     .shadow = 0.6f},
    {.name = "plate", .cornerRadius = 10, .outlineWidth = 1, .upperEdgeBrightness = 0.1f},
    {.name = "field", .cornerRadius = 10, .outlineWidth = 1.5f, .innerShadow = 0.6f},
    {.name = "slot", .cornerRadius = fullyRounded, .outlineWidth = 2, .innerShadow = 0.6f},
    // A check box has free space on its right side, because the label begins directly behind the sprite.
    {.name = "box", .cornerRadius = 6, .padding = {0, 4, 8, 4}, .outlineWidth = 1.5f, .innerShadow = 0.5f},
    {.name = "ticked",
     .cornerRadius = 6,
     .padding = {0, 4, 8, 4},
     .outlineWidth = 1.5f,
     .upperEdgeBrightness = 0.3f},
    {.name = "trough", .cornerRadius = fullyRounded, .outlineWidth = 1, .innerShadow = 0.6f},
    {.name = "bar",
     .cornerRadius = fullyRounded,
     .outlineWidth = 1,
     .upperEdgeBrightness = 0.5f,
     .darkLowerEdgeHeight = 1.5f},
};

const SpriteStyle& styleOf(const Sprite& sprite) {
    const auto found = std::ranges::find(spriteStyles, sprite.kind, &SpriteStyle::name);
    if (found == std::end(spriteStyles))
        throw FormatError("{}: there is no kind of sprite '{}'", sprite.name, sprite.kind);
    return *found;
}

struct RoundedBox {
    Vector2 centre, halfSize;
    float radius;

    float signedDistanceTo(const Vector2& position) const {
        const Vector2 cornerOffset = glm::abs(position - centre) - halfSize + Vector2(radius);
        return glm::length(glm::max(cornerOffset, Vector2(0))) +
               std::min(std::max(cornerOffset.x, cornerOffset.y), 0.0f) - radius;
    }
};

/// The coloured area of a sprite, in units of the user interface. Positions are relative to the sprite's
/// lower left corner, with y upward.
RoundedBox colouredAreaOf(const Sprite& sprite) {
    const SpriteStyle& style = styleOf(sprite);
    const Vector2 lowerLeft(style.padding.x, style.padding.y);
    const Vector2 upperRight =
        Vector2(sprite.width, sprite.height) - Vector2(style.padding.z, style.padding.w);
    const Vector2 halfSize = glm::max((upperRight - lowerLeft) / 2.0f, Vector2(0.5f));
    return {(lowerLeft + upperRight) / 2.0f, halfSize,
            std::min({style.cornerRadius, halfSize.x, halfSize.y})};
}

/// The share of a pixel that a shape covers. `signedDistance` is the distance from the shape to the pixel's
/// centre.
float coverageAtDistance(float signedDistance) {
    return std::clamp(0.5f - signedDistance * pixelsPerUnit, 0.0f, 1.0f);
}

/// Draws a colour over the colour `background`. Both may be transparent.
void blendOver(Colour& background, const Colour& colour, float coverage) {
    const float opacity = colour.a * coverage, totalOpacity = opacity + background.a * (1 - opacity);
    if (totalOpacity <= 0) return;
    Colour sameAlphaColour = colour;
    sameAlphaColour.a = background.a;
    background = engine::blend(background, sameAlphaColour, opacity / totalOpacity);
    background.a = totalOpacity;
}

constexpr Colour white{1, 1, 1, 1}, black{0, 0, 0, 1};

Colour backgroundColourAt(const SpriteStyle& style, const SurfacePalette& palette,
                          const RoundedBox& colouredArea, const Vector2& position) {
    const float relativeHeight =
        std::clamp((position.y - colouredArea.centre.y) / colouredArea.halfSize.y * 0.5f + 0.5f, 0.0f, 1.0f);
    const auto coverageAbove = [&](float up) {
        return coverageAtDistance(colouredArea.signedDistanceTo(position + Vector2(0, up)));
    };
    const float coverage = coverageAbove(0), signedDistance = colouredArea.signedDistanceTo(position);
    const float opacity = palette.top.a;

    // Transparent pixels need a colour, too, because neighbouring pixels are mixed when the sprite is
    // stretched.
    Colour pixelColour = style.shadow > 0 ? black : palette.bottom;
    pixelColour.a = 0;
    if (style.hasOnlyLettersOrIcon) return pixelColour;
    if (style.shadow > 0) {
        const float shadowWidth = style.padding.y;
        const float shadowStrength =
            std::clamp(1 - colouredArea.signedDistanceTo(position + Vector2(0, shadowWidth * 0.4f)) /
                               (shadowWidth * 0.6f),
                       0.0f, 1.0f);
        blendOver(pixelColour, black, style.shadow * shadowStrength * shadowStrength * opacity);
    }
    if (style.fadesTowardEdges) {
        const float glowStrength =
            std::max(1 - glm::length((position - colouredArea.centre) / colouredArea.halfSize), 0.0f);
        blendOver(pixelColour, palette.top, std::pow(glowStrength, 1.5f));
        return pixelColour;
    }
    Colour colour = engine::blend(palette.bottom, palette.top, relativeHeight);
    const auto shade = [&](const Colour& shadeColour, float strength) {
        Colour sameAlphaColour = shadeColour;
        sameAlphaColour.a = colour.a;
        colour = engine::blend(colour, sameAlphaColour, strength);
    };
    if (style.innerShadow > 0) {
        const float shadowStrength =
            std::clamp(1 + colouredArea.signedDistanceTo(position + Vector2(0, 3)) / 5, 0.0f, 1.0f);
        shade(black, style.innerShadow * shadowStrength * shadowStrength);
    }
    if (style.darkLowerEdgeHeight > 0) shade(black, 0.35f * (1 - coverageAbove(-style.darkLowerEdgeHeight)));
    if (style.outlineWidth > 0) {
        // On buttons and bars, the line around the coloured area is faint, and vanishes toward the bottom.
        shade(palette.edge,
              coverageAtDistance(std::abs(signedDistance + style.outlineWidth / 2) - style.outlineWidth / 2) *
                  (style.darkLowerEdgeHeight > 1 ? 0.35f * relativeHeight : 1));
    }
    if (style.upperEdgeBrightness > 0)
        shade(white, style.upperEdgeBrightness * (1 - coverageAbove(1.5f)) *
                         coverageAtDistance(signedDistance + style.outlineWidth * 0.5f));
    blendOver(pixelColour, colour, coverage);
    return pixelColour;
}

/// Calls `paintPixel` for each pixel of a sprite, with its position in the sprite in units of the user
/// interface.
template <class Paint>
void paintPixels(Image& atlas, const Sprite& sprite, const Paint& paintPixel) {
    for (int y = 0; y < sprite.height * pixelsPerUnit; ++y)
        for (int x = 0; x < sprite.width * pixelsPerUnit; ++x) {
            Colour pixel = atlas.pixel(sprite.x + x, sprite.y + y);
            paintPixel(pixel, Vector2(x + 0.5f, y + 0.5f) / static_cast<float>(pixelsPerUnit));
            atlas.pixel(sprite.x + x, sprite.y + y, pixel);
        }
}

/// The colour of the shadow below letters and icons, which makes them look a little raised.
Colour dropShadowColour(const Colour& ink) {
    const bool isDark = ink.r + ink.g + ink.b < 1.5f;
    return isDark ? Colour{1, 1, 1, 0.35f} : Colour{0, 0, 0, 0.4f};
}

void drawIcon(Image& atlas, const Sprite& sprite, const Icon& icon) {
    const RoundedBox colouredArea = colouredAreaOf(sprite);
    // With 2, the icon fills the coloured area of the sprite. With 1.24, there is a margin around the icon.
    const float iconSizeFactor = styleOf(sprite).hasOnlyLettersOrIcon ? 2 : 1.24f;
    const float scale =
        Icon::gridSize / (iconSizeFactor * std::min(colouredArea.halfSize.x, colouredArea.halfSize.y));
    const auto coverageAt = [&](const Vector2& position) {
        const Vector2 offset = (position - colouredArea.centre) * scale;
        return coverageAtDistance(
            icon.signedDistanceTo(Vector2(Icon::gridSize / 2) + Vector2(offset.x, -offset.y)) / scale);
    };
    paintPixels(atlas, sprite, [&](Colour& pixel, const Vector2& position) {
        blendOver(pixel, dropShadowColour(sprite.palette.ink), coverageAt(position + Vector2(0, 1)));
        blendOver(pixel, sprite.palette.ink, coverageAt(position));
    });
}

/// One line of text, as large as the available space allows.
class TextMask {
public:
    TextMask(const Sprite& sprite, const Vector2& availableSize) {
        const auto& font = engine::FontFace::builtInFont();
        if (!font) throw engine::Error("there is no font to write with");
        const std::u32string characters = engine::text::toCharacters(sprite.textOrIcon);
        std::vector<engine::FontFace::Glyph> glyphs;
        font->shape(characters.data(), characters.size(), glyphs);
        const float length =
            std::accumulate(glyphs.begin(), glyphs.end(), 0.0f,
                            [](float sum, const auto& glyph) { return sum + glyph.advance; });
        fontPixelSize = std::floor(std::min(availableSize.y, availableSize.x / length) * pixelsPerUnit);
        width = sprite.width * pixelsPerUnit;
        height = sprite.height * pixelsPerUnit;
        coverage.resize(static_cast<std::size_t>(width * height));
        const Vector2 centre = colouredAreaOf(sprite).centre * static_cast<float>(pixelsPerUnit);
        float x = centre.x - length * fontPixelSize / 2;
        for (const auto& glyph : glyphs) {
            add(font->draw(glyph.index, {.size = fontPixelSize, .isBold = true}),
                static_cast<int>(std::lround(x + glyph.xOffset * fontPixelSize)),
                static_cast<int>(std::lround(centre.y + (glyph.yOffset - font->baseline()) * fontPixelSize)));
            x += glyph.advance * fontPixelSize;
        }
    }

    /// The share of the pixel at this position that the glyphs cover.
    float coverageAt(const Vector2& position) const {
        const int x = static_cast<int>(std::floor(position.x * pixelsPerUnit)),
                  y = static_cast<int>(std::floor(position.y * pixelsPerUnit));
        if (x < 0 || y < 0 || x >= width || y >= height) return 0;
        return coverage[static_cast<std::size_t>(y * width + x)];
    }
    float fontSize() const { return fontPixelSize / pixelsPerUnit; }

private:
    void add(const engine::FontFace::GlyphBitmap& bitmap, int x, int y) {
        for (int i = 0; i < bitmap.width * bitmap.height; ++i) {
            const int column = x + bitmap.left + i % bitmap.width;
            const int row = y + bitmap.bottom + i / bitmap.width;
            if (column < 0 || row < 0 || column >= width || row >= height) continue;
            float& pixelCoverage = coverage[static_cast<std::size_t>(row * width + column)];
            pixelCoverage = std::max(pixelCoverage,
                                     static_cast<float>(bitmap.coverage[static_cast<std::size_t>(i)]) / 255);
        }
    }

    float fontPixelSize;
    int width, height;
    std::vector<float> coverage;
};

void drawText(Image& atlas, const Sprite& sprite) {
    const Vector2 availableSize = colouredAreaOf(sprite).halfSize * 2.0f * Vector2(0.76f, 0.44f);
    const TextMask textMask(sprite, availableSize);
    paintPixels(atlas, sprite, [&](Colour& pixel, const Vector2& position) {
        blendOver(pixel, dropShadowColour(sprite.palette.ink), textMask.coverageAt(position + Vector2(0, 1)));
        blendOver(pixel, sprite.palette.ink, textMask.coverageAt(position));
    });
}

/// Draws the text of a sprite that consists only of text. An outline keeps it readable on any background.
void drawOutlinedText(Image& atlas, const Sprite& sprite) {
    constexpr float outline = 2;
    const float height = static_cast<float>(sprite.height);
    const TextMask textMask(sprite, Vector2(sprite.width - 2 * outline, height * 1.05f));
    const Vector2 centre(sprite.width / 2.0f, height / 2);
    paintPixels(atlas, sprite, [&](Colour& pixel, const Vector2& position) {
        float outlineCoverage = 0;
        for (int turn = 0; turn < 16; ++turn) {
            const float angle = static_cast<float>(turn) * 0.3927f;
            outlineCoverage =
                std::max(outlineCoverage,
                         textMask.coverageAt(position + Vector2(std::cos(angle), std::sin(angle)) * outline));
        }
        pixel = sprite.palette.edge;
        pixel.a = 0;
        blendOver(pixel, sprite.palette.edge, std::max(outlineCoverage, textMask.coverageAt(position)));
        const float relativeHeight = (position.y - centre.y) / (textMask.fontSize() * 0.7f) + 0.5f;
        blendOver(
            pixel,
            engine::blend(sprite.palette.bottom, sprite.palette.top, std::clamp(relativeHeight, 0.0f, 1.0f)),
            textMask.coverageAt(position));
    });
}

}  // namespace

BorderWidths borderWidthsOf(const Sprite& sprite) {
    if (sprite.kind == "painted") return sprite.borderWidths;
    const SpriteStyle& style = styleOf(sprite);
    if (style.hasOnlyLettersOrIcon || style.fadesTowardEdges || sprite.kind == "plain") return {};
    const RoundedBox colouredArea = colouredAreaOf(sprite);
    const float maxPadding =
        std::max(std::max(style.padding.x, style.padding.y), std::max(style.padding.z, style.padding.w));
    const int wantedWidth =
        static_cast<int>(std::ceil(colouredArea.radius + maxPadding + style.darkLowerEdgeHeight));
    const int width = std::min({wantedWidth, (sprite.width - 1) / 2, (sprite.height - 1) / 2});
    return {width, width, width, width};
}

void drawSprite(Image& atlas, const Sprite& sprite, const Look& look) {
    const SpriteStyle& style = styleOf(sprite);
    if (sprite.kind == "digit") return drawOutlinedText(atlas, sprite);
    const RoundedBox colouredArea = colouredAreaOf(sprite);
    paintPixels(atlas, sprite, [&](Colour& pixel, const Vector2& position) {
        pixel = backgroundColourAt(style, sprite.palette, colouredArea, position);
    });
    if (sprite.textOrIcon.empty()) return;
    if (!sprite.textOrIcon.starts_with('@')) return drawText(atlas, sprite);
    const auto icon = look.icons.find(sprite.textOrIcon.substr(1));
    if (icon == look.icons.end())
        throw FormatError("{}: no icon is called '{}'", sprite.name, sprite.textOrIcon);
    drawIcon(atlas, sprite, icon->second);
}

void cutOutSprite(Image& atlas, const Sprite& sprite, const Image& painting) {
    const int width = sprite.width * pixelsPerUnit, height = sprite.height * pixelsPerUnit;
    const int left = sprite.paintingLeft * pixelsPerUnit,
              bottom = painting.height() - sprite.paintingTop * pixelsPerUnit - height;
    if (left < 0 || bottom < 0 || left + width > painting.width() || bottom + height > painting.height())
        throw FormatError("{} lies outside the painting", sprite.name);
    const auto neighbourColour = [&](int x, int y) {
        Colour sum{};
        for (int offsetY = -1; offsetY <= 1; ++offsetY)
            for (int offsetX = -1; offsetX <= 1; ++offsetX) {
                const int neighbourX = std::clamp(x + offsetX, 0, width - 1);
                const int neighbourY = std::clamp(y + offsetY, 0, height - 1);
                const Colour neighbour = painting.pixel(left + neighbourX, bottom + neighbourY);
                sum = {sum.r + neighbour.r * neighbour.a, sum.g + neighbour.g * neighbour.a,
                       sum.b + neighbour.b * neighbour.a, sum.a + neighbour.a};
            }
        return sum.a > 0 ? Colour{sum.r / sum.a, sum.g / sum.a, sum.b / sum.a, 0} : Colour{0, 0, 0, 0};
    };
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) {
            const Colour pixel = painting.pixel(left + x, bottom + y);
            atlas.pixel(sprite.x + x, sprite.y + y, pixel.a > 0 ? pixel : neighbourColour(x, y));
        }
}
