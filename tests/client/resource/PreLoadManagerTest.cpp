#include "client/core/MsgUtil.h"
#include "client/data/PlayerData.h"
#include "client/data/RoleData.h"
#include "client/resource/loader/PreLoadManager.h"
#include "tests/client/resource/LoaderTest.h"

namespace client {
namespace {

using testing::ElementsAre;

class PreLoadManagerTest : public LoaderTest {
protected:
    void listenTo(const std::string& name) {
        MsgUtil::addEventListener(name, [this, name](const engine::Value& path) {
            notifications.push_back(name + " " + *path.asText());
        });
    }

    PreLoadManager& preloads = PreLoadManager::getInstance();
};

TEST_F(PreLoadManagerTest, aPreloadedPictureStaysInTheCacheForThreeMinutes) {
    storeResource("/images/a.png", engine::Image(1, 1).encodePng());
    preloads.preLoadImage("/images/a.png");
    waitUntil([this] { return loader.hasResource("/images/a.png"); });
    tick();
    tick(170);
    EXPECT_TRUE(loader.hasResource("/images/a.png"));
    tick(150);
    EXPECT_FALSE(loader.hasResource("/images/a.png"));
}

TEST_F(PreLoadManagerTest, anEventIsRaisedWhenAPreloadedFileIsReady) {
    listenTo("first");
    listenTo("second");
    storeResource("/a.txt", "x");
    // The file is already being loaded as another type. The events must be raised all the same.
    loader.LoadMpt("/a.txt", {});
    for (const char* event : {"first", "second", "first", ""})
        preloads.preLoadData(LoadFileType::TXT, "/a.txt", 0, event);
    waitUntil([this] { return notifications.size() == 2; });
    tick();
    EXPECT_THAT(notifications, ElementsAre("second /a.txt", "first /a.txt"));
}

TEST_F(PreLoadManagerTest, onlyTheLastCallbackForAPreloadedEffectIsCalled) {
    storeResource("/effect/a.ab", "no bundle");
    // Loads the file as a text, so that the test needs no valid bundle.
    preloads.preLoadData(LoadFileType::TXT, "/effect/a.ab", 0, "");
    preloads.preLoadEffect("/effect/a", [this] { notifications.push_back("old"); });
    preloads.preLoadEffect("/effect/a", [this] { notifications.push_back("new"); });
    waitUntil([this] { return !notifications.empty(); });
    tick();
    EXPECT_THAT(notifications, ElementsAre("new"));
}

TEST_F(PreLoadManagerTest, theKeepTimeOfAFileAppliesToARangeOfPlayerLevels) {
    EXPECT_EQ(preloads.getUrlKeepTime("/a.txt", LoadFileType::TXT), -1);
    preloads.setUrlKeepTime("/a.txt", LoadFileType::TXT, 10, 20);
    preloads.preLoadData(LoadFileType::TXT, "/a.txt", 500, "");
    for (const auto& [level, keepTime] :
         {std::pair(9, -1), std::pair(10, 500), std::pair(20, 500), std::pair(21, -1)}) {
        PlayerData::getInstance().data().lvl = level;
        EXPECT_EQ(preloads.getUrlKeepTime("/a.txt", LoadFileType::TXT), static_cast<float>(keepTime))
            << level;
    }
    EXPECT_EQ(preloads.getUrlKeepTime("/a.txt", LoadFileType::IMG), -1);
}

}  // namespace
}  // namespace client
