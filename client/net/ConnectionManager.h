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

/// Owns the connections to the game servers. If the connection to the main game server breaks, the client
/// tries to reconnect by itself, and then asks the player whether to continue. After the reconnect, the
/// client repeats the scripts' messages that couldn't be sent. Main thread only.
class ConnectionManager : public engine::Permanent {
public:
    static ConnectionManager& getInstace();

    /// Called once a frame, to connect and to handle the packets that have arrived.
    void onBagTimer();

    /// Returns the connection of this type. If there is none, creates one that isn't connected yet.
    std::shared_ptr<Connection> getConnection(std::int32_t socketType);
    void closeConnenction(std::int32_t socketType);
    void closeAllSocket();

    /// Called when the connection to the game server has failed. If `needReconnect` is set and reconnecting
    /// is still allowed, the client reconnects. Otherwise, it shows a message box with the text, which leads
    /// the player back to the login.
    void errorAlert(const std::string& text, bool needReconnect);
    void stopReconnect();

    /// Stores an encoded message that couldn't be sent, until SendCachingMsg() sends it.
    void CachingSendMsgData(std::string msgBA, std::int32_t msgId);
    /// Called after a reconnect, to send the stored messages. If one of them fails again, it stays stored,
    /// and so do the messages behind it.
    void SendCachingMsg();
    void clearCachedMessages() { msgCachingList.clear(); }

    /// Leaves the game so that another role can enter it on the same connection.
    void leaveGameToChangeRole();
    /// Leaves the game and shows the login.
    void loginOut();
    /// Calls loginOut() about half a second later, for a logout that comes from the platform SDK.
    void sdkLoginOut();

    std::int32_t hearBeatTimes = 0;  ///< heartbeats without an answer
    float startConnectTime = 0;      ///< real time when the client began to reconnect
    std::uint32_t logoutCount = 0;   ///< number of logouts; packets from before a logout are dropped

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
    double canConnectTime = 0;                   // real time of the next attempt to reconnect
    std::int32_t connectTime = 0;                // attempts to reconnect since the latest startReconnect()
    std::int32_t shortLivedConnectionCount = 0;  // connections in a row that broke soon after a reconnect
    std::deque<CachingMsgData> msgCachingList;
    bool isLoggingOut = false;
};

}  // namespace client
