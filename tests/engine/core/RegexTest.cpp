#include "engine/core/Error.h"
#include "engine/core/Regex.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace engine {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

TEST(Regex, aRegexFindsAndReplacesUnicodeText) {
    const Regex tag(R"(\[\w*=*\w*-*\])");
    EXPECT_THAT(tag.findAll("😀[颜色=红]字[-]"), ElementsAre(Regex::Match{2, 6}, Regex::Match{9, 3}));
    EXPECT_EQ(tag.replaceAll("😀[颜色=红]字[-]", "$1"), "😀$1字$1");
    EXPECT_EQ(tag.replaceAll("none", "x"), "none");
    EXPECT_EQ(Regex("ab|b").replaceAll("bab", "*"), "**");
    EXPECT_THAT(Regex("ab").findAll("AB"), IsEmpty());
}

TEST(Regex, invalidRegexPatternsAreRefused) {
    for (const char* pattern : {"+1", "(", "[a", "\\"}) EXPECT_THROW(Regex{pattern}, FormatError) << pattern;
    EXPECT_EQ(Regex("\\+1").replaceAll("a+1", "*"), "a*");
}

TEST(Regex, aRegexMayContainThousandsOfWords) {
    std::string words = "word";
    for (int i = 0; i < 20'000; ++i) words += "|w" + std::to_string(i * 7919 % 1'000'000) + "字";
    const Regex filter(words);
    std::string text(200, 'w');
    EXPECT_THAT(filter.findAll(text), IsEmpty());
    EXPECT_EQ(filter.replaceAll(text + "7919字", "*"), std::string(199, 'w') + "*");
}

TEST(Regex, aRegexSearchThatTakesTooLongThrows) {
    EXPECT_THROW(Regex("(a+)+b").findAll(std::string(60, 'a')), Error);
    EXPECT_THROW(Regex("(a|b)*c").findAll(std::string(5'000'000, 'a')), Error)
        << "a search in a very long text must throw instead of exhausting the stack";
}

}  // namespace
}  // namespace engine
