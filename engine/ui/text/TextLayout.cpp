#include "engine/ui/text/TextLayout.h"

#include "engine/core/Text.h"
#include "engine/ui/text/FontFace.h"

#include <unicode/uchar.h>

#include <algorithm>
#include <cmath>
#include <cstddef>

namespace engine {

/// One glyph of the text, or a line feed. Lengths are multiples of the font size.
struct TextLayout::ShapedGlyph {
    std::size_t character;
    std::uint32_t glyph = 0;
    std::uint16_t face = 0;
    float advance = 0;
    float right = 0, up = 0;
    bool isLineFeed = false;
    bool isWhiteSpace = false;
    bool canBreakAfter = false;
};

struct TextLayout::Lines {
    struct Line {
        std::size_t begin, end;  ///< indices of the line's first glyph and of the one after its last
        float width;             ///< without the blanks at which the line was broken
        bool endsParagraph;
    };
    std::vector<Line> list;
    std::size_t end = 0;  ///< index of the first glyph that didn't fit
    bool wholeTextFits = false;
    bool keepsWordsWhole = true;

    static Lines breakIntoLines(const std::vector<ShapedGlyph>& pieces, int size,
                                const TextSettings& settings);
    static int largestFittingFontSize(const std::vector<ShapedGlyph>& pieces, int maxFontSize,
                                      const TextSettings& settings);
};

namespace {

/// Chinese and similar characters: a line may end after each of them.
bool isEastAsian(char32_t character) {
    return (character >= 0x2E80 && character < 0xA4D0) || (character >= 0xF900 && character < 0xFB00) ||
           (character >= 0xFE30 && character < 0xFE50) || (character >= 0xFF00 && character < 0xFFF0) ||
           (character >= 0x20000 && character < 0x40000);
}

/// True for characters that mustn't be separated from the previous one, like 、。！？）
bool mustNotBeginLine(char32_t character) {
    if (character == U'”' || character == U'’') return true;
    switch (u_getIntPropertyValue(static_cast<UChar32>(character), UCHAR_LINE_BREAK)) {
        case U_LB_CLOSE_PUNCTUATION:
        case U_LB_CLOSE_PARENTHESIS:
        case U_LB_EXCLAMATION:
        case U_LB_INFIX_NUMERIC:
        case U_LB_NONSTARTER:
        case U_LB_POSTFIX_NUMERIC:
        case U_LB_INSEPARABLE:
        case U_LB_BREAK_AFTER:
        case U_LB_HYPHEN:
        case U_LB_COMBINING_MARK:
        case U_LB_GLUE: return true;
        default: return false;
    }
}
/// True for characters that mustn't be separated from the next one, like （￥
bool mustNotEndLine(char32_t character) {
    if (character == U'“' || character == U'‘') return true;
    switch (u_getIntPropertyValue(static_cast<UChar32>(character), UCHAR_LINE_BREAK)) {
        case U_LB_OPEN_PUNCTUATION:
        case U_LB_PREFIX_NUMERIC:
        case U_LB_GLUE: return true;
        default: return false;
    }
}

bool isControlCharacter(char32_t character) {
    return character < ' ' || character == 0x7F;
}

float lineHeight(int size, const TextSettings& settings) {
    return static_cast<float>(size) + settings.spacing.y;
}

/// The number of lines that fit. It is 0 if there isn't even room for one.
std::size_t maxLines(int size, const TextSettings& settings) {
    constexpr std::size_t unlimited = std::numeric_limits<std::size_t>::max();
    const std::size_t wanted =
        settings.lineLimit > 0 ? static_cast<std::size_t>(settings.lineLimit) : unlimited;
    const float height = lineHeight(size, settings);
    // The last line needs no spacing below it. Without the 0.001, a rounding error could make the number of
    // lines too small by one.
    const float room = (settings.height + std::max(settings.spacing.y, 0.0f)) / height + 0.001f;
    if (!(height > 0) || !(room < 1e9f)) return wanted;
    return std::min(wanted, static_cast<std::size_t>(std::max(room, 0.0f)));
}

/// The gap between lines if no spacing is set: up to a fifth of the font size, if there is room.
float defaultLineGap(std::size_t lines, int size, const TextSettings& settings) {
    constexpr float share = 0.2f;
    if (lines < 2 || settings.spacing.y != 0) return 0;
    const auto count = static_cast<float>(lines), height = static_cast<float>(size);
    const float room = (settings.height - count * height) / (count - 1);
    return std::floor(std::clamp(room, 0.0f, height * share));
}

}  // namespace

TextLayout::TextLayout(std::string_view content, const TextSettings& settings)
    : text(settings.hasMarks ? FormattedText::read(content) : FormattedText::plain(content)) {
    std::vector<ShapedGlyph> pieces = shape(settings);
    ownFontSize = std::clamp(settings.size, 1, 10'000);
    Lines lines = Lines::breakIntoLines(pieces, ownFontSize, settings);
    if (settings.shrinks && !(lines.wholeTextFits && lines.keepsWordsWhole)) {
        ownFontSize = Lines::largestFittingFontSize(pieces, ownFontSize, settings);
        lines = Lines::breakIntoLines(pieces, ownFontSize, settings);
    }
    if (settings.showsEllipsis) addEllipsis(pieces, lines, settings);
    place(pieces, lines, settings);
}

/// Finds the glyphs for the text. Neighbouring characters that use the same font are shaped together.
std::vector<TextLayout::ShapedGlyph> TextLayout::shape(const TextSettings& settings) {
    std::vector<ShapedGlyph> pieces;
    const auto& builtInFont = FontFace::builtInFont();
    if (settings.font && settings.font->file) usedFontFaces.push_back(settings.font->file->face());
    if (builtInFont && (usedFontFaces.empty() || usedFontFaces[0] != builtInFont))
        usedFontFaces.push_back(builtInFont);
    if (usedFontFaces.empty()) return pieces;

    std::u32string& characters = text.characters;
    std::replace(characters.begin(), characters.end(), U'\t', U' ');
    const auto fontIndexFor = [&](char32_t character) -> std::uint16_t {
        return usedFontFaces.size() > 1 && !usedFontFaces[0]->has(character) &&
               usedFontFaces[1]->has(character);
    };
    pieces.reserve(characters.size());
    std::vector<FontFace::Glyph> glyphs;
    for (std::size_t begin = 0; begin < characters.size();) {
        if (isControlCharacter(characters[begin])) {
            if (characters[begin] == '\n') pieces.push_back({.character = begin, .isLineFeed = true});
            ++begin;
            continue;
        }
        const std::uint16_t face = fontIndexFor(characters[begin]);
        const bool isEastAsianRun = isEastAsian(characters[begin]);
        std::size_t end = begin + 1;
        while (end < characters.size() && !isControlCharacter(characters[end]) &&
               isEastAsian(characters[end]) == isEastAsianRun && fontIndexFor(characters[end]) == face)
            ++end;

        glyphs.clear();
        usedFontFaces[face]->shape(&characters[begin], end - begin, glyphs);
        for (const FontFace::Glyph& glyph : glyphs) {
            const std::size_t character = begin + glyph.character;
            const bool isWhiteSpace = text::isWhiteSpace(characters[character]);
            pieces.push_back({.character = character,
                              .glyph = glyph.number,
                              .face = face,
                              .advance = glyph.advance,
                              .right = glyph.right,
                              .up = glyph.up,
                              .isWhiteSpace = isWhiteSpace,
                              .canBreakAfter = isWhiteSpace || isEastAsianRun});
        }
        // A line may also end before a Chinese character.
        if (end < characters.size() && isEastAsian(characters[end]) && !pieces.empty())
            pieces.back().canBreakAfter = true;
        begin = end;
    }
    for (std::size_t i = 0; i + 1 < pieces.size(); ++i) {
        ShapedGlyph& piece = pieces[i];
        if (piece.canBreakAfter && !piece.isWhiteSpace &&
            (mustNotEndLine(characters[piece.character]) ||
             mustNotBeginLine(characters[pieces[i + 1].character])))
            piece.canBreakAfter = false;
    }
    return pieces;
}

void TextLayout::addEllipsis(std::vector<ShapedGlyph>& pieces, Lines& lines,
                             const TextSettings& settings) const {
    const auto isVisible = [](const ShapedGlyph& piece) { return !piece.isWhiteSpace && !piece.isLineFeed; };
    const auto cut =
        std::find_if(pieces.begin() + static_cast<std::ptrdiff_t>(lines.end), pieces.end(), isVisible);
    if (cut == pieces.end()) return;

    // The ellipsis of a Chinese text stands in the middle of the line, that of other texts on the baseline.
    const std::u32string_view written = isEastAsian(text.characters[cut->character]) ? U"…" : U"...";
    const bool usesBuiltInFont = usedFontFaces.size() > 1 && !usedFontFaces[0]->has(written[0]);
    std::vector<FontFace::Glyph> glyphs;
    usedFontFaces[usesBuiltInFont]->shape(written.data(), written.size(), glyphs);
    const auto size = static_cast<float>(ownFontSize);
    std::vector<ShapedGlyph> dots;
    float width = -settings.spacing.x;
    for (const FontFace::Glyph& glyph : glyphs) {
        dots.push_back({.character = cut->character,
                        .glyph = glyph.number,
                        .face = usesBuiltInFont,
                        .advance = glyph.advance,
                        .right = glyph.right,
                        .up = glyph.up});
        width += glyph.advance * size + settings.spacing.x;
    }
    if (width > settings.width) return;

    // The last line gets as many letters as fit before the ellipsis, even if this cuts a word.
    Lines::Line& line = lines.list.back();
    std::size_t end = line.begin;
    const auto widthWithNextGlyph = [&] { return width + pieces[end].advance * size + settings.spacing.x; };
    for (; end < pieces.size() && !pieces[end].isLineFeed && widthWithNextGlyph() <= settings.width; ++end)
        width = widthWithNextGlyph();
    for (; end > line.begin && pieces[end - 1].isWhiteSpace; --end)
        width -= pieces[end - 1].advance * size + settings.spacing.x;
    line = {line.begin, end + dots.size(), width, true};
    pieces.resize(end);
    pieces.insert(pieces.end(), dots.begin(), dots.end());
}

int TextLayout::Lines::largestFittingFontSize(const std::vector<ShapedGlyph>& pieces, int maxFontSize,
                                              const TextSettings& settings) {
    const auto largest = [&](bool mustKeepWordsWhole) {
        int fitting = 0, tooLarge = maxFontSize + 1;
        while (tooLarge - fitting > 1) {
            const int size = (fitting + tooLarge) / 2;
            const Lines lines = breakIntoLines(pieces, size, settings);
            (lines.wholeTextFits && (lines.keepsWordsWhole || !mustKeepWordsWhole) ? fitting : tooLarge) =
                size;
        }
        return fitting;
    };
    // Words are broken only if the letters would be too small to read otherwise.
    const int readable = std::min(maxFontSize, 10);
    const int whole = largest(true);
    if (whole >= readable) return whole;
    const int torn = largest(false);
    return std::max(torn >= readable || whole == 0 ? torn : whole, 1);
}

TextLayout::Lines TextLayout::Lines::breakIntoLines(const std::vector<ShapedGlyph>& pieces, int size,
                                                    const TextSettings& settings) {
    const std::size_t fittingLineCount = maxLines(size, settings);
    const bool hasHeightForOneLine = fittingLineCount > 0 || settings.height <= 0;
    // At least one line is shown, even if it doesn't fit.
    const std::size_t limit = std::max<std::size_t>(fittingLineCount, 1);
    const float room = settings.width + 0.01f;  // so that a text fits into its own measured width
    Lines lines;
    Line line{};
    float pen = 0;
    Line lineOfWholeWords{};  // the current line, as it would be if it ended after its last whole word
    const auto close = [&](const Line& closed, std::size_t next) {
        lines.list.push_back(closed);
        line = {next, next, 0, false};
        lineOfWholeWords = line;
        pen = 0;
        lines.end = next;
        lines.wholeTextFits = next == pieces.size() && hasHeightForOneLine;
        return lines.list.size() < limit;
    };

    // Blanks at the end of a paragraph count as part of its width: texts use them to make room for an icon.
    const auto endParagraph = [&](std::size_t end) {
        line.end = end;
        line.width = std::max(line.width, std::min(pen - settings.spacing.x, settings.width));
        line.endsParagraph = true;
    };

    for (std::size_t i = 0; i < pieces.size(); ++i) {
        const ShapedGlyph& piece = pieces[i];
        if (piece.isLineFeed) {
            endParagraph(i);
            if (!close(line, i + 1)) return lines;
            continue;
        }
        const float width = piece.advance * static_cast<float>(size);
        if (pen + width > room && !piece.isWhiteSpace && i > line.begin) {
            const bool canBreakAfterWord = lineOfWholeWords.end > line.begin;
            if (!canBreakAfterWord) lines.keepsWordsWhole = false;
            const std::size_t next = canBreakAfterWord ? lineOfWholeWords.end : i;
            if (!close(canBreakAfterWord ? lineOfWholeWords : line, next)) return lines;
            i = next - 1;
            continue;
        }
        pen += width + settings.spacing.x;
        line.end = i + 1;
        if (!piece.isWhiteSpace) line.width = pen - settings.spacing.x;
        if (piece.canBreakAfter) lineOfWholeWords = line;
    }
    endParagraph(lines.end = pieces.size());
    if (!pieces.empty()) lines.list.push_back(line);
    lines.wholeTextFits = hasHeightForOneLine;
    return lines;
}

void TextLayout::place(const std::vector<ShapedGlyph>& pieces, const Lines& lines,
                       const TextSettings& settings) {
    const auto size = static_cast<float>(ownFontSize);
    const float gap = defaultLineGap(lines.list.size(), ownFontSize, settings);
    const float height = lineHeight(ownFontSize, settings) + gap;
    for (const Lines::Line& line : lines.list) printedSize.x = std::max(printedSize.x, line.width);
    printedSize.y = std::max(height, 0.0f) * static_cast<float>(lines.list.size()) - gap;

    const float room = std::isfinite(settings.width) ? settings.width : printedSize.x;
    const float spare =
        std::isfinite(settings.height) ? settings.height - printedSize.y + settings.spacing.y : 0;
    float middle = -size / 2 - spare * settings.lift;
    shown.reserve(lines.list.empty() ? 0 : lines.list.back().end);
    for (const Lines::Line& line : lines.list) {
        float pen = 0;
        // The additional width of each blank in a justified line, or of each letter if the line has no blank.
        float wider = 0;
        bool widensOnlySpaces = false;
        if (settings.alignment == TextAlignment::centre) pen = (room - line.width) / 2;
        if (settings.alignment == TextAlignment::right) pen = room - line.width;
        std::size_t end = line.end;
        while (end > line.begin && pieces[end - 1].isWhiteSpace) --end;
        if (settings.alignment == TextAlignment::justified && !line.endsParagraph && end > line.begin + 1) {
            const auto blanks = std::count_if(&pieces[line.begin], &pieces[end - 1],
                                              [](const ShapedGlyph& piece) { return piece.isWhiteSpace; });
            widensOnlySpaces = blanks > 0;
            wider = (room - line.width) / static_cast<float>(blanks ? blanks : end - line.begin - 1);
        }

        const float baseline = middle - usedFontFaces[0]->baseline() * size;
        for (std::size_t i = line.begin; i < line.end; ++i) {
            const ShapedGlyph& piece = pieces[i];
            const float width = piece.advance * size;
            shown.push_back({.place = {pen + piece.right * size, baseline + piece.up * size},
                             .middle = middle,
                             .width = width,
                             .unit = text.units[piece.character],
                             .glyph = piece.glyph,
                             .look = text.looks[piece.character],
                             .face = piece.face});
            pen += width + settings.spacing.x;
            if (!widensOnlySpaces || piece.isWhiteSpace) pen += wider;
        }
        middle -= height;
    }
}

const std::string& TextLayout::linkAt(const Vector2& place) const {
    static const std::string none;
    const float half = static_cast<float>(ownFontSize) / 2;
    for (const Letter& letter : shown) {
        const int link = text.styles[letter.look].link;
        if (link >= 0 && place.x >= letter.place.x && place.x < letter.place.x + letter.width &&
            std::abs(place.y - letter.middle) <= half)
            return text.links[static_cast<std::size_t>(link)];
    }
    return none;
}

}  // namespace engine
