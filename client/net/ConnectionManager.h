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

/// The lines to the game servers, and what happens when the one to the game server breaks: the client tries
/// to come back by itself, then leaves it to the player, and sends again what the broken line didn't take.
/// Main thread only.
class ConnectionManager : public engine::Permanent {
public:
    static ConnectionManager& getInstace();

    /// Once a frame.
    void onBagTimer();

    /// The line of that type; a new one, not connected yet, when there is none.
    std::shared_ptr<Connection> getConnection(std::int32_t socketType);
    void closeConnenction(std::int32_t socketType);
    void closeAllSocket();

    /// The line to the game server is no good any more. Reconnects when that is asked for and still allowed;
    /// else a box with the text leads back to the login.
    void errorAlert(const std::string& text, bool needReconnect);
    void stopReconnect();

    /// Keeps an encoded message that the line didn't take.
    void CachingSendMsgData(std::string msgBA, std::int32_t msgId);
    /// After the login that follows a reconnect. What fails again stays for the next one.
    void SendCachingMsg();
    void clearCachingMsg() { msgCachingList.clear(); }

    /// Leaves the game for another role, on the same line.
    void changeRole();
    /// Leaves the game and shows the login.
    void loginOut();
    /// The same when the platform SDK says so, which waits for half a second.
    void sdkLoginOut();

    std::int32_t hearBeatTimes = 0;  ///< heartbeats without an answer
    float startConnectTime = 0;      ///< real time when the client began to come back
    std::uint32_t logouts = 0;       ///< what had come before one is served no further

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
    std::int32_t connectTime = 0;  // attempts since the line broke, or since the player asked for more
    std::int32_t shortLines = 0;   // in a row that broke soon after the client had come back
    std::deque<CachingMsgData> msgCachingList;
    bool isLoggingOut = false;
};

}  // namespace client
