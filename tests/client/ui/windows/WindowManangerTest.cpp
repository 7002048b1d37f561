#include "client/config/ConfigManager.h"
#include "client/core/ContainerUtil.h"
#include "client/core/GlobalVar.h"
#include "client/resource/FileLists.h"
#include "client/ui/controls/PoolManager.h"
#include "client/ui/controls/TextField.h"
#include "client/ui/controls/UICreate.h"
#include "client/ui/windows/OperateAlert.h"
#include "client/ui/windows/WinParam.h"
#include "engine/app/Clock.h"
#include "engine/device/Screen.h"
#include "engine/ui/Panel.h"
#include "engine/ui/UiRoot.h"
#include "tests/client/ui/windows/WindowsTest.h"

#include <random>

namespace client {
namespace {

using engine::SceneObject;
using testing::ElementsAre;
using testing::HasSubstr;

/// Records in `shownData` which data the window shows, followed by "early" if the window isn't built yet.
class DataRecordingWindow : public Window {
public:
    static inline std::string shownData;

protected:
    void doShowData(const engine::Value& data) override {
        shownData += data.text() + (content ? " " : "early ");
    }
};

template <std::int32_t windowLayer>
class WindowOnLayer : public DataRecordingWindow {
public:
    WindowOnLayer() { _layer = windowLayer; }
};

class MaskedWindow : public Window {
public:
    MaskedWindow() { _showBlackMask = true; }
};

class FailingWindow : public Window {
protected:
    void buildShowItem() override {
        Window::buildShowItem();
        throw engine::Error("the second half is missing");
    }
};

class ValidatingWindow : public Window {
protected:
    void doShowData(const engine::Value& data) override {
        if (data.text() == "nonsense") throw engine::FormatError("{} can't be shown", data.text());
    }
};

class WindowManangerTest : public WindowsTest {
protected:
    WindowManangerTest() {
        DataRecordingWindow::shownData.clear();
        windows.addWindow<DataRecordingWindow>("Bag");
        windows.addWindow<DataRecordingWindow>("Mail");
        windows.addWindow<WindowOnLayer<2500>>("Town");
        windows.addWindow<WindowOnLayer<6500>>("Help");
        windows.addWindow<MaskedWindow>("Tips");
        windows.addWindow<FailingWindow>("Half");
        windows.addWindow<ValidatingWindow>("Fussy");
    }

