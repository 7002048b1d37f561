#include "client/config/LanUtil.h"
#include "client/config/LangDefine.h"
#include "engine/core/Error.h"

#include <gtest/gtest.h>

namespace client {
namespace {

using engine::Value;

TEST(LanUtil, aMissingTextIsShownAsItsNumber) {
    EXPECT_EQ(LanUtil::getValue(12345), "");  // the language table isn't loaded yet
    const auto language = engine::make<LangConfigData>();
    language->lanDic = {{7, "seven"}, {578, "not the version"}};
    ConfigManager::getInstance().configs["lang"] = language;
    EXPECT_EQ(LanUtil::getValue(7), "seven");
    EXPECT_EQ(LanUtil::getValue("7"), "seven");
    EXPECT_EQ(LanUtil::getValue(12345), "12345");
    EXPECT_EQ(LanUtil::getValue(578), "1011");
    EXPECT_THROW(LanUtil::getValue("seven"), engine::Error);
}

TEST(LanUtil, placeholdersInTextsAreReplacedOneAfterAnother) {
    EXPECT_EQ(LanUtil::formateStr({"{1} and {1}, not {2}", "a"}), "a and a, not {2}");
    EXPECT_EQ(LanUtil::formateStr({"{1}", "{2}", "b"}), "b");
    EXPECT_EQ(LanUtil::formateStr(std::vector<std::string>{}), "");
    EXPECT_EQ(LanUtil::formateStr("{0}-{1}", engine::ValueList{7, "z"}), "7-z");
    EXPECT_EQ(LanUtil::formateStr("{0}-{1}", engine::ValueList{7, nullptr}), "");
    EXPECT_EQ(LanUtil::formateStr("{hp} of {max}",
                                  engine::OrderedMap<std::string, Value>{{"hp", 5}, {"max", nullptr}}),
              "5 of {max}");
    EXPECT_EQ(
        LanUtil::formateStr("{a}", engine::OrderedMap<std::string, std::string>{{"a", "{b}"}, {"b", "c"}}),
        "c");
    EXPECT_EQ(LanUtil::StringProfile({"a", "", "b"}), "ab");
}

TEST(LanUtil, aChineseCharacterCountsAsTwoLatinOnes) {
    const std::pair<const char*, int> widths[] = {{"", 0},       {"ab", 2},     {"\u4f60\u597d", 4},
                                                  {"\u00fe", 1}, {"\u00ff", 2}, {"\U0001F600", 4}};
    for (const auto& [text, width] : widths) EXPECT_EQ(LanUtil::getStrLen(text), width) << text;
    EXPECT_TRUE(LanUtil::isNumber(""));
    EXPECT_TRUE(LanUtil::isNumber("12\u2163"));
    EXPECT_FALSE(LanUtil::isNumber("12a"));
    EXPECT_EQ(LanUtil::toHexString("\x0A\xFF"), "0AFF");
}

TEST(LanUtil, equalsSignsInValuesFromTheSdkArePreserved) {
    const auto values = LanUtil::decodeSdkString("a=1&token=YWJjZA==&junk&&a=3&empty=");
    const engine::OrderedMap<std::string, std::string> expected{
        {"a", "3"}, {"token", "YWJjZA=="}, {"empty", ""}};
    EXPECT_EQ(values, expected);
    EXPECT_TRUE(LanUtil::decodeSdkString("").empty());
}

TEST(LangDefine, builtInTextsAreAvailableBeforeAnyTableIsLoaded) {
    EXPECT_EQ(LangDefine::getValue(1), "确认");
    EXPECT_EQ(LangDefine::getValue(12), "资源更新...{1}%");
    EXPECT_EQ(LangDefine::getValue(25), "");
    EXPECT_EQ(LangDefine::getValue(100000), "");
}

}  // namespace
}  // namespace client
