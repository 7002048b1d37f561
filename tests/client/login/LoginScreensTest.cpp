#include "client/config/LangDefine.h"
#include "client/core/CommonUtil.h"
#include "client/login/screens/LoginBgWindow.h"
#include "client/media/Video.h"
#include "client/ui/controls/PoolConnect.h"
#include "client/ui/controls/TextField.h"
#include "client/ui/controls/TextInput.h"
#include "client/ui/windows/ShowWindow.h"
#include "engine/app/StoredSettings.h"
#include "engine/device/Screen.h"
#include "engine/input/Input.h"
#include "engine/physics/BoxCollider.h"
#include "engine/ui/Label.h"
#include "standin/content/ContentServer.h"
#include "tests/client/sdk/PhoneTest.h"
#include "tests/client/ui/windows/WindowsTest.h"

#include <sys/stat.h>

#include <cstdlib>
#include <filesystem>

namespace client {
namespace {

using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

/// Returns the control with this name in an open window.
template <class Control>
Control& control(const char* window, std::string_view name) {
    const ShownWindow shown = WindowMananger::getInstance().getShowWindow(window);
    if (const auto* owner = dynamic_cast<Window*>(shown.operator->()))
        for (const PoolConnect& link : owner->object().collect<PoolConnect>())
            if (link.object().name() == name) return dynamic_cast<Control&>(*link.poolTarget);
    throw std::runtime_error(fmt::format("{} has no {}", window, name));
}
void click(const char* window, std::string_view name) {
    control<UIComponent>(window, name).callUIItemClick();
}

class StartWindowTest : public PhoneTest {
protected:
    StartWindowTest() {
        PhoneStandIn::getInstance().chooseAccount("");  // the player closes the SDK's window without a login
        play(step);
        asked();
        openWindow("LoginBgWindow");
        openWindow("StartWindow");
    }
    bool hasRequestedSdkLogin() { return asked().find("Login null") != std::string::npos; }
};

TEST_F(StartWindowTest, theSdkLoginOpensAfterTheVideoHadTimeToStart) {
    play(0.9);  // without a video, the SDK's login opens after one second
    EXPECT_FALSE(hasRequestedSdkLogin());
    play(0.3);
    EXPECT_TRUE(LoginBgWindow::isLoadVideo);
    EXPECT_TRUE(hasRequestedSdkLogin());
    EXPECT_EQ(ServerConfig::userID, "");
    play(1.5);
    click("StartWindow", "loginBtn");
    EXPECT_FALSE(hasRequestedSdkLogin()) << "its window may still be opening";
    play(1);
    click("StartWindow", "loginBtn");
    EXPECT_TRUE(hasRequestedSdkLogin());
}

TEST_F(StartWindowTest, theLoginButtonStillWorksAfterTheSdkHasFailed) {
    java.answer(java.activity, "Login",
                [](auto&, const auto&) -> engine::Value { throw engine::JavaError("no such method"); });
    play(1.2);
    EXPECT_THAT(logged, HasSubstr("no such method"));
    closeWindow("StartWindow");
    openWindow("StartWindow");  // the window calls the SDK while it is being built
    play(step);
    click("StartWindow", "loginBtn");
}

TEST_F(StartWindowTest, anAccountSwitchedInTheSdkIsLoggedInDirectly) {
    ServerConfig::switchingUserInfo = R"(2;{"userId": "eve"})";
    takeEvents();
    play(1.2);
    EXPECT_EQ(ServerConfig::userID, "eve");
    EXPECT_THAT(takeEvents(), testing::ElementsAre("LOGIN_BACK_SEVER_SELECTED"));
    EXPECT_FALSE(hasRequestedSdkLogin());
    EXPECT_FALSE(ServerConfig::switchingUserInfo);
}

/// The login on a developer's computer, where there is no SDK.
class LoginWindowTest : public PhoneTest {
protected:
    LoginWindowTest() {
        engine::platform(engine::Platform::windowsPlayer);
        selectChannel(nosdk);
        MsgUtil::addEventListener(EventsDefine::SERVER_PROXY_CONNECT, [this](const engine::Value&) {
            ++entries;
            isFirstGameEntry = SessionState::isFirstEnterGame;
        });
        SessionState::isFirstEnterGame = false;
        openWindow("StartWindow");
        play(2 * step);
    }
    static TextInput& input(std::string_view name) { return control<TextInput>("LoginWindow", name); }

