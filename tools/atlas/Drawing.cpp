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
struct Make {
    std::string_view name;
    float radius = 0;        ///< of the corners; at most half the length of a side
    engine::Vector4 room{};  ///< space around the coloured area: left, bottom, right, top
    float edge = 0;          ///< width of the line around the coloured area
    float rim = 0;           ///< brightness of the coloured area's upper edge
    float darkLowerEdgeHeight = 0;
    float innerShadow = 0;              ///< darkness of the upper edge's shadow on the coloured area
    float shadow = 0;                   ///< darkness of the shadow around the coloured area
    bool hasOnlyLettersOrIcon = false;  ///< the sprite has no coloured area, only letters or an icon
    bool fadesTowardEdges = false;
};
constexpr float round = 1000;
// Space for the shadow of a sprite that looks raised. Panels look higher than buttons.
constexpr engine::Vector4 raised{2, 4, 2, 1}, roomForPanelShadow{5, 8, 5, 3};
constexpr Make makes[]{
    {.name = "plain"},
    {.name = "glow", .fadesTowardEdges = true},
    {.name = "digit", .hasOnlyLettersOrIcon = true},
    {.name = "bare", .hasOnlyLettersOrIcon = true},
    {.name = "button",
     .radius = 12,
     .room = raised,
     .edge = 1,
     .rim = 0.5f,
     .darkLowerEdgeHeight = 3,
     .shadow = 0.5f},
    {.name = "pressed", .radius = 12, .room = {2, 2, 2, 3}, .edge = 1, .innerShadow = 0.35f},
    {.name = "round",
     .radius = round,
     .room = raised,
     .edge = 1,
     .rim = 0.5f,
     .darkLowerEdgeHeight = 3,
     .shadow = 0.5f},
    {.name = "panel",
     .radius = 12,
     .room = roomForPanelShadow,
     .edge = 2,
     .rim = 0.2f,
     .darkLowerEdgeHeight = 1,
     .shadow = 0.6f},
    {.name = "plate", .radius = 10, .edge = 1, .rim = 0.1f},
    {.name = "field", .radius = 10, .edge = 1.5f, .innerShadow = 0.6f},
    {.name = "slot", .radius = round, .edge = 2, .innerShadow = 0.6f},
    // A check box has free space on its right side, because the label begins directly behind the sprite.
    {.name = "box", .radius = 6, .room = {0, 4, 8, 4}, .edge = 1.5f, .innerShadow = 0.5f},
    {.name = "ticked", .radius = 6, .room = {0, 4, 8, 4}, .edge = 1.5f, .rim = 0.3f},
    {.name = "trough", .radius = round, .edge = 1, .innerShadow = 0.6f},
    {.name = "bar", .radius = round, .edge = 1, .rim = 0.5f, .darkLowerEdgeHeight = 1.5f},
};

const Make& styleOf(const Sprite& sprite) {
    const auto found = std::ranges::find(makes, sprite.make, &Make::name);
    if (found == std::end(makes))
        throw FormatError("{}: there is no kind of sprite '{}'", sprite.name, sprite.make);
    return *found;
}

struct Box {
    Vector2 middle, half;
    float radius;

    float outside(const Vector2& place) const {
        const Vector2 corner = glm::abs(place - middle) - half + Vector2(radius);
        return glm::length(glm::max(corner, Vector2(0))) + std::min(std::max(corner.x, corner.y), 0.0f) -
               radius;
    }
};

/// The coloured area of a sprite, in units of the user interface. Positions are relative to the sprite's
/// lower left corner, with y upward.
Box colouredAreaOf(const Sprite& sprite) {
    const Make& make = styleOf(sprite);
    const Vector2 low(make.room.x, make.room.y);
    const Vector2 high = Vector2(sprite.width, sprite.height) - Vector2(make.room.z, make.room.w);
    const Vector2 half = glm::max((high - low) / 2.0f, Vector2(0.5f));
    return {(low + high) / 2.0f, half, std::min({make.radius, half.x, half.y})};
}

