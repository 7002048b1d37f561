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
    void enterGame(int reconnectTime = 3) {
        store("/abmanifest/MapsDependsInfo.txt", "");
        startScripts("reconnect_time = " + std::to_string(reconnectTime) + R"(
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
        awaitGame();
    }

    /// Waits until the player is in the game. The servers' answers take real time, and the steps from the
    /// login into the game take game time.
    void awaitGame() {
        playUntil([] { return PlayerData::getInstance().data().roleId != 0; });
        while (!Whereabouts::isInGame()) play(step);
    }

    std::string answers() { return scripts.lua()->findTable("_G").get<std::string>("answers"); }
    std::vector<std::string> received() const {
        std::vector<std::string> bodies;
        for (const standin::Message& message : servers.received()) bodies.push_back(message.body);
        return bodies;
    }
    /// Sends a text and waits for its answer. Then the server has also read everything that was sent before.
    void exchange(const std::string& text) {
        call("send", text);
        playUntil([&] { return scripts.lua()->findTable("_G").get<std::string>("latest") == text; });
    }
    void breakLine(GameServers::End end) {
        servers.hangUp(end);
        playUntil([] { return Whereabouts::reconnect() == 1; });
    }
    /// Waits until the client has reconnected. The pauses between its attempts take game time, but the
    /// server's answers take only real time.
    void comeBack() {
        while (Whereabouts::reconnect() != 0) {
            if (Whereabouts::reconnect() == 1) play(step);
            playUntil([] { return Whereabouts::reconnect() != 2; });
        }
    }
};

TEST_F(ReconnectTest, whatABrokenLineDidntTakeArrivesOnceAfterTheClientHasComeBack) {
    enterGame();
    EXPECT_EQ(GlobalVar::roleId, alma);
    play(25);
    playUntil([&] { return servers.heartbeats() == 2 && connections.hearBeatTimes == 0; });

    servers.hangUp(GameServers::End::reset);
    call("send", "important");
    EXPECT_EQ(Whereabouts::reconnect(), 1);
    EXPECT_TRUE(shows("ReconnectingWindow"));
    call("send", "dropped");
    EXPECT_THAT(logged, HasSubstr("sendSocket result = no line"));
    comeBack();
    playUntil([&] { return answers() == "important "; });
    // The first heartbeat after a reconnect is sent at once.
    playUntil([&] { return servers.heartbeats() == 3; });
    EXPECT_THAT(received(), ElementsAre("important"));
    EXPECT_EQ(scripts.lua()->findTable("_G").get<std::int64_t>("back"), alma);
    EXPECT_EQ(servers.logins(), 2);
    EXPECT_FALSE(shows("ReconnectingWindow"));

    call("send", "next");
    playUntil([&] { return answers() == "important next "; });
    EXPECT_THAT(servers.complaints(), testing::IsEmpty());
}

TEST_F(ReconnectTest, whomScriptsLeadToTheLoginAtAnAttemptStaysThere) {
    enterGame();
    const std::pair<Whereabouts::Place, std::function<void()>> ways[]{
        {Whereabouts::Place::login, &LuaUtil::relogin},
        {Whereabouts::Place::lost, [] { LuaUtil::setValue(107, "that's enough"); }}};
    for (const auto event : {EventsDefine::ADD_CHECK_CHAT_SOCKET, EventsDefine::UPDATE_RECONNECT_TIMES})
        for (const auto& [place, lead] : ways) {
            const std::int32_t key = MsgUtil::addEventListener(event, [&lead](const engine::Value&) {
                if (Whereabouts::reconnect() == 1) lead();
            });
            servers.hangUp(GameServers::End::closed);
            playUntil([] { return Whereabouts::place() != Whereabouts::Place::game; });
            play(0.3);
            EXPECT_EQ(Whereabouts::place(), place) << event;
            const auto line = connections.getConnection(Connection::MAIN_SOCKET);
            EXPECT_FALSE(line->isConnecting() || line->isConnect()) << event;
            EXPECT_FALSE(shows("ReconnectingWindow")) << event;

            MsgUtil::removeEventListener(event, key);
            LuaUtil::relogin();
            chooseServer();
            MsgUtil::callFunc(EventsDefine::SERVER_PROXY_CONNECT);
            awaitGame();
        }
}

