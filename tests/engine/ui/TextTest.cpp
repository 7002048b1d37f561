#include "engine/app/Files.h"
#include "engine/core/Error.h"
#include "engine/core/Text.h"
#include "engine/physics/BoxCollider.h"
#include "engine/ui/text/FontFace.h"
#include "engine/ui/text/GlyphAtlas.h"
#include "engine/ui/text/TextMeasure.h"
#include "tests/engine/ui/UiTest.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace engine {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

constexpr float unlimited = std::numeric_limits<float>::infinity();

TextSettings makeTextSettings(int size, float width = unlimited, float height = unlimited) {
    return {
        .font = {}, .size = size, .spacing = {}, .width = width, .height = height, .showsEllipsis = false};
}

/// The lines into which the text is broken, without blanks at their ends.
std::vector<std::string> linesOf(std::string_view text, const TextSettings& settings) {
    const std::u16string utf16Units = text::toUtf16Units(text);
    std::vector<std::u16string> lines;
    float currentLineMiddle = 1;
    const TextLayout layout(text, settings);
    for (const TextLayout::Character& character : layout.characters()) {
        if (std::exchange(currentLineMiddle, character.lineMiddle) != character.lineMiddle)
            lines.emplace_back();
        lines.back() += utf16Units[character.utf16Index];
    }
    std::vector<std::string> trimmedLines;
    for (const std::u16string& line : lines)
        trimmedLines.emplace_back(text::trim(text::fromUtf16Units(line)));
    return trimmedLines;
}

TEST(FormattedText, tagsForColoursStylesAndLinksAreReadFromTheText) {
    const FormattedText text = FormattedText::read("a[FF0000]b[0000ff]c[-]d[-]e[b]f[/b][url=shop/7]g[/url]h");
    EXPECT_EQ(text.characters, U"abcdefgh");
    EXPECT_THAT(text.utf16Indices, ElementsAre(0, 9, 18, 22, 26, 30, 47, 54));
    const auto styleAt = [&](std::size_t i) { return text.styles[text.styleIndices[i]]; };
    const Colour red{1, 0, 0, 1}, blue{0, 0, 1, 1};
    EXPECT_EQ(styleAt(1).colour, red);
    EXPECT_EQ(styleAt(2).colour, blue);
    EXPECT_EQ(styleAt(3).colour, red) << "[-] should restore the previous colour";
    EXPECT_EQ(styleAt(4).colour, std::nullopt);
    EXPECT_TRUE(styleAt(5).isBold && !styleAt(6).isBold);
    EXPECT_EQ(text.links.at(static_cast<std::size_t>(styleAt(6).linkIndex)), "shop/7");
    EXPECT_EQ(styleAt(7).linkIndex, -1);

    const FormattedText styledText = FormattedText::read("[i]a[u]b[/i][s]c[/u]d");
    const auto styleTagsOf = [&](std::size_t i) {
        const FormattedText::Style& style = styledText.styles[styledText.styleIndices[i]];
        return std::string(style.isItalic ? "i" : "") + (style.isUnderlined ? "u" : "") +
               (style.isStrikethrough ? "s" : "");
    };
    EXPECT_EQ(styledText.characters, U"abcd");
    EXPECT_EQ(styleTagsOf(0) + " " + styleTagsOf(1) + " " + styleTagsOf(2) + " " + styleTagsOf(3),
              "i iu us s");

    for (const char* malformedTag : {"[]", "[ff00]", "[gggggg]", "[ff0000", "[x][", "]["})
        EXPECT_EQ(FormattedText::read(malformedTag).characters, text::toCharacters(malformedTag));
    EXPECT_EQ(FormattedText::plain("[b]").characters, U"[b]");
}

