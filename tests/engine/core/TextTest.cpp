#include "engine/core/Encoding.h"
#include "engine/core/Error.h"
#include "engine/core/Text.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace engine {
namespace {

using testing::ElementsAre;

TEST(Text, sliceCountsUtf16UnitsButNeverSplitsACharacter) {
    const std::string text = "a字😀é";  // 1, 1, 2 and 1 units of UTF-16
    EXPECT_EQ(text::length(text), 5u);
    EXPECT_EQ(text::slice(text, 0, 2), "a字");
    EXPECT_EQ(text::slice(text, 0, 3), "a字") << "an emoji must be left out if the slice ends inside it";
    EXPECT_EQ(text::slice(text, 3, 1), "😀") << "an emoji must be whole if the slice begins inside it";
    EXPECT_EQ(text::slice(text, 4), "é");
    EXPECT_EQ(text::slice(text, 9, 9), "");
    for (std::size_t unit : {0u, 1u, 2u, 4u, 5u})
        EXPECT_EQ(text::utf16Offset(text, text::byteOffset(text, unit)), unit);
    EXPECT_EQ(text::fromUtf16Units(text::toUtf16Units(text)), text);
    EXPECT_EQ(text::toCharacters(text), U"a字😀é");
}

TEST(Text, invalidUtf8IsReadAsReplacementCharacters) {
    const struct {
        std::string_view bytes;
        std::string_view expectedText;
    } cases[] = {
        {"a\xFF", "a\uFFFD"},
        {"\xE5\xAD", "\uFFFD"},                    // the last byte is missing
        {"\xF0\x9F\x98", "\uFFFD"},                // the last byte is missing
        {"\xC0\xAF", "\uFFFD\uFFFD"},              // a "/" in two bytes instead of one
        {"\xED\xA0\x80x", "\uFFFD\uFFFD\uFFFDx"},  // half of a surrogate pair
    };
    for (const auto& [bytes, expectedText] : cases) {
        EXPECT_EQ(fromUtf8(bytes), expectedText);
        EXPECT_EQ(text::length(bytes), text::length(expectedText));
        for (std::size_t unit = 0; unit < 5; ++unit)
            EXPECT_EQ(fromUtf8(text::slice(bytes, unit)), text::slice(expectedText, unit));
    }
}

TEST(Text, textComparisonCanIgnoreCase) {
    EXPECT_TRUE(text::equalIgnoringCase("BagWin ÉЖ", "bagwin éж"));
    EXPECT_FALSE(text::equalIgnoringCase("bag", "bagWin"));
    EXPECT_LT(text::compareIgnoringCase("a", "B"), 0);
    EXPECT_GT(text::compareIgnoringCase("ab", "A"), 0);
    EXPECT_EQ(text::toLowerCase("FX.SHADER É"), "fx.shader é");

    text::MapIgnoringCase<int> scripts;
    scripts["BagWin"] = 1;
    scripts["BAGWIN"] = 2;
    EXPECT_EQ(scripts.size(), 1u);
    EXPECT_EQ(scripts.find(std::string_view("bagwin"))->second, 2);
}

TEST(Text, isNumberAcceptsNumbersOfAllWritingSystems) {
    for (const char32_t number : {U'7', U'٣', U'Ⅷ', U'½'})
        EXPECT_TRUE(text::isNumber(number)) << static_cast<int>(number);
    for (const char32_t nonNumber : {U'a', U'字', U'-', U' ', char32_t{0xD83D}, char32_t{0x110000}})
        EXPECT_FALSE(text::isNumber(nonNumber)) << static_cast<int>(nonNumber);
}

TEST(Text, textIsSplitTrimmedAndReplaced) {
    EXPECT_THAT(text::split("a,,b", ","), ElementsAre("a", "", "b"));
    EXPECT_THAT(text::split("", ","), ElementsAre(""));
    EXPECT_THAT(text::split("a--b-", "--"), ElementsAre("a", "b-"));
    EXPECT_THAT(text::split("ab", ""), ElementsAre("ab"));
    EXPECT_EQ(text::trim(" \t a b\u3000\n"), "a b");
    EXPECT_EQ(text::trim("\u3000 "), "");
    EXPECT_EQ(text::replaceAll("aaa", "a", "aa"), "aaaaaa");
    EXPECT_EQ(text::replaceAll("abc", "", "x"), "abc");
    EXPECT_EQ(text::replaceAll("xx", "x", ""), "");
}

TEST(Encoding, textIsConvertedToUtf16AndGb2312) {
    EXPECT_EQ(toUtf16le("é😀"), std::string_view("\xE9\x00\x3D\xD8\x00\xDE", 6));
    EXPECT_EQ(fromUtf16le(toUtf16le("é😀字")), "é😀字");
    EXPECT_EQ(fromUtf16le("a"), "\uFFFD");
    EXPECT_EQ(toGb2312("中a😀"),
              "\xD6\xD0"
              "a?");
    EXPECT_EQ(withoutByteOrderMark("\uFEFFtext"), "text");
}

TEST(Encoding, bytesConvertToBase64AndHexAndBack) {
    const struct {
        std::string_view bytes;
        std::string_view base64;
    } cases[] = {{"", ""},
                 {"f", "Zg=="},
                 {"fo", "Zm8="},
                 {"foo", "Zm9v"},
                 {"\xFB\xFF\xFE"
                  "b",
                  "+//+Yg=="}};
    for (const auto& [bytes, base64] : cases) {
        EXPECT_EQ(toBase64(bytes), base64);
        EXPECT_EQ(fromBase64(base64), bytes);
    }
    EXPECT_EQ(fromBase64("Zm\r\n9v "), "foo");
    for (const char* invalidBase64 :
         {"Z", "Zg", "Zg=", "=Zg=", "Z===", "Zg==Zg==", "Zg=v", "Zm9v=", "Zm-_", "Zm9\xFF"})
        EXPECT_THROW(fromBase64(invalidBase64), FormatError) << invalidBase64;

    EXPECT_EQ(toHex("\x0A\xFF"), "0aff");
    EXPECT_EQ(toUpperHex("\x0A\xFF"), "0AFF");
    EXPECT_EQ(fromHex("0aFF"), "\x0A\xFF");
    for (const char* invalidHex : {"0", "0g", "0x", "-1"})
        EXPECT_THROW(fromHex(invalidHex), FormatError) << invalidHex;
}

}  // namespace
}  // namespace engine
