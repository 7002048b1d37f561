#include "client/config/FontConfig.h"
#include "client/config/JsonUtil.h"
#include "client/config/StringCache.h"
#include "engine/app/Platform.h"
#include "engine/core/Error.h"

#include <gtest/gtest.h>

namespace client {
namespace {

TEST(StringCache, stringCacheKeepsTheFirstTextOfEachKey) {
    engine::platform(engine::Platform::android);
    StringCache& cache = StringCache::getInstance();
    EXPECT_EQ(cache.getCacheString("key", StringCache::LINK_STR_NONE, {"first"}), "first");
    EXPECT_EQ(cache.getCacheString("key", StringCache::LINK_STR_Profile, {"a", "b"}), "first");
    // The numeric key is type * 1000 + subType.
    EXPECT_EQ(cache.getCacheString(1, 5, StringCache::LINK_STR_Profile, {"a", "b"}), "ab");
    EXPECT_EQ(cache.getCacheString(0, 1005, StringCache::LINK_STR_NONE, {"c"}), "ab");
    EXPECT_EQ(cache.getCacheString("audio", StringCache::LINK_AUDIO_URL, {"door"}), "/audio/door.ab");
    EXPECT_EQ(cache.getCacheString("image", StringCache::LINK_IMG_URL, {"door.png"}), "/images/door.png");
    EXPECT_EQ(cache.getNumStr(-42), "-42");

    cache.resetString("key", "sub", "unknown");
    EXPECT_FALSE(cache.checkInDstr("key", "sub"));
    EXPECT_EQ(cache.getCacheString("key", "sub", StringCache::LINK_STR_Format, {"{1}!", "hi"}), "hi!");
    cache.resetString("key", "sub", "bye");
    EXPECT_EQ(cache.getCacheString("key", "sub", StringCache::LINK_STR_NONE, {"again"}), "bye");
}

TEST(JsonUtil, jsonValuesAreFoundByAPathOfNamesAndIndexes) {
    const auto json =
        engine::Json::read(R"({"a":[{"b":"42"}], "size":7, "half":0.5, "name":"x", "none":null})");
    EXPECT_EQ(JsonUtil::getInt(json, "a.0.b"), 42);
    EXPECT_EQ(JsonUtil::getInt64(json, "size"), 7);
    EXPECT_EQ(JsonUtil::getFloat(json, "half"), 0.5f);
    EXPECT_EQ(JsonUtil::getString(json, "size"), "7");
    for (const char* path : {"a.5", "a.-1", "a.b", "a.0.b.c", "nothing", "none", ""}) {
        EXPECT_TRUE(JsonUtil::getMiniObject(json, path).isNull()) << path;
        EXPECT_EQ(JsonUtil::getInt(json, path), 0) << path;
        EXPECT_EQ(JsonUtil::getString(json, path), "") << path;
    }
    EXPECT_THROW(JsonUtil::getInt(json, "half"), engine::Error);
    EXPECT_THROW(JsonUtil::getInt(json, "name"), engine::Error);
}

TEST(FontConfig, eachGradeOfItemsHasItsOwnColour) {
    EXPECT_EQ(FontConfig::PROP_COLORS_STR[7], "f42a2a");
    EXPECT_EQ(FontConfig::PROP_COLORS[12], FontConfig::Red_Text);
}

}  // namespace
}  // namespace client
