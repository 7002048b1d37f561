#include "engine/app/Files.h"
#include "engine/core/Error.h"
#include "engine/core/Number.h"
#include "engine/core/Text.h"
#include "engine/image/Image.h"
#include "engine/math/Vector.h"
#include "engine/ui/text/FontFace.h"

#include <fmt/format.h>
#include <glm/common.hpp>
#include <glm/geometric.hpp>

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstdio>
#include <filesystem>
#include <numeric>

// Draws the sprites of the sample game and lays them out on one picture, ready to be packed. Each line of the
// table describes one, as in
//
//     ui_notice_dlzh 259 52 box c8862e 登录
//
// name, width, height, shape, colour (with its opacity as a fourth byte, if it isn't opaque), and letters.

namespace {

using engine::Colour;
using engine::Image;
using engine::Vector2;

struct Sprite {
    std::string_view name;
    int width = 0;
    int height = 0;
    std::string_view shape;
    Colour colour;
    std::string_view letters;

    // On the sheet.
    int x = 0;
    int y = 0;

    float radius() const { return std::min({10.0f, width * 0.5f, height * 0.5f}); }
    /// How much of each edge keeps its size when the sprite is stretched.
    int border() const { return shape == "box" ? std::min({12, (width - 1) / 2, (height - 1) / 2}) : 0; }
};

Colour colourOf(std::string_view text) {
    std::uint32_t number = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number, 16);
    if (error != std::errc() || end != text.data() + text.size() || (text.size() != 6 && text.size() != 8))
        throw engine::FormatError("'{}' is no colour", text);
    if (text.size() == 6) number = number << 8 | 0xFF;
    const auto part = [number](int shift) { return static_cast<float>(number >> shift & 0xFF) / 255; };
    return {part(24), part(16), part(8), part(0)};
}

std::vector<Sprite> read(std::string_view table) {
    std::vector<Sprite> sprites;
    for (std::string_view line : engine::text::split(table, "\n")) {
        line = engine::text::trim(line);
        if (line.empty() || line.starts_with('#')) continue;
        const auto word = [&line] {
            const std::string_view first = line.substr(0, line.find(' '));
            line = engine::text::trim(line.substr(first.size()));
            return first;
        };
        Sprite sprite;
        sprite.name = word();
        sprite.width = engine::readNumber<std::int32_t>(word());
        sprite.height = engine::readNumber<std::int32_t>(word());
        if (std::min(sprite.width, sprite.height) < 1 || std::max(sprite.width, sprite.height) > 1000)
            throw engine::FormatError("{} is {} x {}", sprite.name, sprite.width, sprite.height);
        sprite.shape = word();
        sprite.colour = colourOf(word());
        sprite.letters = line;
        sprites.push_back(sprite);
    }
    return sprites;
}

/// Row after row, the highest ones first. Answers the height that they take.
int layOut(std::vector<Sprite>& sprites, int width) {
    constexpr int gap = 2;
    std::ranges::stable_sort(sprites, std::greater(), &Sprite::height);
    int x = gap, y = gap, rowHeight = 0;
    for (Sprite& sprite : sprites) {
        if (x + sprite.width + gap > width) {
            x = gap;
            y += rowHeight + gap;
            rowHeight = 0;
        }
        sprite.x = x;
        sprite.y = y;
        x += sprite.width + gap;
        rowHeight = std::max(rowHeight, sprite.height);
    }
    return y + rowHeight + gap;
}

/// The colour of a pixel that lies here from the middle of the sprite.
Colour colourAt(const Sprite& sprite, const Vector2& place) {
    const Vector2 half(sprite.width * 0.5f, sprite.height * 0.5f);
    const float size = std::min(half.x, half.y);
    Colour colour = sprite.colour;
    const auto cover = [](float outside) { return std::clamp(0.5f - outside, 0.0f, 1.0f); };
    const auto lighten = [&colour](float by) {
        for (float* part : {&colour.r, &colour.g, &colour.b}) *part = std::min(*part + by, 1.0f);
    };

    if (sprite.shape == "plain") return colour;
    if (sprite.shape == "glow") {
        colour.a *= std::pow(std::max(1 - length(place / half), 0.0f), 1.5f);
        return colour;
    }
    if (sprite.shape == "disc") {
        const float outside = (length(place / half) - 1) * size;
        lighten(0.15f * place.y / half.y + 0.25f * cover(std::abs(outside + 2) - 1));
        colour.a *= cover(outside);
        return colour;
    }
    if (sprite.shape != "box") throw engine::FormatError("{}: no shape '{}'", sprite.name, sprite.shape);
    const Vector2 corner = abs(place) - half + Vector2(sprite.radius());
    const float outside =
        length(max(corner, Vector2(0))) + std::min(std::max(corner.x, corner.y), 0.0f) - sprite.radius();
    lighten(0.06f * place.y / half.y + 0.2f * cover(std::abs(outside + 1) - 0.5f));
    colour.a *= cover(outside);
    return colour;
}

