#include "client/config/ConfigManager.h"
#include "client/config/LanUtil.h"
#include "client/config/tables/FirstConfigData.h"
#include "client/config/tables/IosReplaceConfigData.h"
#include "client/core/EventsDefine.h"
#include "client/core/MsgUtil.h"
#include "client/data/PlayerData.h"
#include "client/login/LoginWindows.h"
#include "client/lua/LuaManager.h"
#include "client/ui/windows/LoadingScreenData.h"
#include "client/ui/windows/PromptWindow.h"
#include "client/ui/windows/WinParam.h"
#include "client/ui/windows/WindowMananger.h"
#include "engine/scene/Frame.h"
#include "tests/client/resource/LoaderTest.h"
#include "tests/client/resource/MakeTestBundle.h"

namespace client {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

/// `notifications` lists the events: "StartWindow 1" when a window opens, "LoadingScreenWindow 2" when one
/// closes, and "1/3" for the progress of the loading screen.
class ConfigManagerTest : public LoaderTest {
protected:
    ConfigManagerTest() {
        WindowMananger::getInstance().init();
        registerLoginWindows();
        MsgUtil::addEventListener(EventsDefine::WIN_SHOW_HIDE, [this](const engine::Value& value) {
            const auto window = value.asShared<WinParam>();
            const auto progress = window->data.asShared<LoadingScreenData>();
            notifications.push_back(progress ? fmt::format("{}/{}", progress->curValue, progress->maxValue)
                                             : fmt::format("{} {}", window->type, window->action));
        });
        MsgUtil::addEventListener(EventsDefine::CONFIG_LOADED,
                                  [this](const engine::Value&) { notifications.push_back("CONFIG_LOADED"); });
    }

    static void storeTable(const std::string& file, const std::string& text) {
        const std::string name = file.substr(0, file.find('-'));
        storeResource("/configs/" + file + ".byte",
                      ConfigRelevance::getConfig().at(name)()->decodeFromStr(text));
    }
    void waitFor(const std::string& event) {
        waitUntil([&] { return !notifications.empty() && notifications.back() == event; });
    }

    ConfigManager& manager = ConfigManager::getInstance();
};

TEST_F(ConfigManagerTest, theStartWindowOpensWhenAllListedTablesAreLoaded) {
    storeTable("first", "lang\n1\n1\nnever heard of\n1\n1\ntb_hero\n1\n2\nlang\n1\n1");
    storeTable("lang", "7\nseven");
    storeTable("roleName", "admin");
    EXPECT_EQ(LanUtil::getValue(7), "");
    manager.loadFirstFileList();
    waitFor("StartWindow 1");
    EXPECT_THAT(notifications,
                ElementsAre("0/3", "1/3", "2/3", "3/3", "LoadingScreenWindow 2", "StartWindow 1"));
    EXPECT_EQ(manager.firstConfigLoaded, 1);
    EXPECT_EQ(LanUtil::getValue(7), "seven");
    EXPECT_THAT(loggedText, HasSubstr("nothing can read the table \"never heard of\""));
}

TEST_F(ConfigManagerTest, theStartWindowOpensAtOnceIfNoTablesAreListed) {
    storeResource("/configs/first.byte", std::string(6, '\0'));
    manager.loadFirstFileList();
    waitFor("StartWindow 1");
    EXPECT_THAT(notifications, ElementsAre("LoadingScreenWindow 2", "StartWindow 1"));
}

TEST_F(ConfigManagerTest, aDamagedTableIsLoadedAgainWhenThePlayerRetries) {
    storeTable("first", "lang\n1\n1\nerror\n1\n1");
    storeTable("error", "1\nno");
    storeTable("roleName", "admin");
    storeResource("/configs/lang.byte", "damaged");
    manager.loadFirstFileList();
    waitUntil([&] {
        return manager.configs.size() == 3 && WindowMananger::getInstance().isWindowShowing("TipsWindow");
    });
    EXPECT_FALSE(engine::files::exists(UrlManager::ResourcesRootPath() + "/configs/lang.byte"));
    EXPECT_FALSE(WindowMananger::getInstance().isWindowShowing("StartWindow"));

    storeTable("lang", "7\nseven");
    engine::Frame::getInstance().run();  // builds the message box
    EXPECT_TRUE(PromptWindow::pressButton(PromptWindow::Button::confirm));
    waitFor("StartWindow 1");
    EXPECT_EQ(manager.configs.size(), 4u);
}

TEST_F(ConfigManagerTest, anEditionOfTheGameCanReplaceTableFiles) {
    EXPECT_EQ(manager.getReplaceFileName("lang"), "lang");
    PlayerData::getInstance().phpData.config_replace = 2;
    EXPECT_EQ(manager.getReplaceFileName("lang"), "lang");
    const auto fileReplacements = engine::make<IosReplaceConfigData>();
    fileReplacements->dic[2]["lang"] = "lang_b";
    manager.configs["ios_replace"] = fileReplacements;
    EXPECT_EQ(manager.getReplaceFileName("lang"), "lang_b");
    EXPECT_EQ(manager.getReplaceFileName("error"), "error");
}

TEST_F(ConfigManagerTest, theTableFilesOfAnEditionAreLoadedOnceOnEntryIntoTheGame) {
    storeTable("first", "lang\n1\n1\nerror\n1\n1");
    for (const char* name : {"lang", "error"}) storeTable(name, "1\nplain");
    storeTable("roleName", "admin");
    manager.loadFirstFileList();
    waitFor("StartWindow 1");
    notifications.clear();
    manager.loadOtherConfig();
    EXPECT_THAT(notifications, ElementsAre("CONFIG_LOADED"));  // there is nothing else to load

    storeTable("ios_replace", "2,lang,lang-b,error,error-b");
    storeTable("lang-b", "1\nother");
    storeResource("/configs/error-b.byte", "damaged");
    for (int replyNumber = 0; replyNumber < 2; ++replyNumber) {
        manager.configs.erase("ios_replace");
        PlayerData::getInstance().phpData.decodeFromServer(R"({"config_replace": 2})");
        waitUntil([&] { return manager.configs.contains("ios_replace"); });
    }
    notifications.clear();
    manager.loadOtherConfig();
    waitFor("CONFIG_LOADED");
    EXPECT_THAT(notifications, ElementsAre("0/2", "CONFIG_LOADED"));
    EXPECT_TRUE(manager.hasLoaded);
    EXPECT_EQ(manager.getConfig<LangConfigData>("lang")->lanDic.at(1), "other");
    manager.loadOtherConfig();
    EXPECT_EQ(notifications.size(), 3u);
}

TEST_F(ConfigManagerTest, tablesWrittenInLuaArePassedToTheInterpreter) {
    storeResource("/configs/tb_hero.byte", "return {1}");
    storeResource("/configs/tb_town.byte", makeTestBundle({{"tb_town", "text", "return {2}"}}));
    for (const char* name : {"tb_hero", "tb_town"}) {
        manager.loadConfig({.fileName = name, .type = 2},
                           [this](const std::string& tableName) { notifications.push_back(tableName); });
        waitFor(name);
    }
    EXPECT_EQ(LuaManager::getInstance().getLuaBuffer("tb_hero"), "return {1}");
    EXPECT_EQ(LuaManager::getInstance().getLuaBuffer("tb_town"), "return {2}");
}

}  // namespace
}  // namespace client
