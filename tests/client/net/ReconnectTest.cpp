#include "client/actor/ThingUtil.h"
#include "client/data/PlayerData.h"
#include "client/data/RoleData.h"
#include "client/lua/LuaUtil.h"
#include "client/proto/ProtobufNet.h"
#include "client/proto/messages/Proto80112002.h"
#include "client/ui/windows/MessageBox.h"
#include "client/update/CWebUpdateBackMgr.h"
#include "engine/net/TcpSocket.h"
#include "tests/client/net/GameServerTest.h"
#include "tests/engine/net/RawServer.h"

#include <algorithm>
#include <random>
#include <set>

namespace client {
namespace {

using standin::GameServers;
using testing::ElementsAre;
using testing::HasSubstr;

/// enterGame() starts scripts that take the player into the game. Their function `send(text)` sends a
/// message, which the server answers.
class ReconnectTest : public GameServerTest {
protected:
    void enterGame(int extraReconnectAttempts = 3) {
        storeResource("/abmanifest/MapsDependsInfo.txt", "");
        startScripts("reconnect_time = " + std::to_string(extraReconnectAttempts) + R"(
            answers, back = "", nil
            local game = {classname = "game"}
            function addLuaWindow()
                LuaUtil.addLuaMsg(50105001, game, function(self, packet) 
                    answers = answers .. packet.data .. " "
                    latest = packet.data
                end)
                MsgUtil.addEventListener("RECONNECT_SUCCESS", function(roleId) back = roleId end)
                MsgUtil.callFunc("SERVER_PROXY_CONNECT")
            end
            function send(text)
                ProtolBuffer.msgid = 10105001
                ProtolBuffer.data = text
                LuaUtil.sendSocket(1)
            end
            function getConfigInLuaInt(name, row, column)
                assert(name == "tb_global_const" and column == "value")
                return ({reconnect_time = reconnect_time, manual_reconnect_time = 2, server_reconnect_out_time = 60})[row] or 0
            end
            function clearLua() end
            function LuaGC() end
        )");
        waitUntilInGame();
    }

    /// Waits until the player is in the game. The servers' answers take real time, and the steps from the
    /// login into the game take game time.
    void waitUntilInGame() {
        runFramesUntil([] { return PlayerData::getInstance().data().roleId != 0; });
        while (!SessionState::isInGame()) runFramesFor(secondsPerFrame);
    }