TEST(TextLayout, linesBreakBetweenWordsOrChineseCharacters) {
    struct {
        const char* text;
        float width;  // in multiples of the font size
        std::vector<std::string> lines;
    } const cases[]{
        {"one two three", 4, {"one two", "three"}},
        {"one\n\ntwo", 9, {"one", "two"}},
        {"当前版本号", 2, {"当前", "版本", "号"}},
        {"ab当前cd", 3, {"ab当", "前cd"}},
        {"one 当前", 3, {"one 当", "前"}},
        {"当前one", 3, {"当前", "one"}},
        {"wwwwwwwww", 3, {"wwww", "wwww", "w"}},
        {"当", 0, {"当"}},
        // Punctuation stays on the line of its word if there is room.
        {"你好，世界", 2, {"你", "好，", "世界"}},
        {"他说（好）。", 3, {"他说", "（好）", "。"}},
        {"他说“好”吗", 3, {"他说", "“好”", "吗"}},
        {"升到50级！", 4, {"升到50", "级！"}},
        {"Hello！世界", 4, {"Hello！", "世界"}},
    };
    for (const auto& [text, width, lines] : cases)
        EXPECT_EQ(linesOf(text, makeTextSettings(20, width * 20)), lines) << text;
}

TEST(TextLayout, lineHeightIsFontSizePlusSpacingAndLinesThatDontFitAreOmitted) {
    TextSettings threeLineSettings = makeTextSettings(20);
    threeLineSettings.spacing = {0, 4.5f};
    EXPECT_EQ(TextLayout("a\nb\nc", threeLineSettings).size().y, 3 * 24.5f);
    EXPECT_EQ(TextLayout("", threeLineSettings).size(), Vector2());
    threeLineSettings.height = 50;
    EXPECT_THAT(linesOf("a\nb\nc", threeLineSettings), ElementsAre("a", "b"))
        << "the last line needs no space below it";
    threeLineSettings.height = 5;
    EXPECT_THAT(linesOf("a\nb\nc", threeLineSettings), ElementsAre("a"));
    threeLineSettings.height = unlimited;
    threeLineSettings.lineLimit = 1;
    EXPECT_THAT(linesOf("a\nb\nc", threeLineSettings), ElementsAre("a"));

    threeLineSettings = makeTextSettings(20, unlimited, 100);
    const auto lineDistance = [&] {
        const TextLayout layout("a\nb\nc", threeLineSettings);
        return layout.characters()[0].lineMiddle - layout.characters()[1].lineMiddle;
    };
    EXPECT_EQ(lineDistance(), 24) << "lines without spacing don't touch";
    EXPECT_EQ(TextLayout("a\nb\nc", threeLineSettings).size().y, 3 * 20 + 2 * 4);
    threeLineSettings.height = 62;
    EXPECT_EQ(lineDistance(), 21) << "lines should move closer together if there is little room";

    TextSettings spacedSettings = makeTextSettings(20);
    const float width = TextLayout("当前版本", spacedSettings).size().x;
    spacedSettings.spacing.x = 2.5f;
    EXPECT_FLOAT_EQ(TextLayout("当前版本", spacedSettings).size().x, width + 3 * 2.5f);
}

TEST(TextLayout, shortenedTextsEndInAnEllipsis) {
    struct {
        const char* text;
        std::size_t characterCount;  // how many are shown, including the dots
        bool hasEllipsis;
    } const cases[]{{"当前版本号", 4, true}, {"当前 版本号", 3, true}, {"当前版本", 4, false},
                    {"当\n前", 2, true},     {"当\n \n", 1, false},    {"", 0, false}};
    TextSettings lineSettings = makeTextSettings(20, 80);
    lineSettings.lineLimit = 1;
    lineSettings.showsEllipsis = true;
    const std::uint32_t ellipsisGlyph = TextLayout("…", lineSettings).characters()[0].glyphIndex;
    for (const auto& [text, characterCount, hasEllipsis] : cases) {
        const TextLayout layout(text, lineSettings);
        ASSERT_EQ(layout.characters().size(), characterCount) << text;
        EXPECT_EQ(characterCount > 0 && layout.characters().back().glyphIndex == ellipsisGlyph, hasEllipsis)
            << text;
        EXPECT_LE(layout.size().x, 80) << text;
    }
    lineSettings.width = 5;
    EXPECT_NE(TextLayout("当前", lineSettings).characters().back().glyphIndex, ellipsisGlyph)
        << "there is no room for the ellipsis";
}