/// The share of a pixel that a shape covers. `outside` is the distance from the shape to the pixel's centre.
float cover(float outside) {
    return std::clamp(0.5f - outside * density, 0.0f, 1.0f);
}

/// Draws a colour over the colour `below`. Both may be transparent.
void lay(Colour& below, const Colour& colour, float part) {
    const float opacity = colour.a * part, sum = opacity + below.a * (1 - opacity);
    if (sum <= 0) return;
    Colour opaque = colour;
    opaque.a = below.a;
    below = engine::blend(below, opaque, opacity / sum);
    below.a = sum;
}

constexpr Colour white{1, 1, 1, 1}, black{0, 0, 0, 1};

Colour backgroundColourAt(const Make& make, const SurfacePalette& paint, const Box& face,
                          const Vector2& place) {
    const float height = std::clamp((place.y - face.middle.y) / face.half.y * 0.5f + 0.5f, 0.0f, 1.0f);
    const auto inside = [&](float up) { return cover(face.outside(place + Vector2(0, up))); };
    const float here = inside(0), outside = face.outside(place);
    const float opacity = paint.top.a;

    // Transparent pixels need a colour, too, because neighbouring pixels are mixed when the sprite is
    // stretched.
    Colour sum = make.shadow > 0 ? black : paint.bottom;
    sum.a = 0;
    if (make.hasOnlyLettersOrIcon) return sum;
    if (make.shadow > 0) {
        const float reach = make.room.y;
        const float soft =
            std::clamp(1 - face.outside(place + Vector2(0, reach * 0.4f)) / (reach * 0.6f), 0.0f, 1.0f);
        lay(sum, black, make.shadow * soft * soft * opacity);
    }
    if (make.fadesTowardEdges) {
        const float part = std::max(1 - glm::length((place - face.middle) / face.half), 0.0f);
        lay(sum, paint.top, std::pow(part, 1.5f));
        return sum;
    }
    Colour colour = engine::blend(paint.bottom, paint.top, height);
    const auto shade = [&](const Colour& with, float part) {
        Colour opaque = with;
        opaque.a = colour.a;
        colour = engine::blend(colour, opaque, part);
    };
    if (make.innerShadow > 0) {
        const float deep = std::clamp(1 + face.outside(place + Vector2(0, 3)) / 5, 0.0f, 1.0f);
        shade(black, make.innerShadow * deep * deep);
    }
    if (make.darkLowerEdgeHeight > 0) shade(black, 0.35f * (1 - inside(-make.darkLowerEdgeHeight)));
    if (make.edge > 0) {
        // The line around the coloured area is faint at the lower edge, where no light falls on it.
        shade(paint.edge, cover(std::abs(outside + make.edge / 2) - make.edge / 2) *
                              (make.darkLowerEdgeHeight > 1 ? 0.35f * height : 1));
    }
    if (make.rim > 0) shade(white, make.rim * (1 - inside(1.5f)) * cover(outside + make.edge * 0.5f));
    lay(sum, colour, here);
    return sum;
}

/// Calls `paint` for each pixel of a sprite, with its position in the sprite in units of the user interface.
template <class Paint>
void paintPixels(Image& atlas, const Sprite& sprite, const Paint& paint) {
    for (int y = 0; y < sprite.height * density; ++y)
        for (int x = 0; x < sprite.width * density; ++x) {
            Colour pixel = atlas.pixel(sprite.x + x, sprite.y + y);
            paint(pixel, Vector2(x + 0.5f, y + 0.5f) / static_cast<float>(density));
            atlas.pixel(sprite.x + x, sprite.y + y, pixel);
        }
}

/// The colour of the shadow below letters and icons, which makes them look a little raised.
Colour dropShadowColour(const Colour& ink) {
    const bool isDark = ink.r + ink.g + ink.b < 1.5f;
    return isDark ? Colour{1, 1, 1, 0.35f} : Colour{0, 0, 0, 0.4f};
}