    static std::size_t countObjects() {
        return ContainerUtil::getConainer("UI Root")
            ->collect<engine::Transform>(engine::SearchScope::liveAndHidden)
            .size();
    }
    std::string windowState(const char* name) const {
        const ShownWindow window = windows.getShowWindow(name);
        const auto object = ContainerUtil::getConainer("uiContainer")->find(name);
        return fmt::format("{} at {}{}", window->windowDepth(), object->transform().localPosition().z,
                           window->visible() ? "" : " hidden");
    }
};

TEST_F(WindowManangerTest, aWindowIsBuiltInItsFirstFrameAndThenShowsItsLatestData) {
    openWindow("Bag", 1);
    openWindow("Bag", 2);
    EXPECT_EQ(DataRecordingWindow::shownData, "");
    runFrame(0);
    openWindow("Bag", 3);
    EXPECT_EQ(DataRecordingWindow::shownData, "2 3 ");

    MsgUtil::callFunc(EventsDefine::WIN_SHOW_HIDE, WinParam::getWinParam("Bag"));
    EXPECT_FALSE(windows.isWindowShowing("Bag"));
    MsgUtil::callFunc(EventsDefine::WIN_SHOW_HIDE, WinParam::getWinParam("Bag", 5));
    EXPECT_TRUE(windows.isWindowShowing("Bag"));
}

TEST_F(WindowManangerTest, windowsAreSortedByLayerAndThenByOpeningTime) {
    for (const char* name : {"Help", "Town", "Bag"}) openWindow(name);
    runFramesFor(0.1);
    EXPECT_EQ(windowState("Help"), "6500 at -6500");
    EXPECT_EQ(windowState("Town"), "500 at 0 hidden")
        << "the covered window was built although nobody can see it";
    EXPECT_EQ(windowState("Bag"), "600 at -1200");
    EXPECT_EQ(topWindowName, "Help");

    closeWindow("Help");
    EXPECT_EQ(topWindowName, "Bag");
    openWindow("Town");
    runFramesFor(0.1);
    EXPECT_EQ(windowState("Bag"), "500 at -200 hidden");
    EXPECT_EQ(windowState("Town"), "600 at -700");
    closeWindow("Town");
    EXPECT_EQ(windowState("Bag"), "500 at -200");

    OperateAlert::show("Saved.");
    for (const char* name : {"Help", "Mail"}) openWindow(name);
    runFramesFor(0.1);
    EXPECT_EQ(windowState("Mail"), "600 at -1700") << "the toasts have changed the position of a window";
    EXPECT_THAT(windows.shownWindowNames(), ElementsAre("Bag", "OperateAlertWindow", "Help", "Mail"));
    OperateAlert::show("Saved again.");
    runFramesFor(0.1);
    EXPECT_EQ(windowState("Mail"), "600 at -1200")
        << "the new toast has hidden the window below, or moved it wrongly";
}

TEST_F(WindowManangerTest, onlyWindowsThatRequestABlackMaskHaveOne) {
    FileLists::getInstance().isUpdateEnd = 1;
    const auto openAndCountMasks = [this](const char* name) {
        openWindow(name);
        runFrame(0);
        int count = 0;
        for (const engine::Widget& widget :
             ContainerUtil::getConainer("uiContainer")->find(name)->collect<engine::Widget>())
            count += widget.width() == 4000;
        return count;
    };
    EXPECT_EQ(openAndCountMasks("Bag"), 0);
    EXPECT_EQ(openAndCountMasks("Tips"), 1);
}

TEST_F(WindowManangerTest, aWindowThatFailsToBuildIsClosed) {
    openWindow("Half");
    runFrame(0);
    runFrame(0);
    EXPECT_THAT(loggedText, HasSubstr("the second half is missing"));
    EXPECT_FALSE(windows.isWindowShowing("Half"));
    EXPECT_FALSE(ContainerUtil::getConainer("uiContainer")->find("Half"));
}

TEST_F(WindowManangerTest, reopeningAWindowShowsItEvenIfItsDataIsInvalid) {
    for (const char* name : {"Fussy", "Bag"}) {
        openWindow(name);
        runFramesFor(0.1);
    }
    openWindow("Fussy", "nonsense");
    EXPECT_THAT(loggedText, HasSubstr("nonsense can't be shown"));
    EXPECT_TRUE(windows.getShowWindow("Fussy")->visible());
}

TEST_F(WindowManangerTest, scriptsMayHideABuiltInWindowAsSoonAsItOpens) {
    startScripts(R"(
        function addLuaWindow()
            MsgUtil.addEventListener("TOP_WINDOW_CHANGE", {}, function(_, name)
                WindowMananger.getInstance():setWindowVisible({name}, false)
            end)
        end
    )");
    openWindow("Bag");
    runFramesFor(0.1);
    EXPECT_FALSE(windows.getShowWindow("Bag")->visible());
}

TEST_F(WindowManangerTest, theWindowsFitEveryScreen) {
    struct Case {
        int screenWidth, screenHeight;
        engine::Screen::Notch notch;
        float scaleRatio;
        std::int32_t width, height, screenOffset;
    };
    const Case cases[]{
        {1280, 720, {}, 1, 1280, 720, 0},
        {2400, 1080, {.left = 90}, 1.5f, 1600, 720, 78},  // the offset is the notch and some room beside it
        {2400, 1080, {.right = 90}, 1.5f, 1600, 720, 78},
        {1440, 1080, {}, 1.125f, 1280, 960, 0},
        {1, 1, {}, 1.125f, 1280, 960, 0},  // no real screen, so nothing changes
    };
    for (const Case& device : cases) {
        engine::Screen::getInstance().resize(device.screenWidth, device.screenHeight);
        engine::Screen::getInstance().notch = device.notch;
        runFramesFor(0.6);
        EXPECT_EQ(GlobalVar::scaleRatio, device.scaleRatio) << device.screenWidth;
        EXPECT_EQ(MainWinDefine::V_width, device.width) << device.screenWidth;
        EXPECT_EQ(MainWinDefine::V_height, device.height) << device.screenWidth;
        EXPECT_EQ(GlobalVar::screenOffset, device.screenOffset) << device.screenWidth;
    }
    engine::Clock::getInstance().timeScale(0);
    engine::Screen::getInstance().resize(1280, 720);
    runFramesFor(0.1);
    EXPECT_EQ(MainWinDefine::V_height, 720)
        << "the new screen size must also be used while the game is paused";
    engine::Clock::getInstance().timeScale(1);
}

TEST_F(WindowManangerTest, scriptsCanDefineTheirOwnWindows) {
    startWindowScripts();
    runScript("settings.Lua_Shop = {layer = 2500}");
    openWindow("Lua_Shop", "apples");
    openWindow("Bag");
    runFramesFor(0.1);
    EXPECT_EQ(takeScriptCalls(), "data Lua_Shop apples; open Lua_Shop; ");
    EXPECT_EQ(windowState("Lua_Shop"), "500 at -200 hidden");

    openWindow("Lua_Shop", "pears");
    runFramesFor(0.1);
    EXPECT_EQ(takeScriptCalls(), "data Lua_Shop pears; ");
    EXPECT_EQ(windowState("Lua_Shop"), "600 at -700");
    EXPECT_EQ(runScript("return win.Lua_Shop.mask"), "True");
    EXPECT_EQ(runScript("return table.concat({WindowMananger.getInstance().showList[0]}, ',')"), "Bag");

    closeWindow("Lua_Shop");
    EXPECT_EQ(takeScriptCalls(), "close Lua_Shop; ");
    runFrame(0);
    EXPECT_FALSE(ContainerUtil::getConainer("uiContainer")->find("Lua_Shop"));
}

TEST_F(WindowManangerTest, aWindowHidesOlderOnesEvenIfAnotherOpensAboveIt) {
    startWindowScripts("settings.Lua_Hint = {hideOther = false}");
    openWindow("Town");
    runFramesFor(0.1);
    openWindow("Bag");
    openWindow("Lua_Hint");
    runFramesFor(0.1);
    EXPECT_EQ(windowState("Town"), "500 at -200 hidden");
    EXPECT_EQ(windowState("Bag"), "600 at -700");

    openWindow("Tips");
    runFramesFor(0.1);
    openWindow("Lua_Hint");
    EXPECT_EQ(runScript("return win.Lua_Hint.mask"), "True") << "the reopened window has no black mask";
    windows.hideOtherWindow({"Bag"});
    EXPECT_EQ(windowState("Bag"), "500 at -200") << "the window is still hidden although nothing covers it";

    runScript("settings.Lua_Slow, settings.Lua_Patient = {delayVisible = 0.3}, {delayOtherVisible = true}");
    for (const char* name : {"Lua_Slow", "Lua_Patient", "Lua_Hint"}) {
        openWindow(name);
        runFramesFor(0.1);
    }
    EXPECT_TRUE(windows.getShowWindow("Lua_Slow")->visible())
        << "the covered window was hidden before its delay ended";
    runFramesFor(0.3);
    EXPECT_FALSE(windows.getShowWindow("Lua_Slow")->visible());
}

TEST_F(WindowManangerTest, aWindowShownByAScriptStaysVisibleWhenAToastAppears) {
    for (const char* name : {"Town", "Bag"}) {
        openWindow(name);
        runFramesFor(0.1);
    }
    windows.setWindowVisible("Town", true);
    OperateAlert::show("Saved.");
    runFramesFor(0.1);
    EXPECT_TRUE(windows.getShowWindow("Town")->visible());
}

TEST_F(WindowManangerTest, aPressDoesntReachTheWindowThatItOpens) {
    startWindowScripts(R"(
        pressed = 0
        settings.Lua_Shop = {build = function(self)
            local buy = UICreate.createLabel(self.content, "buy", 0, 0, 200, 40, 20)
            local function press() pressed = pressed + 1 end
            buy:addClickFuntion(self, press)
            buy:addMouseUpFuntion(self, press)
        end}
    )");
    const auto label =
        UICreate::createLabel(ContainerUtil::getConainer("uiContainer"), "to the shop", 0, 0, 200, 40, 20);
    label->addClickFuntion([&](const auto&) {
        PoolManager::returnPoolObject(label);
        openWindow("Lua_Shop");  // this window reuses the label from the pool
    });
    label->callUIItemClick();
    EXPECT_EQ(runScript("return pressed"), "0");
    label->callUIItemClick();
    EXPECT_EQ(runScript("return pressed"), "2");
}

TEST_F(WindowManangerTest, closingTheTopWindowShowsTheNextOne) {
    startWindowScripts("settings.Lua_Notice = {layer = 7500}");
    for (const char* name : {"Help", "Lua_Notice", "Bag"}) {
        openWindow(name);
        runFramesFor(0.1);
    }
    closeWindow("Lua_Notice");
    EXPECT_EQ(windowState("Help"), "6500 at -6500")
        << "the window on the higher layer must be above the one opened later";
}

TEST_F(WindowManangerTest, aWindowThatIsShownAgainIsNotifiedOnce) {
    startWindowScripts(R"(
        settings.Lua_MainMenuWindow = {isMainMenu = true, hideOther = false, setEnable = function(_, isSeen)
            heard = heard .. (isSeen and "seen; " or "hidden; ")
        end}
    )");
    const auto openAndIgnoreCalls = [this](const char* name) {
        openWindow(name);
        runFramesFor(0.1);
        takeScriptCalls();
    };
    openAndIgnoreCalls("Lua_MainMenuWindow");
    openAndIgnoreCalls("Bag");
    closeWindow("Bag");
    EXPECT_EQ(takeScriptCalls(), "seen; ");
    openAndIgnoreCalls("Bag");
    windows.hideOtherWindow({"Lua_MainMenuWindow"});
    EXPECT_EQ(takeScriptCalls(), "seen; ");
}

TEST_F(WindowManangerTest, aWindowMayOpenAnotherWhenItIsHidden) {
    startWindowScripts(R"(
        settings.Lua_Hint = {hideOther = false}
        settings.Lua_Menu = {setEnable = function(_, isSeen)
            if isSeen then return end
            MsgUtil.callFunc(EventsDefine.WIN_SHOW_HIDE, WinParam("Lua_Hint", WinParam.ACTION_OPEN, nil))
        end}
    )");
    for (const char* name : {"Lua_Menu", "Bag"}) {
        openWindow(name);
        runFramesFor(0.1);
    }
    EXPECT_THAT(windows.shownWindowNames(), ElementsAre("Lua_Menu", "Bag", "Lua_Hint"));

    closeWindow("Bag");
    clock.timeScale(0);
    openWindow("Bag");
    EXPECT_THAT(windows.shownWindowNames(), ElementsAre("Lua_Menu", "Bag", "Lua_Hint"))
        << "the window that a callback opens must be open at once";
    clock.timeScale(1);
}

TEST_F(WindowManangerTest, aWindowMayCloseTheOneThatHidesIt) {
    startWindowScripts(R"(
        settings.Lua_Hint = {hideOther = false}
        settings.Lua_Menu = {setEnable = function(_, isSeen)
            if isSeen then return end
            MsgUtil.callFunc(EventsDefine.WIN_SHOW_HIDE, WinParam("Mail", WinParam.ACTION_CLOSE, nil))
        end}
    )");
    for (const char* name : {"Lua_Menu", "Lua_Hint", "Mail"}) {
        openWindow(name);
        runFramesFor(0.1);
    }
    EXPECT_THAT(windows.shownWindowNames(), ElementsAre("Lua_Menu", "Lua_Hint"));
    EXPECT_TRUE(windows.getShowWindow("Lua_Hint")->visible());
}

TEST_F(WindowManangerTest, aFaultyScriptWindowDoesntAffectOtherWindows) {
    startWindowScripts(R"(
        settings.Lua_NoFlags = {isModel = "perhaps", hideOther = false, layer = "high", setDepth = "deep"}
        settings.Lua_Bare = {build = function(self) self.windowObj, self.content = nil end}
        settings.Lua_Broken = {build = function() error "no glue" end}
    )");
    for (const char* name : {"Lua_NoFlags", "Lua_Bare", "Lua_Broken", "Lua_Fine"}) openWindow(name);
    runFramesFor(0.1);
    EXPECT_THAT(loggedText, HasSubstr("no glue"));
    EXPECT_THAT(loggedText, HasSubstr("isModel of the window Lua_NoFlags"));
    EXPECT_THAT(windows.shownWindowNames(), ElementsAre("Lua_NoFlags", "Lua_Bare", "Lua_Fine"));
    EXPECT_EQ(topWindowName, "Lua_Fine");
    for (const char* name : {"Lua_NoFlags", "Lua_Bare", "Lua_Fine"}) closeWindow(name);
    EXPECT_THAT(windows.shownWindowNames(), ElementsAre());
    runFrame(0);
    EXPECT_FALSE(ContainerUtil::getConainer("uiContainer")->find("Lua_Broken"));
}

TEST_F(WindowManangerTest, aWindowWaitsForItsFilesButNotForThoseThatFail) {
    startWindowScripts(R"(
        settings.Lua_Shop = {getPreLoadList = function() return {
            {resName = "/images/shop.png", type = 1}, {resName = "/images/shop.png", type = 6},
            {resName = "/images/none.png", type = "1"}, {resName = "what", type = 99},
        } end}
        settings.Lua_Shop2 = settings.Lua_Shop
    )");
    storeResource("/images/shop.png", "no picture either");
    openWindow("Lua_Shop");
    EXPECT_TRUE(windows.isWindowShowing("Lua_Shop"));
    closeWindow("Lua_Shop");
    openWindow("Lua_Shop2");
    runFramesUntil([&] { return !takeScriptCalls().empty(); });
    EXPECT_THAT(windows.shownWindowNames(), ElementsAre("Lua_Shop2"));
    EXPECT_THAT(loggedText, HasSubstr("type 99"));
    closeWindow("Lua_Shop2");
    openWindow("Lua_Shop");
    EXPECT_TRUE(windows.getShowWindow("Lua_Shop"))
        << "the window waited again for files that have failed before";
}

TEST_F(WindowManangerTest, windowsThatWaitForTheSameFileOpenInOrder) {
    startWindowScripts(R"(
        settings.Lua_Shop = {getPreLoadList = function() return {{resName = "/images/shop.png", type = 1}} end}
        settings.Lua_Bag, settings.Lua_Offer = settings.Lua_Shop, settings.Lua_Shop
    )");
    for (const char* name : {"Lua_Shop", "Lua_Bag", "Lua_Offer"}) openWindow(name);
    runFramesUntil([&] { return windows.shownWindowNames().size() == 3; });
    EXPECT_THAT(windows.shownWindowNames(), ElementsAre("Lua_Shop", "Lua_Bag", "Lua_Offer"));
}

TEST_F(WindowManangerTest, removingAllWindowsCancelsThoseThatStillLoad) {
    startWindowScripts(R"(
        settings.Lua_Shop = {getPreLoadList = function() return {{resName = "/images/shop.png", type = 1}} end}
        settings.Lua_Login = settings.Lua_Shop
    )");
    openWindow("Lua_Shop");
    windows.removeAllWindow();
    openWindow("Lua_Login");
    runFramesUntil([&] { return windows.getShowWindow("Lua_Login"); });
    EXPECT_EQ(takeScriptCalls(), "open Lua_Login; ");
}

TEST_F(WindowManangerTest, scriptsMayRegisterAWindowWhileItsTableIsRequested) {
    startWindowScripts(R"(
        local make = setWindowTable
        function setWindowTable(name)
            WindowMananger.getInstance():addLuaWindow(name, name)
            make(name)
        end
    )");
    openWindow("Lua_Shop");
    EXPECT_EQ(takeScriptCalls(), "open Lua_Shop; ");
}

TEST_F(WindowManangerTest, aWindowOpensEvenIfAnEventListenerThrows) {
    MsgUtil::addEventListener(EventNames::TOP_WINDOW_CHANGE,
                              [](const engine::Value&) { throw engine::Error("what was that?"); });
    openWindow("Bag", "apples");
    runFrame(0);
    EXPECT_EQ(DataRecordingWindow::shownData, "apples ");
}

TEST_F(WindowManangerTest, thirtyOpenWindowsAreInRangeOfTheCamera) {
    startWindowScripts();
    for (int i = 0; i < 30; ++i) openWindow("Lua_" + std::to_string(i));
    const auto lastWindow = ContainerUtil::getConainer("uiContainer")->find("Lua_29");
    EXPECT_GT(lastWindow->transform().position().z,
              ContainerUtil::getConainer("Camera")->get<engine::Camera>()->nearPlane);
}

TEST_F(WindowManangerTest, aWindowMayCloseItselfWhileListingItsFiles) {
    startWindowScripts(R"(
        settings.Lua_Shop = {getPreLoadList = function()
            MsgUtil.callFunc(EventsDefine.WIN_SHOW_HIDE, WinParam("Lua_Shop", WinParam.ACTION_CLOSE, nil))
            return {{resName = "/images/none.png", type = 1}}
        end}
    )");
    openWindow("Lua_Shop");
    runFramesFor(1);
    EXPECT_FALSE(windows.isWindowShowing("Lua_Shop"));
}

TEST_F(WindowManangerTest, theBackKeyClosesTheTopWindow) {
    startWindowScripts("settings.Lua_MainMenuWindow = {layer = 500, isMainMenu = true}");
    openWindow("Lua_MainMenuWindow");
    openWindow("Bag");
    openWindow("OperateAlertWindow");
    runFramesFor(0.1);
    EXPECT_EQ(runScript("return WindowMananger.getInstance():closeTopWindow()"), "False")
        << "the window was closed before the first tables were loaded";
    ConfigManager::getInstance().firstConfigLoaded = 1;
    EXPECT_FALSE(windows.inMainMenu({"Lua_MainMenuWindow", "OperateAlertWindow"}));
    EXPECT_EQ(runScript("return WindowMananger.getInstance():closeTopWindow()"), "True");
    EXPECT_EQ(runScript("return WindowMananger.getInstance():closeTopWindow()"), "False");
    EXPECT_TRUE(windows.inMainMenu({"Lua_MainMenuWindow", "OperateAlertWindow"}));
}

TEST_F(WindowManangerTest, scriptsMayOpenAndCloseWindowsInAnyCallback) {
    startWindowScripts(R"(
        local names = {"Lua_A", "Lua_B", "Lua_C", "Bag", "Mail", "Town", "Help"}
        depth = 0
        math.randomseed(4)
        local function interfere()
            if depth > 3 or math.random() > 0.2 then return end
            depth = depth + 1
            local name = names[math.random(#names)]
            MsgUtil.callFunc(EventsDefine.WIN_SHOW_HIDE, WinParam.getWinParam(name, math.random(0, 2), depth))
            if math.random() < 0.05 then WindowMananger.getInstance():removeAllWindow() end
            if math.random() < 0.05 then WindowMananger.getInstance():hideOtherWindow {name} end
            depth = depth - 1
        end
        for _, name in ipairs(names) do
            settings[name] = {}
            for _, call in ipairs {"setDepth", "setBlackMaskFun", "setShowData", "setEnable", "build"} do
                settings[name][call] = interfere
            end
        end
        local make = setWindowTable
        function setWindowTable(name)  -- half of the windows compute their settings in functions
            make(name)
            if math.random() < 0.5 then return end
            local fields, window = {}, win[name]
            for key, value in pairs(window) do
                if type(value) ~= "function" then fields[key], window[key] = value, nil end
            end
            setmetatable(window, {__index = function(_, key) interfere() return fields[key] end})
        end
        function addLuaWindow()
            MsgUtil.addEventListener("TOP_WINDOW_CHANGE", settings, interfere)
            MsgUtil.addEventListener("UPDATE_MAIN_MODEL_VISIBLE", settings, interfere)
        end
        function step() depth = 0; for _ = 1, 5 do interfere() end end
    )");
    const std::size_t initialObjectCount = countObjects();
    for (int round = 0; round < 2000; ++round) {
        call("step");
        if (round % 3 == 0) runFrame(secondsPerFrame);
    }
    runScript("depth = 9");  // from now on, interfere() does nothing
    for (const std::string& name : windows.shownWindowNames()) closeWindow(name);
    runFramesFor(1);
    EXPECT_THAT(windows.shownWindowNames(), ElementsAre());
    EXPECT_EQ(countObjects(), initialObjectCount);
}

}  // namespace
}  // namespace client
