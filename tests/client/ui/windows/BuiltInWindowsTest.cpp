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

    /// All texts that the player can read in this window now.
    static std::vector<std::string> texts(const char* window) {
        std::vector<std::string> found;
        const auto shown = ContainerUtil::getConainer("uiContainer")->find(window);
        if (!shown) return {"there is no " + std::string(window)};
        for (const Label& label : shown->collect<Label>())
            if (!label.text().empty() && label.finalAlpha() > 0) found.push_back(label.text());
        return found;
    }
};

TEST_F(BuiltInWindowsTest, theBackKeyDoesntCloseWindowsBelowAMessageBox) {
    for (const std::string file : {"casual.gl", "casualDes.gl"})
        store("/lua/" + file, engine::files::read(SAMPLE_SCRIPTS "/" + file));
    scripts.init();
    while (!scripts.isBind()) runFrame(step);
    const auto pressBackKey = [this] {
        engine::Input::getInstance().report(engine::Key::escape);
        play(0.1);
    };
    run(R"(require "question" {text = "Set out?", yes = "Yes", no = "No", onYes = print})");
    while (!windows.getShowWindow("Lua_QuestionWindow")) runFrame(step);
    MessageBox{.des = "The line is lost."}.open();
    pressBackKey();
    EXPECT_TRUE(windows.isWindowShowing("Lua_QuestionWindow"));
    closeWindow(WindowDefine::TipsWindow);
    pressBackKey();
    EXPECT_FALSE(windows.isWindowShowing("Lua_QuestionWindow"));
}

TEST_F(BuiltInWindowsTest, theMessageBoxCallsTheCallbackOfThePressedButton) {
    std::string heard;
    const auto note = [&](const char* answer) {
        return
            [&heard, answer](const engine::Value& box) { heard += answer + box.asShared<TipsData>()->des; };
    };
    const MessageBox question{.des = "Leave?",
                              .type = MessageBox::question,
                              .onSubClick = note("yes "),
                              .onCancelClick = note("no "),
                              .subName = "Go",
                              .cancelName = "Stay"};
    question.open();
    EXPECT_FALSE(PromptWindow::press(Button::confirm)) << "nobody can press what isn't there yet";
    runFrame(0);
    EXPECT_THAT(texts("TipsWindow"), ElementsAre(LangDefine::getValue(21), "Leave?", "Go", "Stay"));
    EXPECT_TRUE(PromptWindow::press(Button::cancel));
    EXPECT_EQ(heard, "no Leave?");
    EXPECT_FALSE(windows.isWindowShowing("TipsWindow"));

    // A callback may open the next message box, which replaces the one before.
    MessageBox{.des = "Gone.", .onSubClick = [&](const engine::Value&) { question.open(); }}.open();
    runFrame(0);
    EXPECT_THAT(texts("TipsWindow"), ElementsAre(LangDefine::getValue(21), "Gone.", LangDefine::getValue(1)));
    EXPECT_FALSE(PromptWindow::press(Button::cancel));
    EXPECT_TRUE(PromptWindow::press(Button::confirm));
    runFrame(0);
    EXPECT_TRUE(PromptWindow::press(Button::confirm));
    EXPECT_EQ(heard, "no Leave?yes Leave?");

    question.open();
    openWindow("LoadTipsWindow");  // opens behind the question
    runFrame(0);
    EXPECT_TRUE(PromptWindow::press(Button::confirm));
    EXPECT_EQ(heard, "no Leave?yes Leave?yes Leave?");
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
    play(0.1);
    EXPECT_THAT(windows.shownWindowNames(), ElementsAre("OperateAlertWindow", "LoadingScreenWindow",
                                                        "ActivityIndicatorWindow", "TipsWindow"));
    EXPECT_EQ(top, "TipsWindow");
    const auto sortingOrderOf = [](const char* window) {
        return ContainerUtil::getConainer("uiContainer")
            ->find(window)
            ->collect<engine::Panel>()[0]
            ->sortingOrder;
    };
    EXPECT_GT(sortingOrderOf("OperateAlertWindow"), sortingOrderOf("TipsWindow"))
        << "toasts lie above everything";
    LoadingScreenData::hide();
    EXPECT_TRUE(windows.getShowWindow("TipsWindow")->visible());
    openWindow("Lua_ShiLingTipsWindow", 2);
    EXPECT_EQ(top, "Lua_ShiLingTipsWindow") << "its link leads there";
}

