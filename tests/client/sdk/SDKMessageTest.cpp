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
        play(step);  // the SDK answers "Init"
        ServerConfig::userID = "alma";
    }

    /// All values that messages of the SDK can change, as one text.
    static std::string state() {
        const PlayerData& player = PlayerData::getInstance();
        return fmt::format("{} {} {} {} {} {} {} {} {} {} {} {} {} {}", ServerConfig::userID,
                           ServerConfig::sId, ServerConfig::sdkUserId,
                           ServerConfig::switchingUserInfo.value_or("-"), player.pid.value_or("-"),
                           player.login_token.value_or("-"), SDKInfo::NetState, SDKInfo::PhoneModel,
                           SDKInfo::ExtendId, SDKInfo::GameId, SDKInfo::reduce, GlobalVar::screenOffset,
                           SDKInfo::isCanShowAccountCenter, SDKInfo::isShowServericer);
    }
    static bool handle(const std::string& message) { return SDKMessageHandle::HandleMessage(message); }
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
    const std::string before = state();
    for (const auto& [message, isKnown] : messages) EXPECT_EQ(handle(message), isKnown) << message;
    SDKInterface& bridge = *SDKInterface::Instance();
    for (const char* notch : {"", "high", "-5", "1.5", "1280", "2147483647", "99999999999"})
        bridge.ScreenHight(notch);
    bridge.OnMessage("");
    bridge.acceptADVID("");
    engine::Scenes::callComponentFunction("SDKInterface", "noSuchFunction", "x");
    play(2);
    EXPECT_EQ(state(), before);
    EXPECT_THAT(heard, IsEmpty());
    EXPECT_FALSE(shows("StartWindow")) << "nobody is logged out";
}

TEST_F(SDKMessageTest, anSdkLoginMessageStoresTheAccountData) {
    const std::string account =
        R"({"uid": "u", "pid": "p", "userId": 5, "sdkUserId": "s", "token": "secret;a", "extend_id": "e",)"
        R"( "isCanShowAccountCenter": "1", "isShowServericer": "yes"})";
    for (int i = 0; i < 2; ++i) {
        EXPECT_TRUE(handle("2;" + account));
        EXPECT_EQ(state(), fmt::format("5 5 s - p {} wifi {} e 0 0 0 1 0", account, SDKInfo::PhoneModel));
        EXPECT_THAT(takeEvents(), ElementsAre("LOGIN_BACK_SEVER_SELECTED"));
    }
    EXPECT_TRUE(shows("ServerSelectWindow"));
    EXPECT_THAT(asked(), HasSubstr("submitOrdinaryEventsData sdk_login_notification null\n"));
    handle(R"(3;{"sys_model": "Late"})");
    EXPECT_EQ(SDKInfo::ExtendId, "e") << "the phone's record knows nothing of it";

    handle("2;{}");
    EXPECT_EQ(ServerConfig::userID, "5") << "each of them may be missing";
    EXPECT_THAT(logged, Not(HasSubstr("secret")));
}

TEST_F(SDKMessageTest, theLastLoginDuringTheGamesStartIsUsedAfterwards) {
    std::int32_t& areTablesLoaded = ConfigManager::getInstance().firstConfigLoaded;
    areTablesLoaded = 0;
    handle(R"(2;{"userId": "brock"})");
    handle("4;");
    EXPECT_FALSE(ServerConfig::switchingUserInfo);
    for (const char* type : {"2", "6"}) handle(std::string(type) + R"(;{"userId": "eve"})");
    play(1);
    EXPECT_FALSE(shows("StartWindow")) << "nobody was in the game";
    EXPECT_FALSE(shows("ServerSelectWindow")) << "its texts are still to come";
    areTablesLoaded = 1;
    asked();
    openWindow("LoginBgWindow");
    openWindow("StartWindow");
    play(1.2);
    EXPECT_TRUE(shows("ServerSelectWindow"));
    EXPECT_FALSE(shows("StartWindow"));
    EXPECT_EQ(ServerConfig::userID, "eve");
    EXPECT_THAT(asked(), Not(HasSubstr("Login"))) << "once is enough";
}

