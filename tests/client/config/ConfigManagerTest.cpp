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

/// `heard` lists the events: "StartWindow 1" when a window opens, "LoadingScreenWindow 2" when one closes,
/// and "1/3" for the progress of the loading screen.
class ConfigManagerTest : public LoaderTest {
protected:
    ConfigManagerTest() {
        WindowMananger::getInstance().init();
        registerLoginWindows();
        MsgUtil::addEventListener(EventsDefine::WIN_SHOW_HIDE, [this](const engine::Value& value) {
            const auto window = value.asShared<WinParam>();
            const auto progress = window->data.asShared<LoadingScreenData>();
            heard.push_back(progress ? fmt::format("{}/{}", progress->curValue, progress->maxValue)
                                     : fmt::format("{} {}", window->type, window->action));
        });
        MsgUtil::addEventListener(EventsDefine::CONFIG_LOADED,
                                  [this](const engine::Value&) { heard.push_back("CONFIG_LOADED"); });
    }

    static void table(const std::string& file, const std::string& text) {
        const std::string name = file.substr(0, file.find('-'));
        store("/configs/" + file + ".byte", ConfigRelevance::getConfig().at(name)()->decodeFromStr(text));
    }
    void waitFor(const std::string& event) {
        waitUntil([&] { return !heard.empty() && heard.back() == event; });
    }

    ConfigManager& manager = ConfigManager::getInstance();
};

TEST_F(ConfigManagerTest, theStartWindowOpensWhenAllListedTablesAreLoaded) {
    table("first", "lang\n1\n1\nnever heard of\n1\n1\ntb_hero\n1\n2\nlang\n1\n1");
    table("lang", "7\nseven");
    table("roleName", "admin");
    EXPECT_EQ(LanUtil::getValue(7), "");
    manager.loadFirstFileList();
    waitFor("StartWindow 1");
    EXPECT_THAT(heard, ElementsAre("0/3", "1/3", "2/3", "3/3", "LoadingScreenWindow 2", "StartWindow 1"));
    EXPECT_EQ(manager.firstConfigLoaded, 1);
    EXPECT_EQ(LanUtil::getValue(7), "seven");
    EXPECT_THAT(logged, HasSubstr("nothing can read the table \"never heard of\""));
}

TEST_F(ConfigManagerTest, theStartWindowOpensAtOnceIfNoTablesAreListed) {
    store("/configs/first.byte", std::string(6, '\0'));
    manager.loadFirstFileList();
    waitFor("StartWindow 1");
    EXPECT_THAT(heard, ElementsAre("LoadingScreenWindow 2", "StartWindow 1"));
}

TEST_F(ConfigManagerTest, aDamagedTableIsLoadedAgainWhenThePlayerRetries) {
    table("first", "lang\n1\n1\nerror\n1\n1");
    table("error", "1\nno");
    table("roleName", "admin");
    store("/configs/lang.byte", "damaged");
    manager.loadFirstFileList();
    waitUntil([&] {
        return manager.configs.size() == 3 && WindowMananger::getInstance().isWindowShowing("TipsWindow");
    });
    EXPECT_FALSE(engine::files::exists(UrlManager::ResourcesRootPath() + "/configs/lang.byte"));
    EXPECT_FALSE(WindowMananger::getInstance().isWindowShowing("StartWindow"));

    table("lang", "7\nseven");
    engine::Frame::getInstance().run();  // builds the message box
    EXPECT_TRUE(PromptWindow::press(PromptWindow::Button::confirm));
    waitFor("StartWindow 1");
    EXPECT_EQ(manager.configs.size(), 4u);
}

TEST_F(ConfigManagerTest, anEditionOfTheGameCanReplaceTableFiles) {
    EXPECT_EQ(manager.getReplaceFileName("lang"), "lang");
    PlayerData::getInstance().phpData.config_replace = 2;
    EXPECT_EQ(manager.getReplaceFileName("lang"), "lang");
    const auto names = engine::make<IosReplaceConfigData>();
    names->dic[2]["lang"] = "lang_b";
    manager.configs["ios_replace"] = names;
    EXPECT_EQ(manager.getReplaceFileName("lang"), "lang_b");
    EXPECT_EQ(manager.getReplaceFileName("error"), "error");
}

TEST_F(ConfigManagerTest, theTableFilesOfAnEditionAreLoadedOnceOnEntryIntoTheGame) {
    table("first", "lang\n1\n1\nerror\n1\n1");
    for (const char* name : {"lang", "error"}) table(name, "1\nplain");
    table("roleName", "admin");
    manager.loadFirstFileList();
    waitFor("StartWindow 1");
    heard.clear();
    manager.loadOtherConfig();
    EXPECT_THAT(heard, ElementsAre("CONFIG_LOADED"));  // there is nothing else to load

    table("ios_replace", "2,lang,lang-b,error,error-b");
    table("lang-b", "1\nother");
    store("/configs/error-b.byte", "damaged");
    for (int answer = 0; answer < 2; ++answer) {
        manager.configs.erase("ios_replace");
        PlayerData::getInstance().phpData.decodeFromServer(R"({"config_replace": 2})");
        waitUntil([&] { return manager.configs.contains("ios_replace"); });
    }
    heard.clear();
    manager.loadOtherConfig();
    waitFor("CONFIG_LOADED");
    EXPECT_THAT(heard, ElementsAre("0/2", "CONFIG_LOADED"));
    EXPECT_TRUE(manager.hasLoaded);
    EXPECT_EQ(manager.getConfig<LangConfigData>("lang")->lanDic.at(1), "other");
    manager.loadOtherConfig();
    EXPECT_EQ(heard.size(), 3u);
}

TEST_F(ConfigManagerTest, tablesWrittenInLuaArePassedToTheInterpreter) {
    store("/configs/tb_hero.byte", "return {1}");
    store("/configs/tb_town.byte", makeTestBundle({{"tb_town", "text", "return {2}"}}));
    for (const char* name : {"tb_hero", "tb_town"}) {
        manager.loadConfig({.fileName = name, .type = 2},
                           [this](const std::string& done) { heard.push_back(done); });
        waitFor(name);
    }
    EXPECT_EQ(LuaManager::getInstance().getLuaBuffer("tb_hero"), "return {1}");
    EXPECT_EQ(LuaManager::getInstance().getLuaBuffer("tb_town"), "return {2}");
}

}  // namespace
}  // namespace client