void drawIcon(Image& atlas, const Sprite& sprite, const Icon& icon) {
    const Box face = colouredAreaOf(sprite);
    // With 2, the icon fills the coloured area of the sprite. With 1.24, there is a margin around the icon.
    const float reach = styleOf(sprite).hasOnlyLettersOrIcon ? 2 : 1.24f;
    const float scale = Icon::gridSize / (reach * std::min(face.half.x, face.half.y));
    const auto part = [&](const Vector2& place) {
        const Vector2 from = (place - face.middle) * scale;
        return cover(icon.outside(Vector2(Icon::gridSize / 2) + Vector2(from.x, -from.y)) / scale);
    };
    paintPixels(atlas, sprite, [&](Colour& pixel, const Vector2& place) {
        lay(pixel, dropShadowColour(sprite.paint.ink), part(place + Vector2(0, 1)));
        lay(pixel, sprite.paint.ink, part(place));
    });
}

/// One line of text, as large as the available space allows.
class Writing {
public:
    Writing(const Sprite& sprite, const Vector2& room) {
        const auto& font = engine::FontFace::builtInFont();
        if (!font) throw engine::Error("there is no font to write with");
        const std::u32string letters = engine::text::characters(sprite.letters);
        std::vector<engine::FontFace::Glyph> glyphs;
        font->shape(letters.data(), letters.size(), glyphs);
        const float length =
            std::accumulate(glyphs.begin(), glyphs.end(), 0.0f,
                            [](float sum, const auto& glyph) { return sum + glyph.advance; });
        size = std::floor(std::min(room.y, room.x / length) * density);
        width = sprite.width * density;
        height = sprite.height * density;
        covers.resize(static_cast<std::size_t>(width * height));
        const Vector2 middle = colouredAreaOf(sprite).middle * static_cast<float>(density);
        float x = middle.x - length * size / 2;
        for (const auto& glyph : glyphs) {
            add(font->draw(glyph.number, {.size = size, .isBold = true}),
                static_cast<int>(std::lround(x + glyph.right * size)),
                static_cast<int>(std::lround(middle.y + (glyph.up - font->baseline()) * size)));
            x += glyph.advance * size;
        }
    }

    /// The share of the pixel at this position that the letters cover.
    float at(const Vector2& place) const {
        const int x = static_cast<int>(std::floor(place.x * density)),
                  y = static_cast<int>(std::floor(place.y * density));
        if (x < 0 || y < 0 || x >= width || y >= height) return 0;
        return covers[static_cast<std::size_t>(y * width + x)];
    }
    float fontSize() const { return size / density; }

private:
    void add(const engine::FontFace::Picture& picture, int x, int y) {
        for (int i = 0; i < picture.width * picture.height; ++i) {
            const int column = x + picture.left + i % picture.width;
            const int row = y + picture.bottom + i / picture.width;
            if (column < 0 || row < 0 || column >= width || row >= height) continue;
            float& sum = covers[static_cast<std::size_t>(row * width + column)];
            sum = std::max(sum, static_cast<float>(picture.cover[static_cast<std::size_t>(i)]) / 255);
        }
    }

    float size;
    int width, height;
    std::vector<float> covers;
};

void write(Image& atlas, const Sprite& sprite) {
    const Vector2 room = colouredAreaOf(sprite).half * 2.0f * Vector2(0.76f, 0.44f);
    const Writing writing(sprite, room);
    paintPixels(atlas, sprite, [&](Colour& pixel, const Vector2& place) {
        lay(pixel, dropShadowColour(sprite.paint.ink), writing.at(place + Vector2(0, 1)));
        lay(pixel, sprite.paint.ink, writing.at(place));
    });
}

