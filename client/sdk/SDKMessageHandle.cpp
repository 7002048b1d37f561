#include "client/sdk/SDKMessageHandle.h"

#include "client/config/ConfigManager.h"
#include "client/config/LangDefine.h"
#include "client/core/EventsDefine.h"
#include "client/core/MsgUtil.h"
#include "client/core/ServerConfig.h"
#include "client/core/SessionState.h"
#include "client/data/PlayerData.h"
#include "client/data/RoleData.h"
#include "client/net/ConnectionManager.h"
#include "client/sdk/C_GameReported.h"
#include "client/sdk/JsonObject.h"
#include "client/sdk/SDKInfo.h"
#include "client/ui/windows/MessageBox.h"
#include "engine/core/Number.h"

namespace client {
namespace {

using engine::Json;

constexpr std::int32_t reconnectTextId = 5;
constexpr std::int32_t disconnectedTextId = 6;

void onNetworkStateChange(const std::string& state) {
    SDKInfo::NetState = state;
    MsgUtil::callFunc(EventNames::SDK_ON_CHANGE_NET_STATE);
}

template <class Text>
void setTextIfPresent(const Json& value, Text& text) {
    if (!value.isNull()) text = value.toText();
}
void setNumberIfPresent(const Json& value, std::int32_t& number) {
    number = engine::tryReadNumber<std::int32_t>(value.toText()).value_or(number);
}

/// True before the start window can open. Some SDKs already log in and out on their own at this time.
bool isClientStarting() {
    return !ConfigManager::getInstance().firstConfigLoaded;
}

/// Stores the SDK's message about the new account, and logs the previous account out. StartWindow then uses
/// the stored message to log the new account in.
void onChangeUser(const std::string& payload) {
    const Json account = readJsonObject(payload);
    if (account.isNull()) return;
    ServerConfig::userID.clear();
    ServerConfig::switchingUserInfo = "2;" + payload;
    setTextIfPresent(account["extend_id"], SDKInfo::ExtendId);
    if (!isClientStarting()) ConnectionManager::getInstace().sdkLoginOut();
}

void onLogin(const std::string& payload) {
    const Json account = readJsonObject(payload);
    if (account.isNull()) return;
    if (isClientStarting()) return onChangeUser(payload);
    PlayerData& player = PlayerData::getInstance();
    // SDKs may repeat a login at any time. While the player plays or creates a role, a repeated login only
    // renews the token, unless it is for another account or the scripts have requested a new login.
    const bool isInGame = player.data().roleId != 0 ||
                          ConnectionManager::getInstace().getConnection(Connection::MAIN_SOCKET)->isConnect();
    if (isInGame && !SessionState::bReconnectLoginOut) {
        if (account["userId"].toText(ServerConfig::sId) != ServerConfig::sId) return onChangeUser(payload);
        player.login_token = payload;
        return;
    }
    setTextIfPresent(account["uid"], player.pid);
    setTextIfPresent(account["pid"], player.pid);
    setTextIfPresent(account["userId"], ServerConfig::sId);
    setTextIfPresent(account["userId"], ServerConfig::userID);
    setTextIfPresent(account["sdkUserId"], ServerConfig::sdkUserId);
    setTextIfPresent(account["extend_id"], SDKInfo::ExtendId);
    setNumberIfPresent(account["isCanShowAccountCenter"], SDKInfo::isCanShowAccountCenter);
    setNumberIfPresent(account["isShowServericer"], SDKInfo::isShowServericer);
    player.login_token = payload;
    C_GameReported::Instance().reportedDataV2(ReportedTypeV2::sdk_login_notification);
    MsgUtil::callFunc(EventsDefine::LOGIN_BACK_SEVER_SELECTED);
}

void onLogout() {
    if (isClientStarting()) return ServerConfig::switchingUserInfo.reset();
    ConnectionManager::getInstace().sdkLoginOut();
    MsgUtil::callFunc(EventNames::ON_HIDE_WINDOWN);
}

}  // namespace

bool SDKMessageHandle::HandleMessage(const std::string& msg) {
    const std::size_t semicolon = msg.find(';');
    if (semicolon == msg.npos) return false;
    const auto type = engine::tryReadNumber<std::int32_t>(msg.substr(0, semicolon));
    if (!type) return false;
    const std::string payload = msg.substr(semicolon + 1);
    switch (static_cast<SDKMessageType>(*type)) {
        case SDKMessageType::ON_CHANGE_NET_STATE: onNetworkStateChange(payload); return true;
        case SDKMessageType::ON_LOGIN: onLogin(payload); return true;
        case SDKMessageType::ON_GET_INFO: SDKInfo::SetPhoneInfo(payload); return true;
        case SDKMessageType::ON_LOGOUT: onLogout(); return true;
        case SDKMessageType::ON_CHANGE_USER: onChangeUser(payload); return true;
        case SDKMessageType::ON_PICTURE_STATE:
            MsgUtil::callFunc(EventNames::SELECT_FILE, payload);
            return true;
        case SDKMessageType::ON_NOTIFICATION:
        case SDKMessageType::ON_CLICK_RETRY:
        case SDKMessageType::ON_IOSHOME_STATE: return true;
    }
    return false;
}

void SDKMessageHandle::beforeReLogin() {
    for (const std::int32_t type : {Connection::MAIN_SOCKET, Connection::CHAT_SOCKET,
                                    Connection::KUAFU_SOCKET, Connection::VALIDATION_SOCKET})
        ConnectionManager::getInstace().closeConnenction(type);
    PlayerData::getInstance().isKuaFuOpen = false;
}

void SDKMessageHandle::reLogin(const engine::Value& /*eventData*/) {
    MsgUtil::callFunc(EventsDefine::RELOGIN);
    if (SDKInfo::NetState != SDKInfo::NO_NET) return;
    MessageBox{.des = LangDefine::getValue(disconnectedTextId),
               .onSubClick = &SDKMessageHandle::reLogin,
               .subName = LangDefine::getValue(reconnectTextId)}
        .open();
}

}  // namespace client
