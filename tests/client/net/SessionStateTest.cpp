#include "client/lua/LuaUtil.h"
#include "client/ui/windows/ShowWindow.h"
#include "tests/client/sdk/PhoneTest.h"

#include <fmt/ranges.h>

#include <functional>
#include <random>
#include <utility>

namespace client {
namespace {

using standin::GameServers;
using enum SessionState::Phase;

/// A phone with an SDK and with servers. Its scripts don't let the game open a main scene.
class SessionStateTest : public PhoneTest {
protected:
    SessionStateTest() {
        startScripts(R"(
            DataCenter = {hideMainScene = true}
            function addLuaWindow() end
            function LuaGC() end
            function clearLua() if logsOutAgain then LuaUtil.reconnectLoginOut() end end
            function getConfigInLuaInt(_, row)
                return ({reconnect_time = 1, manual_reconnect_time = 1, server_reconnect_out_time = 60})[row] or 0
            end
            function send(text)
                ProtolBuffer.msgid = 10105001
                ProtolBuffer.data = text
                LuaUtil.sendSocket(1)
            end
        )");
        storeResource("/abmanifest/MapsDependsInfo.txt", "");
        openWindow("LoginBgWindow");
        openWindow("StartWindow");
    }

    bool isConnected() const { return connections.getConnection(Connection::MAIN_SOCKET)->isConnect(); }

    /// True if the visible windows fit the session's phase, and nothing makes the player wait.
    bool canPlayerContinue() const {
        const bool isQuestionShown = isWindowShown("TipsWindow") || isWindowShown("ReconnectWindow");
        const bool isAtLogin = isWindowShown("LoginBgWindow") &&
                               (isWindowShown("StartWindow") || isWindowShown("ServerSelectWindow"));
        const bool isWaiting =
            isWindowShown("LoadingScreenWindow") || isWindowShown("ActivityIndicatorWindow");
        switch (SessionState::phase()) {
            case login: return isAtLogin && !isWaiting;
            case inGame: return isConnected() && !isWaiting && !isAtLogin;
            case SessionState::Phase::askingToRetry:
            case connectionLost: return isQuestionShown;
            default: return false;  // in the other phases, the player has to wait
        }
    }
    /// Waits until the player can continue, but at most this many seconds of game time. In each step, the
    /// servers also get some real time to answer.
    bool waitUntilPlayerCanContinue(double seconds) {
        for (double elapsedSeconds = 0; elapsedSeconds < seconds && !canPlayerContinue();
             elapsedSeconds += secondsPerFrame) {
            runFramesUntil([frames = 0]() mutable { return ++frames > 20; });
            runFramesFor(secondsPerFrame);
        }
        return canPlayerContinue();
    }

    /// Presses the buttons that lead the player into the game.
    void enterGame() {
        servers.setFaults({});
        for (int i = 0; i < 20 && SessionState::phase() != inGame; ++i) {
            if (!press(PromptWindow::Button::confirm) && isWindowShown("ServerSelectWindow")) enterServer();
            if (isWindowShown("StartWindow"))
                runFramesFor(1.5);  // this window starts the login of the SDK by itself
            waitUntilPlayerCanContinue(3);
        }
    }
    void enterServer() {
        if (SessionState::phase() == enteringGame || SessionState::isInGame()) return;
        if (SessionState::phase() == login) chooseServer();
        ServerConfig::userID = "alma";
        openWindow("ActivityIndicatorWindow");
        MsgUtil::callFunc(EventsDefine::SERVER_PROXY_CONNECT);
    }
};

TEST_F(SessionStateTest, randomEventsNeverLeaveThePlayerStuck) {
    PhoneStandIn& phone = PhoneStandIn::getInstance();
    const auto makePressAction = [this](PromptWindow::Button button) {
        return [=, this] { this->press(button); };
    };
    std::int32_t port = ServerConfig::single_port;
    const std::pair<const char*, std::function<void()>> events[]{
        {"the player enters a server", [this] { enterServer(); }},
        {"seven seconds pass", [this] { runFramesFor(7); }},
        {"the player confirms a message", makePressAction(PromptWindow::Button::confirm)},
        {"the player cancels a message", makePressAction(PromptWindow::Button::cancel)},
        {"the connection breaks", [this] { servers.closeConnections(GameServers::End::reset); }},
        {"the server closes the connection, and a script sends a message",
         [this] {
             servers.closeConnections(GameServers::End::closed);
             call("send", "x");
         }},
        {"the server becomes unreachable",
         [&] {
             if (ServerConfig::single_port != 1) port = std::exchange(ServerConfig::single_port, 1);
         }},
        {"the server is reachable again",
         [&] {
             if (ServerConfig::single_port == 1) ServerConfig::single_port = port;
         }},
        {"the server stops answering", [this] { servers.setFaults({.isSilent = true}); }},
        {"the server answers again", [this] { servers.setFaults({}); }},
        {"somebody else logs in to the same account", [this] { servers.push(50105001, "", -1008); }},
        {"a script logs the player out", &LuaUtil::relogin},
        {"a script logs the player out after a lost connection", &LuaUtil::reconnectLoginOut},
        {"a script logs the player out a second time during a logout",
         [this] {
             luaManager.lua()->findTable("_G").set("logsOutAgain", true);
             MsgUtil::callFunc(EventsDefine::RELOGIN);
             luaManager.lua()->findTable("_G").set("logsOutAgain", false);
         }},
        {"the C++ code logs the player out", [] { MsgUtil::callFunc(EventsDefine::RELOGIN); }},
        {"the SDK logs the player out", [&] { phone.logOut(); }},
        {"the player changes his account in the SDK",
         [&, n = 0]() mutable { phone.chooseAccount("player" + std::to_string(++n % 3)); }},
        {"a script reports a lost connection", [this] { connections.errorAlert("lost", false); }},
        {"a script requests a reconnect", [this] { connections.errorAlert("broken", true); }},
        {"the role is selected again",
         [] { MsgUtil::callFunc(EventsDefine::START_LOGIN_GAME, roleIdOfAlma); }},
        {"the event CONFIG_LOADED is raised", [] { MsgUtil::callFunc(EventsDefine::CONFIG_LOADED); }},
    };
    std::mt19937 random(43);
    std::vector<const char*> pastEvents;
    for (int i = 0; i < 150; ++i) {
        const auto& [name, triggerEvent] = events[random() % std::size(events)];
        if (random() % 2 != 0) enterGame();
        pastEvents.push_back(name);
        triggerEvent();
        if (random() % 2 != 0) runFramesFor(secondsPerFrame);
        if (random() % 3 == 0) continue;  // the next event comes before this one is over
        ASSERT_TRUE(waitUntilPlayerCanContinue(60))
            << fmt::format("{}\n{}", fmt::join(pastEvents, "\n"), loggedText);
        loggedText.clear();
    }
}

}  // namespace
}  // namespace client
