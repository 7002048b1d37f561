#pragma once

#include "client/net/Connection.h"
#include "engine/core/Shared.h"
#include "engine/core/Value.h"

#include <cstdint>
#include <deque>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace client {

/// Owns the connections to the game servers. When the one to the game server breaks, the client tries to
/// reconnect by itself, and then asks the player whether to go on trying. After the reconnect, it sends again
/// the scripts' messages whose sending had failed. Main thread only.
class ConnectionManager : public engine::Permanent {
public:
    static ConnectionManager& getInstace();

    /// Once a frame.
    void onBagTimer();

    /// The connection of this type. If there is none, a new one that is not connected yet.
    std::shared_ptr<Connection> getConnection(std::int32_t socketType);
    void closeConnenction(std::int32_t socketType);
    void closeAllSocket();

    /// Called when the connection to the game server has failed. Reconnects if `needReconnect` is set and it
    /// is still allowed. Otherwise, a message box with the text leads back to the login.
    void errorAlert(const std::string& text, bool needReconnect);
    void stopReconnect();

    /// Keeps an encoded message that couldn't be sent, for SendCachingMsg().
    void CachingSendMsgData(std::string msgBA, std::int32_t msgId);
    /// Sends the kept messages after a reconnect. If one fails again, it is kept, and so are the others.
    void SendCachingMsg();
    void clearCachingMsg() { msgCachingList.clear(); }

    /// Leaves the game so that another role can enter it on the same connection.
    void changeRole();
    /// Leaves the game and shows the login.
    void loginOut();
    /// Calls loginOut() about half a second later, for a logout that comes from the platform SDK.
    void sdkLoginOut();

    std::int32_t hearBeatTimes = 0;  ///< heartbeats without an answer
    float startConnectTime = 0;      ///< real time when the client began to reconnect
    std::uint32_t logouts = 0;       ///< number of logouts; packets from before one aren't handled after it

private:
    struct CachingMsgData {
        std::string msgBA;
        std::int32_t msgId;
    };

    ConnectionManager() = default;
    void startReconnect();
    void onReconnecting(float elapsed);
    void showConnectionLost(const std::string& text);
    void doReLogin(const engine::Value& tips);
    void _doSdkLoginOut(float elapsed);
    void reLogin();
    void clearConnection();

    std::vector<std::shared_ptr<Connection>> list;
    double canConnectTime = 0;     // real time of the next attempt
    std::int32_t connectTime = 0;  // attempts since the connection broke, or since the player asked for more
    std::int32_t shortConnections = 0;  // connections in a row that broke soon after a reconnect
    std::deque<CachingMsgData> msgCachingList;
    bool isLoggingOut = false;
};

}  // namespace client