TEST(TextLayout, textShrinksUntilAllItsWordsFit) {
    TextSettings shrinkingSettings = makeTextSettings(40, 100, 30);
    shrinkingSettings.shrinksToFit = true;
    const TextLayout buttonLayout("Confirm", shrinkingSettings);
    EXPECT_LE(buttonLayout.size().x, 100);
    EXPECT_LE(buttonLayout.fontSize(), 30);
    EXPECT_GT(buttonLayout.fontSize(), 15);
    EXPECT_EQ(TextLayout("OK", shrinkingSettings).fontSize(), 30)
        << "a single line should shrink to the available height";
    EXPECT_EQ(TextLayout("OK", makeTextSettings(20, 100, 30)).fontSize(), 20);
    shrinkingSettings.width = shrinkingSettings.height = 1;
    EXPECT_EQ(TextLayout("Confirm", shrinkingSettings).fontSize(), 1);

    TextSettings columnSettings = makeTextSettings(20, 100, 60);
    columnSettings.shrinksToFit = true;
    EXPECT_GE(TextLayout("Donaudampfschifffahrtsgesellschaft", columnSettings).fontSize(), 10)
        << "a long word should be broken before its characters become unreadably small";
}

TEST(TextLayout, textAlignmentAppliesToEachLine) {
    TextSettings blockSettings = makeTextSettings(20, 100);
    const auto firstLineEnds = [&](TextAlignment alignment) {
        blockSettings.alignment = alignment;
        const TextLayout layout("当前 版本号", blockSettings);
        const auto& characters = layout.characters();
        return std::pair(characters.front().position.x, characters[4].position.x + characters[4].width);
    };
    const auto [leftAlignedTextStart, leftAlignedTextEnd] = firstLineEnds(TextAlignment::left);
    EXPECT_EQ(leftAlignedTextStart, 0);
    EXPECT_LT(leftAlignedTextEnd, 90);
    const auto [rightAlignedTextStart, rightAlignedTextEnd] = firstLineEnds(TextAlignment::right);
    EXPECT_NEAR(rightAlignedTextEnd, 100, 0.01f);
    EXPECT_NEAR(firstLineEnds(TextAlignment::centre).first, rightAlignedTextStart / 2, 0.01f);
    const auto [justifiedTextStart, justifiedTextEnd] = firstLineEnds(TextAlignment::justified);
    EXPECT_EQ(justifiedTextStart, 0);
    EXPECT_NEAR(justifiedTextEnd, 100, 0.01f) << "the blank should grow until the line is full";

    // Normal blanks at the end of a line don't count for its width, but wide ones (U+3000) do: scripts use
    // them to make room for icons.
    EXPECT_EQ(TextLayout("　　", makeTextSettings(20)).size(), Vector2(40, 20));
    blockSettings.alignment = TextAlignment::right;
    EXPECT_NEAR(TextLayout("当前　\n当　", blockSettings).characters()[3].position.x, 60, 0.01f);
    EXPECT_NEAR(TextLayout("当前版本号　", blockSettings).characters()[0].position.x, 0, 0.01f)
        << "a wide blank that doesn't fit shouldn't move the line";
}

class LabelTest : public UiTest {
protected:
    Label& label = makeLabel(panel.object(), "");
};

TEST_F(LabelTest, aLabelsSizeIsUpdatedAsSoonAsItsTextIsSet) {
    auto& collider = label.object().add<BoxCollider>();
    label.resizesCollider(true);
    label.overflow(Label::Overflow::resizeFreely);
    label.fontSize(16);
    label.spacing({0, 4});
    label.text("当前\n版本号");
    EXPECT_EQ(label.width(), 48);
    EXPECT_EQ(label.height(), 40);
    EXPECT_EQ(collider.size(), Vector3(48, 40, 0));
    EXPECT_EQ(label.printedSize(), Vector2(48, 40));

    label.overflow(Label::Overflow::resizeHeight);
    label.size(20, 7);
    EXPECT_EQ(label.width(), 20);
    EXPECT_EQ(label.height(), 5 * 20);
    label.lineLimit(2);
    EXPECT_EQ(label.height(), 2 * 20);
    label.overflow(Label::Overflow::clamp);
    label.size(50, 30);
    EXPECT_EQ(label.height(), 30);
}