/// Draws the text of a sprite that consists only of text. An outline keeps it readable on any background.
void drawOutlinedText(Image& atlas, const Sprite& sprite) {
    constexpr float outline = 2;
    const float height = static_cast<float>(sprite.height);
    const Writing writing(sprite, Vector2(sprite.width - 2 * outline, height * 1.05f));
    const Vector2 middle(sprite.width / 2.0f, height / 2);
    paintPixels(atlas, sprite, [&](Colour& pixel, const Vector2& place) {
        float around = 0;
        for (int turn = 0; turn < 16; ++turn) {
            const float angle = static_cast<float>(turn) * 0.3927f;
            around =
                std::max(around, writing.at(place + Vector2(std::cos(angle), std::sin(angle)) * outline));
        }
        pixel = sprite.paint.edge;
        pixel.a = 0;
        lay(pixel, sprite.paint.edge, std::max(around, writing.at(place)));
        const float up = (place.y - middle.y) / (writing.fontSize() * 0.7f) + 0.5f;
        lay(pixel, engine::blend(sprite.paint.bottom, sprite.paint.top, std::clamp(up, 0.0f, 1.0f)),
            writing.at(place));
    });
}

}  // namespace

BorderWidths borderWidthsOf(const Sprite& sprite) {
    if (sprite.make == "painted") return sprite.border;
    const Make& make = styleOf(sprite);
    if (make.hasOnlyLettersOrIcon || make.fadesTowardEdges || sprite.make == "plain") return {};
    const Box face = colouredAreaOf(sprite);
    const float room = std::max(std::max(make.room.x, make.room.y), std::max(make.room.z, make.room.w));
    const int wanted = static_cast<int>(std::ceil(face.radius + room + make.darkLowerEdgeHeight));
    const int width = std::min({wanted, (sprite.width - 1) / 2, (sprite.height - 1) / 2});
    return {width, width, width, width};
}

void draw(Image& atlas, const Sprite& sprite, const Look& look) {
    const Make& make = styleOf(sprite);
    if (sprite.make == "digit") return drawOutlinedText(atlas, sprite);
    const Box face = colouredAreaOf(sprite);
    paintPixels(atlas, sprite, [&](Colour& pixel, const Vector2& place) {
        pixel = backgroundColourAt(make, sprite.paint, face, place);
    });
    if (sprite.letters.empty()) return;
    if (!sprite.letters.starts_with('@')) return write(atlas, sprite);
    const auto icon = look.icons.find(sprite.letters.substr(1));
    if (icon == look.icons.end())
        throw FormatError("{}: no icon is called '{}'", sprite.name, sprite.letters);
    drawIcon(atlas, sprite, icon->second);
}

void cut(Image& atlas, const Sprite& sprite, const Image& painting) {
    const int width = sprite.width * density, height = sprite.height * density;
    const int left = sprite.left * density, bottom = painting.height() - sprite.top * density - height;
    if (left < 0 || bottom < 0 || left + width > painting.width() || bottom + height > painting.height())
        throw FormatError("{} lies outside the painting", sprite.name);
    const auto beside = [&](int x, int y) {
        Colour sum{};
        for (int up = -1; up <= 1; ++up)
            for (int right = -1; right <= 1; ++right) {
                const int neighbourX = std::clamp(x + right, 0, width - 1);
                const int neighbourY = std::clamp(y + up, 0, height - 1);
                const Colour near = painting.pixel(left + neighbourX, bottom + neighbourY);
                sum = {sum.r + near.r * near.a, sum.g + near.g * near.a, sum.b + near.b * near.a,
                       sum.a + near.a};
            }
        return sum.a > 0 ? Colour{sum.r / sum.a, sum.g / sum.a, sum.b / sum.a, 0} : Colour{0, 0, 0, 0};
    };
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) {
            const Colour pixel = painting.pixel(left + x, bottom + y);
            atlas.pixel(sprite.x + x, sprite.y + y, pixel.a > 0 ? pixel : beside(x, y));
        }
}
