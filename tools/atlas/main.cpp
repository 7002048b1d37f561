#include "engine/app/Files.h"
#include "engine/core/Error.h"
#include "engine/core/Number.h"
#include "engine/core/Text.h"
#include "tools/atlas/Drawing.h"

#include <fmt/format.h>

#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <functional>

// Draws the sprites of the sample game into one picture, an atlas, which is ready to be packed. Each line of
// the table describes one sprite, like this one:
//
//     ui_notice_dlzh 259 52 button gold Log in
//
// It has the sprite's name, width, height, kind and colour, and can also have a text or an @icon. Sprites
// that can't be described like this are painted in a picture like sample/art/sprites.svg, and cut out of this
// painting:
//
//     createStartBtn 264 96 painted 8 8
//
// The numbers behind "painted" are the sprite's distances from the left and from the top of the painting. If
// a third number follows, all edges of the sprite have this width, and keep it when the sprite is stretched.
// With four such numbers, they are the widths of the left, lower, right and upper edge.

namespace {

using engine::Image;

std::vector<Sprite> readSprites(std::string_view table, const Look& look) {
    std::vector<Sprite> sprites;
    for (std::string_view line : engine::text::split(table, "\n")) {
        line = engine::text::trim(line);
        if (line.empty() || line.starts_with('#')) continue;
        const auto takeWord = [&line] {
            const std::string_view firstWord = line.substr(0, line.find(' '));
            line = engine::text::trim(line.substr(firstWord.size()));
            return firstWord;
        };
        Sprite sprite;
        sprite.name = takeWord();
        sprite.width = engine::readNumber<std::int32_t>(takeWord());
        sprite.height = engine::readNumber<std::int32_t>(takeWord());
        if (std::min(sprite.width, sprite.height) < 1 || std::max(sprite.width, sprite.height) > 1000)
            throw engine::FormatError("{} is {} x {}, but a side must have 1 to 1000 pixels", sprite.name,
                                      sprite.width, sprite.height);
        sprite.kind = takeWord();
        if (sprite.kind == "painted") {
            sprite.paintingLeft = engine::readNumber<std::int32_t>(takeWord());
            sprite.paintingTop = engine::readNumber<std::int32_t>(takeWord());
            if (!line.empty()) sprite.borderWidths.fill(engine::readNumber<std::int32_t>(takeWord()));
            for (std::size_t i = 1; i < sprite.borderWidths.size() && !line.empty(); ++i)
                sprite.borderWidths[i] = engine::readNumber<std::int32_t>(takeWord());
            sprites.push_back(sprite);
            continue;
        }
        sprite.palette = look.findSurfacePalette(takeWord());
        sprite.textOrIcon = line;
        sprites.push_back(sprite);
    }
    return sprites;
}

/// Pixels between two sprites. The edge pixels of both sprites are repeated there, so that a sprite doesn't
/// mix with its neighbours when it is scaled.
constexpr int spriteGap = 8;

/// Places the sprites in rows, in their order. Returns the height that they need.
int arrangeSprites(std::vector<Sprite>& sprites, int width) {
    int x = spriteGap, y = spriteGap, rowHeight = 0;
    for (Sprite& sprite : sprites) {
        const int pixelWidth = sprite.width * pixelsPerUnit, pixelHeight = sprite.height * pixelsPerUnit;
        if (x + pixelWidth + spriteGap > width) {
            x = spriteGap;
            y += rowHeight + spriteGap;
            rowHeight = 0;
        }
        sprite.x = x;
        sprite.y = y;
        // Each sprite begins at a multiple of four pixels, so that it is also sharp in the texture's smaller
        // mipmap levels.
        x += (pixelWidth + spriteGap + 3) / 4 * 4;
        rowHeight = std::max(rowHeight, (pixelHeight + 3) / 4 * 4);
    }
    return y + rowHeight + spriteGap;
}

Image arrangeSpritesInNewAtlas(std::vector<Sprite>& sprites) {
    std::ranges::stable_sort(sprites, std::greater(), &Sprite::height);
    int minWidth = 0;
    for (const Sprite& sprite : sprites)
        minWidth = std::max(minWidth, sprite.width * pixelsPerUnit + 2 * spriteGap);
    int width = 64;
    while (width < minWidth || arrangeSprites(sprites, width) > width) width *= 2;
    return Image(width, arrangeSprites(sprites, width));
}

void repeatEdges(Image& atlas, const Sprite& sprite) {
    const int right = sprite.x + sprite.width * pixelsPerUnit, top = sprite.y + sprite.height * pixelsPerUnit;
    for (int y = sprite.y - spriteGap / 2; y < top + spriteGap / 2; ++y)
        for (int x = sprite.x - spriteGap / 2; x < right + spriteGap / 2; ++x) {
            const int nearestX = std::clamp(x, sprite.x, right - 1),
                      nearestY = std::clamp(y, sprite.y, top - 1);
            if (nearestX != x || nearestY != y) atlas.pixel(x, y, atlas.pixel(nearestX, nearestY));
        }
}

void writeAtlasFiles(const std::string& lookFile, const std::string& paintingFile,
                     const std::string& tableFile, const std::string& folder) {
    const Look look = Look::read(engine::files::readText(lookFile));
    const Image painting = Image::decode(engine::files::read(paintingFile));
    const std::string table = engine::files::readText(tableFile);
    std::vector<Sprite> sprites = readSprites(table, look);
    Image atlas = arrangeSpritesInNewAtlas(sprites);
    std::string spriteEntries;
    for (const Sprite& sprite : sprites) {
        if (sprite.kind == "painted")
            cutOutSprite(atlas, sprite, painting);
        else
            drawSprite(atlas, sprite, look);
        repeatEdges(atlas, sprite);
        BorderWidths border = borderWidthsOf(sprite);
        for (int& width : border) width *= pixelsPerUnit;
        spriteEntries += fmt::format(
            R"({0}{{"name": "{1}", "x": {2}, "y": {3}, "width": {4}, "height": {5}, "border": [{6}]}})",
            spriteEntries.empty() ? "" : ",\n", sprite.name, sprite.x, sprite.y, sprite.width * pixelsPerUnit,
            sprite.height * pixelsPerUnit, fmt::join(border, ", "));
    }
    const std::string name = std::filesystem::path(tableFile).stem();
    engine::files::write(folder + "/" + name + ".png", atlas.encodePng());
    engine::files::write(
        folder + "/" + name + ".template.json",
        fmt::format(
            R"({{"name": "{0}", "components": [{{"class": "Atlas", "texture": "{0}", "pixelSize": {1}, "sprites": [{2}]}}]}})",
            name, 1.0 / pixelsPerUnit, spriteEntries));
}

}  // namespace

int main(int count, char** arguments) {
    if (count != 5) {
        std::fputs(
            "usage: drawatlas LOOK PAINTING TABLE FOLDER\n"
            "Draws the sprites that TABLE lists into one picture in FOLDER, ready to be packed.\n"
            "LOOK has their colours and icons. Painted sprites are cut out of the picture PAINTING.\n",
            stderr);
        return 2;
    }
    try {
        writeAtlasFiles(arguments[1], arguments[2], arguments[3], arguments[4]);
        return 0;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "drawatlas: %s: %s\n", arguments[3], error.what());
        return 1;
    }
}