TEST_F(LabelTest, anyTextCanBeMeasuredInTheStyleOfALabel) {
    label.size(100, 60);
    label.pivot(Pivot::upperLeft);
    label.fontSize(20);
    textMeasure::writeLike(label);
    label.fontSize(99);
    EXPECT_EQ(textMeasure::size("当前"), Vector2(40, 20));
    // The emoji counts as two characters in `index`. Tags like "[b]" and line breaks have no entry in
    // `characterPositions`.
    const auto positions = textMeasure::characterPositions("当[b]😀[/b]\n 前");
    ASSERT_EQ(positions.size(), 4);
    EXPECT_EQ(positions[0].left, Vector2(0, -10));
    EXPECT_EQ(positions[0].right, Vector2(20, -10));
    EXPECT_EQ(positions[1].index, 4);
    EXPECT_EQ(positions[2].index, 11);
    EXPECT_EQ(positions[3].index, 12);
    EXPECT_EQ(positions[3].left.y, -34);
}

TEST_F(LabelTest, aLabelFindsTheLinkAtAGivenPoint) {
    label.text("see [url=http://a.b/c]当前[/url].");
    label.pivot(Pivot::left);
    label.size(200, 20);
    const float linkStart = textMeasure::size("see ").x;
    const auto linkAtPoint = [&](float x, float y) {
        return label.linkAt(label.transform().pointToWorld({x, y, 0}));
    };
    textMeasure::writeLike(label);
    EXPECT_EQ(linkAtPoint(textMeasure::size("see .").x, 3), "http://a.b/c");
    EXPECT_EQ(linkAtPoint(linkStart / 2, 3), "");
    EXPECT_EQ(linkAtPoint(linkStart + 10, 15), "");
}

TEST_F(LabelTest, neighbouringCharactersShareOneUnderline) {
    const auto vertexCountOf = [&](const char* text) {
        label.text(text);
        runFrame();
        return label.drawCall()->mesh.shape().vertices.size();
    };
    EXPECT_EQ(vertexCountOf("ab cd"), 4 * 4);
    EXPECT_EQ(vertexCountOf("a[u]b c[/u]d"), 4 * 5);
    EXPECT_EQ(vertexCountOf("[u]a[s]b[/u]c[/s]d"), 4 * (4 + 2 + 2));
}