    std::string answers() { return luaManager.lua()->findTable("_G").get<std::string>("answers"); }
    std::vector<std::string> bodiesReceivedByServer() const {
        std::vector<std::string> bodies;
        for (const standin::Message& message : servers.receivedRequests()) bodies.push_back(message.body);
        return bodies;
    }
    /// Sends a text and waits for its answer. Then the server has also read everything that was sent before.
    void sendAndWaitForAnswer(const std::string& text) {
        call("send", text);
        runFramesUntil([&] { return luaManager.lua()->findTable("_G").get<std::string>("latest") == text; });
    }
    void breakConnection(GameServers::End end) {
        servers.closeConnections(end);
        runFramesUntil([] { return SessionState::reconnect() == 1; });
    }
    /// Waits until the client has reconnected. The pauses between its attempts take game time, but the
    /// server's answers take only real time.
    void waitForReconnect() {
        while (SessionState::reconnect() != 0) {
            if (SessionState::reconnect() == 1) runFramesFor(secondsPerFrame);
            runFramesUntil([] { return SessionState::reconnect() != 2; });
        }
    }
};

TEST_F(ReconnectTest, aMessageThatCouldntBeSentArrivesAfterTheReconnect) {
    enterGame();
    EXPECT_EQ(GlobalVar::roleId, roleIdOfAlma);
    runFramesFor(25);
    runFramesUntil([&] { return servers.heartbeatCount() == 2 && connections.hearBeatTimes == 0; });

    servers.closeConnections(GameServers::End::reset);
    call("send", "important");
    EXPECT_EQ(SessionState::reconnect(), 1);
    EXPECT_TRUE(isWindowShown("ReconnectingWindow"));
    call("send", "dropped");
    EXPECT_THAT(loggedText, HasSubstr("sendSocket result = no line"));
    waitForReconnect();
    runFramesUntil([&] { return answers() == "important "; });
    // The first heartbeat after a reconnect is sent at once.
    runFramesUntil([&] { return servers.heartbeatCount() == 3; });
    EXPECT_THAT(bodiesReceivedByServer(), ElementsAre("important"));
    EXPECT_EQ(luaManager.lua()->findTable("_G").get<std::int64_t>("back"), roleIdOfAlma);
    EXPECT_EQ(servers.loginCount(), 2);
    EXPECT_FALSE(isWindowShown("ReconnectingWindow"));

    call("send", "next");
    runFramesUntil([&] { return answers() == "important next "; });
    EXPECT_THAT(servers.clientErrors(), testing::IsEmpty());
}

TEST_F(ReconnectTest, aLogoutByScriptsEndsTheAttemptsToReconnect) {
    enterGame();
    const std::pair<SessionState::Phase, std::function<void()>> logouts[]{
        {SessionState::Phase::login, &LuaUtil::relogin},
        {SessionState::Phase::connectionLost, [] { LuaUtil::setValue(107, "that's enough"); }}};
    for (const auto event : {EventsDefine::ADD_CHECK_CHAT_SOCKET, EventsDefine::UPDATE_RECONNECT_TIMES})
        for (const auto& [expectedPhase, logOut] : logouts) {
            const std::int32_t key = MsgUtil::addEventListener(event, [&logOut](const engine::Value&) {
                if (SessionState::reconnect() == 1) logOut();
            });
            servers.closeConnections(GameServers::End::closed);
            runFramesUntil([] { return SessionState::phase() != SessionState::Phase::inGame; });
            runFramesFor(0.3);
            EXPECT_EQ(SessionState::phase(), expectedPhase) << event;
            const auto connection = connections.getConnection(Connection::MAIN_SOCKET);
            EXPECT_FALSE(connection->isConnecting() || connection->isConnect()) << event;
            EXPECT_FALSE(isWindowShown("ReconnectingWindow")) << event;

            MsgUtil::removeEventListener(event, key);
            LuaUtil::relogin();
            chooseServer();
            MsgUtil::callFunc(EventsDefine::SERVER_PROXY_CONNECT);
            waitUntilInGame();
        }
}

TEST_F(ReconnectTest, messagesStoredBeforeThePlayerEntersTheGameAreNotSentLater) {
    connections.CachingSendMsgData("make a role", 10105001);
    enterGame();
    breakConnection(GameServers::End::closed);
    waitForReconnect();
    sendAndWaitForAnswer("next");
    EXPECT_THAT(bodiesReceivedByServer(), ElementsAre("next"));
}

TEST_F(ReconnectTest, theProgressOfOneRoleDoesntAffectTheNextRole) {
    enterGame();
    Proto80112002 push;
    ProtoFunctionOpen& market = push.function_open.emplace_back();
    market.function_id = 101;
    market.function_flag = 1;
    servers.push(80112002, ProtobufNet::Serialize(push));
    const auto isMarketUnlocked = [] {
        return PlayerData::getInstance().funcOpenData.checkFuncOpenById(101);
    };
    runFramesUntil(isMarketUnlocked);
    breakConnection(GameServers::End::closed);
    waitForReconnect();
    EXPECT_TRUE(isMarketUnlocked());
    servers.giveRole("alma", "Otto", 2, 31);
    const std::function<void()> waysToLeaveRole[]{
        [] { MsgUtil::callFunc(EventsDefine::START_LOGIN_GAME, roleIdOfAlma + 1); },
        [] { MsgUtil::callFunc(EventsDefine::RELOGIN); }};
    for (const auto& leaveRole : waysToLeaveRole) {
        servers.push(80112002, ProtobufNet::Serialize(push));
        runFramesUntil(isMarketUnlocked);
        MsgUtil::callFunc(EventNames::CHAPTER_rPassNewPoint, 12);
        ThingUtil::instance().hidePlayer(7);
        PlayerData::getInstance().selectedId(8);
        leaveRole();
        EXPECT_FALSE(isMarketUnlocked());
        EXPECT_EQ(GlobalVar::maxPassPoint, 0);
        EXPECT_FALSE(ThingUtil::instance().isHidingItem(7));
        EXPECT_EQ(PlayerData::getInstance().selectedId(), 0);
        EXPECT_EQ(GlobalVar::roleId, 0);
        if (SessionState::phase() != SessionState::Phase::login) waitUntilInGame();
    }
}

TEST_F(ReconnectTest, theClientReconnectsAfterALostConnectionOrInvalidData) {
    enterGame();
    const std::function<void()> interruptions[]{[&] { servers.closeConnections(GameServers::End::closed); },
                                                [&] { servers.closeConnections(GameServers::End::reset); },
                                                [&] { servers.pushBytes(std::string(12, '\0')); },
                                                [&] { servers.pushBytes(std::string(12, '\xff')); }};
    for (int i = 0; i < 4; ++i) {
        interruptions[i]();
        runFramesUntil([] { return SessionState::reconnect() == 1; });
        waitForReconnect();
        sendAndWaitForAnswer(std::to_string(i));
    }
}

TEST_F(ReconnectTest, aPlayerWhoViewsTheServerListReconnectsToTheGame) {
    enterGame();
    SessionState::isInGameAsNumber(0);  // as the server list does when it opens
    breakConnection(GameServers::End::closed);
    waitForReconnect();
    waitUntilInGame();
}

TEST_F(ReconnectTest, aPlayerWhoseRoleWasDeletedEntersWithAnotherRole) {
    enterGame();
    servers.removeRoles();
    breakConnection(GameServers::End::closed);
    waitForReconnect();
    servers.giveRole("alma", "Ada", 2, 1);
    breakConnection(GameServers::End::closed);
    waitForReconnect();
    runFramesUntil([] { return PlayerData::getInstance().data().nickname() == "Ada"; });
}

TEST_F(ReconnectTest, thePlayerCanEnterAfterScriptsHaveSetTheReconnectFlags) {
    enterGame();
    for (const auto setReconnectFlag :
         {+[] { SessionState::reconnect(1); }, +[] { SessionState::offlineTips(1); }}) {
        MsgUtil::callFunc(EventsDefine::RELOGIN);
        chooseServer();
        setReconnectFlag();
        MsgUtil::callFunc(EventsDefine::SERVER_PROXY_CONNECT);
        waitUntilInGame();
    }
    servers.closeConnections(GameServers::End::closed);
    // The loop above has called offlineTips(1), so the client doesn't reconnect.
    runFramesUntil([] { return SessionState::phase() == SessionState::Phase::connectionLost; });
}

TEST_F(ReconnectTest, theClientReconnectsEvenIfAScriptHasSetTheReconnectFlag) {
    enterGame();
    SessionState::reconnect(1);
    servers.closeConnections(GameServers::End::closed);
    runFramesUntil([&] { return isWindowShown("ReconnectingWindow"); });
    waitForReconnect();
    sendAndWaitForAnswer("next");
}

TEST_F(ReconnectTest, noMessageIsLostIfTheConnectionBreaksDuringResending) {
    enterGame();
    bool mustDisconnectAgain = true;
    MsgUtil::addEventListener(EventNames::RECONNECT_SUCCESS, [&](const engine::Value&) {
        if (std::exchange(mustDisconnectAgain, false)) servers.closeConnections(GameServers::End::reset);
    });
    for (const char* text : {"one", "two"}) connections.CachingSendMsgData(text, 10105001);
    breakConnection(GameServers::End::closed);
    waitForReconnect();
    EXPECT_EQ(servers.loginCount(), 3);
    runFramesUntil([&] { return answers() == "one two "; });
    EXPECT_THAT(bodiesReceivedByServer(), ElementsAre("one", "two"));
}

TEST_F(ReconnectTest, thePlayerIsAskedToRetryWhenAllReconnectAttemptsHaveFailed) {
    enterGame();
    std::string attempts;
    MsgUtil::addEventListener(EventsDefine::UPDATE_RECONNECT_TIMES,
                              [&](const engine::Value& number) { attempts += number.text() + " "; });
    const std::int32_t port = std::exchange(ServerConfig::single_port, 1);
    breakConnection(GameServers::End::closed);
    runFramesFor(14);
    EXPECT_EQ(attempts, "1 2 3 ");
    EXPECT_FALSE(isWindowShown("ReconnectWindow"));
    runFramesFor(2);
    EXPECT_EQ(attempts, "1 2 3 4 ");
    EXPECT_TRUE(isWindowShown("ReconnectWindow"));
    EXPECT_EQ(SessionState::connectCount, 1);
    EXPECT_EQ(SessionState::reconnect(), 0);

    ServerConfig::single_port = port;
    connections.errorAlert("", true);  // the player requests more attempts
    waitForReconnect();
    EXPECT_FALSE(isWindowShown("ReconnectWindow"));
    EXPECT_EQ(SessionState::connectCount, 0);
}

TEST_F(ReconnectTest, theClientStopsReconnectingIfTheServerKeepsClosingTheConnection) {
    enterGame();
    for (const bool isRoleEntering : {false, true}) {
        // The client counts connections that break soon after a reconnect, and gives up if there are too many
        // in a row. The current connection isn't counted, because it lasts at least 10 seconds.
        runFramesFor(10);
        if (isRoleEntering) SessionState::markLoginWindowOpened();
        servers.setFaults({.sendsNoRoleData = isRoleEntering});
        for (int attempt = 1; attempt <= 6; ++attempt) {
            breakConnection(GameServers::End::closed);
            waitForReconnect();
            // Normally, the client counts only connections that break within 5 seconds. While a role enters
            // the game, the limit is 10 seconds.
            if (isRoleEntering) runFramesFor(6);
        }
        breakConnection(GameServers::End::closed);
        runFramesFor(1);
        EXPECT_TRUE(isWindowShown("ReconnectWindow"));
        servers.setFaults({});
        EXPECT_TRUE(press(PromptWindow::Button::confirm));
        waitForReconnect();
        waitUntilInGame();
        sendAndWaitForAnswer("next");
    }
}

// The connection breaks every few seconds, like that of a phone in a train.
TEST_F(ReconnectTest, theClientReconnectsQuicklyOnABadNetwork) {
    enterGame();
    const std::int32_t port = ServerConfig::single_port;
    for (const double secondsOffline : {14, 2, 2, 2, 2, 2, 0, 0, 0, 0}) {
        runFramesFor(2);
        if (secondsOffline > 0) ServerConfig::single_port = 1;
        breakConnection(GameServers::End::reset);
        runFramesFor(secondsOffline);
        ServerConfig::single_port = port;
        waitForReconnect();
        ASSERT_FALSE(isWindowShown("ReconnectWindow"));
    }
    for (int i = 0; i < 10; ++i) {
        if (i == 5) servers.removeRoles();  // from now on, the player has no role and must create one
        runFramesFor(8);
        breakConnection(GameServers::End::reset);
        const double startTime = clock.realSeconds();
        waitForReconnect();
        ASSERT_FALSE(isWindowShown("ReconnectWindow"));
        EXPECT_LT(clock.realSeconds() - startTime, 0.5);
    }
}

TEST_F(ReconnectTest, theClientReconnectsEvenIfListenersThrow) {
    enterGame();
    for (const auto event : {EventsDefine::UPDATE_RECONNECT_TIMES, EventNames::RECONNECT_SUCCESS})
        MsgUtil::addEventListener(event, [](const engine::Value&) { throw engine::Error("of a script"); });
    connections.CachingSendMsgData("kept", 10105001);
    breakConnection(GameServers::End::closed);
    waitForReconnect();
    EXPECT_EQ(SessionState::phase(), SessionState::Phase::inGame);
    runFramesUntil([&] { return answers() == "kept "; });
}

TEST_F(ReconnectTest, requestingMoreReconnectAttemptsTooLateLeadsToTheLogin) {
    enterGame();
    ServerConfig::single_port = 1;
    breakConnection(GameServers::End::closed);
    while (!isWindowShown("ReconnectWindow")) runFramesFor(1);
    runFramesFor(60);
    EXPECT_TRUE(press(PromptWindow::Button::confirm));
    EXPECT_TRUE(isWindowShown("StartWindow"));
    EXPECT_TRUE(isWindowShown("OperateAlertWindow"));
    EXPECT_THAT(loggedText, HasSubstr("the player reads: 100762"));
}

// While the client reconnects, its banner covers the button that ends a pause. So the client must also
// reconnect during a pause.
TEST_F(ReconnectTest, theClientReconnectsWhileTheGameIsPaused) {
    enterGame();
    engine::Clock::getInstance().timeScale(0);
    breakConnection(GameServers::End::closed);
    runFramesFor(1);
    ASSERT_NE(SessionState::reconnect(), 1);
    waitForReconnect();
    EXPECT_FALSE(isWindowShown("ReconnectingWindow"));

    const int previousHeartbeatCount = servers.heartbeatCount();
    for (int i = 1; i <= 3; ++i) {
        runFramesFor(11);
        runFramesUntil([&] {
            return servers.heartbeatCount() >= previousHeartbeatCount + i && connections.hearBeatTimes == 0;
        });
    }
    sendAndWaitForAnswer("next");
    engine::Clock::getInstance().timeScale(1);
}

TEST_F(ReconnectTest, reconnectingEndsSoonIfTheServerDoesntAnswer) {
    enterGame();
    // Fills a server's queue of new connections. Then further attempts to connect get no answer.
    const engine::ListeningSocket busyServer(0);
    std::vector<std::unique_ptr<engine::TcpSocket>> pendingSockets;
    do {
        pendingSockets.push_back(std::make_unique<engine::TcpSocket>(engine::IpAddress::Family::ipv4));
        pendingSockets.back()->beginConnect({engine::IpAddress::Family::ipv4, "127.0.0.1"}, busyServer.port);
    } while (pendingSockets.back()->waitForConnect(std::chrono::milliseconds(20)));

    ServerConfig::single_port = busyServer.port;
    breakConnection(GameServers::End::closed);
    runFramesFor(4 * Connection::maxWaitSeconds - 1);
    EXPECT_FALSE(isWindowShown("ReconnectWindow"));
    runFramesFor(3);
    EXPECT_TRUE(isWindowShown("ReconnectWindow"));
}

TEST_F(ReconnectTest, theLastAttemptToReconnectCanSucceed) {
    enterGame(0);
    breakConnection(GameServers::End::closed);
    waitForReconnect();
    EXPECT_FALSE(isWindowShown("ReconnectWindow"));
    EXPECT_TRUE(connections.getConnection(Connection::MAIN_SOCKET)->isConnect());
}

TEST_F(ReconnectTest, unansweredHeartbeatsSendThePlayerToTheLogin) {
    enterGame();
    servers.setFaults({.isSilent = true});
    runFramesFor(45);
    EXPECT_THAT(loggedText, HasSubstr("TipsWindow asks: 10015"));
    EXPECT_EQ(SessionState::reconnect(), 0);
    connections.errorAlert("", true);
    EXPECT_EQ(SessionState::reconnect(), 0)
        << "the client reconnects before the player has confirmed the message";

    servers.setFaults({});
    EXPECT_TRUE(press(PromptWindow::Button::confirm));
    EXPECT_TRUE(isWindowShown("StartWindow"));
    SessionState::markLoginWindowOpened();  // as StartWindow does once it is built
    chooseServer();
    MsgUtil::callFunc(EventsDefine::SERVER_PROXY_CONNECT);
    waitUntilInGame();
}

TEST_F(ReconnectTest, otherRepliesDontCountAsTheAnswerToTheLogin) {
    enterGame();
    runFramesFor(6);
    servers.setFaults({.isSilent = true});
    breakConnection(GameServers::End::closed);
    const int previousHeartbeatCount = servers.heartbeatCount();
    runFramesFor(Connection::maxWaitSeconds);
    EXPECT_EQ(servers.heartbeatCount(), previousHeartbeatCount);
    call("send", std::string("swallowed like the login"));
    runFramesUntil([this] {
        return !bodiesReceivedByServer().empty() &&
               bodiesReceivedByServer().back() == "swallowed like the login";
    });
    servers.setFaults({});
    sendAndWaitForAnswer("answered");
    runFramesFor(1);
    EXPECT_THAT(loggedText, HasSubstr("TipsWindow asks: 10001"));
}

TEST_F(ReconnectTest, aPlayerRefusedAfterAReconnectReturnsToTheLogin) {
    enterGame();
    for (const int error : {-9, -125, -1002}) {
        // The main scene can't be loaded, so this window asks the player to try again.
        runFramesUntil([this] { return isWindowShown("TipsWindow"); });
        servers.setFaults({.loginError = error});
        breakConnection(GameServers::End::closed);
        waitForReconnect();
        if (error != -1002) press(PromptWindow::Button::confirm);
        EXPECT_TRUE(isWindowShown("StartWindow")) << error;
        servers.setFaults({});
        chooseServer();
        MsgUtil::callFunc(EventsDefine::SERVER_PROXY_CONNECT);
        waitUntilInGame();
    }
}

TEST_F(ReconnectTest, theMessageAboutALostConnectionReplacesOtherQuestions) {
    enterGame();
    // The main scene can't be loaded, so this window asks the player to try again.
    runFramesUntil([this] { return isWindowShown("TipsWindow"); });
    EXPECT_TRUE(press(PromptWindow::Button::cancel));
    const auto openQuestion = [] {
        MessageBox{.des = "Shall the download go on?", .type = MessageBox::question}.open();
    };
    openQuestion();
    connections.errorAlert("lost", false);
    EXPECT_FALSE(press(PromptWindow::Button::cancel)) << "the question is still open behind the message";
    openQuestion();
    EXPECT_TRUE(press(PromptWindow::Button::cancel));
    runFramesFor(11);
    EXPECT_TRUE(press(PromptWindow::Button::confirm));
    EXPECT_TRUE(isWindowShown("StartWindow"));
}

TEST_F(ReconnectTest, theRetryQuestionReappearsUntilThePlayerAnswersIt) {
    enterGame();
    // The main scene can't be loaded, so this window asks the player to try again.
    runFramesUntil([this] { return isWindowShown("TipsWindow"); });
    CWebUpdateBackMgr::getInstance().isUpdatingBgOver = true;
    breakConnection(GameServers::End::closed);
    // The reconnect closes the message box. The client opens it again, because the player hasn't answered it.
    waitForReconnect();
    runFramesFor(2);
    EXPECT_TRUE(isWindowShown("TipsWindow"));

    MessageBox{.des = "Shall the download go on?", .type = MessageBox::question}.open();
    EXPECT_TRUE(press(PromptWindow::Button::cancel));
    runFramesFor(2);
    EXPECT_TRUE(press(PromptWindow::Button::cancel));
    runFramesFor(2);
    EXPECT_FALSE(isWindowShown("TipsWindow"));
}

// Every few seconds, the connection breaks or the server is unreachable. A script keeps sending messages.
TEST_F(ReconnectTest, manyReconnectsNeitherLoseNorRepeatMessages) {
    enterGame();
    std::mt19937 random(9);
    const auto happensWithChanceOneIn = [&](unsigned count) { return random() % count == 0; };
    const std::int32_t port = ServerConfig::single_port;
    std::set<std::string> expectedMessages;
    int breakCount = 0;

    for (int second = 0; second < 3600; ++second) {
        runFramesFor(1);
        if (isWindowShown("ReconnectWindow")) connections.errorAlert("", true);
        if (ServerConfig::single_port != port && happensWithChanceOneIn(20)) ServerConfig::single_port = port;
        // The server needs real time to answer.
        runFramesUntil([&] { return SessionState::reconnect() != 2 && connections.hearBeatTimes == 0; });
        if (SessionState::reconnect() == 0 && !isWindowShown("ReconnectWindow") &&
            happensWithChanceOneIn(7)) {
            // If the connection breaks while a message is being transferred, the message is lost, and the
            // client can't notice that. So the test waits for an answer first.
            sendAndWaitForAnswer("break " + std::to_string(++breakCount));
            servers.closeConnections(happensWithChanceOneIn(2) ? GameServers::End::reset
                                                               : GameServers::End::closed);
            if (happensWithChanceOneIn(4)) ServerConfig::single_port = 1;
        }
        for (int i = 0; i < 3; ++i) {
            const std::string text = std::to_string(second) + "." + std::to_string(i);
            loggedText.clear();
            call("send", text);
            if (loggedText.find("sendSocket result = -1") != std::string::npos) expectedMessages.insert(text);
        }
    }
    ServerConfig::single_port = port;
    if (isWindowShown("ReconnectWindow")) connections.errorAlert("", true);
    waitForReconnect();
    sendAndWaitForAnswer("the end");

    std::vector<std::string> arrivedMessages = bodiesReceivedByServer();
    std::ranges::sort(arrivedMessages);
    EXPECT_EQ(std::ranges::adjacent_find(arrivedMessages), arrivedMessages.end())
        << "the server has received a message twice";
    for (const std::string& text : expectedMessages)
        EXPECT_TRUE(std::ranges::binary_search(arrivedMessages, text)) << text << " is lost";
    EXPECT_GT(breakCount, 100);
    EXPECT_GT(expectedMessages.size(), 50u);
    EXPECT_THAT(servers.clientErrors(), testing::IsEmpty());
}

}  // namespace
}  // namespace client
