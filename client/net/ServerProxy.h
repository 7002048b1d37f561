#pragma once

#include "client/net/BaseProxy.h"

#include <cstdint>
#include <string>

namespace client {

/// Leads the player into the game and holds the line. The gateway names the game server; there the account
/// logs in, and its role enters the world. From then on a heartbeat goes out every 10 s, and after a break
/// the login comes by itself. The login screens and the scripts start the steps by events.
class ServerProxy : public BaseProxy {
public:
    std::string_view name() const override { return "ServerProxy"; }
    void init() override;
    void dispose() override;

private:
    // The login, in the order of its steps.
    void onValiConConnect(const engine::Value& param);
    void onSocketConnected(const engine::Value& socketType);
    void onServerValidated(const engine::Value& param);
    void loginInfoReturn(const engine::Value& param);
    void onEnterGame(const engine::Value& roleId);
    void rLogin(const engine::Value& param);
    void rUpdatePlayerInfo(const engine::Value& param);
    void onUserInfoComplete(const engine::Value& param);
    void enterNext();

    /// True when the player has to log in again.
    bool handleErrorCode(std::int32_t code);
    void showServerIsFull();
    void reLoginWithMessage();

    void onHeart(float elapsed);
    void rHeartBeat(const engine::Value& param);

    void sRandomName(const engine::Value& sex);
    void rRandomName(const engine::Value& param);
    void rCreateRole(const engine::Value& param);
    void rOnServerOrder(const engine::Value& param);
    void onGetAnnouncement(const engine::Value& param);
    void showAnnouncement();

    void onRelogin(const engine::Value& param);
    void onSDKLoginOut(const engine::Value& param);
    void paltformLoginBack(const engine::Value& param);

    /// The role of this login is in the game.
    bool _isUpdatePlayerInfo = false;
    std::string serverValidatedErrorMsg;  // for the login screen
};

}  // namespace client
