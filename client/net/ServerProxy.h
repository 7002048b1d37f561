#pragma once

#include "client/net/BaseProxy.h"
#include "engine/scene/Routine.h"

#include <cstddef>
#include <cstdint>
#include <memory>
#include <string>

namespace client {

class Proto50100001;
class Proto50100002;
class Proto50100101;
class Proto80100008;
class Proto80101001;
class ProtoMessage;

/// Logs the player in and keeps the connection alive. The gateway sends the address of the game server.
/// There, the account logs in and one of its roles enters the game. From then on, a heartbeat is sent every
/// 10 s. After a reconnect, the login is repeated. Login screens and scripts start these steps with events.
class ServerProxy : public BaseProxy {
public:
    std::string_view name() const override { return "ServerProxy"; }
    void init() override;
    void dispose() override;

    /// Sends a request to the game server before a role enters the game. If the server doesn't answer, the
    /// player sees a message. Does nothing while a role is being created or is entering the game.
    static void sendRequest(const ProtoMessage& request);
    /// Shows the player's place in the server's queue. The message box closes when it is his turn.
    static void showQueuePosition(std::int32_t queuePosition);

private:
    // The login, in the order of its steps.
    void onValiConConnect(const engine::Value& param);
    void onSocketConnected(const engine::Value& socketType);
    void onServerValidated(const Proto50100101& reply, std::int32_t errorCode);
    void loginInfoReturn(const Proto50100001& reply, std::int32_t errorCode);
    void onEnterGame(const engine::Value& roleId);
    void rLogin(const engine::Value& param);
    void rUpdatePlayerInfo(const Proto80101001& role);
    void onUserInfoComplete(const engine::Value& param);
    void enterNext();
    engine::Routine closeLoginWindows();

    /// Called before a login request is sent. If the server doesn't answer within 8 s, that counts as a
    /// failure to connect. Another request meanwhile doesn't extend this time.
    void startAnswerTimeout(const std::shared_ptr<Connection>& connection);
    void onAnswerTimeout(float elapsed);
    /// Called for every packet, even if a script handles the packet in place of the C++ code.
    void onPacket(const engine::Value& packet);

    /// Returns true if the player has to log in again.
    bool handleErrorCode(std::int32_t errorCode);
    void showServerFullMessage();
    void reLoginWithMessage();

    void onHeart(float elapsed);
    void rHeartBeat(const engine::Value& param);

    void sRandomName(const engine::Value& sex);
    void rRandomName(const Proto50100002& reply);
    void rCreateRole(const engine::Value& param);
    void rOnServerOrder(const Proto80100008& queueUpdate);
    /// Called when the server has answered the login or the connection is lost.
    void closeLoginQueueMessage(const engine::Value&);
    void onGetAnnouncement(const engine::Value& param);
    void showAnnouncement();

    void onRelogin(const engine::Value& param);
    void onSDKLoginOut(const engine::Value& param);
    void paltformLoginBack(const engine::Value& param);

    bool _isUpdatePlayerInfo = false;  // the role of this login has entered the game
    // isLoggingIn and isRoleEntering can both be true: after a reconnect, the player may choose a role before
    // the server has answered the new login.
    bool isLoggingIn = false;             // the login has no answer yet, not even a place in the queue
    bool isRoleEntering = false;          // a role is being created or is entering the game
    engine::Routine closeWindowsRoutine;  // runs closeLoginWindows()
    std::string serverValidatedErrorMsg;  // why the login was refused, for the login screen

    std::weak_ptr<Connection> connectionAwaitingAnswer;
    std::size_t byteCountBeforeRequest = 0;
    std::size_t packetCountBeforeRequest = 0;
    static inline std::weak_ptr<void> loginQueueMessageToken;  // expires when the message box closes
    static inline bool isLoginQueueMessageDismissed = false;   // the player has closed that message himself
};

}  // namespace client