TEST_F(SDKMessageTest, switchingTheAccountLogsThePlayerOutFirst) {
    const std::string eve = R"({"userId": "eve", "extend_id": "x"})";
    for (int i = 0; i < 2; ++i) handle("6;" + eve);
    EXPECT_EQ(ServerConfig::userID, "");
    EXPECT_EQ(SDKInfo::ExtendId, "x");
    play(1);
    EXPECT_TRUE(shows("StartWindow"));
    EXPECT_TRUE(handle(ServerConfig::switchingUserInfo.value())) << "as the start window does";
    EXPECT_EQ(ServerConfig::userID, "eve");
}

TEST_F(SDKMessageTest, aLogoutLeadsBackToTheLogin) {
    handle("4;whatever");
    handle("4;");
    EXPECT_FALSE(shows("StartWindow")) << "the SDK's own window closes first";
    play(1);
    EXPECT_TRUE(shows("StartWindow"));
}

TEST_F(SDKMessageTest, thePlayerIsLoggedOutEvenIfTheSdkFails) {
    java.answer(java.activity, "LoginOut",
                [](auto&, const auto&) -> engine::Value { throw engine::JavaError("no such method"); });
    LuaUtil::relogin();
    EXPECT_TRUE(shows("StartWindow"));
    EXPECT_FALSE(SessionState::bSystemLoginOut) << "nobody waits for its answer";
}

TEST_F(SDKMessageTest, theStartWindowOpensIfTheSdkDoesntAnswerALogout) {
    java.answer(java.activity, "LoginOut", [](auto&, const auto&) { return engine::Value(); });
    openWindow("ServerSelectWindow");
    LuaUtil::relogin();
    play(11);
    EXPECT_TRUE(shows("ServerSelectWindow")) << "there she can go on";
    EXPECT_FALSE(shows("LoadingScreenWindow"));

    SessionState::arrive();
    LuaUtil::relogin();
    EXPECT_TRUE(shows("LoadingScreenWindow")) << "the place has gone";
    play(5);
    EXPECT_FALSE(shows("StartWindow")) << "it may ask the player";
    play(6);
    EXPECT_TRUE(shows("StartWindow"));
    EXPECT_FALSE(shows("LoadingScreenWindow"));

    closeWindow("StartWindow");
    SessionState::arrive();
    LuaUtil::relogin();
    handle("4;");
    play(1);
    EXPECT_TRUE(shows("StartWindow"));
    closeWindow("StartWindow");
    play(11);
    EXPECT_FALSE(shows("StartWindow")) << "it has answered";
}

TEST_F(SDKMessageTest, aRepeatedLoginMessageDoesntInterruptTheGame) {
    handle(R"(2;{"userId": "alma"})");
    closeWindow("ServerSelectWindow");
    PlayerData::getInstance().data().roleId = roleIdOfAlma;
    handle(R"(2;{"userId": "alma", "token": "fresh"})");
    EXPECT_FALSE(shows("ServerSelectWindow"));
    EXPECT_THAT(*PlayerData::getInstance().login_token, HasSubstr("fresh"));
    handle(R"(2;{"userId": "brock"})");
    play(1);
    EXPECT_TRUE(shows("StartWindow")) << "she is logged out first";
    EXPECT_EQ(ServerConfig::switchingUserInfo, R"(2;{"userId": "brock"})");
}

TEST_F(SDKMessageTest, aRepeatedLoginMessageDoesntInterruptRoleCreation) {
    const std::string login = R"(2;{"userId": "alma"})";
    bool canCreateRole = false;
    MsgUtil::addEventListener("50100001", [&](const engine::Value&) { canCreateRole = true; });
    servers.removeRoles();
    handle(login);
    closeWindow("ServerSelectWindow");
    MsgUtil::callFunc(EventsDefine::SERVER_PROXY_CONNECT);
    runFramesUntil([&] { return canCreateRole; });
    openWindow("CreateRoleWindow");
    handle(login);
    EXPECT_FALSE(shows("ServerSelectWindow"));
    EXPECT_TRUE(shows("CreateRoleWindow"));
    handle(R"(2;{"userId": "brock"})");
    play(1);
    EXPECT_FALSE(shows("CreateRoleWindow"));
}