TEST_F(ReconnectTest, whatWasKeptBeforeTheGameWasEnteredIsNeverSentInIt) {
    connections.CachingSendMsgData("make a role", 10105001);
    enterGame();
    breakLine(GameServers::End::closed);
    comeBack();
    exchange("next");
    EXPECT_THAT(received(), ElementsAre("next"));
}

TEST_F(ReconnectTest, whatAPlayerHasReachedStaysOpenForNobodyElse) {
    enterGame();
    Proto80112002 push;
    ProtoFunctionOpen& market = push.function_open.emplace_back();
    market.function_id = 101;
    market.function_flag = 1;
    servers.push(80112002, ProtobufNet::Serialize(push));
    const auto isOpen = [] { return PlayerData::getInstance().funcOpenData.checkFuncOpenById(101); };
    playUntil(isOpen);
    breakLine(GameServers::End::closed);
    comeBack();
    EXPECT_TRUE(isOpen());
    servers.giveRole("alma", "Otto", 2, 31);
    const std::function<void()> leaves[]{[] { MsgUtil::callFunc(EventsDefine::START_LOGIN_GAME, alma + 1); },
                                         [] { MsgUtil::callFunc(EventsDefine::RELOGIN); }};
    for (const auto& leave : leaves) {
        servers.push(80112002, ProtobufNet::Serialize(push));
        playUntil(isOpen);
        MsgUtil::callFunc(OtherEvents::CHAPTER_rPassNewPoint, 12);
        ThingUtil::instance().hidePlayer(7);
        PlayerData::getInstance().selectedId(8);
        leave();
        EXPECT_FALSE(isOpen());
        EXPECT_EQ(GlobalVar::maxPassPoint, 0);
        EXPECT_FALSE(ThingUtil::instance().isHidingItem(7));
        EXPECT_EQ(PlayerData::getInstance().selectedId(), 0);
        EXPECT_EQ(GlobalVar::roleId, 0);
        if (Whereabouts::place() != Whereabouts::Place::login) awaitGame();
    }
}

TEST_F(ReconnectTest, aLineThatEndsOrSpeaksNonsenseIsReplaced) {
    enterGame();
    const std::function<void()> ends[]{[&] { servers.hangUp(GameServers::End::closed); },
                                       [&] { servers.hangUp(GameServers::End::reset); },
                                       [&] { servers.pushBytes(std::string(12, '\0')); },
                                       [&] { servers.pushBytes(std::string(12, '\xff')); }};
    for (int i = 0; i < 4; ++i) {
        ends[i]();
        playUntil([] { return Whereabouts::reconnect() == 1; });
        comeBack();
        exchange(std::to_string(i));
    }
}

TEST_F(ReconnectTest, whoLooksAtTheServersFromTheGameComesBackToo) {
    enterGame();
    Whereabouts::inGame(0);  // as the server list does when it opens
    breakLine(GameServers::End::closed);
    comeBack();
    awaitGame();
}

TEST_F(ReconnectTest, whoseRoleHasGoneMeanwhileEntersWithTheNextOne) {
    enterGame();
    servers.forgetRoles();
    breakLine(GameServers::End::closed);
    comeBack();
    servers.giveRole("alma", "Ada", 2, 1);
    breakLine(GameServers::End::closed);
    comeBack();
    playUntil([] { return PlayerData::getInstance().data().nickname() == "Ada"; });
}

TEST_F(ReconnectTest, noFlagThatAScriptWritesKeepsThePlayerFromTheGame) {
    enterGame();
    for (const auto write : {+[] { Whereabouts::reconnect(1); }, +[] { Whereabouts::offlineTips(1); }}) {
        MsgUtil::callFunc(EventsDefine::RELOGIN);
        chooseServer();
        write();
        MsgUtil::callFunc(EventsDefine::SERVER_PROXY_CONNECT);
        awaitGame();
    }
    servers.hangUp(GameServers::End::closed);
    // The client doesn't reconnect, because of offlineTips(1).
    playUntil([] { return Whereabouts::place() == Whereabouts::Place::lost; });
}

TEST_F(ReconnectTest, whoeverComesBackByTheWordOfAScriptStillDoesSoAfterABreak) {
    enterGame();
    Whereabouts::reconnect(1);
    servers.hangUp(GameServers::End::closed);
    playUntil([&] { return shows("ReconnectingWindow"); });
    comeBack();
    exchange("next");
}

