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
Control& findControl(const char* window, std::string_view name) {
    const ShownWindow shownWindow = WindowMananger::getInstance().getShowWindow(window);
    if (const auto* cppWindow = dynamic_cast<Window*>(shownWindow.operator->()))
        for (const PoolConnect& link : cppWindow->object().collect<PoolConnect>())
            if (link.object().name() == name) return dynamic_cast<Control&>(*link.poolTarget);
    throw std::runtime_error(fmt::format("{} has no {}", window, name));
}
void click(const char* window, std::string_view name) {
    findControl<UIComponent>(window, name).callUIItemClick();
}

class StartWindowTest : public PhoneTest {
protected:
    StartWindowTest() {
        PhoneStandIn::getInstance().chooseAccount("");  // the player closes the SDK's window without a login
        runFramesFor(secondsPerFrame);
        takeSdkCalls();
        openWindow("LoginBgWindow");
        openWindow("StartWindow");
    }
    bool hasRequestedSdkLogin() { return takeSdkCalls().find("Login null") != std::string::npos; }
};

TEST_F(StartWindowTest, theSdkLoginOpensAfterTheVideoHadTimeToStart) {
    runFramesFor(0.9);  // without a video, the SDK's login opens after one second
    EXPECT_FALSE(hasRequestedSdkLogin());
    runFramesFor(0.3);
    EXPECT_TRUE(LoginBgWindow::isLoadVideo);
    EXPECT_TRUE(hasRequestedSdkLogin());
    EXPECT_EQ(ServerConfig::userID, "");
    runFramesFor(1.5);
    click("StartWindow", "loginBtn");
    EXPECT_FALSE(hasRequestedSdkLogin())
        << "the SDK was called again while its login window may still be opening";
    runFramesFor(1);
    click("StartWindow", "loginBtn");
    EXPECT_TRUE(hasRequestedSdkLogin());
}

TEST_F(StartWindowTest, theLoginButtonStillWorksAfterTheSdkHasFailed) {
    javaStandIn.setAnswer(javaStandIn.activityClassName, "Login", [](auto&, const auto&) -> engine::Value {
        throw engine::JavaError("no such method");
    });
    runFramesFor(1.2);
    EXPECT_THAT(loggedText, HasSubstr("no such method"));
    closeWindow("StartWindow");
    openWindow("StartWindow");  // the window calls the SDK while it is being built
    runFramesFor(secondsPerFrame);
    click("StartWindow", "loginBtn");
}

TEST_F(StartWindowTest, anAccountSwitchedInTheSdkIsLoggedInDirectly) {
    ServerConfig::switchingUserInfo = R"(2;{"userId": "eve"})";
    takeNotifications();
    runFramesFor(1.2);
    EXPECT_EQ(ServerConfig::userID, "eve");
    EXPECT_THAT(takeNotifications(), testing::ElementsAre("LOGIN_BACK_SEVER_SELECTED"));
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
            ++serverEntryCount;
            isFirstGameEntry = SessionState::isFirstEnterGame;
        });
        SessionState::isFirstEnterGame = false;
        openWindow("StartWindow");
        runFramesFor(2 * secondsPerFrame);
    }
    static TextInput& input(std::string_view name) { return findControl<TextInput>("LoginWindow", name); }

    int serverEntryCount = 0;
    bool isFirstGameEntry = false;
};

TEST_F(LoginWindowTest, withoutAnSdkTheLoginWindowReplacesTheStartWindow) {
    EXPECT_FALSE(isWindowShown("StartWindow"));
    EXPECT_EQ(input("lblLoginId").text(), "enter_name");
    input("lblLoginId").text("");
    click("LoginWindow", "loginBtn");
    EXPECT_THAT(loggedText, HasSubstr("the player reads: 107484"));
    input("lblLoginId").text("a l.m-a\n_1é");
    click("LoginWindow", "Button");
    click("LoginWindow", "loginBtn");  // the fields for a custom server are shown, but they are empty
    EXPECT_EQ(ServerConfig::userID, "alma_1");
    EXPECT_EQ(engine::StoredSettings::getInstance().getString("userId"), "alma_1");
    EXPECT_FALSE(isWindowShown("LoginWindow"));
    EXPECT_TRUE(isWindowShown("ServerSelectWindow"));
    EXPECT_EQ(serverEntryCount, 0);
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
        EXPECT_THAT(loggedText, HasSubstr(fmt::format("the player reads: 10038 \"{}\"?", port)));
    }
    EXPECT_EQ(serverEntryCount, 0);
    input("portInput").text("1");  // no server listens there
    click("LoginWindow", "loginBtn");
    EXPECT_EQ(serverEntryCount, 1);
    EXPECT_TRUE(isFirstGameEntry) << "the server must not take this login for a reconnect";
    runFramesUntil([&] { return loggedText.find("the player reads: 10001") != loggedText.npos; });

    const std::string port = std::to_string(servers.gatewayPort());
    input("portInput").text(port);
    click("LoginWindow", "loginBtn");
    EXPECT_EQ(ServerConfig::flag, CommonUtil::getMD5("alma" + ServerConfig::time + "hush-hush"));
    EXPECT_TRUE(isWindowShown("LoginWindow"));
    runFramesUntil([&] { return PlayerData::getInstance().data().roleId != 0; });
    EXPECT_FALSE(isWindowShown("LoginWindow"));

    const auto& stored = engine::StoredSettings::getInstance();
    EXPECT_EQ(stored.getString("test_single_server"), "127.0.0.1");
    EXPECT_EQ(stored.getString("test_single_port"), port);
    EXPECT_EQ(stored.getString("test_server_name"), "Test");
    EXPECT_EQ(stored.getString("test_sign"), "s9");
    EXPECT_THAT(loggedText, Not(HasSubstr("hush")));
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
    runFramesFor(2);  // the windows stay until the loading screen hides them
    EXPECT_FALSE(isWindowShown("StartWindow"));
    EXPECT_FALSE(isWindowShown("LoginWindow"));
}

