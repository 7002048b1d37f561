#pragma once

#include "client/config/tables/LangConfigData.h"
#include "client/core/Deployment.h"
#include "client/core/EventsDefine.h"
#include "client/core/GlobalVar.h"
#include "client/core/MsgUtil.h"
#include "client/core/ServerConfig.h"
#include "client/core/SessionState.h"
#include "client/login/LoginWindows.h"
#include "client/net/ConnectionManager.h"
#include "client/net/ProxyManager.h"
#include "client/ui/windows/PromptWindow.h"
#include "client/ui/windows/WindowMananger.h"
#include "engine/net/Network.h"
#include "standin/game/GameServers.h"
#include "tests/client/lua/ScriptsTest.h"

namespace client {

/// A phone with scripts. Its game servers run in the same process, so the tests need no network. The language
/// table is empty, so windows show the ids of their texts. The clock advances only in runFramesFor().
class GameServerTest : public ScriptsTest {
protected:
    /// A double can't store this number exactly.
    static constexpr std::int64_t roleIdOfAlma = 9'007'199'254'740'993;

    GameServerTest() {
        Deployment& deployment = Deployment::getInstance();
        deployment.checksumPrefix = connectionSettings.checksumPrefix;
        deployment.tokenKey = connectionSettings.tokenKey;
        deployment.tokenStartVector = connectionSettings.tokenStartVector;
        engine::network::simulateReachability(engine::network::Reachability::none);
        ConfigManager::getInstance().configs["lang"] = engine::make<LangConfigData>();
        ConfigManager::getInstance().firstConfigLoaded = 1;
        ServerConfig::userID = "alma";
        ServerConfig::flag = "secret-session";
        chooseServer();
        engine::SceneObject::make("Main Camera");
        WindowMananger::getInstance().init();
        registerLoginWindows();
        ProxyManager::initProxy();
    }

    /// Sets the chosen server, as the server selection does before it raises "SERVER_PROXY_CONNECT".
    void chooseServer() {
        ServerConfig::single_server = "127.0.0.1";
        ServerConfig::single_port = servers.gatewayPort();
        SessionState::isFirstEnterGame = true;
    }

    bool isWindowShown(const char* window) const { return windows.isWindowShowing(window); }
    /// The player presses this button of the open message box.
    bool press(PromptWindow::Button button) {
        runFrame(0);  // builds the message box
        return PromptWindow::pressButton(button);
    }

    // The client's clock is stopped, so the servers must accept a large difference to their own time.
    const standin::ConnectionSettings connectionSettings{.maxClockDifferenceSeconds = 100'000};
    standin::GameServers servers{connectionSettings};
    ConnectionManager& connections = ConnectionManager::getInstace();
    WindowMananger& windows = WindowMananger::getInstance();

private:
    void runFrame(double seconds) override {
        ScriptsTest::runFrame(seconds);
        connections.onBagTimer();
        // The server closes the connection if the client sends something invalid. Without this exception, the
        // test could then wait for ever.
        if (const auto clientErrors = servers.clientErrors(); !clientErrors.empty())
            throw std::runtime_error(clientErrors.front());
    }
};

}  // namespace client