TEST_F(ReconnectTest, anotherBreakWhileTheMessagesAreSentAgainLosesNone) {
    enterGame();
    bool breaksAgain = true;
    MsgUtil::addEventListener(OtherEvents::RECONNECT_SUCCESS, [&](const engine::Value&) {
        if (std::exchange(breaksAgain, false)) servers.hangUp(GameServers::End::reset);
    });
    for (const char* text : {"one", "two"}) connections.CachingSendMsgData(text, 10105001);
    breakLine(GameServers::End::closed);
    comeBack();
    EXPECT_EQ(servers.logins(), 3);
    playUntil([&] { return answers() == "one two "; });
    EXPECT_THAT(received(), ElementsAre("one", "two"));
}

TEST_F(ReconnectTest, afterItsAttemptsTheClientAsksThePlayer) {
    enterGame();
    std::string attempts;
    MsgUtil::addEventListener(EventsDefine::UPDATE_RECONNECT_TIMES,
                              [&](const engine::Value& number) { attempts += number.text() + " "; });
    const std::int32_t port = std::exchange(ServerConfig::single_port, 1);
    breakLine(GameServers::End::closed);
    play(14);
    EXPECT_EQ(attempts, "1 2 3 ");
    EXPECT_FALSE(shows("ReconnectWindow"));
    play(2);
    EXPECT_EQ(attempts, "1 2 3 4 ");
    EXPECT_TRUE(shows("ReconnectWindow"));
    EXPECT_EQ(Whereabouts::connectCount, 1);
    EXPECT_EQ(Whereabouts::reconnect(), 0);

    ServerConfig::single_port = port;
    connections.errorAlert("", true);  // the player requests more attempts
    comeBack();
    EXPECT_FALSE(shows("ReconnectWindow"));
    EXPECT_EQ(Whereabouts::connectCount, 0);
}

TEST_F(ReconnectTest, aServerThatHangsUpOnWhoeverComesBackIsntAskedWithoutEnd) {
    enterGame();
    for (const bool isEntering : {false, true}) {
        play(10);  // or the previous connection would count as short-lived
        if (isEntering) Whereabouts::reachLogin();
        servers.troubles({.keepsRole = isEntering});
        for (int attempt = 1; attempt <= 6; ++attempt) {
            breakLine(GameServers::End::closed);
            comeBack();
            // The connection still counts as short-lived, because the role's data hasn't arrived.
            if (isEntering) play(6);
        }
        breakLine(GameServers::End::closed);
        play(1);
        EXPECT_TRUE(shows("ReconnectWindow"));
        servers.troubles({});
        EXPECT_TRUE(press(PromptWindow::Button::confirm));
        comeBack();
        awaitGame();
        exchange("next");
    }
}

// The connection breaks as in tunnels, when a phone changes its network, and every few seconds in a train.
TEST_F(ReconnectTest, anOrdinaryBadLineKeepsNobodyWaiting) {
    enterGame();
    const std::int32_t port = ServerConfig::single_port;
    for (const double tunnel : {14, 2, 2, 2, 2, 2, 0, 0, 0, 0}) {
        play(2);
        if (tunnel > 0) ServerConfig::single_port = 1;
        breakLine(GameServers::End::reset);
        play(tunnel);
        ServerConfig::single_port = port;
        comeBack();
        ASSERT_FALSE(shows("ReconnectWindow"));
    }
    for (int i = 0; i < 10; ++i) {
        if (i == 5) servers.forgetRoles();  // from now on, the player has no role and must create one
        play(8);
        breakLine(GameServers::End::reset);
        const double since = clock.realSeconds();
        comeBack();
        ASSERT_FALSE(shows("ReconnectWindow"));
        EXPECT_LT(clock.realSeconds() - since, 0.5);
    }
}

TEST_F(ReconnectTest, scriptsThatFailMeanwhileKeepNobodyFromTheGame) {
    enterGame();
    for (const auto event : {EventsDefine::UPDATE_RECONNECT_TIMES, OtherEvents::RECONNECT_SUCCESS})
        MsgUtil::addEventListener(event, [](const engine::Value&) { throw engine::Error("of a script"); });
    connections.CachingSendMsgData("kept", 10105001);
    breakLine(GameServers::End::closed);
    comeBack();
    EXPECT_EQ(Whereabouts::place(), Whereabouts::Place::game);
    playUntil([&] { return answers() == "kept "; });
}

