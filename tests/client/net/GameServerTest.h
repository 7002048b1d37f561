#pragma once

#include "client/config/tables/LangConfigData.h"
#include "client/core/EventsDefine.h"
#include "client/core/FrameTimerManager.h"
#include "client/core/GlobalVar.h"
#include "client/core/MsgUtil.h"
#include "client/login/ServerConfig.h"
#include "client/lua/LuaManager.h"
#include "client/net/ConnectionManager.h"
#include "client/net/ProxyManager.h"
#include "client/start/Deployment.h"
#include "client/ui/windows/WindowMananger.h"
#include "engine/net/Network.h"
#include "engine/scene/Frame.h"
#include "engine/script/BoundClass.h"
#include "standin/game/GameServers.h"
#include "tests/client/resource/LoaderTest.h"
#include "tools/pack/Packing.h"

namespace client {

/// A phone with scripts, and the game servers in the same process. Texts of the language table are their
/// numbers. The clock moves only in play().
class GameServerTest : public LoaderTest {
protected:
    static constexpr std::int64_t alma = 9'007'199'254'740'993;  ///< a role whose number needs all 64 bits

    GameServerTest() {
        Deployment& deployment = Deployment::getInstance();
        deployment.checksumPrefix = keys.checksumPrefix;
        deployment.tokenKey = keys.tokenKey;
        deployment.tokenStartVector = keys.tokenStartVector;
        engine::network::pretendReachability(engine::network::Reachability::local);
        ConfigManager::getInstance().configs["lang"] = engine::make<LangConfigData>();
        ServerConfig::userID = "alma";
        ServerConfig::flag = "secret-session";
        chooseServer();
        engine::SceneObject::make("Main Camera");
        WindowMananger::getInstance().init();
        ProxyManager::initProxy();
    }
    ~GameServerTest() override { scripts.dispose(); }

    /// What the server selection does before its "SERVER_PROXY_CONNECT".
    void chooseServer() {
        ServerConfig::single_server = "127.0.0.1";
        ServerConfig::single_port = servers.gatewayPort();
        GlobalVar::isFirstEnterGame = true;
    }

    /// So many seconds of the game, in steps that no timer of the connections is finer than.
    void play(double seconds) {
        for (double played = 0; played < seconds; played += step) runFrame(step);
    }
    /// Frames without time, for what only has to travel.
    template <class Condition>
    void playUntil(Condition condition) {
        while (!condition()) {
            runFrame(0);
            std::this_thread::yield();
            // After one the server answers no more.
            if (const auto complaints = servers.complaints(); !complaints.empty())
                throw std::runtime_error(complaints.front());
        }
    }

    /// These are the scripts. "addLuaWindow" is called when every class is there.
    void startScripts(const std::string& text) {
        engine::files::write(folder / "scripts/main.lua", text);
        const tools::ScriptPack pack = tools::makeScriptPack(folder / "scripts");
        store("/lua/casual.gl", pack.scripts);
        store("/lua/casualDes.gl", pack.index);
        scripts.init();
        playUntil([this] { return scripts.lua() != nullptr; });  // its files are read in real time
        while (!scripts.isBind()) runFrame(step);
    }
    /// Calls a global function of theirs.
    template <class Result = void, class... Args>
    Result call(const char* name, Args&&... args) {
        return scripts.getFuntion(name).call<Result>(std::forward<Args>(args)...);
    }

    bool shows(const char* window) const { return windows.isWindowShowing(window); }

    static constexpr double step = 0.05;
    const standin::WireSettings keys{.secondsOfDifference = 100'000};  // the clock is turned by hand
    standin::GameServers servers{keys};
    ConnectionManager& connections = ConnectionManager::getInstace();
    WindowMananger& windows = WindowMananger::getInstance();
    LuaManager& scripts = LuaManager::getInstance();

private:
    void runFrame(double seconds) {
        tick(seconds);
        engine::Frame::getInstance().run();
        FrameTimerManager::getInstance().frameHandle(true);
        connections.onBagTimer();
    }
};

}  // namespace client
