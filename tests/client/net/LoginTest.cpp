#include "client/config/tables/ErrorCodeConfigData.h"
#include "client/data/PlayerData.h"
#include "client/data/RoleData.h"
#include "client/net/ByteCode.h"
#include "client/net/ServerProxy.h"
#include "client/resource/FileLists.h"
#include "client/ui/windows/ShowWindow.h"
#include "client/update/Version.h"
#include "engine/core/Zip.h"
#include "standin/content/WebServer.h"
#include "tests/client/net/GameServerTest.h"

namespace client {
namespace {

using standin::GameServers;
using standin::ServerFaults;
using testing::HasSubstr;
using testing::Not;

class LoginTest : public GameServerTest {
protected:
    LoginTest() {
        MsgUtil::addEventListener(EventsDefine::START_LOGIN_GAME,
                                  [this](const engine::Value& roleId) { chosenRoleId = *roleId.asInt64(); });
        MsgUtil::addEventListener(EventsDefine::REQUEST_RECOMMOND_SERVER,
                                  [this](const engine::Value&) { isOtherServerRequested = true; });
        openActivityIndicator();
    }

    /// Opens the window that the server selection shows while the player enters a server.
    static void openActivityIndicator() { openWindow("ActivityIndicatorWindow"); }
    static void enterServer() { MsgUtil::callFunc(EventsDefine::SERVER_PROXY_CONNECT); }
    static bool hasRole() { return PlayerData::getInstance().data().roleId != 0; }