TEST_F(ReconnectTest, whoAsksForMoreAttemptsTooLateReadsWhyHeIsAtTheLogin) {
    enterGame();
    ServerConfig::single_port = 1;
    breakLine(GameServers::End::closed);
    while (!shows("ReconnectWindow")) play(1);
    play(60);
    EXPECT_TRUE(press(PromptWindow::Button::confirm));
    EXPECT_TRUE(shows("StartWindow"));
    EXPECT_TRUE(shows("OperateAlertWindow"));
    EXPECT_THAT(logged, HasSubstr("the player reads: 100762"));
}

// While the client reconnects, its banner covers the button that ends a pause. So the client must also
// reconnect during a pause.
TEST_F(ReconnectTest, theClientComesBackWhileTheGameStandsStill) {
    enterGame();
    engine::Clock::getInstance().timeScale(0);
    breakLine(GameServers::End::closed);
    play(1);
    ASSERT_NE(Whereabouts::reconnect(), 1);
    comeBack();
    EXPECT_FALSE(shows("ReconnectingWindow"));

    const int heartbeats = servers.heartbeats();
    for (int i = 1; i <= 3; ++i) {
        play(11);
        playUntil([&] { return servers.heartbeats() >= heartbeats + i && connections.hearBeatTimes == 0; });
    }
    exchange("next");
    engine::Clock::getInstance().timeScale(1);
}

TEST_F(ReconnectTest, aServerThatDoesntAnswerHoldsNobodyUp) {
    enterGame();
    // Fills a server's queue of new connections. Then further attempts to connect get no answer.
    const engine::Listener busy(0);
    std::vector<std::unique_ptr<engine::TcpSocket>> queue;
    do {
        queue.push_back(std::make_unique<engine::TcpSocket>(engine::IpAddress::Family::ipv4));
        queue.back()->beginConnect({engine::IpAddress::Family::ipv4, "127.0.0.1"}, busy.port);
    } while (queue.back()->waitForConnect(std::chrono::milliseconds(20)));

    ServerConfig::single_port = busy.port;
    breakLine(GameServers::End::closed);
    play(4 * Connection::mostSeconds - 1);
    EXPECT_FALSE(shows("ReconnectWindow"));
    play(3);
    EXPECT_TRUE(shows("ReconnectWindow"));
}

TEST_F(ReconnectTest, theLastAttemptCounts) {
    enterGame(0);
    breakLine(GameServers::End::closed);
    comeBack();
    EXPECT_FALSE(shows("ReconnectWindow"));
    EXPECT_TRUE(connections.getConnection(Connection::MAIN_SOCKET)->isConnect());
}

TEST_F(ReconnectTest, aSilentServerIsGivenUpAndOnlyTheLoginHelps) {
    enterGame();
    servers.troubles({.isSilent = true});
    play(45);
    EXPECT_THAT(logged, HasSubstr("TipsWindow asks: 10015"));
    EXPECT_EQ(Whereabouts::reconnect(), 0);
    connections.errorAlert("", true);
    EXPECT_EQ(Whereabouts::reconnect(), 0) << "no way back by itself";

    servers.troubles({});
    EXPECT_TRUE(press(PromptWindow::Button::confirm));
    EXPECT_TRUE(shows("StartWindow"));
    Whereabouts::reachLogin();  // as StartWindow does once it is built
    chooseServer();
    MsgUtil::callFunc(EventsDefine::SERVER_PROXY_CONNECT);
    awaitGame();
}

TEST_F(ReconnectTest, noOtherAnswerPassesForThatToTheLogin) {
    enterGame();
    play(6);
    servers.troubles({.isSilent = true});
    breakLine(GameServers::End::closed);
    const int heartbeats = servers.heartbeats();
    play(Connection::mostSeconds);
    EXPECT_EQ(servers.heartbeats(), heartbeats);
    call("send", std::string("swallowed like the login"));
    playUntil([this] { return !received().empty() && received().back() == "swallowed like the login"; });
    servers.troubles({});
    exchange("answered");
    play(1);
    EXPECT_THAT(logged, HasSubstr("TipsWindow asks: 10001"));
}