TEST_F(BuiltInWindowsTest, oneMessageBoxOffersToRetryAllFailedLoads) {
    std::string tried;
    const MsgUtil::funcDelegate scripts = [&](const engine::Value&) { tried += "scripts "; };
    MessageBox::askToRetry(scripts);
    MessageBox::askToRetry([&](const engine::Value&) { tried += "tables "; });
    MessageBox::askToRetry(scripts);
    runFrame(0);
    EXPECT_TRUE(PromptWindow::press(Button::confirm));
    EXPECT_EQ(tried, "scripts tables ");
}

TEST_F(BuiltInWindowsTest, aReplacedMessageBoxThatMustBeAnsweredOpensAgain) {
    std::string heard;
    for (const char* des : {"Log in again.", "No town."})
        MessageBox{.des = des,
                   .onSubClick = [&](const engine::Value& box) { heard += box.asShared<TipsData>()->des; },
                   .mustBeAnswered = true}
            .open();
    for (int i = 0; i < 3; ++i) {
        play(1.1);
        PromptWindow::press(Button::confirm);
    }
    EXPECT_EQ(heard, "No town.Log in again.");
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
    EXPECT_THAT(texts("LoadTipsWindow"), ElementsAre(LangDefine::getValue(21), "No servers.", "105029"));
    EXPECT_TRUE(PromptWindow::press(Button::confirm));
    EXPECT_TRUE(isWindowClosed);
}

TEST_F(BuiltInWindowsTest, theTutorialIsHiddenWhileAMessageBoxIsOpen) {
    startWindowScripts("settings.Lua_GuideWindow = {hideOther = false, neverHide = true, layer = 6500}");
    openWindow("Lua_GuideWindow");
    const auto isTutorialVisible = [this] {
        play(0.1);
        return windows.getShowWindow("Lua_GuideWindow")->visible();
    };
    const MessageBox question{.des = "Leave?"};
    question.open();
    EXPECT_FALSE(isTutorialVisible());
    EXPECT_TRUE(PromptWindow::press(Button::confirm));
    EXPECT_TRUE(isTutorialVisible());

    openWindow("ReconnectingWindow", 0);
    EXPECT_FALSE(isTutorialVisible());
    openWindow("ReconnectWindow");
    EXPECT_FALSE(isTutorialVisible()) << "it takes the other's place";
    closeWindow("ReconnectWindow");
    EXPECT_TRUE(isTutorialVisible());

    run("win.Lua_GuideWindow.neverHide = false");
    openWindow("ActivityIndicatorWindow");
    EXPECT_FALSE(isTutorialVisible());
    question.open();
    play(0.1);
    EXPECT_TRUE(PromptWindow::press(Button::confirm));
    EXPECT_FALSE(isTutorialVisible()) << "another window covers it";
}

TEST_F(BuiltInWindowsTest, toastsComeOneAfterAnotherAndPushEachOtherUp) {
    OperateAlert::show("a", "", OperateAlert::LEFT_BUTTOM_POS);
    for (int i = 0; i < 12; ++i) OperateAlert::show(std::to_string(i));
    const auto toasts = [] { return texts("OperateAlertWindow"); };
    play(0.25);
    EXPECT_THAT(toasts(), ElementsAre("2", "a")) << "ten wait at most";
    play(0.9);
    EXPECT_THAT(toasts(), ElementsAre("2", "a", "3", "4"));
    play(0.5);
    EXPECT_THAT(toasts(), testing::UnorderedElementsAre("3", "4", "5")) << "a line is used again";
    play(6);
    EXPECT_THAT(toasts(), ElementsAre());
    EXPECT_EQ(top, "") << "it is never the window at the top";

    clock.timeScale(0);
    OperateAlert::show("held up");
    play(0.25);
    EXPECT_THAT(toasts(), ElementsAre("held up")) << "so is a fight";
    play(2);
    EXPECT_THAT(toasts(), ElementsAre());
    clock.timeScale(1);
}