TEST_F(LabelTest, labelsAcceptVeryLongAndMalformedTexts) {
    std::string longText;
    for (int i = 0; i < 100'000; ++i) longText += i % 10 == 9 ? " " : i % 7 ? "a" : "中";
    std::string unclosedTags;
    for (int i = 0; i < 20'000; ++i) unclosedTags += "[ff0000][b][url=";
    for (const std::string& text : {longText, unclosedTags, std::string("\xE4\xBD [b\xFF\xC0\x80 \xF0\x9F"),
                                    std::string("\0a\r\n\t\x7F", 6), std::string("\U0010FFFD\U000E0001")}) {
        for (const auto overflow : {Label::Overflow::shrink, Label::Overflow::clamp,
                                    Label::Overflow::resizeFreely, Label::Overflow::resizeHeight}) {
            label.size(300, 100);
            label.overflow(overflow);
            label.text(text);
            runFrame();
        }
    }
    EXPECT_THAT(loggedLines, IsEmpty());
}

TEST_F(LabelTest, theBuiltInFontReplacesMissingGlyphsAndDestroyedFonts) {
    EXPECT_THROW(FontFile("broken", "no font"), FormatError);
    auto& latinFontFile = Asset::giveToEngine(std::make_unique<FontFile>("latin", files::read(LATIN_FONT)));
    Font& font = makeObject("latin", root).add<Font>();
    font.file = latinFontFile;
    label.font(font);
    label.text("a中");
    label.overflow(Label::Overflow::resizeFreely);
    runFrame();
    const TextLayout layout(label.text(), label.settings());
    ASSERT_EQ(layout.characters().size(), 2);
    EXPECT_NE(layout.characters()[0].faceIndex, layout.characters()[1].faceIndex)
        << "the built-in font should draw the character that the other font lacks";
    EXPECT_EQ(layout.characters()[0].position.y, layout.characters()[1].position.y)
        << "characters of both fonts should be on the same line";
    font.file->destroy();
    font.object().destroy();
    runFrame();
    label.colour({1, 0, 0, 1});
    runFrame();
    label.text("b");
    runFrame();
    EXPECT_THAT(loggedLines, IsEmpty());
}

TEST_F(LabelTest, visibleGlyphsStayCorrectWhenTheGlyphAtlasGrows) {
    label.overflow(Label::Overflow::resizeFreely);
    label.text("x");
    runFrame();
    const auto uv = [&] { return label.drawCall()->mesh.shape().vertices[0].uv; };
    const Vector2 previousUv = uv();
    Label& longLabel = makeLabel(panel.object(), "");
    longLabel.overflow(Label::Overflow::resizeFreely);
    std::string longText;
    for (char32_t character = 0x4E00; character < 0x4E00 + 2000; ++character)
        longText += text::fromCharacter(character);
    longLabel.fontSize(30);
    longLabel.text(longText);
    runFrame();
    EXPECT_EQ(GlyphAtlas::getInstance().texture()->width(), 2048);
    EXPECT_EQ(uv(), previousUv / 2.0f)
        << "the glyphs should be updated in the frame in which the atlas grows";
}

TEST_F(LabelTest, unusedGlyphsMakeRoomForNewOnesInTheAtlas) {
    label.overflow(Label::Overflow::resizeFreely);
    label.fontSize(250);
    for (char32_t firstCharacter = 0x4E00; firstCharacter < 0x4E00 + 200; firstCharacter += 20) {
        std::string text;
        for (char32_t character = firstCharacter; character < firstCharacter + 20; ++character)
            text += text::fromCharacter(character);
        label.text(text);
        for (int i = 0; i < 600; ++i) runFrame();
        EXPECT_EQ(label.drawCall()->mesh.shape().vertices.size(), 20 * 4);
    }
    EXPECT_LE(GlyphAtlas::getInstance().texture()->width(), 2048);
}

TEST_F(LabelTest, missingGlyphsAppearWhenTheGlyphAtlasHasRoomAgain) {
    Label& longLabel = makeLabel(panel.object(), "");
    longLabel.overflow(Label::Overflow::resizeFreely);
    longLabel.fontSize(250);
    std::string longText;
    for (char32_t character = 0x4E00; character < 0x4E00 + 400; ++character)
        longText += text::fromCharacter(character);
    longLabel.text(longText);
    runFrame();
    label.overflow(Label::Overflow::resizeFreely);
    label.fontSize(249);
    label.text("龍");
    runFrame();
    longLabel.destroy();
    runFrame();
    const auto vertexCount = [&] { return label.drawCall()->mesh.shape().vertices.size(); };
    ASSERT_EQ(vertexCount(), 0) << "the glyph should be missing while the glyph atlas is full";
    for (int i = 0; i < 600; ++i) runFrame();
    EXPECT_EQ(vertexCount(), 4);
}

TEST_F(LabelTest, shadowsAndOutlinesLieBehindTheGlyphs) {
    label.pivot(Pivot::upperLeft);
    label.text("[00ff00]中");
    label.colour({1, 1, 1, 0.5f});
    label.effect(Label::Effect::shadow);
    label.effectColour({1, 0, 0, 1});
    label.effectDistance({1.3f, 2});
    runFrame();
    const auto& vertices = label.drawCall()->mesh.shape().vertices;
    ASSERT_EQ(vertices.size(), 2 * 4);
    EXPECT_EQ(vertices[0].colour, PackedColour(Colour{1, 0, 0, 0.5f}));
    EXPECT_EQ(vertices[4].colour, PackedColour(Colour{0, 1, 0, 0.5f}));
    EXPECT_EQ(vertices[0].position - vertices[4].position, Vector3(1, -2, 0))
        << "the distance of the shadow should be rounded to whole pixels";

    label.effectDistance({2, 2});
    for (const auto outline : {Label::Effect::outline, Label::Effect::outline8}) {
        label.effect(outline);
        runFrame();
        ASSERT_EQ(vertices.size(), 2 * 4);
        EXPECT_EQ(vertices[0].position - vertices[4].position, Vector3(-2, -2, 0))
            << "the outline should be wider than the glyph on all sides";
        EXPECT_EQ(vertices[2].position - vertices[6].position, Vector3(2, 2, 0));
    }
}

}  // namespace
}  // namespace engine
