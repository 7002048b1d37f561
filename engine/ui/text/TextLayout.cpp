#include "engine/ui/text/TextLayout.h"

#include "engine/core/Text.h"
#include "engine/ui/text/FontFace.h"

#include <algorithm>
#include <cmath>
#include <cstddef>

namespace engine {

/// A glyph of the text, in heights of the letters.
struct TextLayout::Piece {
    std::size_t character;
    std::uint32_t glyph = 0;
    std::uint16_t face = 0;
    float advance = 0;
    float right = 0, up = 0;
    bool isLineFeed = false;
    bool isBlank = false;
    bool endsWord = false;  ///< a line may end behind it
};

struct TextLayout::Lines {
    struct Line {
        std::size_t begin, end;  ///< of its pieces
        float width;             ///< without the blanks at its end
        bool endsParagraph;
    };
    std::vector<Line> list;
    bool isWhole = true;  ///< nothing was left out
    bool hasWholeWords = true;

    static Lines breakInto(const std::vector<Piece>& pieces, int size, const TextSettings& settings);
    /// At which all has room.
    static int largestSize(const std::vector<Piece>& pieces, int mostSize, const TextSettings& settings);
};

namespace {

/// Characters between which a line may end anywhere.
bool isChinese(char32_t character) {
    return (character >= 0x2E80 && character < 0xA4D0) || (character >= 0xF900 && character < 0xFB00) ||
           (character >= 0xFE30 && character < 0xFE50) || (character >= 0xFF00 && character < 0xFFF0) ||
           (character >= 0x20000 && character < 0x40000);
}

bool isControl(char32_t character) {
    return character < ' ' || character == 0x7F;
}

float lineHeight(int size, const TextSettings& settings) {
    return static_cast<float>(size) + settings.spacing.y;
}

std::size_t mostLines(int size, const TextSettings& settings) {
    constexpr std::size_t unlimited = std::numeric_limits<std::size_t>::max();
    const std::size_t wanted =
        settings.lineLimit > 0 ? static_cast<std::size_t>(settings.lineLimit) : unlimited;
    const float height = lineHeight(size, settings);
    // The space below the last line isn't needed. Some slack, or rounding would cost a line.
    const float room = (settings.height + std::max(settings.spacing.y, 0.0f)) / height + 0.001f;
    if (!(height > 0) || !(room < 1e9f)) return wanted;
    // One line is always better than an empty place.
    return std::min(wanted, std::max<std::size_t>(static_cast<std::size_t>(std::max(room, 0.0f)), 1));
}

}  // namespace

TextLayout::TextLayout(std::string_view content, const TextSettings& settings)
    : text(settings.hasMarks ? MarkedText::read(content) : MarkedText::plain(content)) {
    const std::vector<Piece> pieces = shape(settings);
    finalSize = std::max(settings.size, 1);
    Lines lines = Lines::breakInto(pieces, finalSize, settings);
    if (settings.shrinks && !(lines.isWhole && lines.hasWholeWords)) {
        finalSize = Lines::largestSize(pieces, finalSize, settings);
        lines = Lines::breakInto(pieces, finalSize, settings);
    }
    place(pieces, lines, settings);
}

/// Finds the glyphs: runs of characters that one font can show go to it together.
std::vector<TextLayout::Piece> TextLayout::shape(const TextSettings& settings) {
    std::vector<Piece> pieces;
    const auto& builtIn = FontFace::builtIn();
    if (settings.font && settings.font->file) usedFaces.push_back(settings.font->file->face());
    if (builtIn && (usedFaces.empty() || usedFaces[0] != builtIn)) usedFaces.push_back(builtIn);
    if (usedFaces.empty()) return pieces;

    std::u32string& characters = text.characters;
    std::replace(characters.begin(), characters.end(), U'\t', U' ');
    const auto faceFor = [&](char32_t character) -> std::uint16_t {
        return usedFaces.size() > 1 && !usedFaces[0]->has(character) && usedFaces[1]->has(character);
    };
    pieces.reserve(characters.size());
    std::vector<FontFace::Glyph> glyphs;
    for (std::size_t begin = 0; begin < characters.size();) {
        if (isControl(characters[begin])) {
            if (characters[begin] == '\n') pieces.push_back({.character = begin, .isLineFeed = true});
            ++begin;
            continue;
        }
        const std::uint16_t face = faceFor(characters[begin]);
        const bool isInChinese = isChinese(characters[begin]);
        std::size_t end = begin + 1;
        while (end < characters.size() && !isControl(characters[end]) &&
               isChinese(characters[end]) == isInChinese && faceFor(characters[end]) == face)
            ++end;

        glyphs.clear();
        usedFaces[face]->shape(&characters[begin], end - begin, glyphs);
        for (const FontFace::Glyph& glyph : glyphs) {
            const std::size_t character = begin + glyph.character;
            const bool isBlank = text::isWhiteSpace(characters[character]);
            pieces.push_back({.character = character,
                              .glyph = glyph.number,
                              .face = face,
                              .advance = glyph.advance,
                              .right = glyph.right,
                              .up = glyph.up,
                              .isBlank = isBlank,
                              .endsWord = isBlank || isInChinese});
        }
        // What comes before a Chinese character ends there, too.
        if (end < characters.size() && isChinese(characters[end]) && !pieces.empty())
            pieces.back().endsWord = true;
        begin = end;
    }
    return pieces;
}

int TextLayout::Lines::largestSize(const std::vector<Piece>& pieces, int mostSize,
                                   const TextSettings& settings) {
    // First without tearing words apart, and if no size is small enough for that, then even so.
    for (const bool keepsWords : {true, false}) {
        int fitting = 0, tooLarge = mostSize + 1;
        while (tooLarge - fitting > 1) {
            const int size = (fitting + tooLarge) / 2;
            const Lines lines = breakInto(pieces, size, settings);
            (lines.isWhole && (lines.hasWholeWords || !keepsWords) ? fitting : tooLarge) = size;
        }
        if (fitting > 0) return fitting;
    }
    return 1;
}

TextLayout::Lines TextLayout::Lines::breakInto(const std::vector<Piece>& pieces, int size,
                                               const TextSettings& settings) {
    const std::size_t limit = mostLines(size, settings);
    const float room = settings.width + 0.01f;  // what was measured fits
    Lines lines;
    Line line{};
    float pen = 0;
    Line untilWord{};  // the same line, if it ended behind the last word
    const auto close = [&](const Line& closed, std::size_t next) {
        lines.list.push_back(closed);
        line = {next, next, 0, false};
        untilWord = line;
        pen = 0;
        if (lines.list.size() < limit) return true;
        lines.isWhole = next == pieces.size();
        return false;
    };

    for (std::size_t i = 0; i < pieces.size(); ++i) {
        const Piece& piece = pieces[i];
        if (piece.isLineFeed) {
            line.end = i;
            line.endsParagraph = true;
            if (!close(line, i + 1)) return lines;
            continue;
        }
        const float width = piece.advance * static_cast<float>(size);
        if (pen + width > room && !piece.isBlank && i > line.begin) {
            const bool isAtWord = untilWord.end > line.begin;
            if (!isAtWord) lines.hasWholeWords = false;
            const std::size_t next = isAtWord ? untilWord.end : i;
            if (!close(isAtWord ? untilWord : line, next)) return lines;
            i = next - 1;
            continue;
        }
        pen += width + settings.spacing.x;
        line.end = i + 1;
        if (!piece.isBlank) line.width = pen - settings.spacing.x;
        if (piece.endsWord) untilWord = line;
    }
    line.end = pieces.size();
    line.endsParagraph = true;
    if (!pieces.empty()) lines.list.push_back(line);
    return lines;
}

void TextLayout::place(const std::vector<Piece>& pieces, const Lines& lines, const TextSettings& settings) {
    const auto size = static_cast<float>(finalSize);
    const float height = lineHeight(finalSize, settings);
    for (const Lines::Line& line : lines.list) printedSize.x = std::max(printedSize.x, line.width);
    printedSize.y = std::max(height, 0.0f) * static_cast<float>(lines.list.size());

    const float room = std::isfinite(settings.width) ? settings.width : printedSize.x;
    const float spare =
        std::isfinite(settings.height) ? settings.height - printedSize.y + settings.spacing.y : 0;
    float middle = -size / 2 - spare * settings.lift;
    shown.reserve(lines.list.empty() ? 0 : lines.list.back().end);
    for (const Lines::Line& line : lines.list) {
        float pen = 0;
        float wider = 0;  // each blank, or each letter of a line without blanks
        bool onlyBlanks = false;
        if (settings.alignment == TextAlignment::centre) pen = (room - line.width) / 2;
        if (settings.alignment == TextAlignment::right) pen = room - line.width;
        std::size_t end = line.end;
        while (end > line.begin && pieces[end - 1].isBlank) --end;
        if (settings.alignment == TextAlignment::justified && !line.endsParagraph && end > line.begin + 1) {
            const auto blanks = std::count_if(&pieces[line.begin], &pieces[end - 1],
                                              [](const Piece& piece) { return piece.isBlank; });
            onlyBlanks = blanks > 0;
            wider = (room - line.width) / static_cast<float>(blanks ? blanks : end - line.begin - 1);
        }

        const float baseline = middle - usedFaces[0]->baseline() * size;
        for (std::size_t i = line.begin; i < line.end; ++i) {
            const Piece& piece = pieces[i];
            const float width = piece.advance * size;
            shown.push_back({.place = {pen + piece.right * size, baseline + piece.up * size},
                             .middle = middle,
                             .width = width,
                             .unit = text.units[piece.character],
                             .glyph = piece.glyph,
                             .look = text.looks[piece.character],
                             .face = piece.face});
            pen += width + settings.spacing.x;
            if (!onlyBlanks || piece.isBlank) pen += wider;
        }
        middle -= height;
    }
}

const std::string& TextLayout::linkAt(const Vector2& place) const {
    static const std::string none;
    const float half = static_cast<float>(finalSize) / 2;
    for (const Letter& letter : shown) {
        const int link = text.styles[letter.look].link;
        if (link >= 0 && place.x >= letter.place.x && place.x < letter.place.x + letter.width &&
            std::abs(place.y - letter.middle) <= half)
            return text.links[static_cast<std::size_t>(link)];
    }
    return none;
}

}  // namespace engine