TEST_F(BuiltInWindowsTest, theLoadingScreenShowsItsProgress) {
    LoadingScreenData::show(1000, 333, "{1}% of it", LoadingScreenData::LOADING_HOTFIX);
    runFrame(0);
    const engine::Handle<Label> word =
        ContainerUtil::getConainer("uiContainer")->find("LoadingScreenWindow")->collect<Label>()[0];
    EXPECT_LT(word->finalAlpha(), 0.01f) << "it waits a moment for its picture";
    EXPECT_THAT(texts("LoadingScreenWindow"), ElementsAre("33% of it"));
    LoadingScreenData::show(0, 0, "{1}%", LoadingScreenData::LOADING_HOTFIX);
    EXPECT_THAT(texts("LoadingScreenWindow"), ElementsAre("1%"));

    LoadingScreenData::show(100, 25, "", LoadingScreenData::LOADING_RES);
    play(0.5);
    EXPECT_THAT(texts("LoadingScreenWindow"), ElementsAre(HasSubstr("%"), LangDefine::getValue(37)));

    PlayerData::getInstance().phpData.loading_screens.clear();
    LoadingScreenData::show(0, 0, "", LoadingScreenData::LOADING_NOR);
    clock.timeScale(0);
    play(0.55);
    EXPECT_THAT(texts("LoadingScreenWindow"), ElementsAre(HasSubstr(LangDefine::getValue(30))));
    EXPECT_EQ(word->finalAlpha(), 1) << "which never comes; nor does the end of a pause";
    LoadingScreenData::hide();
    EXPECT_FALSE(windows.isWindowShowing("LoadingScreenWindow"));
}

TEST_F(BuiltInWindowsTest, theLoadingScreenShowsNoCaptionIfItsPictureHasNone) {
    LoadingScreenData::show(0, 0, "", LoadingScreenData::LOADING_NOR);
    play(1.1);
    EXPECT_THAT(texts("LoadingScreenWindow"), ElementsAre(HasSubstr(LangDefine::getValue(30))));
}

TEST_F(BuiltInWindowsTest, modelsLoadWithoutPausesBehindTheLoadingScreen) {
    LoadingScreenData::show(0, 0, "", LoadingScreenData::LOADING_RES);
    const std::string model = engine::makeZip({{"bundle.json", R"({"assets": []})"}});
    for (const char* name : {"first", "second"})
        loader.Load(LoadFileType::MOTOR3D, file(name, model), successCallback(name), {.isReal = true});
    runFramesUntil([this] { return heard.size() == 2; });  // no time passes, so a pause would never end
}

TEST_F(BuiltInWindowsTest, aLostConnectionShowsRetriesAndThenAQuestion) {
    openWindow("ReconnectingWindow", 0);
    runFrame(0);
    MsgUtil::callFunc(EventsDefine::UPDATE_RECONNECT_TIMES, 2);
    EXPECT_THAT(texts("ReconnectingWindow"), ElementsAre("100760", ".", ".", "."));

    openWindow("ReconnectWindow");
    runFrame(0);
    EXPECT_FALSE(windows.isWindowShowing("ReconnectingWindow"));
    EXPECT_THAT(texts("ReconnectWindow"), ElementsAre("100761", "100757", "100758", "100759"));
    ConnectionManager::getInstace().startConnectTime = engine::Clock::getInstance().realTime();
    EXPECT_TRUE(PromptWindow::press(Button::confirm));
    EXPECT_FALSE(windows.isWindowShowing("ReconnectWindow"));

    ConnectionManager::getInstace().stopReconnect();
    // One reconnect has failed. No table allows a second try, so the window has no button to try again.
    SessionState::connectCount = 1;
    openWindow("ReconnectWindow");
    runFrame(0);
    EXPECT_THAT(texts("ReconnectWindow"), ElementsAre("100761", "100757", "100758"));
}

TEST_F(BuiltInWindowsTest, theBackgroundOfAWindowGrowsWithTheScreen) {
    openWindow("ReconnectWindow");
    runFrame(0);
    engine::Screen::getInstance().resize(2400, 1080);
    play(0.6);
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
    const auto count = [] {
        return ContainerUtil::getConainer("UI Root")
            ->collect<engine::Transform>(engine::Take::liveAndHidden)
            .size();
    };
    const std::size_t before = count();
    for (int round = 0; round < 100; ++round) {
        LoadingScreenData::show(0, 0, "", LoadingScreenData::LOADING_NO_BG);
        openWindow("Lua_Bag");
        MessageBox{.des = "Leave?"}.open();
        runFrame(step);
        LoadingScreenData::hide();
        closeWindow("Lua_Bag");
        EXPECT_TRUE(PromptWindow::press(Button::confirm));
    }
    play(1);
    EXPECT_EQ(count(), before);
}

}  // namespace
}  // namespace client