    std::int64_t chosenRoleId = 0;
    bool isOtherServerRequested = false;
};

TEST_F(LoginTest, theLoginConnectsToTheGameServerAndLoadsTheRole) {
    enterServer();
    runFramesUntil(hasRole);
    EXPECT_EQ(chosenRoleId, roleIdOfAlma);
    EXPECT_EQ(PlayerData::getInstance().data().roleId, roleIdOfAlma);
    EXPECT_EQ(PlayerData::getInstance().data().nickname(), "Alma");
    EXPECT_FALSE(SessionState::isFirstEnterGame);
    EXPECT_FALSE(isWindowShown("ActivityIndicatorWindow"));
    EXPECT_FALSE(SessionState::isInGame()) << "the game has started before the scripts were ready";

    runFramesFor(25);
    runFramesUntil([&] { return servers.heartbeatCount() == 2 && connections.hearBeatTimes == 0; });
    EXPECT_THAT(servers.clientErrors(), testing::IsEmpty());
    for (const std::string& secret :
         {connectionSettings.tokenKey, connectionSettings.checksumPrefix, ServerConfig::flag})
        EXPECT_THAT(loggedText, Not(HasSubstr(secret)));
}

TEST_F(LoginTest, theLoginWorksWithSplitAndCombinedPackets) {
    for (const ServerFaults& faults :
         {ServerFaults{.sendsSingleBytes = true}, ServerFaults{.uselessPacketsPerAnswer = 100}}) {
        servers.setFaults(faults);
        chooseServer();
        enterServer();
        runFramesUntil(hasRole);
        MsgUtil::callFunc(EventsDefine::RELOGIN);
        EXPECT_FALSE(hasRole());
    }
    EXPECT_THAT(servers.clientErrors(), testing::IsEmpty());
}

TEST_F(LoginTest, aPlayerWithoutARoleCanRequestARandomName) {
    servers.removeRoles();
    std::string name;
    MsgUtil::addEventListener(EventsDefine::BACK_RANDOM_NAME,
                              [&](const engine::Value& text) { name = *text.asText(); });
    enterServer();
    runFramesUntil([&] { return !isWindowShown("ActivityIndicatorWindow"); });
    EXPECT_EQ(chosenRoleId, 0);
    EXPECT_EQ(GlobalVar::serverRoleData, nullptr);
    MsgUtil::callFunc(EventsDefine::GET_RANDOM_NAME, 1);
    runFramesUntil([&] { return !name.empty(); });
}

TEST_F(LoginTest, thePlayerStopsWaitingWhenTheGatewayRefusesHisLogin) {
    const std::pair<ServerFaults, const char*> cases[]{
        {{.gatewayError = -1}, "onServerValidated -1"},
        {{.gatewayError = -1002}, "the player reads: 错误号:-1002，会话不合法，请重新登录"},
        {{.gatewayError = -1003}, "the player reads: 错误号:-1003，会话超时，请重新登录"},
        {{.closesAtFirstRequest = true}, "the player reads: 10001"},
        {{.answerBytesBeforeCut = 7}, "the player reads: 10001"}};
    for (const auto& [faults, text] : cases) {
        servers.setFaults(faults);
        chooseServer();
        openActivityIndicator();
        enterServer();
        runFramesUntil([&] { return !isWindowShown("ActivityIndicatorWindow"); });
        EXPECT_THAT(loggedText, HasSubstr(text));
        loggedText.clear();
        runFramesFor(1);
        EXPECT_THAT(loggedText, Not(HasSubstr("the player reads")))
            << "the player was told twice about the same failure";
    }
}

TEST_F(LoginTest, thePlayerStopsWaitingWhenTheGatewayIsUnreachable) {
    for (const char* host : {"127.0.0.1", "::1", "192.0.2.1"}) {  // no server listens at any of these
        ServerConfig::single_server = host;
        ServerConfig::single_port = 1;
        openActivityIndicator();
        enterServer();
        runFramesUntil([&] { return !isWindowShown("ActivityIndicatorWindow"); });
        EXPECT_FALSE(connections.getConnection(Connection::VALIDATION_SOCKET)->isConnect());
    }
    chooseServer();
    enterServer();
    enterServer();  // an impatient player presses the button twice
    runFramesUntil(hasRole);
}

TEST_F(LoginTest, theLoginFailsIfAServerDoesntAnswerInTime) {
    servers.setFaults({.isSilent = true});
    enterServer();
    runFramesFor(Connection::maxWaitSeconds - 1);
    EXPECT_TRUE(isWindowShown("ActivityIndicatorWindow")) << "the client has given up before the time limit";
    runFramesFor(2);
    EXPECT_FALSE(isWindowShown("ActivityIndicatorWindow"));
    EXPECT_THAT(loggedText, HasSubstr("the player reads: 10001"));

    MsgUtil::addEventListener(EventNames::gatewayAdderssSuccess, [this](const engine::Value&) {
        // Now only the game server is silent, because the gateway has already answered.
        servers.setFaults({.isSilent = true});
    });
    servers.setFaults({});
    chooseServer();
    openActivityIndicator();
    enterServer();
    runFramesUntil([&] { return connections.getConnection(Connection::MAIN_SOCKET)->isConnect(); });
    runFramesFor(Connection::maxWaitSeconds + 1);
    EXPECT_FALSE(isWindowShown("ActivityIndicatorWindow"));
    EXPECT_THAT(loggedText, HasSubstr("TipsWindow asks: 10001"));
    EXPECT_TRUE(press(PromptWindow::Button::confirm));
    EXPECT_TRUE(isWindowShown("StartWindow"));
}

TEST_F(LoginTest, theLoginFailsIfTheGatewaysAnswerIsIncomplete) {
    servers.setFaults({.answerBytesBeforeCut = 7, .staysOpenAfterCut = true});
    enterServer();
    const auto gateway = connections.getConnection(Connection::VALIDATION_SOCKET);
    runFramesUntil([&] { return gateway->receivedByteCount() > 0; });
    runFramesFor(2 * Connection::maxWaitSeconds + 1);
    EXPECT_FALSE(isWindowShown("ActivityIndicatorWindow"));
    EXPECT_THAT(loggedText, HasSubstr("the player reads: 10001"));
}

TEST_F(LoginTest, aPlayerWhoseLoginWasRefusedCanTryAgain) {
    servers.setFaults({.loginError = -1});
    enterServer();
    runFramesUntil([&] { return !isWindowShown("ActivityIndicatorWindow"); });
    EXPECT_FALSE(connections.getConnection(Connection::MAIN_SOCKET)->isConnect())
        << "the client must close a refused connection before the server does";
    servers.setFaults({});
    chooseServer();
    enterServer();
    runFramesUntil(hasRole);
}

TEST_F(LoginTest, thePlayerIsOfferedAnotherServerIfHisServerIsFull) {
    servers.setFaults({.gatewayError = -125});
    enterServer();
    runFramesUntil([&] { return isWindowShown("TipsWindow"); });
    EXPECT_FALSE(isWindowShown("ActivityIndicatorWindow"));
    EXPECT_TRUE(press(PromptWindow::Button::confirm));
    EXPECT_TRUE(isOtherServerRequested);
}

TEST_F(LoginTest, theQueuePositionIsResetWhenTheConnectionCloses) {
    servers.setFaults({.queueLength = 700});
    enterServer();
    runFramesUntil([] { return GlobalVar::serverOrderCount > 0; });
    EXPECT_TRUE(isWindowShown("TipsWindow"));
    EXPECT_FALSE(isWindowShown("ActivityIndicatorWindow"));
    connections.closeAllSocket();  // happens when the player leaves the queue
    EXPECT_EQ(GlobalVar::serverOrderCount, 0);

    chooseServer();
    enterServer();
    runFramesUntil([] { return GlobalVar::serverOrderCount > 0; });
    runFramesFor(60);
    EXPECT_GT(GlobalVar::serverOrderCount, 0) << "the client has left the queue after a while";
    EXPECT_TRUE(isWindowShown("TipsWindow"));
    servers.setFaults({});
    runFramesUntil(hasRole);
    EXPECT_EQ(GlobalVar::serverOrderCount, 0);
    EXPECT_FALSE(isWindowShown("TipsWindow"));
}

TEST_F(LoginTest, theQueueMessageStaysClosedAfterThePlayerConfirmsIt) {
    servers.setFaults({.queueLength = 700});
    enterServer();
    runFramesUntil([] { return GlobalVar::serverOrderCount > 0; });
    EXPECT_TRUE(press(PromptWindow::Button::confirm));
    runFramesUntil([queuePosition = GlobalVar::serverOrderCount] {
        return GlobalVar::serverOrderCount < queuePosition;
    });
    EXPECT_FALSE(isWindowShown("TipsWindow"));
    ServerProxy::showQueuePosition(GlobalVar::serverOrderCount);  // the player presses the enter button again
    servers.setFaults({});
    runFramesUntil(hasRole);
    EXPECT_FALSE(isWindowShown("TipsWindow"));
}

TEST_F(LoginTest, thePlayerIsNotifiedIfHisConnectionBreaksInTheQueue) {
    servers.setFaults({.queueLength = 700});
    enterServer();
    runFramesUntil([] { return GlobalVar::serverOrderCount > 0; });
    servers.setFaults({.isSilent = true});
    connections.errorAlert("lost", true);
    runFramesFor(1);
    EXPECT_FALSE(isWindowShown("TipsWindow"))
        << "the message about the queue is still open after the connection broke";
    connections.stopReconnect();
    openActivityIndicator();
    connections.errorAlert("lost", false);
    EXPECT_THAT(loggedText, HasSubstr("TipsWindow asks: lost"));
    EXPECT_FALSE(isWindowShown("ActivityIndicatorWindow"));
    EXPECT_TRUE(press(PromptWindow::Button::confirm));
    EXPECT_TRUE(isWindowShown("StartWindow"));
}

TEST_F(LoginTest, thePlayerCanChooseAServerAgainAfterALostConnection) {
    using enum SessionState::Phase;
    const auto useAllReconnectAttempts = [this] {
        ServerConfig::single_port = 1;  // no server listens there
        while (!isWindowShown("ReconnectWindow")) runFramesFor(1);
    };
    const std::pair<SessionState::Phase, std::function<void()>> interruptions[]{
        {reconnecting, [] {}},
        {askingToRetry, useAllReconnectAttempts},
        {connectionLost, [this] { connections.errorAlert("lost", false); }},
    };
    for (const auto& [expectedPhase, interrupt] : interruptions) {
        servers.setFaults({.queueLength = 7});
        chooseServer();
        enterServer();
        runFramesUntil([] { return GlobalVar::serverOrderCount > 0; });
        connections.errorAlert("broken", true);
        interrupt();
        ASSERT_EQ(SessionState::phase(), expectedPhase);

        servers.setFaults({});
        chooseServer();
        enterServer();
        runFramesUntil(&hasRole);
        runFramesFor(6);
        EXPECT_FALSE(isWindowShown("ReconnectingWindow") || isWindowShown("ReconnectWindow"));
        EXPECT_TRUE(connections.getConnection(Connection::MAIN_SOCKET)->isConnect());
        MsgUtil::callFunc(EventsDefine::RELOGIN);
    }
}

TEST_F(LoginTest, losingTheOldConnectionDoesntDisturbANewLogin) {
    enterServer();
    runFramesUntil(hasRole);
    chooseServer();
    enterServer();
    servers.closeConnections(GameServers::End::closed);
    runFramesFor(1);
    runFramesUntil([&] { return servers.loginCount() == 2; });
}

TEST_F(LoginTest, aQueuedPlayerReturnsToTheLoginIfHisReconnectIsRefused) {
    servers.setFaults({.queueLength = 700});
    enterServer();
    runFramesUntil([] { return GlobalVar::serverOrderCount > 0; });
    servers.setFaults({.loginError = -7});
    servers.closeConnections(GameServers::End::closed);
    runFramesUntil([] { return SessionState::reconnect() == 1; });
    while (SessionState::reconnect() == 1) runFramesFor(0.5);
    runFramesUntil([&] { return loggedText.find("TipsWindow asks: 10003") != loggedText.npos; });
    EXPECT_TRUE(press(PromptWindow::Button::confirm));
    EXPECT_TRUE(isWindowShown("StartWindow"));
}

TEST_F(LoginTest, thePlayerReturnsToTheLoginIfHisRoleIsRefused) {
    for (const auto& [error, text] : {std::pair(-1011, "123630"), std::pair(-1, "10003")}) {
        servers.setFaults({.enterGameError = error});
        chooseServer();
        enterServer();
        runFramesUntil([&] { return isWindowShown("TipsWindow"); });
        EXPECT_THAT(loggedText, HasSubstr("TipsWindow asks: " + std::string(text)));
        EXPECT_FALSE(connections.getConnection(Connection::MAIN_SOCKET)->isConnect());
        EXPECT_TRUE(press(PromptWindow::Button::confirm));
        EXPECT_TRUE(isWindowShown("StartWindow"));
    }
}

TEST_F(LoginTest, theLoginFailsIfTheRolesDataNeverArrives) {
    servers.setFaults({.sendsNoRoleData = true});
    bool isRoleAccepted = false;
    MsgUtil::addEventListener("50100004", [&](const engine::Value&) { isRoleAccepted = true; });
    enterServer();
    runFramesUntil([&] { return isRoleAccepted; });
    runFramesFor(2 * Connection::maxWaitSeconds + 1);
    EXPECT_THAT(loggedText, HasSubstr("TipsWindow asks: 10001"));
}

TEST_F(LoginTest, manyPacketsAreHandledInOrderOverSeveralFrames) {
    std::vector<std::string> receivedBodies;
    MsgUtil::addEventListener("80105001", [&](const engine::Value& packet) {
        receivedBodies.push_back(ByteCode::of(packet)->getBody());
    });
    enterServer();
    runFramesUntil(hasRole);
    std::string hundredPackets;
    for (int i = 0; i < 100; ++i) hundredPackets += standin::encodeReply(80105001, 0, std::to_string(i));
    servers.pushBytes(hundredPackets);
    std::size_t maxPacketsPerFrame = 0;
    while (receivedBodies.size() < 100) {
        const std::size_t previousCount = receivedBodies.size();
        connections.onBagTimer();
        maxPacketsPerFrame = std::max(maxPacketsPerFrame, receivedBodies.size() - previousCount);
    }
    EXPECT_EQ(maxPacketsPerFrame, 30u);
    for (int i = 0; i < 100; ++i) EXPECT_EQ(receivedBodies[i], std::to_string(i));
}

TEST_F(LoginTest, aPacketListenerMayCloseItsOwnConnection) {
    std::vector<std::string> receivedBodies;
    MsgUtil::addEventListener("80105001", [&](const engine::Value& packet) {
        receivedBodies.push_back(ByteCode::of(packet)->getBody());
        if (receivedBodies.size() == 5) connections.closeAllSocket();
    });
    enterServer();
    runFramesUntil(hasRole);
    std::string hundredPackets;
    for (int i = 0; i < 100; ++i) hundredPackets += standin::encodeReply(80105001, 0, "x");
    servers.pushBytes(hundredPackets);
    runFramesUntil([&] { return receivedBodies.size() > 5; });
    runFramesFor(1);
    EXPECT_EQ(receivedBodies.size(), 30u) << "only the packets of the current frame may still be handled";
    EXPECT_EQ(SessionState::reconnect(), 0)
        << "the client reconnects although it closed the connection itself";
}

TEST_F(LoginTest, aPacketHandlerCanLogThePlayerOut) {
    startScripts(R"(
        function addLuaWindow() end
        function clearLua() end
        function LuaGC() end
        heard = 0
        function logOutAt(message)
            LuaUtil.addLuaMsg(message, {classname = "Exit"}, function() LuaUtil.relogin() end)
            LuaUtil.addLuaMsg(message, {classname = "Town"}, function() heard = heard + 1 end)
        end
    )");
    // During the second login, the handler for 80101001 is still registered. But 50100001 arrives earlier in
    // a login, so its handler logs the player out first.
    for (const int message : {80101001, 50100001}) {
        call("logOutAt", message);
        chooseServer();
        enterServer();
        runFramesUntil(
            [&, previousCount = connections.logoutCount] { return connections.logoutCount > previousCount; });
        EXPECT_TRUE(isWindowShown("StartWindow")) << message;
        EXPECT_FALSE(hasRole()) << message;
        EXPECT_FALSE(connections.getConnection(Connection::MAIN_SOCKET)->isConnect()) << message;
    }
    EXPECT_EQ(luaManager.lua()->findTable("_G").get<int>("heard"), 0);
}

TEST_F(LoginTest, aPlayerWhoLogsOutBeforeTheScriptsStartStaysAtTheLogin) {
    enterServer();
    runFramesUntil(hasRole);
    MsgUtil::callFunc(EventsDefine::RELOGIN);
    startScripts("function addLuaWindow() end");
    EXPECT_TRUE(luaManager.isBind());
    EXPECT_TRUE(isWindowShown("LoginBgWindow"));
    EXPECT_FALSE(GlobalVar::gameWorld);
}

TEST_F(LoginTest, theLoginBackgroundStaysUntilTheLoadingScreenCoversIt) {
    startScripts(R"(
        DataCenter = {hideMainScene = true}
        function addLuaWindow() end
        function clearLua() end
        function getConfigInLuaInt() return 0 end
    )");
    storeResource("/abmanifest/MapsDependsInfo.txt", "");
    for (const bool logsOut : {true, false}) {
        chooseServer();
        openWindow("LoginBgWindow");
        enterServer();
        runFramesUntil(hasRole);
        runFramesFor(
            0.5);  // the login windows stay until the loading screen has its picture, or for a second
        EXPECT_TRUE(isWindowShown("LoadingScreenWindow"));
        EXPECT_TRUE(isWindowShown("LoginBgWindow"));
        if (logsOut) MsgUtil::callFunc(EventsDefine::RELOGIN);
        runFramesFor(1);
        EXPECT_EQ(isWindowShown("LoginBgWindow"), logsOut);
        EXPECT_EQ(SessionState::isInGame(), !logsOut);
    }
    // The loading screen closes even if no main scene opens.
    runFramesUntil([this] { return !isWindowShown("LoadingScreenWindow"); });
}

TEST_F(LoginTest, theGameReloadsOutdatedFilesThatTheLoginHasUsed) {
    standin::WebServer contentServer(0, [](const standin::Request&) { return standin::Answer{200, "{}"}; });
    ServerConfig::cdn_server = contentServer.host();
    const std::string atlasPath = "/uiatlas/commomAtlas.txt";
    engine::files::write(folder / "game.apk", engine::makeZip({{"assets/qzResources" + atlasPath, "old"}}));
    startScripts("function addLuaWindow() end function getConfigInLuaInt() return 0 end");
    const auto publishedFiles = engine::make<FileListLoadParam>();
    publishedFiles->initFromText(atlasPath + ",new,3,1,0\n", false);
    FileLists& fileLists = FileLists::getInstance();
    for (const bool isContentServerSilent : {false, true}) {
        fileLists.webFileParam = nullptr;
        fileLists.fileVersionLoaded = false;
        EXPECT_TRUE(load(LoadFileType::TXT, atlasPath));
        fileLists.webFileParam = publishedFiles;
        fileLists.fileVersionLoaded = true;
        if (isContentServerSilent) contentServer.failRequests("", standin::Fault::stall);
        Version::GetInstance().CheckResVersionNeedUpdate();
        runFramesUntil([&] { return isContentServerSilent || Version::GetInstance().hasServerAnswered(); });
        chooseServer();
        enterServer();
        runFramesUntil(hasRole);
        runFramesFor(1.5);
        EXPECT_EQ(loader.hasResource(atlasPath), isContentServerSilent);
        MsgUtil::callFunc(EventsDefine::RELOGIN);
    }
}

TEST_F(LoginTest, serverErrorsAreShownWithTheTextsOfTheErrorTable) {
    const auto errorTable = engine::make<ErrorCodeConfigData>();
    errorTable->configs = {{7, "too late"}, {1048, "still closed"}, {1008, "somebody else logged in"}};
    const auto receiveError = [&](std::int32_t errorCode) {
        loggedText.clear();
        Connection::handler(standin::encodeReply(50105001, errorCode, {}));
        engine::log::deliverPendingLines();
    };

    receiveError(-7);
    EXPECT_THAT(loggedText, Not(HasSubstr("the player reads")))
        << "an error was shown before the error table was loaded";
    ConfigManager::getInstance().configs["error"] = errorTable;
    receiveError(-7);
    EXPECT_THAT(loggedText, HasSubstr("the player reads: too late"));
    receiveError(-8);
    EXPECT_THAT(loggedText, HasSubstr("the player reads: error:8  msgid:50105001"));
    receiveError(std::numeric_limits<std::int32_t>::min());
    EXPECT_THAT(loggedText, HasSubstr("error:2147483647"));
    PlayerData::getInstance().phpData.no_func_open_tips = 1;
    receiveError(-1048);
    EXPECT_THAT(loggedText, Not(HasSubstr("the player reads")));
    receiveError(-1008);
    EXPECT_TRUE(isWindowShown("TipsWindow"));
    EXPECT_EQ(SessionState::offlineTips(), 1);
    EXPECT_EQ(SessionState::reconnect(), 0);
}

TEST(Connection, ipv4AddressesAreConvertedForIPv6Networks) {
    const std::pair<const char*, const char*> hosts[]{{"192.0.2.255", "64:ff9b::c000:02ff"},
                                                      {"10.1.0.9", "64:ff9b::0a01:0009"},
                                                      {"game.example", "game.example"},
                                                      {"2001:db8::1", "2001:db8::1"},
                                                      {"10.1", "10.1"}};
    for (const auto& [host, expectedHost] : hosts) EXPECT_EQ(Connection::FromIPv4ToIPv6(host), expectedHost);
}

}  // namespace
}  // namespace client
