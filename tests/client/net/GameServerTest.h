#pragma once

#include "client/config/tables/LangConfigData.h"
#include "client/core/Deployment.h"
#include "client/core/EventsDefine.h"
#include "client/core/GlobalVar.h"
#include "client/core/MsgUtil.h"
#include "client/core/ServerConfig.h"
#include "client/core/Whereabouts.h"
#include "client/login/LoginWindows.h"
#include "client/net/ConnectionManager.h"
#include "client/net/ProxyManager.h"
#include "client/ui/windows/PromptWindow.h"
#include "client/ui/windows/WindowMananger.h"
#include "engine/net/Network.h"
#include "standin/game/GameServers.h"
#include "tests/client/lua/ScriptsTest.h"

namespace client {

/// A phone with scripts, beside game servers in the same process, for which it needs no network. Texts of the
/// language table show as their numbers. The clock moves only in play().
class GameServerTest : public ScriptsTest {
protected:
    static constexpr std::int64_t alma = 9'007'199'254'740'993;  ///< a role whose number needs all 64 bits

    GameServerTest() {
        Deployment& deployment = Deployment::getInstance();
        deployment.checksumPrefix = keys.checksumPrefix;
        deployment.tokenKey = keys.tokenKey;
        deployment.tokenStartVector = keys.tokenStartVector;
        engine::network::pretendReachability(engine::network::Reachability::none);
        ConfigManager::getInstance().configs["lang"] = engine::make<LangConfigData>();
        ConfigManager::getInstance().firstConfigLoaded = 1;
        ServerConfig::userID = "alma";
        ServerConfig::flag = "secret-session";
        chooseServer();
        engine::SceneObject::make("Main Camera");
        WindowMananger::getInstance().init();
        addLoginWindows();
        ProxyManager::initProxy();
    }

    /// Does what the server selection does before it raises "SERVER_PROXY_CONNECT".
    void chooseServer() {
        ServerConfig::single_server = "127.0.0.1";
        ServerConfig::single_port = servers.gatewayPort();
        Whereabouts::isFirstEnterGame = true;
    }

    bool shows(const char* window) const { return windows.isWindowShowing(window); }
    /// The player presses this button of the open message box.
    bool press(PromptWindow::Button button) {
        runFrame(0);  // builds the message box
        return PromptWindow::press(button);
    }

    const standin::WireSettings keys{.secondsOfDifference = 100'000};  // the client's clock is held
    standin::GameServers servers{keys};
    ConnectionManager& connections = ConnectionManager::getInstace();
    WindowMananger& windows = WindowMananger::getInstance();

private:
    void runFrame(double seconds) override {
        ScriptsTest::runFrame(seconds);
        connections.onBagTimer();
        // After a complaint the server has hung up, and the test might wait for ever.
        if (const auto complaints = servers.complaints(); !complaints.empty())
            throw std::runtime_error(complaints.front());
    }
};

}  // namespace client
