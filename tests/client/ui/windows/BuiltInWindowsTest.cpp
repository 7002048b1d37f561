#include "client/config/ConfigManager.h"
#include "client/config/LangDefine.h"
#include "client/config/tables/LangConfigData.h"
#include "client/core/ContainerUtil.h"
#include "client/core/SessionState.h"
#include "client/data/PlayerData.h"
#include "client/net/ConnectionManager.h"
#include "client/ui/windows/LoadingScreenData.h"
#include "client/ui/windows/MessageBox.h"
#include "client/ui/windows/OperateAlert.h"
#include "client/ui/windows/PromptWindow.h"
#include "client/ui/windows/TipsData.h"
#include "client/ui/windows/WindowDefine.h"
#include "engine/core/Zip.h"
#include "engine/device/Screen.h"
#include "engine/input/Input.h"
#include "engine/ui/Label.h"
#include "engine/ui/Panel.h"
#include "tests/client/ui/windows/WindowsTest.h"

namespace client {
namespace {

using engine::Label;
using engine::SceneObject;
using testing::ElementsAre;
using testing::HasSubstr;

/// The language table is empty, so the player sees the numbers of its texts.
class BuiltInWindowsTest : public WindowsTest {
protected:
    using Button = PromptWindow::Button;

    BuiltInWindowsTest() {
        LangDefine::initDic();
        ConfigManager::getInstance().configs["lang"] = engine::make<LangConfigData>();
    }

