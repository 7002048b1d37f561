#include "client/Recording.h"
#include "client/config/ConfigManager.h"
#include "client/lua/LuaUtil.h"
#include "client/sdk/BuglyUtil.h"
#include "client/ui/windows/ShowWindow.h"
#include "engine/device/Device.h"
#include "engine/device/Screen.h"
#include "tests/client/sdk/PhoneTest.h"

namespace client {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

class SDKMessageTest : public PhoneTest {
protected:
    SDKMessageTest() {
        runFramesFor(secondsPerFrame);  // the SDK answers "Init"
        ServerConfig::userID = "alma";
    }

    /// All values that messages of the SDK can change, as one text.
    static std::string describeState() {
        const PlayerData& player = PlayerData::getInstance();
        return fmt::format("{} {} {} {} {} {} {} {} {} {} {} {} {} {}", ServerConfig::userID,
                           ServerConfig::sId, ServerConfig::sdkUserId,
                           ServerConfig::switchingUserInfo.value_or("-"), player.pid.value_or("-"),
                           player.login_token.value_or("-"), SDKInfo::NetState, SDKInfo::PhoneModel,
                           SDKInfo::ExtendId, SDKInfo::GameId, SDKInfo::reduce, GlobalVar::screenOffset,
                           SDKInfo::isCanShowAccountCenter, SDKInfo::isShowServericer);
    }
    static bool handleMessage(const std::string& message) { return SDKMessageHandle::HandleMessage(message); }
};

TEST_F(SDKMessageTest, invalidSdkMessagesChangeNothing) {
    const std::pair<const char*, bool> messages[]{{"", false},
                                                  {";", false},
                                                  {"wifi", false},
                                                  {"1", false},
                                                  {"one;wifi", false},
                                                  {"1.5;wifi", false},
                                                  {"-1;", false},
                                                  {"9;x", false},
                                                  {"99999999999999999999;x", false},
                                                  {"0;anything", true},
                                                  {"5;", true},
                                                  {"8;{", true},
                                                  {"2;", true},
                                                  {"2;no json", true},
                                                  {"2;[\"userId\"]", true},
                                                  {"2;{\"userId\": \"eve\"", true},
                                                  {"3;", true},
                                                  {"3;null", true},
                                                  {"6;", true},
                                                  {"6;\"eve\"", true},
                                                  {"6;{\"userId\": \"eve\"}}", true}};
    const std::string previousState = describeState();
    for (const auto& [message, isKnown] : messages) EXPECT_EQ(handleMessage(message), isKnown) << message;
    SDKInterface& sdkInterface = *SDKInterface::Instance();
    for (const char* notchWidth : {"", "high", "-5", "1.5", "1280", "2147483647", "99999999999"})
        sdkInterface.ScreenHight(notchWidth);
    sdkInterface.OnMessage("");
    sdkInterface.acceptADVID("");
    engine::Scenes::callComponentFunction("SDKInterface", "noSuchFunction", "x");
    runFramesFor(2);
    EXPECT_EQ(describeState(), previousState);
    EXPECT_THAT(notifications, IsEmpty());
    EXPECT_FALSE(isWindowShown("StartWindow")) << "an invalid message logged the player out";
}

TEST_F(SDKMessageTest, anSdkLoginMessageStoresTheAccountData) {
    const std::string account =
        R"({"uid": "u", "pid": "p", "userId": 5, "sdkUserId": "s", "token": "secret;a", "extend_id": "e",)"
        R"( "isCanShowAccountCenter": "1", "isShowServericer": "yes"})";
    for (int i = 0; i < 2; ++i) {
        EXPECT_TRUE(handleMessage("2;" + account));
        EXPECT_EQ(describeState(),
                  fmt::format("5 5 s - p {} wifi {} e 0 0 0 1 0", account, SDKInfo::PhoneModel));
        EXPECT_THAT(takeNotifications(), ElementsAre("LOGIN_BACK_SEVER_SELECTED"));
    }
    EXPECT_TRUE(isWindowShown("ServerSelectWindow"));
    EXPECT_THAT(takeSdkCalls(), HasSubstr("submitOrdinaryEventsData sdk_login_notification null\n"));
    handleMessage(R"(3;{"sys_model": "Late"})");
    EXPECT_EQ(SDKInfo::ExtendId, "e") << "phone data without an extend_id must not change ExtendId";

    handleMessage("2;{}");
    EXPECT_EQ(ServerConfig::userID, "5") << "a login message without a user id must keep the old one";
    EXPECT_THAT(loggedText, Not(HasSubstr("secret")));
}

TEST_F(SDKMessageTest, theLastLoginDuringTheGamesStartIsUsedAfterwards) {
    std::int32_t& areTablesLoaded = ConfigManager::getInstance().firstConfigLoaded;
    areTablesLoaded = 0;
    handleMessage(R"(2;{"userId": "brock"})");
    handleMessage("4;");
    EXPECT_FALSE(ServerConfig::switchingUserInfo);
    for (const char* type : {"2", "6"}) handleMessage(std::string(type) + R"(;{"userId": "eve"})");
    runFramesFor(1);
    EXPECT_FALSE(isWindowShown("StartWindow"))
        << "the start window opened although the player wasn't in the game";
    EXPECT_FALSE(isWindowShown("ServerSelectWindow"))
        << "the server selection opened before its texts were loaded";
    areTablesLoaded = 1;
    takeSdkCalls();
    openWindow("LoginBgWindow");
    openWindow("StartWindow");
    runFramesFor(1.2);
    EXPECT_TRUE(isWindowShown("ServerSelectWindow"));
    EXPECT_FALSE(isWindowShown("StartWindow"));
    EXPECT_EQ(ServerConfig::userID, "eve");
    EXPECT_THAT(takeSdkCalls(), Not(HasSubstr("Login"))) << "the client asked the SDK for a second login";
}

TEST_F(SDKMessageTest, switchingTheAccountLogsThePlayerOutFirst) {
    const std::string accountOfEve = R"({"userId": "eve", "extend_id": "x"})";
    for (int i = 0; i < 2; ++i) handleMessage("6;" + accountOfEve);
    EXPECT_EQ(ServerConfig::userID, "");
    EXPECT_EQ(SDKInfo::ExtendId, "x");
    runFramesFor(1);
    EXPECT_TRUE(isWindowShown("StartWindow"));
    EXPECT_TRUE(handleMessage(ServerConfig::switchingUserInfo.value()))
        << "the start window must be able to repeat the stored login message";
    EXPECT_EQ(ServerConfig::userID, "eve");
}

TEST_F(SDKMessageTest, aLogoutLeadsBackToTheLogin) {
    handleMessage("4;whatever");
    handleMessage("4;");
    EXPECT_FALSE(isWindowShown("StartWindow")) << "the start window opened before the SDK's window closed";
    runFramesFor(1);
    EXPECT_TRUE(isWindowShown("StartWindow"));
}

TEST_F(SDKMessageTest, thePlayerIsLoggedOutEvenIfTheSdkFails) {
    javaStandIn.setAnswer(javaStandIn.activityClassName, "LoginOut", [](auto&, const auto&) -> engine::Value {
        throw engine::JavaError("no such method");
    });
    LuaUtil::relogin();
    EXPECT_TRUE(isWindowShown("StartWindow"));
    EXPECT_FALSE(SessionState::bSystemLoginOut)
        << "the client waits for an answer although the SDK has failed";
}

TEST_F(SDKMessageTest, theStartWindowOpensIfTheSdkDoesntAnswerALogout) {
    javaStandIn.setAnswer(javaStandIn.activityClassName, "LoginOut",
                          [](auto&, const auto&) { return engine::Value(); });
    openWindow("ServerSelectWindow");
    LuaUtil::relogin();
    runFramesFor(11);
    EXPECT_TRUE(isWindowShown("ServerSelectWindow"))
        << "the server selection must stay open, so that the player can continue";
    EXPECT_FALSE(isWindowShown("LoadingScreenWindow"));

    SessionState::markWorldLoaded();
    LuaUtil::relogin();
    EXPECT_TRUE(isWindowShown("LoadingScreenWindow"))
        << "the loading screen must cover the game until the SDK answers";
    runFramesFor(5);
    EXPECT_FALSE(isWindowShown("StartWindow"))
        << "the start window opened while the SDK may still be asking the player";
    runFramesFor(6);
    EXPECT_TRUE(isWindowShown("StartWindow"));
    EXPECT_FALSE(isWindowShown("LoadingScreenWindow"));

    closeWindow("StartWindow");
    SessionState::markWorldLoaded();
    LuaUtil::relogin();
    handleMessage("4;");
    runFramesFor(1);
    EXPECT_TRUE(isWindowShown("StartWindow"));
    closeWindow("StartWindow");
    runFramesFor(11);
    EXPECT_FALSE(isWindowShown("StartWindow"))
        << "the start window opened again although the SDK had answered";
}

TEST_F(SDKMessageTest, aRepeatedLoginMessageDoesntInterruptTheGame) {
    handleMessage(R"(2;{"userId": "alma"})");
    closeWindow("ServerSelectWindow");
    PlayerData::getInstance().data().roleId = roleIdOfAlma;
    handleMessage(R"(2;{"userId": "alma", "token": "fresh"})");
    EXPECT_FALSE(isWindowShown("ServerSelectWindow"));
    EXPECT_THAT(*PlayerData::getInstance().login_token, HasSubstr("fresh"));
    handleMessage(R"(2;{"userId": "brock"})");
    runFramesFor(1);
    EXPECT_TRUE(isWindowShown("StartWindow")) << "the previous player must be logged out first";
    EXPECT_EQ(ServerConfig::switchingUserInfo, R"(2;{"userId": "brock"})");
}

TEST_F(SDKMessageTest, aRepeatedLoginMessageDoesntInterruptRoleCreation) {
    const std::string loginMessage = R"(2;{"userId": "alma"})";
    bool canCreateRole = false;
    MsgUtil::addEventListener("50100001", [&](const engine::Value&) { canCreateRole = true; });
    servers.removeRoles();
    handleMessage(loginMessage);
    closeWindow("ServerSelectWindow");
    MsgUtil::callFunc(EventsDefine::SERVER_PROXY_CONNECT);
    runFramesUntil([&] { return canCreateRole; });
    openWindow("CreateRoleWindow");
    handleMessage(loginMessage);
    EXPECT_FALSE(isWindowShown("ServerSelectWindow"));
    EXPECT_TRUE(isWindowShown("CreateRoleWindow"));
    handleMessage(R"(2;{"userId": "brock"})");
    runFramesFor(1);
    EXPECT_FALSE(isWindowShown("CreateRoleWindow"));
}

TEST_F(SDKMessageTest, thePhoneDataFromTheSdkIsStored) {
    BuglyUtil::EnableBugly = true;
    Deployment::getInstance().crashReportId = "0123456789";
    ServerConfig::channel = "c";
    takeSdkCalls();
    engine::Screen::getInstance().resize(1920, 1080);
    GlobalVar::scaleRatio = 1.5f;
    handleMessage(R"(3;{"sys_model": "Lamp 5", "mac": "m", "AN_id": "a", "AvailMemory": "512", "imei": "i",)"
                  R"( "ScreenHight": 90, "gameid": "x"})");
    EXPECT_EQ(SDKInfo::PhoneModel, "Lamp 5");
    EXPECT_EQ(SDKInfo::AndroidId, "a");
    EXPECT_EQ(SDKInfo::AvailMemory, 512);
    EXPECT_EQ(SDKInfo::TotalMemory, engine::deviceInfo().memoryMb);
    EXPECT_EQ(SDKInfo::GameId, -1);
    EXPECT_EQ(ServerConfig::IMEI, "i");
    EXPECT_EQ(GlobalVar::screenOffset, 60);
    EXPECT_THAT(takeSdkCalls(),
                testing::AllOf(HasSubstr(R"(Init {"AppChannel":"c",)"), HasSubstr("0123456789"),
                               HasSubstr(R"({"crashEnable":1,"anrEnable":1})")));
    handleMessage(R"(3;{"ScreenHight": 30})");
    EXPECT_EQ(GlobalVar::screenOffset, 60) << "later phone data must not change the notch";
    SDKInterface::Instance()->ScreenHight("100");
    EXPECT_EQ(GlobalVar::screenOffset, 66);
    engine::Screen::getInstance().notch = {.left = 100};
    SDKInterface::Instance()->ScreenHight("0");
    EXPECT_EQ(GlobalVar::screenOffset, 66) << "the notch that the system reports must be kept";
}

TEST_F(SDKMessageTest, withoutANetworkThePlayerIsAskedToTryAgain) {
    handleMessage("1;4g");
    SDKMessageHandle::reLogin();
    EXPECT_FALSE(isWindowShown("TipsWindow"));
    handleMessage("1;null");
    EXPECT_FALSE(SDKInfo::isWifi());
    EXPECT_THAT(takeNotifications(),
                ElementsAre("SDK_ON_CHANGE_NET_STATE", "RELOGIN", "SDK_ON_CHANGE_NET_STATE"));
    SDKMessageHandle::reLogin();
    EXPECT_TRUE(press(PromptWindow::Button::confirm));
    EXPECT_TRUE(isWindowShown("TipsWindow")) << "the prompt must open again while there is no network";
    handleMessage("1;wifi");
    EXPECT_TRUE(press(PromptWindow::Button::confirm));
    EXPECT_FALSE(isWindowShown("TipsWindow"));
}

TEST_F(SDKMessageTest, aPictureChosenInTheAlbumIsReportedByEvent) {
    handleMessage("7;/sdcard/a;b.png");
    SDKInterface::Instance()->OnOpenAlbum("/sdcard/c.png");
    EXPECT_THAT(notifications, ElementsAre("SELECT_FILE/sdcard/a;b.png", "SELECT_FILE/sdcard/c.png"));
}

TEST_F(SDKMessageTest, aRecordingCanSimulateThePhoneAndItsSdk) {
    const auto playRecordedLine = [&](const std::string& text) {
        Recording("0 " + text).play();
        runFramesFor(secondsPerFrame);
    };
    playRecordedLine("login");
    SDKInterface::Login();
    runFramesFor(secondsPerFrame);
    EXPECT_EQ(ServerConfig::userID, "alma")
        << "the account must stay the same if the player closes the SDK's window";
    playRecordedLine("login brock");
    SDKInterface::Login();
    runFramesFor(secondsPerFrame);
    EXPECT_EQ(ServerConfig::userID, "brock");
    playRecordedLine("login eve");
    EXPECT_THAT(ServerConfig::switchingUserInfo.value(), HasSubstr("eve"));
    playRecordedLine("logout");
    runFramesFor(1);
    EXPECT_TRUE(isWindowShown("StartWindow"));

    playRecordedLine("notch 90");
    EXPECT_EQ(SDKInfo::reduce, 0) << "the SDK reported the notch before the client asked for it";
    SDKInterface::GetDeviceNotchHigh();
    runFramesFor(secondsPerFrame);
    EXPECT_EQ(SDKInfo::reduce, 90);
    playRecordedLine("battery 15");
    EXPECT_FLOAT_EQ(engine::battery().level, 0.15f);
    playRecordedLine("calls " + folder / "calls");
    EXPECT_THAT(engine::files::read(folder / "calls"), HasSubstr("Login null\n"));
}

}  // namespace
}  // namespace client
