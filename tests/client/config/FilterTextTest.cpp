#include "client/config/ConfigManager.h"
#include "client/config/FilterText.h"
#include "client/config/LanUtil.h"
#include "client/config/tables/RoleConfigData.h"
#include "engine/core/Log.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <string>
#include <vector>

namespace client {
namespace {

FilterMsg makeWordFilter(const std::vector<std::string>& words) {
    FilterMsg filter;
    filter.CreateRegExpStr(words);
    return filter;
}

TEST(FilterMsg, eachForbiddenWordIsReplacedByAStar) {
    const struct {
        std::vector<std::string> words;
        const char* text;
        const char* masked;
    } cases[]{
        {{"ab", "ac", "b"}, "xaby", "x*y"},
        {{"ab", "b"}, "bab", "*a*"},
        {{"坏话", "😀😀"}, "一句坏话😀😀😀。坏话", "一句**😀。*"},
        {{"Damn"}, "damn", "damn"},
        {{"a.c", "x|yz"}, "abc xyz", "* **"},
        {{"", "ab"}, "", ""},
        {{"ab"}, "**", "**"},
        // A word that isn't a valid regular expression is taken literally. The other words still work.
        {{"(x)", "(y"}, "(x) x (y", "* x *"},
        {{"+1", "+2", "+"}, "a+1+2+3", "a***3"},
        {{"[a", "[b]"}, "[a] [b]", "*] [*]"},
        {{"a\\", "ab"}, "ab a\\", "* *"},
        {{"x?y"}, "xy", "*"},
        // An expression may match the empty text. Such matches don't count.
        {{"ab|", "ac", "a*"}, "ab ac b", "* *c b"},
    };
    for (const auto& c : cases) {
        const FilterMsg filter = makeWordFilter(c.words);
        EXPECT_EQ(filter.GetFilterStr(c.text), c.masked) << c.text;
        EXPECT_EQ(filter.Validate(c.text), std::string(c.text) != c.masked) << c.text;
    }
}

TEST(FilterMsg, aWordPatternThatTakesTooLongIsSkipped) {
    std::string loggedText;
    engine::log::startListening([&](const engine::LogLine& line) { loggedText += line.text; });
    const FilterMsg filter = makeWordFilter({"a*a*a*a*a*a*a*a*b", "ad"});
    const std::string text(300, 'a');
    EXPECT_EQ(filter.GetFilterStr(text + " ad"), text + " *")
        << "the other forbidden words must still be replaced";
    EXPECT_THAT(loggedText, testing::HasSubstr("takes too long"));
}

TEST(FilterText, textsAndNamesHaveDifferentForbiddenWords) {
    for (const auto& [name, word] : {std::pair("role", "damn"), std::pair("roleName", "admin")}) {
        const auto table = engine::make<RoleConfigData>();
        table->list = {word};
        ConfigManager::getInstance().configs[name] = table;
    }
    EXPECT_EQ(LanUtil::getFilterStr("damn admin"), "* admin");
    EXPECT_EQ(LanUtil::getFilterStr("damn admin", 1), "damn *");
    EXPECT_EQ(LanUtil::getFilterStr("damn admin", 2), std::nullopt);
    EXPECT_FALSE(LanUtil::isIncludeInvalidWord("admin"));
    EXPECT_TRUE(LanUtil::isIncludeInvalidName("admin"));
    EXPECT_TRUE(LanUtil::isIncludeInvalidName("damn"));

    const FilterText& filter = FilterText::GetInstance();
    EXPECT_TRUE(filter.IsInvalid("a b", true, FilterText::ROLE));
    EXPECT_FALSE(filter.IsInvalid("a b", false, FilterText::ROLE));
    EXPECT_FALSE(filter.IsInvalid("damn it", true, -1));
}

}  // namespace
}  // namespace client