class LoginBgWindowTest : public WindowsTest {
protected:
    /// The notice at the bottom of the screen.
    static TextField& notice() { return findControl<TextField>("LoginBgWindow", "infoTxt"); }
    void reopenWindow() {
        closeWindow("LoginBgWindow");
        openWindow("LoginBgWindow");
        runFramesFor(secondsPerFrame);
    }
};

TEST_F(LoginBgWindowTest, theLoginVideoCoversTheWholeScreen) {
    reopenWindow();
    const auto& video = findControl<Video>("LoginBgWindow", "Video");
    EXPECT_EQ(video.width(), 1376);
    EXPECT_EQ(video.height(), 720);
    engine::Screen::getInstance().resize(2000, 900);  // 1600 x 720 in the units of the user interface
    runFramesFor(0.6);
    EXPECT_EQ(video.width(), 1600);
    EXPECT_EQ(video.height(), 836);
}

/// The names of the texts and buttons in this window that a notch of this width covers, on either side.
std::vector<std::string> widgetsCoveredByNotch(const std::string& window, float notchWidth) {
    const auto container = ContainerUtil::getConainer("uiContainer");
    const float safeHalfWidth = static_cast<float>(engine::Screen::getInstance().width()) / 2 - notchWidth;
    std::vector<std::string> coveredWidgetNames;
    for (const engine::Widget& widget :
         container->find(window)->collect<engine::Widget>(engine::SearchScope::liveAndHidden)) {
        const auto* label = dynamic_cast<const engine::Label*>(&widget);
        const auto collider = widget.object().get<engine::BoxCollider>();
        if (!(label && !label->text().empty()) && !(collider && collider->enabled())) continue;
        float left = 0, right = 0;  // in pixels from the middle of the screen
        for (const engine::Vector3& corner : widget.corners()) {
            const engine::Vector3 worldCorner = widget.transform().pointToWorld(corner);
            const float x = container->transform().pointToLocal(worldCorner).x * GlobalVar::scaleRatio;
            left = std::min(left, x);
            right = std::max(right, x);
        }
        const bool isBackground = left < -safeHalfWidth && right > safeHalfWidth;
        if (!isBackground && (left < -safeHalfWidth || right > safeHalfWidth))
            coveredWidgetNames.push_back(widget.object().name());
    }
    return coveredWidgetNames;
}

TEST_F(LoginBgWindowTest, textsAndButtonsStayOutsideTheNotchOfTheScreen) {
    constexpr int notchWidth = 300;  // much wider than real ones, to cover something in each window
    engine::Screen::getInstance().resize(2400, 1080);
    runFramesFor(0.6);
    for (const char* window : {"LoginBgWindow", "ServerSelectWindow", "CreateRoleWindow", "SelectRoleWindow",
                               "LoadingScreenWindow"}) {
        SDKInfo::setNotchWidth(0);
        openWindow(window);
        runFramesFor(secondsPerFrame);
        EXPECT_THAT(widgetsCoveredByNotch(window, notchWidth), Not(IsEmpty())) << window;
        SDKInfo::setNotchWidth(notchWidth);  // the notch is reported while the window is open
        EXPECT_THAT(widgetsCoveredByNotch(window, notchWidth), IsEmpty()) << window;
        closeWindow(window);
    }
}

TEST_F(LoginBgWindowTest, theLoginNoticeOpensOnlyWebLinks) {
    // This script replaces the system's program for opening links. It writes the link into the pipe
    // `pipePath`.
    const std::string pipePath = folder / "told";
    mkfifo(pipePath.c_str(), 0600);
    engine::files::write(folder / "xdg-open", "#!/bin/sh\nprintf %s \"$1\" > " + pipePath);
    std::filesystem::permissions(folder / "xdg-open", std::filesystem::perms::owner_all);
    setenv("PATH", (folder.path + ":" + std::getenv("PATH")).c_str(), 1);

    engine::Input& input = engine::Input::getInstance();
    for (const std::string link : {"file:///etc/passwd", "otherapp://open", "Https://host/a"}) {
        SDKPlatform::QualificationInfo = "[url=" + link + "]################[/url]";
        reopenWindow();
        input.reportTouch(engine::Input::mouseFinger, engine::TouchPhase::began, {640, 12});
        runFramesFor(secondsPerFrame);
        EXPECT_EQ(notice().getUrlByMousePos(), link);
        input.reportTouch(engine::Input::mouseFinger, engine::TouchPhase::ended, {640, 12});
        runFramesFor(secondsPerFrame);
    }
    EXPECT_EQ(engine::files::read(pipePath), "Https://host/a");
}

TEST_F(LoginBgWindowTest, theLoginShowsTheNoticeOfItsDistributionChannel) {
    LangDefine::initDic();
    reopenWindow();
    EXPECT_EQ(notice().text(), LangDefine::getValue(36));

    engine::files::write(folder / "content/loginAuthor/harbour_7.txt", "Approved.@Play in moderation.");
    standin::ContentServer contentServer(folder / "content");
    ServerConfig::cdn_server = contentServer.webServer().host();
    UrlManager::CDNResPath = contentServer.path("");
    UrlManager::serverResourcesPath.clear();
    ServerConfig::channel = "harbour";
    SDKInfo::GameId = 7;
    reopenWindow();
    EXPECT_EQ(notice().text(), "");
    runFramesUntil([&] { return !notice().text().empty(); });
    EXPECT_EQ(notice().text(), "Approved.\nPlay in moderation.");
}

}  // namespace
}  // namespace client
