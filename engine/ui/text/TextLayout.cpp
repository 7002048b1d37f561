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
    std::size_t characterIndex;  ///< index in FormattedText::characters
    std::uint32_t glyphIndex = 0;
    std::uint16_t faceIndex = 0;
    float advance = 0;
    float xOffset = 0, yOffset = 0;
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

    static Lines breakIntoLines(const std::vector<ShapedGlyph>& shapedGlyphs, int size,
                                const TextSettings& settings);
    static int largestFittingFontSize(const std::vector<ShapedGlyph>& shapedGlyphs, int maxFontSize,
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
    const std::size_t limit =
        settings.lineLimit > 0 ? static_cast<std::size_t>(settings.lineLimit) : unlimited;
    const float height = lineHeight(size, settings);
    // The last line needs no spacing below it. Without the 0.001, a rounding error could make the number of
    // lines too small by one.
    const float fittingLines = (settings.height + std::max(settings.spacing.y, 0.0f)) / height + 0.001f;
    if (!(height > 0) || !(fittingLines < 1e9f)) return limit;
    return std::min(limit, static_cast<std::size_t>(std::max(fittingLines, 0.0f)));
}

/// The gap between lines if no spacing is set: up to a fifth of the font size, if there is room.
float defaultLineGap(std::size_t lineCount, int size, const TextSettings& settings) {
    constexpr float maxGapFraction = 0.2f;
    if (lineCount < 2 || settings.spacing.y != 0) return 0;
    const auto count = static_cast<float>(lineCount), height = static_cast<float>(size);
    const float availableGap = (settings.height - count * height) / (count - 1);
    return std::floor(std::clamp(availableGap, 0.0f, height * maxGapFraction));
}

}  // namespace

