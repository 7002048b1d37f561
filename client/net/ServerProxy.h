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

/// Leads the player into the game and holds the line. The gateway names the game server; there the account
/// logs in, and its role enters the world. From then on a heartbeat goes out every 10 s, and after a break
/// the login comes by itself. The login screens and the scripts start the steps by events.
class ServerProxy : public BaseProxy {
public:
    std::string_view name() const override { return "ServerProxy"; }
    void init() override;
    void dispose() override;

    /// To the game server, before a role enters the game: should it stay silent, the player is told.
    static void ask(const ProtoMessage& request);
    /// How many are before the player, in a box that goes when it is his turn.
    static void tellQueue(std::int32_t waiting);

private:
    // The login, in the order of its steps.
    void onValiConConnect(const engine::Value& param);
    void onSocketConnected(const engine::Value& socketType);
    void onServerValidated(const Proto50100101& reply, std::int32_t code);
    void loginInfoReturn(const Proto50100001& reply, std::int32_t code);
    void onEnterGame(const engine::Value& roleId);
    void rLogin(const engine::Value& param);
    void rUpdatePlayerInfo(const Proto80101001& role);
    void onUserInfoComplete(const engine::Value& param);
    void enterNext();
    engine::Routine leaveLogin();

    /// Without a sign from the server, the request that is sent now counts as a failure to connect. Whoever
    /// asks again meanwhile doesn't wait any longer for that.
    void awaitAnswer(const std::shared_ptr<Connection>& line);
    void onNoAnswer(float elapsed);
    /// Hears also what the scripts keep from the core.
    void onPacket(const engine::Value& packet);

    /// True when the player has to log in again.
    bool handleErrorCode(std::int32_t code);
    void showServerIsFull();
    void reLoginWithMessage();

    void onHeart(float elapsed);
    void rHeartBeat(const engine::Value& param);

    void sRandomName(const engine::Value& sex);
    void rRandomName(const Proto50100002& reply);
    void rCreateRole(const engine::Value& param);
    void rOnServerOrder(const Proto80100008& push);
    /// In the game, or without a line, there is no queue. The word about a lost line needs the box, too.
    void closeQueueBox(const engine::Value&);
    void onGetAnnouncement(const engine::Value& param);
    void showAnnouncement();

    void onRelogin(const engine::Value& param);
    void onSDKLoginOut(const engine::Value& param);
    void paltformLoginBack(const engine::Value& param);

    /// The role of this login is in the game.
    bool _isUpdatePlayerInfo = false;
    // Both are true for who chooses a role before the login on a new line is answered.
    bool isLoggingIn = false;             // neither an answer nor a place in the queue has come
    bool isEntering = false;              // a role is being made, or has asked to be let in
    engine::Routine leaving;              // the login, for the game
    std::string serverValidatedErrorMsg;  // for the login screen

    std::weak_ptr<Connection> silentLine;  // while an answer is awaited
    std::size_t bytesBefore = 0;           // had come when the request was sent
    std::size_t packetsBefore = 0;
    static inline std::weak_ptr<void> queueBox;  // lives as long as the message box tells of the queue
    static inline bool isQueueTold = false;      // the player has read of it and closed the box
};

}  // namespace client