TEST_F(ReconnectTest, whomTheServerRefusesAfterABreakComesToTheLogin) {
    enterGame();
    for (const int error : {-9, -125, -1002}) {
        // The town can't be loaded, so this window asks the player to try again.
        playUntil([this] { return shows("TipsWindow"); });
        servers.troubles({.loginError = error});
        breakLine(GameServers::End::closed);
        comeBack();
        if (error != -1002) press(PromptWindow::Button::confirm);
        EXPECT_TRUE(shows("StartWindow")) << error;
        servers.troubles({});
        chooseServer();
        MsgUtil::callFunc(EventsDefine::SERVER_PROXY_CONNECT);
        awaitGame();
    }
}

TEST_F(ReconnectTest, thePlayerIsToldOfTheLostLineWhateverElseHeIsAsked) {
    enterGame();
    // The town can't be loaded, so this window asks the player to try again.
    playUntil([this] { return shows("TipsWindow"); });
    EXPECT_TRUE(press(PromptWindow::Button::cancel));
    const auto ask = [] {
        MessageBox{.des = "Shall the download go on?", .type = MessageBox::question}.open();
    };
    ask();
    connections.errorAlert("lost", false);
    EXPECT_FALSE(press(PromptWindow::Button::cancel)) << "the question has gone";
    ask();
    EXPECT_TRUE(press(PromptWindow::Button::cancel));
    play(11);
    EXPECT_TRUE(press(PromptWindow::Button::confirm));
    EXPECT_TRUE(shows("StartWindow"));
}

TEST_F(ReconnectTest, whoMustTryAgainIsAskedUntilHeAnswers) {
    enterGame();
    // The town can't be loaded, so this window asks the player to try again.
    playUntil([this] { return shows("TipsWindow"); });
    CWebUpdateBackMgr::getInstance().isUpdatingBgOver = true;
    breakLine(GameServers::End::closed);
    comeBack();  // the reconnect closes the message box
    play(2);
    EXPECT_TRUE(shows("TipsWindow"));

    MessageBox{.des = "Shall the download go on?", .type = MessageBox::question}.open();
    EXPECT_TRUE(press(PromptWindow::Button::cancel));
    play(2);
    EXPECT_TRUE(press(PromptWindow::Button::cancel));
    play(2);
    EXPECT_FALSE(shows("TipsWindow"));
}

// Every few seconds, the connection breaks or the server can't be reached for a while. A script sends
// messages all the time.
TEST_F(ReconnectTest, anHourOfBreaksLosesNothingAndRepeatsNothing) {
    enterGame();
    std::mt19937 random(9);
    const auto oneIn = [&](unsigned count) { return random() % count == 0; };
    const std::int32_t port = ServerConfig::single_port;
    std::set<std::string> mustArrive;
    int breaks = 0;

    for (int second = 0; second < 3600; ++second) {
        play(1);
        if (shows("ReconnectWindow")) connections.errorAlert("", true);
        if (ServerConfig::single_port != port && oneIn(20)) ServerConfig::single_port = port;
        // The server needs real time to answer.
        playUntil([&] { return Whereabouts::reconnect() != 2 && connections.hearBeatTimes == 0; });
        if (Whereabouts::reconnect() == 0 && !shows("ReconnectWindow") && oneIn(7)) {
            // If the connection breaks while a message is being transferred, the message is lost, and the
            // client can't notice that. So the test waits for an answer first.
            exchange("break " + std::to_string(++breaks));
            servers.hangUp(oneIn(2) ? GameServers::End::reset : GameServers::End::closed);
            if (oneIn(4)) ServerConfig::single_port = 1;
        }
        for (int i = 0; i < 3; ++i) {
            const std::string text = std::to_string(second) + "." + std::to_string(i);
            logged.clear();
            call("send", text);
            if (logged.find("sendSocket result = -1") != std::string::npos) mustArrive.insert(text);
        }
    }
    ServerConfig::single_port = port;
    if (shows("ReconnectWindow")) connections.errorAlert("", true);
    comeBack();
    exchange("the end");

    std::vector<std::string> arrived = received();
    std::ranges::sort(arrived);
    EXPECT_EQ(std::ranges::adjacent_find(arrived), arrived.end()) << "nothing twice";
    for (const std::string& text : mustArrive)
        EXPECT_TRUE(std::ranges::binary_search(arrived, text)) << text << " is lost";
    EXPECT_GT(breaks, 100);
    EXPECT_GT(mustArrive.size(), 50u);
    EXPECT_THAT(servers.complaints(), testing::IsEmpty());
}

}  // namespace
}  // namespace client