void paint(Image& sheet, int x, int y, const Colour& colour, float cover) {
    const Colour below = sheet.pixel(x, y);
    const auto mix = [cover](float from, float to) { return from + (to - from) * cover; };
    sheet.pixel(x, y,
                {mix(below.r, colour.r), mix(below.g, colour.g), mix(below.b, colour.b), mix(below.a, 1)});
}

/// In one line as large as there is room, with its middle here.
void write(Image& sheet, const Vector2& middle, const Vector2& room, const std::u32string& letters) {
    const auto& font = engine::FontFace::builtIn();
    if (!font) throw engine::Error("there is no font to write with");
    std::vector<engine::FontFace::Glyph> glyphs;
    font->shape(letters.data(), letters.size(), glyphs);
    const float width = std::accumulate(glyphs.begin(), glyphs.end(), 0.0f,
                                        [](float sum, const auto& glyph) { return sum + glyph.advance; });
    const float size = std::floor(std::min(room.y, room.x / width));
    for (const auto& [colour, down] : {std::pair(Colour{0, 0, 0, 1}, 1), std::pair(Colour(), 0)}) {
        float x = middle.x - width * size / 2;
        for (const auto& glyph : glyphs) {
            const auto picture = font->draw(glyph.number, {.size = size, .isBold = true});
            const int left = static_cast<int>(std::lround(x + glyph.right * size)) + picture.left;
            const int bottom =
                static_cast<int>(std::lround(middle.y + (glyph.up - font->baseline()) * size)) +
                picture.bottom - down;
            for (int i = 0; i < picture.width * picture.height; ++i)
                paint(sheet, left + i % picture.width, bottom + i / picture.width, colour,
                      static_cast<float>(picture.cover[static_cast<std::size_t>(i)]) / 255);
            x += glyph.advance * size;
        }
    }
}

void draw(Image& sheet, const Sprite& sprite) {
    const Vector2 size(static_cast<float>(sprite.width), static_cast<float>(sprite.height));
    for (int y = 0; y < sprite.height; ++y)
        for (int x = 0; x < sprite.width; ++x)
            sheet.pixel(sprite.x + x, sprite.y + y,
                        colourAt(sprite, Vector2(x + 0.5f, y + 0.5f) - size * 0.5f));

    const std::u32string letters = engine::text::characters(sprite.letters);
    if (letters.empty()) return;
    const Vector2 corner(static_cast<float>(sprite.x), static_cast<float>(sprite.y));
    write(sheet, corner + size * 0.5f, size * Vector2(0.7f, 0.5f), letters);
}

void makeAtlas(const std::string& table, const std::string& folder) {
    constexpr int width = 1024;
    const std::string text = engine::files::readText(table);
    std::vector<Sprite> sprites = read(text);
    Image sheet(width, layOut(sprites, width));
    std::string list;
    for (const Sprite& sprite : sprites) {
        draw(sheet, sprite);
        list += fmt::format(
            R"({0}{{"name": "{1}", "x": {2}, "y": {3}, "width": {4}, "height": {5}, "border": [{6}, {6}, {6}, {6}]}})",
            list.empty() ? "" : ",\n", sprite.name, sprite.x, sprite.y, sprite.width, sprite.height,
            sprite.border());
    }
    const std::string name = std::filesystem::path(table).stem();
    engine::files::write(folder + "/" + name + ".png", sheet.encodePng());
    engine::files::write(
        folder + "/" + name + ".template.json",
        fmt::format(
            R"({{"name": "{0}", "components": [{{"class": "Atlas", "texture": "{0}", "sprites": [{1}]}}]}})",
            name, list));
}

}  // namespace

int main(int count, char** arguments) {
    if (count != 3) {
        std::fputs("usage: drawatlas TABLE FOLDER\n", stderr);
        return 2;
    }
    try {
        makeAtlas(arguments[1], arguments[2]);
        return 0;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "drawatlas: %s: %s\n", arguments[1], error.what());
        return 1;
    }
}
