#include "engine/core/Error.h"
#include "engine/core/Json.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <limits>

namespace engine {
namespace {

using testing::ElementsAre;
using testing::Pair;

TEST(OrderedMap, anOrderedMapKeepsTheOrderOfInsertion) {
    OrderedMap<std::string, int> map{{"b", 1}, {"a", 2}};
    map["c"] = 3;
    map.set("b", 4);
    EXPECT_TRUE(map.remove("a"));
    EXPECT_FALSE(map.remove("a"));
    map["a"] = 5;
    EXPECT_THAT(map, ElementsAre(Pair("b", 4), Pair("c", 3), Pair("a", 5)));

    int& valueOfC = map["c"];
    OrderedMap<std::string, int> copy = map;
    for (int i = 0; i < 1000; ++i) map[std::to_string(i)] = i;
    map.remove("b");
    valueOfC = 7;
    EXPECT_EQ(*map.find("c"), 7) << "a reference to an entry must stay valid while the map changes";
    EXPECT_THAT(copy, ElementsAre(Pair("b", 4), Pair("c", 3), Pair("a", 5)));

    const OrderedMap<std::string, int> moved = std::move(copy);
    EXPECT_EQ(*moved.find("a"), 5);
    copy = moved;
    EXPECT_EQ(copy, moved);
    EXPECT_EQ((OrderedMap<int, int>{{2, 3}}.find(2) != nullptr), true);
}

TEST(Json, missingJsonValuesAreNullAtAnyDepth) {
    const Json json = Json::read(R"({"code": 1, "data": {"list": [5, null]}, "none": null, "code": "2"})");
    EXPECT_EQ(json["code"].toInt32(), 2) << "of two members with the same name, the later one must be used";
    EXPECT_EQ(json["data"]["list"][0].toText(), "5");
    EXPECT_TRUE(json["data"]["list"][7]["x"][std::size_t{0}].isNull());
    EXPECT_TRUE(json["code"]["x"].isNull());
    EXPECT_EQ(json["no"].toInt32(7), 7);
    EXPECT_EQ(json["none"].toText("nosdk"), "nosdk");
    EXPECT_TRUE(json.has("none"));
    EXPECT_FALSE(json.has("no"));
    EXPECT_EQ(json.write(), R"({"code":"2","data":{"list":[5,null]},"none":null})")
        << "members must be written in their original order";
}

TEST(Json, jsonValuesConvertBetweenNumbersTextsAndBooleans) {
    const Json json =
        Json::read(R"([9007199254740993, "42", 1.50, true, "TRUE", 18446744073709551615, 1e3, "x"])");
    EXPECT_EQ(json[0].toInt64(), 9007199254740993);
    EXPECT_THROW(json[0].toInt32(), FormatError);
    EXPECT_EQ(json[1].toInt32(), 42);
    EXPECT_EQ(json[2].toText(), "1.5");
    EXPECT_THROW(json[2].toInt32(), FormatError);
    EXPECT_EQ(json[2].toFloat(), 1.5f);
    EXPECT_EQ(json[3].toText(), "True");
    EXPECT_THROW(json[3].toInt32(), FormatError);
    EXPECT_TRUE(json[4].toBoolean());
    EXPECT_EQ(json[5].toText(), "18446744073709551615");
    EXPECT_THROW(json[5].toInt64(), FormatError);
    EXPECT_EQ(json[6].toInt32(), 1000);
    EXPECT_THROW(json[7].toBoolean(), FormatError);
    EXPECT_THROW(Json::read("[123456789012345678901234567890]")[0].toInt64(), FormatError);
}

TEST(Json, jsonStaysTheSameWhenWrittenAndReadAgain) {
    Json json;
    json.set("text", "\"\\\n\x01é😀").set("float", 0.1f).set("big", std::numeric_limits<std::uint64_t>::max());
    json.set("list", Json::List{1, -2.5, true, nullptr})
        .set("empty", Json::Members())
        .set("none", Json::List());
    const std::string text =
        R"({"text":"\"\\\n\u0001é😀","float":0.1,"big":18446744073709551615,"list":[1,-2.5,true,null],"empty":{},"none":[]})";
    EXPECT_EQ(json.write(), text);
    EXPECT_EQ(Json::read(text), json);
    EXPECT_EQ(Json("\xFF").write(), "\"\uFFFD\"");
    EXPECT_EQ(Json(std::numeric_limits<double>::infinity()).write(), "null");
    EXPECT_EQ(Json::read("\uFEFF\"\xFF\"").toText(), "\uFFFD");

    Json copy = json;
    copy.set("float", 2);
    EXPECT_EQ(json["float"].toFloat(), 0.1f) << "a change of the copy must not change the original";
}

TEST(Json, errorsAboutInvalidJsonNeverContainItsText) {
    for (const char* text : {"", " ", "{", "{\"a\":}", "[1,]", "{} x", "nope", "{'a':1}", "[1e999]"})
        EXPECT_THROW(Json::read(text), FormatError) << text;
    EXPECT_THROW(Json::read(std::string(100'000, '[')), FormatError);
    EXPECT_EQ(Json::read(std::string(400, '[') + std::string(400, ']')).write().size(), 800u);
    try {
        Json::read(R"({"key": "secret" "salt"})");
        FAIL();
    } catch (const FormatError& error) {
        EXPECT_THAT(error.what(), testing::Not(testing::HasSubstr("s")));
    }
}

}  // namespace
}  // namespace engine