    static std::vector<std::string> visibleTexts(const char* windowName) {
        std::vector<std::string> result;
        const auto windowObject = ContainerUtil::getConainer("uiContainer")->find(windowName);
        if (!windowObject) return {"there is no " + std::string(windowName)};
        for (const Label& label : windowObject->collect<Label>())
            if (!label.text().empty() && label.finalAlpha() > 0) result.push_back(label.text());
        return result;
    }
};

TEST_F(BuiltInWindowsTest, theBackKeyDoesntCloseWindowsBelowAMessageBox) {
    for (const std::string file : {"casual.gl", "casualDes.gl"})
        storeResource("/lua/" + file, engine::files::read(SAMPLE_SCRIPTS "/" + file));
    luaManager.init();
    while (!luaManager.isBind()) runFrame(secondsPerFrame);
    const auto pressBackKey = [this] {
        engine::Input::getInstance().reportKey(engine::Key::escape);
        runFramesFor(0.1);
    };
    runScript(R"(require "question" {text = "Set out?", yes = "Yes", no = "No", onYes = print})");
    while (!windows.getShowWindow("Lua_QuestionWindow")) runFrame(secondsPerFrame);
    MessageBox{.des = "The line is lost."}.open();
    pressBackKey();
    EXPECT_TRUE(windows.isWindowShowing("Lua_QuestionWindow"));
    closeWindow(WindowDefine::TipsWindow);
    pressBackKey();
    EXPECT_FALSE(windows.isWindowShowing("Lua_QuestionWindow"));
}

TEST_F(BuiltInWindowsTest, theMessageBoxCallsTheCallbackOfThePressedButton) {
    std::string answers;
    const auto recordAnswer = [&](const char* answer) {
        return [&answers, answer](const engine::Value& box) {
            answers += answer + box.asShared<TipsData>()->des;
        };
    };
    const MessageBox question{.des = "Leave?",
                              .type = MessageBox::question,
                              .onSubClick = recordAnswer("yes "),
                              .onCancelClick = recordAnswer("no "),
                              .subName = "Go",
                              .cancelName = "Stay"};
    question.open();
    EXPECT_FALSE(PromptWindow::pressButton(Button::confirm))
        << "a button could be pressed before the message box was built";
    runFrame(0);
    EXPECT_THAT(visibleTexts("TipsWindow"), ElementsAre(LangDefine::getValue(21), "Leave?", "Go", "Stay"));
    EXPECT_TRUE(PromptWindow::pressButton(Button::cancel));
    EXPECT_EQ(answers, "no Leave?");
    EXPECT_FALSE(windows.isWindowShowing("TipsWindow"));

    // A callback may open the next message box, which replaces the one before.
    MessageBox{.des = "Gone.", .onSubClick = [&](const engine::Value&) { question.open(); }}.open();
    runFrame(0);
    EXPECT_THAT(visibleTexts("TipsWindow"),
                ElementsAre(LangDefine::getValue(21), "Gone.", LangDefine::getValue(1)));
    EXPECT_FALSE(PromptWindow::pressButton(Button::cancel));
    EXPECT_TRUE(PromptWindow::pressButton(Button::confirm));
    runFrame(0);
    EXPECT_TRUE(PromptWindow::pressButton(Button::confirm));
    EXPECT_EQ(answers, "no Leave?yes Leave?");

    question.open();
    openWindow("LoadTipsWindow");  // opens behind the question
    runFrame(0);
    EXPECT_TRUE(PromptWindow::pressButton(Button::confirm));
    EXPECT_EQ(answers, "no Leave?yes Leave?yes Leave?");
}

TEST_F(BuiltInWindowsTest, aLongMessageEndsAboveTheButtons) {
    std::string notice = "亲爱的玩家：";
    for (int i = 0; i < 12; ++i) notice += "服务器正在维护，请稍后再试。感谢您的理解与支持！";
    for (const std::string& des : {notice, std::string("Short."), notice}) {
        MessageBox{.des = des}.open();
        runFrame(0);
        for (const Label& label :
             ContainerUtil::getConainer("uiContainer")->find("TipsWindow")->collect<Label>())
            EXPECT_LT(label.printedSize().y, 160);
    }
}

TEST_F(BuiltInWindowsTest, aMessageBoxStaysVisibleAboveLaterWindows) {
    startWindowScripts("settings.Lua_ShiLingTipsWindow = {layer = 7500}");
    OperateAlert::show("Saved.");
    MessageBox{.des = "Leave?"}.open();
    LoadingScreenData::show(0, 0, "", LoadingScreenData::LOADING_NO_BG);
    openWindow("ActivityIndicatorWindow");
    runFramesFor(0.1);
    EXPECT_THAT(windows.shownWindowNames(), ElementsAre("OperateAlertWindow", "LoadingScreenWindow",
                                                        "ActivityIndicatorWindow", "TipsWindow"));
    EXPECT_EQ(topWindowName, "TipsWindow");
    const auto sortingOrderOf = [](const char* windowName) {
        return ContainerUtil::getConainer("uiContainer")
            ->find(windowName)
            ->collect<engine::Panel>()[0]
            ->sortingOrder;
    };
    EXPECT_GT(sortingOrderOf("OperateAlertWindow"), sortingOrderOf("TipsWindow"))
        << "the toasts are below the message box";
    LoadingScreenData::hide();
    EXPECT_TRUE(windows.getShowWindow("TipsWindow")->visible());
    openWindow("Lua_ShiLingTipsWindow", 2);
    EXPECT_EQ(topWindowName, "Lua_ShiLingTipsWindow")
        << "a window that a link in the message box opens must be above it";
}

TEST_F(BuiltInWindowsTest, oneMessageBoxOffersToRetryAllFailedLoads) {
    std::string retriedLoads;
    const MsgUtil::funcDelegate retryScripts = [&](const engine::Value&) { retriedLoads += "scripts "; };
    MessageBox::askToRetry(retryScripts);
    MessageBox::askToRetry([&](const engine::Value&) { retriedLoads += "tables "; });
    MessageBox::askToRetry(retryScripts);
    runFrame(0);
    EXPECT_TRUE(PromptWindow::pressButton(Button::confirm));
    EXPECT_EQ(retriedLoads, "scripts tables ");
}

TEST_F(BuiltInWindowsTest, aReplacedMessageBoxThatMustBeAnsweredOpensAgain) {
    std::string confirmedMessages;
    for (const char* des : {"Log in again.", "No town."})
        MessageBox{.des = des,
                   .onSubClick =
                       [&](const engine::Value& box) { confirmedMessages += box.asShared<TipsData>()->des; },
                   .mustBeAnswered = true}
            .open();
    for (int i = 0; i < 3; ++i) {
        runFramesFor(1.1);
        PromptWindow::pressButton(Button::confirm);
    }
    EXPECT_EQ(confirmedMessages, "No town.Log in again.");
}

TEST_F(BuiltInWindowsTest, aStartupErrorMessageClosesBeforeItsCallbackRuns) {
    const auto tips = engine::make<TipsData>();
    tips->des = "No servers.";
    bool isWindowClosed = false;
    tips->onSubClick = [&](const engine::Value&) {
        isWindowClosed = !windows.isWindowShowing("LoadTipsWindow");
    };
    openWindow("LoadTipsWindow", tips);
    runFrame(0);
    EXPECT_THAT(visibleTexts("LoadTipsWindow"),
                ElementsAre(LangDefine::getValue(21), "No servers.", "105029"));
    EXPECT_TRUE(PromptWindow::pressButton(Button::confirm));
    EXPECT_TRUE(isWindowClosed);
}

TEST_F(BuiltInWindowsTest, theTutorialIsHiddenWhileAMessageBoxIsOpen) {
    startWindowScripts("settings.Lua_GuideWindow = {hideOther = false, neverHide = true, layer = 6500}");
    openWindow("Lua_GuideWindow");
    const auto isTutorialVisible = [this] {
        runFramesFor(0.1);
        return windows.getShowWindow("Lua_GuideWindow")->visible();
    };
    const MessageBox question{.des = "Leave?"};
    question.open();
    EXPECT_FALSE(isTutorialVisible());
    EXPECT_TRUE(PromptWindow::pressButton(Button::confirm));
    EXPECT_TRUE(isTutorialVisible());

    openWindow("ReconnectingWindow", 0);
    EXPECT_FALSE(isTutorialVisible());
    openWindow("ReconnectWindow");
    EXPECT_FALSE(isTutorialVisible()) << "the tutorial appeared when one reconnect window replaced the other";
    closeWindow("ReconnectWindow");
    EXPECT_TRUE(isTutorialVisible());

    runScript("win.Lua_GuideWindow.neverHide = false");
    openWindow("ActivityIndicatorWindow");
    EXPECT_FALSE(isTutorialVisible());
    question.open();
    runFramesFor(0.1);
    EXPECT_TRUE(PromptWindow::pressButton(Button::confirm));
    EXPECT_FALSE(isTutorialVisible()) << "the tutorial appeared although another window covers it";
}

TEST_F(BuiltInWindowsTest, toastsComeOneAfterAnotherAndPushEachOtherUp) {
    OperateAlert::show("a", "", OperateAlert::LEFT_BUTTOM_POS);
    for (int i = 0; i < 12; ++i) OperateAlert::show(std::to_string(i));
    const auto toasts = [] { return visibleTexts("OperateAlertWindow"); };
    runFramesFor(0.25);
    EXPECT_THAT(toasts(), ElementsAre("2", "a")) << "only the latest ten toasts may wait";
    runFramesFor(0.9);
    EXPECT_THAT(toasts(), ElementsAre("2", "a", "3", "4"));
    runFramesFor(0.5);
    EXPECT_THAT(toasts(), testing::UnorderedElementsAre("3", "4", "5"))
        << "the new toast must replace one that has ended";
    runFramesFor(6);
    EXPECT_THAT(toasts(), ElementsAre());
    EXPECT_EQ(topWindowName, "") << "the window of the toasts was reported as the top window";

    clock.timeScale(0);
    OperateAlert::show("held up");
    runFramesFor(0.25);
    EXPECT_THAT(toasts(), ElementsAre("held up")) << "toasts must also appear while the game is paused";
    runFramesFor(2);
    EXPECT_THAT(toasts(), ElementsAre());
    clock.timeScale(1);
}

TEST_F(BuiltInWindowsTest, theLoadingScreenShowsItsProgress) {
    LoadingScreenData::show(1000, 333, "{1}% of it", LoadingScreenData::LOADING_HOTFIX);
    runFrame(0);
    const engine::Handle<Label> progressLabel =
        ContainerUtil::getConainer("uiContainer")->find("LoadingScreenWindow")->collect<Label>()[0];
    EXPECT_LT(progressLabel->finalAlpha(), 0.01f)
        << "the text was visible before the picture had time to load";
    EXPECT_THAT(visibleTexts("LoadingScreenWindow"), ElementsAre("33% of it"));
    LoadingScreenData::show(0, 0, "{1}%", LoadingScreenData::LOADING_HOTFIX);
    EXPECT_THAT(visibleTexts("LoadingScreenWindow"), ElementsAre("1%"));

    LoadingScreenData::show(100, 25, "", LoadingScreenData::LOADING_RES);
    runFramesFor(0.5);
    EXPECT_THAT(visibleTexts("LoadingScreenWindow"), ElementsAre(HasSubstr("%"), LangDefine::getValue(37)));

    PlayerData::getInstance().phpData.loading_screens.clear();
    LoadingScreenData::show(0, 0, "", LoadingScreenData::LOADING_NOR);
    clock.timeScale(0);
    runFramesFor(0.55);
    EXPECT_THAT(visibleTexts("LoadingScreenWindow"), ElementsAre(HasSubstr(LangDefine::getValue(30))));
    EXPECT_EQ(progressLabel->finalAlpha(), 1)
        << "the text must also appear if the picture is missing and the game is paused";
    LoadingScreenData::hide();
    EXPECT_FALSE(windows.isWindowShowing("LoadingScreenWindow"));
}

TEST_F(BuiltInWindowsTest, theLoadingScreenShowsNoCaptionIfItsPictureHasNone) {
    LoadingScreenData::show(0, 0, "", LoadingScreenData::LOADING_NOR);
    runFramesFor(1.1);
    EXPECT_THAT(visibleTexts("LoadingScreenWindow"), ElementsAre(HasSubstr(LangDefine::getValue(30))));
}

TEST_F(BuiltInWindowsTest, modelsLoadWithoutPausesBehindTheLoadingScreen) {
    LoadingScreenData::show(0, 0, "", LoadingScreenData::LOADING_RES);
    const std::string modelBundle = engine::makeZip({{"bundle.json", R"({"assets": []})"}});
    for (const char* name : {"first", "second"})
        loader.Load(LoadFileType::MOTOR3D, writeFile(name, modelBundle), successCallback(name),
                    {.isReal = true});
    runFramesUntil(
        [this] { return notifications.size() == 2; });  // no time passes, so a pause would never end
}

TEST_F(BuiltInWindowsTest, aLostConnectionShowsRetriesAndThenAQuestion) {
    openWindow("ReconnectingWindow", 0);
    runFrame(0);
    MsgUtil::callFunc(EventsDefine::UPDATE_RECONNECT_TIMES, 2);
    EXPECT_THAT(visibleTexts("ReconnectingWindow"), ElementsAre("100760", ".", ".", "."));

    openWindow("ReconnectWindow");
    runFrame(0);
    EXPECT_FALSE(windows.isWindowShowing("ReconnectingWindow"));
    EXPECT_THAT(visibleTexts("ReconnectWindow"), ElementsAre("100761", "100757", "100758", "100759"));
    ConnectionManager::getInstace().startConnectTime = engine::Clock::getInstance().realTime();
    EXPECT_TRUE(PromptWindow::pressButton(Button::confirm));
    EXPECT_FALSE(windows.isWindowShowing("ReconnectWindow"));

    ConnectionManager::getInstace().stopReconnect();
    // One reconnect has failed. No table allows a second try, so the window has no button to try again.
    SessionState::connectCount = 1;
    openWindow("ReconnectWindow");
    runFrame(0);
    EXPECT_THAT(visibleTexts("ReconnectWindow"), ElementsAre("100761", "100757", "100758"));
}

TEST_F(BuiltInWindowsTest, theBackgroundOfAWindowGrowsWithTheScreen) {
    openWindow("ReconnectWindow");
    runFrame(0);
    engine::Screen::getInstance().resize(2400, 1080);
    runFramesFor(0.6);
    int largestWidth = 0;
    for (const engine::Widget& widget :
         ContainerUtil::getConainer("uiContainer")->find("ReconnectWindow")->collect<engine::Widget>())
        largestWidth = std::max(largestWidth, widget.width());
    EXPECT_EQ(largestWidth, 1600 + 20);
}

TEST_F(BuiltInWindowsTest, openingWindowsAHundredTimesLeavesNoObjectsBehind) {
    startWindowScripts(
        "settings.Lua_Bag = {build = function(self)"
        " self.title = UICreate.createLabel(self.content, 'bag', 0, 0, 90, 30, 20) end}");
    const auto countObjects = [] {
        return ContainerUtil::getConainer("UI Root")
            ->collect<engine::Transform>(engine::SearchScope::liveAndHidden)
            .size();
    };
    const std::size_t initialObjectCount = countObjects();
    for (int round = 0; round < 100; ++round) {
        LoadingScreenData::show(0, 0, "", LoadingScreenData::LOADING_NO_BG);
        openWindow("Lua_Bag");
        MessageBox{.des = "Leave?"}.open();
        runFrame(secondsPerFrame);
        LoadingScreenData::hide();
        closeWindow("Lua_Bag");
        EXPECT_TRUE(PromptWindow::pressButton(Button::confirm));
    }
    runFramesFor(1);
    EXPECT_EQ(countObjects(), initialObjectCount);
}

}  // namespace
}  // namespace client