    int entries = 0;
    bool isFirstGameEntry = false;
};

TEST_F(LoginWindowTest, withoutAnSdkTheLoginWindowReplacesTheStartWindow) {
    EXPECT_FALSE(shows("StartWindow"));
    EXPECT_EQ(input("lblLoginId").text(), "enter_name");
    input("lblLoginId").text("");
    click("LoginWindow", "loginBtn");
    EXPECT_THAT(logged, HasSubstr("the player reads: 107484"));
    input("lblLoginId").text("a l.m-a\n_1é");
    click("LoginWindow", "Button");
    click("LoginWindow", "loginBtn");  // the fields for a custom server are shown, but they are empty
    EXPECT_EQ(ServerConfig::userID, "alma_1");
    EXPECT_EQ(engine::StoredSettings::getInstance().getString("userId"), "alma_1");
    EXPECT_FALSE(shows("LoginWindow"));
    EXPECT_TRUE(shows("ServerSelectWindow"));
    EXPECT_EQ(entries, 0);
}

TEST_F(LoginWindowTest, theLoginWindowStaysOpenUntilTheServerAcceptsTheLogin) {
    click("LoginWindow", "Button");
    input("lblLoginId").text("alma");
    input("ipInput").text("127.0.0.1");
    input("signInput").text("s9");
    input("serverNameInput").text("Test");
    input("secretKeyInput").text("hush-hush");
    for (const char* port : {"", "gate", "0", "65536", "99999999999"}) {
        input("portInput").text(port);
        click("LoginWindow", "loginBtn");
        EXPECT_THAT(logged, HasSubstr(fmt::format("the player reads: 10038 \"{}\"?", port)));
    }
    EXPECT_EQ(entries, 0);
    input("portInput").text("1");  // no server listens there
    click("LoginWindow", "loginBtn");
    EXPECT_EQ(entries, 1);
    EXPECT_TRUE(isFirstGameEntry) << "or the server would take it for a new connection of who is in already";
    runFramesUntil([&] { return logged.find("the player reads: 10001") != logged.npos; });

    const std::string port = std::to_string(servers.gatewayPort());
    input("portInput").text(port);
    click("LoginWindow", "loginBtn");
    EXPECT_EQ(ServerConfig::flag, CommonUtil::getMD5("alma" + ServerConfig::time + "hush-hush"));
    EXPECT_TRUE(shows("LoginWindow"));
    runFramesUntil([&] { return PlayerData::getInstance().data().roleId != 0; });
    EXPECT_FALSE(shows("LoginWindow"));

    const auto& stored = engine::StoredSettings::getInstance();
    EXPECT_EQ(stored.getString("test_single_server"), "127.0.0.1");
    EXPECT_EQ(stored.getString("test_single_port"), port);
    EXPECT_EQ(stored.getString("test_server_name"), "Test");
    EXPECT_EQ(stored.getString("test_sign"), "s9");
    EXPECT_THAT(logged, Not(HasSubstr("hush")));
}

TEST_F(LoginWindowTest, scriptsThatStartLateDoNotReopenTheLogin) {
    // On a desktop, the client would read the scripts from another folder.
    engine::platform(engine::Platform::android);
    chooseServer();
    ServerConfig::userID = "alma";
    MsgUtil::callFunc(EventsDefine::SERVER_PROXY_CONNECT);
    runFramesUntil([&] { return PlayerData::getInstance().data().roleId != 0; });
    // When the scripts are ready, they open the login window, although the player is already in the game.
    startScripts(R"(
        function addLuaWindow()
            MsgUtil.callFunc(EventsDefine.WIN_SHOW_HIDE, WinParam("StartWindow", WinParam.ACTION_OPEN, nil))
        end
    )");
    play(2);  // the windows stay until the loading screen hides them
    EXPECT_FALSE(shows("StartWindow"));
    EXPECT_FALSE(shows("LoginWindow"));
}

class LoginBgWindowTest : public WindowsTest {
protected:
    /// The notice at the bottom of the screen.
    static TextField& notice() { return control<TextField>("LoginBgWindow", "infoTxt"); }
    void open() {
        closeWindow("LoginBgWindow");
        openWindow("LoginBgWindow");
        play(step);
    }
};

TEST_F(LoginBgWindowTest, theLoginVideoCoversTheWholeScreen) {
    open();
    const auto& video = control<Video>("LoginBgWindow", "Video");
    EXPECT_EQ(video.width(), 1376);
    EXPECT_EQ(video.height(), 720);
    engine::Screen::getInstance().resize(2000, 900);  // 1600 x 720 in the units of the user interface
    play(0.6);
    EXPECT_EQ(video.width(), 1600);
    EXPECT_EQ(video.height(), 836);
}

/// The names of the texts and buttons in this window that a notch of this width covers, on either side.
std::vector<std::string> widgetsCoveredByNotch(const std::string& window, float notch) {
    const auto container = ContainerUtil::getConainer("uiContainer");
    const float free = static_cast<float>(engine::Screen::getInstance().width()) / 2 - notch;
    std::vector<std::string> covered;
    for (const engine::Widget& widget :
         container->find(window)->collect<engine::Widget>(engine::Take::liveAndHidden)) {
        const auto* label = dynamic_cast<const engine::Label*>(&widget);
        const auto touch = widget.object().get<engine::BoxCollider>();
        if (!(label && !label->text().empty()) && !(touch && touch->enabled())) continue;
        float left = 0, right = 0;  // in pixels from the middle of the screen
        for (const engine::Vector3& corner : widget.corners()) {
            const engine::Vector3 place = widget.transform().pointToWorld(corner);
            const float x = container->transform().pointToLocal(place).x * GlobalVar::scaleRatio;
            left = std::min(left, x);
            right = std::max(right, x);
        }
        const bool isBackground = left < -free && right > free;
        if (!isBackground && (left < -free || right > free)) covered.push_back(widget.object().name());
    }
    return covered;
}

TEST_F(LoginBgWindowTest, textsAndButtonsStayOutsideTheNotchOfTheScreen) {
    constexpr int notch = 300;  // much wider than real ones, to cover something in each window
    engine::Screen::getInstance().resize(2400, 1080);
    play(0.6);
    for (const char* window : {"LoginBgWindow", "ServerSelectWindow", "CreateRoleWindow", "SelectRoleWindow",
                               "LoadingScreenWindow"}) {
        SDKInfo::setNotchWidth(0);
        openWindow(window);
        play(step);
        EXPECT_THAT(widgetsCoveredByNotch(window, notch), Not(IsEmpty())) << window;
        SDKInfo::setNotchWidth(notch);  // the notch is reported while the window is open
        EXPECT_THAT(widgetsCoveredByNotch(window, notch), IsEmpty()) << window;
        closeWindow(window);
    }
}

TEST_F(LoginBgWindowTest, theLoginNoticeOpensOnlyWebLinks) {
    // This script replaces the system's program for opening links. It writes the link into the pipe `told`.
    const std::string told = folder / "told";
    mkfifo(told.c_str(), 0600);
    engine::files::write(folder / "xdg-open", "#!/bin/sh\nprintf %s \"$1\" > " + told);
    std::filesystem::permissions(folder / "xdg-open", std::filesystem::perms::owner_all);
    setenv("PATH", (folder.path + ":" + std::getenv("PATH")).c_str(), 1);

    engine::Input& input = engine::Input::getInstance();
    for (const std::string link : {"file:///etc/passwd", "otherapp://open", "Https://host/a"}) {
        SDKPlatform::QualificationInfo = "[url=" + link + "]################[/url]";
        open();
        input.report(engine::Input::mouse, engine::TouchPhase::began, {640, 12});
        play(step);
        EXPECT_EQ(notice().getUrlByMousePos(), link);
        input.report(engine::Input::mouse, engine::TouchPhase::ended, {640, 12});
        play(step);
    }
    EXPECT_EQ(engine::files::read(told), "Https://host/a");
}

TEST_F(LoginBgWindowTest, theLoginShowsTheNoticeOfItsDistributionChannel) {
    LangDefine::initDic();
    open();
    EXPECT_EQ(notice().text(), LangDefine::getValue(36));

    engine::files::write(folder / "content/loginAuthor/harbour_7.txt", "Approved.@Play in moderation.");
    standin::ContentServer content(folder / "content");
    ServerConfig::cdn_server = content.web().host();
    UrlManager::CDNResPath = content.path("");
    UrlManager::serverResourcesPath.clear();
    ServerConfig::channel = "harbour";
    SDKInfo::GameId = 7;
    open();
    EXPECT_EQ(notice().text(), "");
    runFramesUntil([&] { return !notice().text().empty(); });
    EXPECT_EQ(notice().text(), "Approved.\nPlay in moderation.");
}

}  // namespace
}  // namespace client