TEST_F(SDKMessageTest, thePhoneDataFromTheSdkIsStored) {
    BuglyUtil::EnableBugly = true;
    Deployment::getInstance().crashReportId = "0123456789";
    ServerConfig::channel = "c";
    asked();
    engine::Screen::getInstance().resize(1920, 1080);
    GlobalVar::scaleRatio = 1.5f;
    handle(R"(3;{"sys_model": "Lamp 5", "mac": "m", "AN_id": "a", "AvailMemory": "512", "imei": "i",)"
           R"( "ScreenHight": 90, "gameid": "x"})");
    EXPECT_EQ(SDKInfo::PhoneModel, "Lamp 5");
    EXPECT_EQ(SDKInfo::AndroidId, "a");
    EXPECT_EQ(SDKInfo::AvailMemory, 512);
    EXPECT_EQ(SDKInfo::TotalMemory, engine::deviceInfo().memoryMb);
    EXPECT_EQ(SDKInfo::GameId, -1);
    EXPECT_EQ(ServerConfig::IMEI, "i");
    EXPECT_EQ(GlobalVar::screenOffset, 60);
    EXPECT_THAT(asked(), testing::AllOf(HasSubstr(R"(Init {"AppChannel":"c",)"), HasSubstr("0123456789"),
                                        HasSubstr(R"({"crashEnable":1,"anrEnable":1})")));
    handle(R"(3;{"ScreenHight": 30})");
    EXPECT_EQ(GlobalVar::screenOffset, 60) << "the first one counts";
    SDKInterface::Instance()->ScreenHight("100");
    EXPECT_EQ(GlobalVar::screenOffset, 66);
    engine::Screen::getInstance().notch = {.left = 100};
    SDKInterface::Instance()->ScreenHight("0");
    EXPECT_EQ(GlobalVar::screenOffset, 66) << "the system knows of a notch";
}

TEST_F(SDKMessageTest, withoutANetworkThePlayerIsAskedToTryAgain) {
    handle("1;4g");
    SDKMessageHandle::reLogin();
    EXPECT_FALSE(shows("TipsWindow"));
    handle("1;null");
    EXPECT_FALSE(SDKInfo::isWifi());
    EXPECT_THAT(takeEvents(), ElementsAre("SDK_ON_CHANGE_NET_STATE", "RELOGIN", "SDK_ON_CHANGE_NET_STATE"));
    SDKMessageHandle::reLogin();
    EXPECT_TRUE(press(PromptWindow::Button::confirm));
    EXPECT_TRUE(shows("TipsWindow")) << "and again";
    handle("1;wifi");
    EXPECT_TRUE(press(PromptWindow::Button::confirm));
    EXPECT_FALSE(shows("TipsWindow"));
}

TEST_F(SDKMessageTest, aPictureChosenInTheAlbumIsReportedByEvent) {
    handle("7;/sdcard/a;b.png");
    SDKInterface::Instance()->OnOpenAlbum("/sdcard/c.png");
    EXPECT_THAT(heard, ElementsAre("SELECT_FILE/sdcard/a;b.png", "SELECT_FILE/sdcard/c.png"));
}

TEST_F(SDKMessageTest, aRecordingCanSimulateThePhoneAndItsSdk) {
    const auto line = [&](const std::string& text) {
        Recording("0 " + text).play();
        play(step);
    };
    line("login");
    SDKInterface::Login();
    play(step);
    EXPECT_EQ(ServerConfig::userID, "alma") << "the player has closed the SDK's window";
    line("login brock");
    SDKInterface::Login();
    play(step);
    EXPECT_EQ(ServerConfig::userID, "brock");
    line("login eve");
    EXPECT_THAT(ServerConfig::switchingUserInfo.value(), HasSubstr("eve"));
    line("logout");
    play(1);
    EXPECT_TRUE(shows("StartWindow"));

    line("notch 90");
    EXPECT_EQ(SDKInfo::reduce, 0) << "nobody has asked yet";
    SDKInterface::GetDeviceNotchHigh();
    play(step);
    EXPECT_EQ(SDKInfo::reduce, 90);
    line("battery 15");
    EXPECT_FLOAT_EQ(engine::battery().level, 0.15f);
    line("calls " + folder / "calls");
    EXPECT_THAT(engine::files::read(folder / "calls"), HasSubstr("Login null\n"));
}

}  // namespace
}  // namespace client