TextLayout::TextLayout(std::string_view sourceText, const TextSettings& settings)
    : text(settings.hasMarks ? FormattedText::read(sourceText) : FormattedText::plain(sourceText)) {
    std::vector<ShapedGlyph> shapedGlyphs = shape(settings);
    ownFontSize = std::clamp(settings.size, 1, 10'000);
    Lines lines = Lines::breakIntoLines(shapedGlyphs, ownFontSize, settings);
    if (settings.shrinksToFit && !(lines.wholeTextFits && lines.keepsWordsWhole)) {
        ownFontSize = Lines::largestFittingFontSize(shapedGlyphs, ownFontSize, settings);
        lines = Lines::breakIntoLines(shapedGlyphs, ownFontSize, settings);
    }
    if (settings.showsEllipsis) addEllipsis(shapedGlyphs, lines, settings);
    placeCharacters(shapedGlyphs, lines, settings);
}

/// Finds the glyphs for the text. Neighbouring characters that use the same font are shaped together.
std::vector<TextLayout::ShapedGlyph> TextLayout::shape(const TextSettings& settings) {
    std::vector<ShapedGlyph> shapedGlyphs;
    const auto& builtInFont = FontFace::builtInFont();
    if (settings.font && settings.font->file) usedFontFaces.push_back(settings.font->file->face());
    if (builtInFont && (usedFontFaces.empty() || usedFontFaces[0] != builtInFont))
        usedFontFaces.push_back(builtInFont);
    if (usedFontFaces.empty()) return shapedGlyphs;

    std::u32string& characters = text.characters;
    std::replace(characters.begin(), characters.end(), U'\t', U' ');
    const auto faceIndexFor = [&](char32_t character) -> std::uint16_t {
        return usedFontFaces.size() > 1 && !usedFontFaces[0]->hasGlyphFor(character) &&
               usedFontFaces[1]->hasGlyphFor(character);
    };
    shapedGlyphs.reserve(characters.size());
    std::vector<FontFace::Glyph> glyphs;
    for (std::size_t begin = 0; begin < characters.size();) {
        if (isControlCharacter(characters[begin])) {
            if (characters[begin] == '\n')
                shapedGlyphs.push_back({.characterIndex = begin, .isLineFeed = true});
            ++begin;
            continue;
        }
        const std::uint16_t faceIndex = faceIndexFor(characters[begin]);
        const bool isEastAsianRun = isEastAsian(characters[begin]);
        std::size_t end = begin + 1;
        while (end < characters.size() && !isControlCharacter(characters[end]) &&
               isEastAsian(characters[end]) == isEastAsianRun && faceIndexFor(characters[end]) == faceIndex)
            ++end;

        glyphs.clear();
        usedFontFaces[faceIndex]->shape(&characters[begin], end - begin, glyphs);
        for (const FontFace::Glyph& glyph : glyphs) {
            const std::size_t characterIndex = begin + glyph.characterIndex;
            const bool isWhiteSpace = text::isWhiteSpace(characters[characterIndex]);
            shapedGlyphs.push_back({.characterIndex = characterIndex,
                                    .glyphIndex = glyph.index,
                                    .faceIndex = faceIndex,
                                    .advance = glyph.advance,
                                    .xOffset = glyph.xOffset,
                                    .yOffset = glyph.yOffset,
                                    .isWhiteSpace = isWhiteSpace,
                                    .canBreakAfter = isWhiteSpace || isEastAsianRun});
        }
        // A line may also end before a Chinese character.
        if (end < characters.size() && isEastAsian(characters[end]) && !shapedGlyphs.empty())
            shapedGlyphs.back().canBreakAfter = true;
        begin = end;
    }
    for (std::size_t i = 0; i + 1 < shapedGlyphs.size(); ++i) {
        ShapedGlyph& shapedGlyph = shapedGlyphs[i];
        if (shapedGlyph.canBreakAfter && !shapedGlyph.isWhiteSpace &&
            (mustNotEndLine(characters[shapedGlyph.characterIndex]) ||
             mustNotBeginLine(characters[shapedGlyphs[i + 1].characterIndex])))
            shapedGlyph.canBreakAfter = false;
    }
    return shapedGlyphs;
}

void TextLayout::addEllipsis(std::vector<ShapedGlyph>& shapedGlyphs, Lines& lines,
                             const TextSettings& settings) const {
    const auto isVisible = [](const ShapedGlyph& shapedGlyph) {
        return !shapedGlyph.isWhiteSpace && !shapedGlyph.isLineFeed;
    };
    const auto firstHidden = std::find_if(shapedGlyphs.begin() + static_cast<std::ptrdiff_t>(lines.end),
                                          shapedGlyphs.end(), isVisible);
    if (firstHidden == shapedGlyphs.end()) return;

    // The ellipsis of a Chinese text stands in the middle of the line, that of other texts on the baseline.
    const std::u32string_view ellipsis =
        isEastAsian(text.characters[firstHidden->characterIndex]) ? U"…" : U"...";
    const bool usesBuiltInFont = usedFontFaces.size() > 1 && !usedFontFaces[0]->hasGlyphFor(ellipsis[0]);
    std::vector<FontFace::Glyph> glyphs;
    usedFontFaces[usesBuiltInFont]->shape(ellipsis.data(), ellipsis.size(), glyphs);
    const auto size = static_cast<float>(ownFontSize);
    std::vector<ShapedGlyph> ellipsisGlyphs;
    float width = -settings.spacing.x;
    for (const FontFace::Glyph& glyph : glyphs) {
        ellipsisGlyphs.push_back({.characterIndex = firstHidden->characterIndex,
                                  .glyphIndex = glyph.index,
                                  .faceIndex = usesBuiltInFont,
                                  .advance = glyph.advance,
                                  .xOffset = glyph.xOffset,
                                  .yOffset = glyph.yOffset});
        width += glyph.advance * size + settings.spacing.x;
    }
    if (width > settings.width) return;

    // The last line gets as many characters as fit before the ellipsis, even if this cuts a word.
    Lines::Line& line = lines.list.back();
    std::size_t end = line.begin;
    const auto widthWithNextGlyph = [&] {
        return width + shapedGlyphs[end].advance * size + settings.spacing.x;
    };
    for (;
         end < shapedGlyphs.size() && !shapedGlyphs[end].isLineFeed && widthWithNextGlyph() <= settings.width;
         ++end)
        width = widthWithNextGlyph();
    for (; end > line.begin && shapedGlyphs[end - 1].isWhiteSpace; --end)
        width -= shapedGlyphs[end - 1].advance * size + settings.spacing.x;
    line = {line.begin, end + ellipsisGlyphs.size(), width, true};
    shapedGlyphs.resize(end);
    shapedGlyphs.insert(shapedGlyphs.end(), ellipsisGlyphs.begin(), ellipsisGlyphs.end());
}

int TextLayout::Lines::largestFittingFontSize(const std::vector<ShapedGlyph>& shapedGlyphs, int maxFontSize,
                                              const TextSettings& settings) {
    const auto largestSize = [&](bool mustKeepWordsWhole) {
        int fittingSize = 0, tooLargeSize = maxFontSize + 1;
        while (tooLargeSize - fittingSize > 1) {
            const int size = (fittingSize + tooLargeSize) / 2;
            const Lines lines = breakIntoLines(shapedGlyphs, size, settings);
            (lines.wholeTextFits && (lines.keepsWordsWhole || !mustKeepWordsWhole) ? fittingSize
                                                                                   : tooLargeSize) = size;
        }
        return fittingSize;
    };
    // Words are broken only if the characters would be too small to read otherwise.
    const int minReadableSize = std::min(maxFontSize, 10);
    const int wholeWordSize = largestSize(true);
    if (wholeWordSize >= minReadableSize) return wholeWordSize;
    const int brokenWordSize = largestSize(false);
    return std::max(brokenWordSize >= minReadableSize || wholeWordSize == 0 ? brokenWordSize : wholeWordSize,
                    1);
}

TextLayout::Lines TextLayout::Lines::breakIntoLines(const std::vector<ShapedGlyph>& shapedGlyphs, int size,
                                                    const TextSettings& settings) {
    const std::size_t fittingLineCount = maxLines(size, settings);
    const bool hasHeightForOneLine = fittingLineCount > 0 || settings.height <= 0;
    // At least one line is shown, even if it doesn't fit.
    const std::size_t maxLineCount = std::max<std::size_t>(fittingLineCount, 1);
    const float maxWidth = settings.width + 0.01f;  // so that a text fits into its own measured width
    Lines lines;
    Line line{};
    float pen = 0;
    Line lineOfWholeWords{};  // the current line, as it would be if it ended after its last whole word
    const auto closeLine = [&](const Line& closedLine, std::size_t nextGlyph) {
        lines.list.push_back(closedLine);
        line = {nextGlyph, nextGlyph, 0, false};
        lineOfWholeWords = line;
        pen = 0;
        lines.end = nextGlyph;
        lines.wholeTextFits = nextGlyph == shapedGlyphs.size() && hasHeightForOneLine;
        return lines.list.size() < maxLineCount;
    };

    // Blanks at the end of a paragraph count as part of its width: texts use them to make room for an icon.
    const auto endParagraph = [&](std::size_t end) {
        line.end = end;
        line.width = std::max(line.width, std::min(pen - settings.spacing.x, settings.width));
        line.endsParagraph = true;
    };

    for (std::size_t i = 0; i < shapedGlyphs.size(); ++i) {
        const ShapedGlyph& shapedGlyph = shapedGlyphs[i];
        if (shapedGlyph.isLineFeed) {
            endParagraph(i);
            if (!closeLine(line, i + 1)) return lines;
            continue;
        }
        const float width = shapedGlyph.advance * static_cast<float>(size);
        if (pen + width > maxWidth && !shapedGlyph.isWhiteSpace && i > line.begin) {
            const bool canBreakAfterWord = lineOfWholeWords.end > line.begin;
            if (!canBreakAfterWord) lines.keepsWordsWhole = false;
            const std::size_t nextGlyph = canBreakAfterWord ? lineOfWholeWords.end : i;
            if (!closeLine(canBreakAfterWord ? lineOfWholeWords : line, nextGlyph)) return lines;
            i = nextGlyph - 1;
            continue;
        }
        pen += width + settings.spacing.x;
        line.end = i + 1;
        if (!shapedGlyph.isWhiteSpace) line.width = pen - settings.spacing.x;
        if (shapedGlyph.canBreakAfter) lineOfWholeWords = line;
    }
    endParagraph(lines.end = shapedGlyphs.size());
    if (!shapedGlyphs.empty()) lines.list.push_back(line);
    lines.wholeTextFits = hasHeightForOneLine;
    return lines;
}

void TextLayout::placeCharacters(const std::vector<ShapedGlyph>& shapedGlyphs, const Lines& lines,
                                 const TextSettings& settings) {
    const auto size = static_cast<float>(ownFontSize);
    const float lineGap = defaultLineGap(lines.list.size(), ownFontSize, settings);
    const float lineDistance = lineHeight(ownFontSize, settings) + lineGap;
    for (const Lines::Line& line : lines.list) printedSize.x = std::max(printedSize.x, line.width);
    printedSize.y = std::max(lineDistance, 0.0f) * static_cast<float>(lines.list.size()) - lineGap;

    const float availableWidth = std::isfinite(settings.width) ? settings.width : printedSize.x;
    const float spareHeight =
        std::isfinite(settings.height) ? settings.height - printedSize.y + settings.spacing.y : 0;
    float lineMiddle = -size / 2 - spareHeight * settings.verticalAlignment;
    ownCharacters.reserve(lines.list.empty() ? 0 : lines.list.back().end);
    for (const Lines::Line& line : lines.list) {
        float pen = 0;
        // The extra width of each blank in a justified line, or of each character if the line has no blank.
        float extraWidth = 0;
        bool widensOnlySpaces = false;
        if (settings.alignment == TextAlignment::centre) pen = (availableWidth - line.width) / 2;
        if (settings.alignment == TextAlignment::right) pen = availableWidth - line.width;
        std::size_t end = line.end;
        while (end > line.begin && shapedGlyphs[end - 1].isWhiteSpace) --end;
        if (settings.alignment == TextAlignment::justified && !line.endsParagraph && end > line.begin + 1) {
            const auto blankCount =
                std::count_if(&shapedGlyphs[line.begin], &shapedGlyphs[end - 1],
                              [](const ShapedGlyph& shapedGlyph) { return shapedGlyph.isWhiteSpace; });
            widensOnlySpaces = blankCount > 0;
            extraWidth = (availableWidth - line.width) /
                         static_cast<float>(blankCount ? blankCount : end - line.begin - 1);
        }

        const float baseline = lineMiddle - usedFontFaces[0]->baseline() * size;
        for (std::size_t i = line.begin; i < line.end; ++i) {
            const ShapedGlyph& shapedGlyph = shapedGlyphs[i];
            const float width = shapedGlyph.advance * size;
            ownCharacters.push_back(
                {.position = {pen + shapedGlyph.xOffset * size, baseline + shapedGlyph.yOffset * size},
                 .lineMiddle = lineMiddle,
                 .width = width,
                 .utf16Index = text.utf16Indices[shapedGlyph.characterIndex],
                 .glyphIndex = shapedGlyph.glyphIndex,
                 .styleIndex = text.styleIndices[shapedGlyph.characterIndex],
                 .faceIndex = shapedGlyph.faceIndex});
            pen += width + settings.spacing.x;
            if (!widensOnlySpaces || shapedGlyph.isWhiteSpace) pen += extraWidth;
        }
        lineMiddle -= lineDistance;
    }
}

const std::string& TextLayout::linkAt(const Vector2& point) const {
    static const std::string noLink;
    const float halfLineHeight = static_cast<float>(ownFontSize) / 2;
    for (const Character& character : ownCharacters) {
        const int linkIndex = text.styles[character.styleIndex].linkIndex;
        if (linkIndex >= 0 && point.x >= character.position.x &&
            point.x < character.position.x + character.width &&
            std::abs(point.y - character.lineMiddle) <= halfLineHeight)
            return text.links[static_cast<std::size_t>(linkIndex)];
    }
    return noLink;
}

}  // namespace engine
