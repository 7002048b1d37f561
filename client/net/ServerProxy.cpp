#include "client/net/ServerProxy.h"

#include "client/config/ConfigManager.h"
#include "client/config/LanUtil.h"
#include "client/config/LangDefine.h"
#include "client/core/EventsDefine.h"
#include "client/core/FrameTimerManager.h"
#include "client/core/GlobalVar.h"
#include "client/core/LogManager.h"
#include "client/core/OutLog.h"
#include "client/core/ServerConfig.h"
#include "client/core/SessionState.h"
#include "client/core/crypto/AESClass.h"
#include "client/data/PlayerData.h"
#include "client/data/RoleData.h"
#include "client/login/NoServerUtil.h"
#include "client/login/servers/ServerListData.h"
#include "client/lua/LuaManager.h"
#include "client/lua/LuaUtil.h"
#include "client/net/ConnectionManager.h"
#include "client/net/MsgPacket.h"
#include "client/net/ProxyManager.h"
#include "client/proto/messages/Proto10100001.h"
#include "client/proto/messages/Proto10100002.h"
#include "client/proto/messages/Proto10100003.h"
#include "client/proto/messages/Proto10100004.h"
#include "client/proto/messages/Proto10100005.h"
#include "client/proto/messages/Proto10100101.h"
#include "client/proto/messages/Proto50100001.h"
#include "client/proto/messages/Proto50100002.h"
#include "client/proto/messages/Proto50100101.h"
#include "client/proto/messages/Proto80100008.h"
#include "client/proto/messages/Proto80101001.h"
#include "client/resource/UploadManager.h"
#include "client/resource/UrlManager.h"
#include "client/resource/loader/LoadManager.h"
#include "client/scene/GameWorld.h"
#include "client/scene/SceneRoutines.h"
#include "client/sdk/C_GameReported.h"
#include "client/sdk/RoleUtil.h"
#include "client/sdk/SDKInfo.h"
#include "client/sdk/SDKInterface.h"
#include "client/ui/windows/LoadingScreenData.h"
#include "client/ui/windows/LoadingScreenWindow.h"
#include "client/ui/windows/MessageBox.h"
#include "client/ui/windows/OperateAlert.h"
#include "client/ui/windows/ShowWindow.h"
#include "client/ui/windows/WindowDefine.h"
#include "client/ui/windows/WindowMananger.h"
#include "client/update/Version.h"
#include "engine/app/Platform.h"
#include "engine/core/Log.h"
#include "engine/core/Number.h"
#include "engine/device/Device.h"

namespace client {
namespace {

using engine::Value;
using enum SessionState::Phase;

// Errors with which the gateway or the game server refuses a login.
constexpr std::int32_t SESSION_INVALID = -1002;
constexpr std::int32_t SESSION_TIME_OUT = -1003;
constexpr std::int32_t SERVER_REGISTER_FULL = -125;
constexpr std::int32_t awayTooLongError = -1011;
constexpr std::int32_t loggedInElsewhereError = -1010;

// Built-in texts, see LangDefine.
constexpr std::int32_t registrationFullTextId = 46;
constexpr std::int32_t sessionInvalidTextId = 47;
constexpr std::int32_t sessionTimeOutTextId = 48;
// Texts of the language table, see LanUtil.
constexpr std::int32_t serverSilentTextId = 10015;
constexpr std::int32_t awayTooLongTextId = 123630;
constexpr std::int32_t loggedInElsewhereTextId = 123631;

constexpr std::int32_t closeConnectionCommand = 107;  // see ConnectionCommands.cpp

void closeWindows(std::initializer_list<const char*> names) {
    for (const char* name : names) closeWindow(name);
}

void addFightLog(const std::string& text) {
    LogManager::getInstance().addFightLog("网络重连 " + text);
}

bool isPlaying() {
    return PlayerData::getInstance().data().roleId != 0 || NoServerUtil::noServer;
}

/// Returns a login request with the fields that the gateway and the game server both need.
template <class Request>
Request makeLoginRequest() {
    Request request;
    request.account = ServerConfig::userID;
    request.tick = ServerConfig::time;
    request.session = ServerConfig::flag;
    request.server_flag = ServerConfig::sign;
    return request;
}

void addDeviceInfo(Proto10100001& request) {
    request.net_type = SDKInfo::NetState;
    request.sys_version = SDKInfo::SystemVersion;
    request.sys_model = SDKInfo::PhoneModel;
    request.mac = SDKInfo::MACAddress;
    request.device_id = SDKInfo::CustomDevice;
    request.oa_id = SDKInfo::OaId;
    request.an_id = SDKInfo::AndroidId;
    request.package_name = SDKInfo::PackageName;
    request.extend_id = SDKInfo::ExtendId;
    request.channel_sort_id = SDKInfo::ChannelSortId;
    request.uuid = SDKInfo::Uuid;
    request.session_id = SDKInfo::SessionId;
    request.gpu_name = engine::deviceInfo().graphicsName;

    if (engine::platform() == engine::Platform::android) {
        request.client_type = 1;
        request.phone_os = 2;
        request.imei = ServerConfig::IMEI.value_or("");
        request.imsi = ServerConfig::IMSI.value_or("");
        request.android_id = SDKInfo::AndroidId;
    } else if (engine::isApple()) {
        request.client_type = 2;
        request.phone_os = 1;
        request.idfa = ServerConfig::IDFA.value_or("");
        request.idfv = ServerConfig::IDFV.value_or("");
    } else {
        request.imei = request.imsi = "pc_platform";
    }
}

}  // namespace

void ServerProxy::init() {
    listen(EventNames::userInfoComplete, {this, &ServerProxy::onUserInfoComplete});
    listen(EventNames::GetAnnouncementServerInfo, {this, &ServerProxy::onGetAnnouncement});
    listen(EventsDefine::SERVER_PROXY_CONNECT, {this, &ServerProxy::onValiConConnect});
    listen(EventsDefine::CONNECT_SUCCESS, {this, &ServerProxy::onSocketConnected});
    listen(EventsDefine::GET_RANDOM_NAME, {this, &ServerProxy::sRandomName});
    listen(EventsDefine::LOGIN_BACK_SEVER_SELECTED, {this, &ServerProxy::paltformLoginBack});
    listen(EventsDefine::RELOGIN, {this, &ServerProxy::onRelogin});
    listen(EventsDefine::START_LOGIN_GAME, {this, &ServerProxy::onEnterGame});
    listen(EventNames::Socket_Dis, {this, &ServerProxy::closeLoginQueueMessage});
    listen(EventsDefine::UPDATE_RECONNECT_TIMES, {this, &ServerProxy::closeLoginQueueMessage});
    listen(EventNames::SDK_LOGIN_OUT, {this, &ServerProxy::onSDKLoginOut});
    listen(EventNames::MSG_TRACE, {this, &ServerProxy::onPacket});
    addMessageHandler(&ServerProxy::onServerValidated);
    addMessageHandler(&ServerProxy::loginInfoReturn);
    addMessageHandler(&ServerProxy::rRandomName);
    addMessageHandler(&ServerProxy::rUpdatePlayerInfo);
    addMessageHandler(&ServerProxy::rOnServerOrder);
    // These handlers only need the header of the packet.
    listen("50100003", {this, &ServerProxy::rCreateRole});
    listen("50100004", {this, &ServerProxy::rLogin});
    listen("50100005", {this, &ServerProxy::rHeartBeat});
}

void ServerProxy::dispose() {
    BaseProxy::dispose();
    FrameTimerManager::getInstance().removeCallback({this, &ServerProxy::onHeart});
    FrameTimerManager::getInstance().removeCallback({this, &ServerProxy::onAnswerTimeout});
}

void ServerProxy::onValiConConnect(const Value&) {
    const auto previousPhase = SessionState::phase();
    if (!SessionState::markServerChosen()) return closeWindow(WindowDefine::ActivityIndicatorWindow);
    // Without this, the client could ignore the next event "UI_SHOW_STATE", see PlayerData.
    PlayerData::getInstance().hasShownUiForLogin = false;
    ConnectionManager& connections = ConnectionManager::getInstace();
    if (SessionState::phase() != previousPhase) connections.stopReconnect();
    connections.closeConnenction(Connection::VALIDATION_SOCKET);
    // Also closes the connection of an earlier login. If that connection broke later, the client would
    // reconnect to the gateway instead of the game server.
    connections.closeConnenction(Connection::MAIN_SOCKET);
    C_GameReported::Instance().reportedData(ReportType::ON_VALI_CONNECT);
    connections.getConnection(Connection::VALIDATION_SOCKET)
        ->connect(ServerConfig::single_server.value_or(""), ServerConfig::single_port);
}

void ServerProxy::onSocketConnected(const Value& socketType) {
    ConnectionManager& connections = ConnectionManager::getInstace();
    const std::int32_t type = socketType.asInt32().value_or(0);
    if (ServerConfig::userID.empty()) return;  // the SDK is changing the account, and a logout follows
    if (type == Connection::VALIDATION_SOCKET) {
        const auto gateway = connections.getConnection(type);
        startAnswerTimeout(gateway);
        return gateway->sendMsg(makeLoginRequest<Proto10100101>());
    }
    if (type != Connection::MAIN_SOCKET) return;

    const bool hasReconnected = SessionState::phase() == reconnecting;
    if (!SessionState::markConnected()) return;
    if (hasReconnected) connections.stopReconnect();
    addFightLog("onSocketConnected socketType " + std::to_string(type));
    _isUpdatePlayerInfo = false;
    isLoginQueueMessageDismissed = false;
    isRoleEntering = false;
    isLoggingIn = true;
    auto request = makeLoginRequest<Proto10100001>();
    request.server_name = ServerConfig::serverName;
    request.agent = ServerConfig::channel;
    request.market = ServerConfig::market;
    request.agent_code = ServerConfig::agentCode;
    request.sdk_sid = ServerConfig::sId;
    addDeviceInfo(request);
    startAnswerTimeout(con());
    con()->sendMsg(request);
}

void ServerProxy::startAnswerTimeout(const std::shared_ptr<Connection>& connection) {
    if (connectionAwaitingAnswer.lock() == connection &&
        connection->receivedByteCount() == byteCountBeforeRequest)
        return;
    connectionAwaitingAnswer = connection;
    byteCountBeforeRequest = connection->receivedByteCount();
    packetCountBeforeRequest = connection->handledPacketCount();
    FrameTimerManager& timers = FrameTimerManager::getInstance();
    timers.removeCallback({this, &ServerProxy::onAnswerTimeout});  // add() doesn't restart a running timer
    timers.add("loginAnswer", Connection::maxWaitSeconds, {this, &ServerProxy::onAnswerTimeout},
               {.repeat = 1, .runsWhilePaused = true});
}

void ServerProxy::onPacket(const Value& packet) {
    const auto msgPacket = packet.asShared<MsgPacket>();
    if (!msgPacket) return;
    if (msgPacket->id == 50100001 || msgPacket->id == 80100008) isLoggingIn = false;
    // 50100003 answers the creation of a role, and 50100004 its entry into the game. When the new role enters
    // the game, onEnterGame() sets isRoleEntering again.
    if (msgPacket->id == 50100003 || (msgPacket->id == 50100004 && msgPacket->errorCode != 0))
        isRoleEntering = false;
}

void ServerProxy::onAnswerTimeout(float) {
    const auto connection = std::exchange(connectionAwaitingAnswer, {}).lock();
    if (!connection || !connection->isConnect()) return;
    const bool hasHandledPackets = connection->handledPacketCount() != packetCountBeforeRequest;
    const bool isLoginUnanswered = isLoggingIn && hasHandledPackets;
    if (connection->receivedByteCount() != byteCountBeforeRequest && !isLoginUnanswered) {
        // If no packet was handled, only a part of one has arrived, so the client waits again for the rest.
        if (isRoleEntering || !hasHandledPackets) startAnswerTimeout(connection);
        return;
    }
    engine::log::warn("connection {}: no answer to the login for {} s", connection->socket_type,
                      Connection::maxWaitSeconds);
    closeWindow(WindowDefine::ActivityIndicatorWindow);
    ConnectionManager& connections = ConnectionManager::getInstace();
    const std::string text = LanUtil::getValue(LanUtil::notConnectedTextId);
    if (connection->socket_type == Connection::MAIN_SOCKET) return connections.errorAlert(text, false);
    connections.closeConnenction(connection->socket_type);
    OperateAlert::show(text);
}

void ServerProxy::onServerValidated(const Proto50100101& reply, std::int32_t errorCode) {
    engine::log::info("onServerValidated {}", errorCode);
    // The gateway isn't needed any more. If it closed the connection itself, the player would see an error
    // message.
    ConnectionManager::getInstace().closeConnenction(Connection::VALIDATION_SOCKET);
    if (errorCode != 0) {
        engine::log::error("Proto50100101 onServerValidated errorCode:{}  , ReLogin", errorCode);
        closeWindow(WindowDefine::ActivityIndicatorWindow);
        if (handleErrorCode(errorCode)) reLoginWithMessage();
    } else {
        ServerConfig::single_server = reply.domain;
        ServerConfig::single_port = reply.port;
        MsgUtil::callFunc(EventNames::gatewayAdderssSuccess);
        if (!SessionState::markEnteringGame()) return;
        con()->connect(reply.domain, reply.port);
    }
}

void ServerProxy::loginInfoReturn(const Proto50100001& reply, std::int32_t errorCode) {
    addFightLog("50100001 loginInfoReturn");
    GlobalVar::serverOrderCount = 0;
    connectionAwaitingAnswer.reset();  // the server has answered, so heartbeats may be sent again
    closeLoginQueueMessage({});
    // Heartbeats are also sent while the game is paused, or the server would close the connection.
    FrameTimerManager::getInstance().add("onHeart", 10, {this, &ServerProxy::onHeart},
                                         {.runsWhilePaused = true});
    onHeart(0);
    if (errorCode != 0) {
        engine::log::error("Proto50100001 loginInfoReturn errorCode:{}  , ReLogin", errorCode);
        // If the server selection isn't open, the player can only go back to the login.
        const bool canChooseServer =
            WindowMananger::getInstance().isWindowShowing(WindowDefine::ServerSelectWindow);
        if (SessionState::phase() == loggingInAgain && !canChooseServer && errorCode != SESSION_INVALID &&
            errorCode != SESSION_TIME_OUT)
            return ConnectionManager::getInstace().errorAlert(
                LanUtil::getValue(LanUtil::connectionLostTextId), false);
        if (handleErrorCode(errorCode)) return reLoginWithMessage();
    }

    if (reply.role_list.empty()) {
        GlobalVar::serverRoleData = nullptr;
        if (errorCode == 0) {
            // If this happens after a reconnect, the server has removed the player's role, so he is no longer
            // in the game.
            SessionState::markLoginWindowOpened();
            SessionState::endConnectionInterruption();  // so that the client can reconnect again later
            closeWindows({WindowDefine::ServerSelectWindow, WindowDefine::LoginWindow});
        } else {
            // If the server closed the connection after this refusal, the client would try to reconnect.
            ConnectionManager::getInstace().closeConnenction(Connection::MAIN_SOCKET);
        }
        return closeWindow(WindowDefine::ActivityIndicatorWindow);
    }
    GlobalVar::serverRoleData = std::make_shared<ProtoList<ProtoGateRole>>(reply.role_list);
    closeWindows({WindowDefine::ServerSelectWindow, WindowDefine::LoginWindow,
                  WindowDefine::ActivityIndicatorWindow, WindowDefine::CreateRoleWindow});
    addFightLog(fmt::format("50100001 loginInfoReturn GlobalVar.reconnect {}  GlobalVar.isInGame {}",
                            SessionState::reconnect(), SessionState::isInGameAsNumber()));
    const std::int64_t roleId = reply.role_list[0].role_id;
    const bool isBackInGame = SessionState::phase() == loggingInAgain && SessionState::isInGame();
    if (!isBackInGame) {
        SessionState::endConnectionInterruption();
        return MsgUtil::callFunc(EventsDefine::START_LOGIN_GAME, roleId);
    }
    _isUpdatePlayerInfo = true;
    engine::runGuarded("RECONNECT_SUCCESS",
                       [roleId] { MsgUtil::callFunc(EventNames::RECONNECT_SUCCESS, roleId); });
    SessionState::endConnectionInterruption();
    ConnectionManager::getInstace().SendCachingMsg();
}

void ServerProxy::onEnterGame(const Value& roleId) {
    if (roleId.isNull() || !SessionState::markRoleChosen()) return;
    Proto10100004 request;
    request.role_id = engine::readNumber<std::int64_t>(roleId.text());
    const std::int64_t previousRoleId = PlayerData::getInstance().data().roleId;
    if (previousRoleId != 0 && previousRoleId != request.role_id)
        ConnectionManager::getInstace().leaveGameToChangeRole();
    // The server expects 0 if the player has just chosen this server, and 1 for every other entry into the
    // game.
    request.is_reconnect = SessionState::isFirstEnterGame ? 0 : 1;
    engine::log::info("login GlobalVar.isFirstEnterGame {}", engine::toText(SessionState::isFirstEnterGame));
    addFightLog("loginProto10100004");
    _isUpdatePlayerInfo = false;
    // Messages that couldn't be sent before a role entered the game, like the request for a new role, are
    // outdated now.
    ConnectionManager::getInstace().clearCachedMessages();
    isRoleEntering = true;
    startAnswerTimeout(con());
    con()->sendMsg(request);
}

void ServerProxy::rLogin(const Value& param) {
    const std::int32_t errorCode = ByteCode::of(param)->getErrorCode();
    if (errorCode == awayTooLongError || errorCode == loggedInElsewhereError) {
        // If the server closed the connection, the client would reconnect, get the same error and close this
        // message box, again and again.
        ConnectionManager::getInstace().closeConnenction(Connection::MAIN_SOCKET);
        return MessageBox{.des = LanUtil::getValue(errorCode == awayTooLongError ? awayTooLongTextId
                                                                                 : loggedInElsewhereTextId),
                          .onSubClick = {this, &ServerProxy::onRelogin},
                          .subName = LanUtil::getValue(LanUtil::confirmTextId),
                          .mustBeAnswered = true}
            .open();
    }
    OutLog::Log({"rLogin   ErrorCode = " + std::to_string(errorCode)});
    // After an error, the player can choose another role, if he has any and a window for roles is open.
    // Otherwise, he must log in again.
    const WindowMananger& windows = WindowMananger::getInstance();
    if (errorCode != 0 && !windows.isWindowShowing(WindowDefine::SelectRoleWindow) &&
        !(windows.isWindowShowing(WindowDefine::CreateRoleWindow) && GlobalVar::serverRoleData))
        ConnectionManager::getInstace().errorAlert(LanUtil::getValue(LanUtil::connectionLostTextId), false);
}

void ServerProxy::rUpdatePlayerInfo(const Proto80101001& role) {
    PlayerData::getInstance().readFromProto80101001(role);
    engine::log::info("rUpdatePlayerInfo GlobalVar.isFirstEnterGame {}",
                      engine::toText(SessionState::isFirstEnterGame));
    SessionState::isFirstEnterGame = false;
    isRoleEntering = false;
    const bool hasJustEnteredGame = !std::exchange(_isUpdatePlayerInfo, true);
    if (!hasJustEnteredGame) return;
    enterNext();
    // Only set when the role enters the game, or the SDK would be notified of a new role again.
    SDKInterface::IsCreateRole = role.is_new == 1;
    RoleUtil::GetRoleCTime(role.id);
}

void ServerProxy::onUserInfoComplete(const Value&) {
    // The player may have left the game while the scripts were loading.
    if (isPlaying()) enterNext();
}

void ServerProxy::enterNext() {
    GlobalVar::serverRoleData = nullptr;
    GlobalVar::bShowAnnouncement = false;
    LuaManager& scripts = LuaManager::getInstance();
    if (!scripts.isBind()) return scripts.setWaitBind();  // "userInfoComplete" calls this function again

    engine::runGuarded("the report of the login", &SDKInterface::ServerLogin);
    if (!GlobalVar::gameWorld) GlobalVar::gameWorld = engine::make<GameWorld>();
    C_GameReported::Instance().reportedDataV2(ReportedTypeV2::start_loading);
    GlobalVar::gameWorld->init();
    LoadingScreenData::show(100, 0, "", LoadingScreenData::LOADING_NOR);
    closeWindowsRoutine.stop();
    closeWindowsRoutine = runDespiteSceneChanges(closeLoginWindows());
}

/// Waits until the loading screen covers the windows of the login and the heroes behind them, then closes
/// these windows.
engine::Routine ServerProxy::closeLoginWindows() {
    do co_await engine::nextFrame();
    while (LoadingScreenWindow::isWaitingForPicture());
    if (!isPlaying()) co_return;  // the player has left the game meanwhile
    closeWindows({WindowDefine::ActivityIndicatorWindow, WindowDefine::CreateRoleWindow,
                  WindowDefine::ServerListWindow, WindowDefine::ServerSelectWindow,
                  WindowDefine::SelectRoleWindow, WindowDefine::StartWindow, WindowDefine::LoginWindow,
                  WindowDefine::LoginBgWindow});
    // If the content server couldn't be reached, the login may have used older copies of some files. If the
    // server has answered since then, the game loads the newer ones.
    if (Version::GetInstance().hasServerAnswered()) LoadManager::getInstance().removeOlderCopiesFromCache();
    ConfigManager::getInstance().loadOtherConfig();
    C_GameReported::Instance().reportedDataV2(ReportedTypeV2::finish_loading);
}

bool ServerProxy::handleErrorCode(std::int32_t errorCode) {
    if (errorCode == SERVER_REGISTER_FULL) showServerFullMessage();
    if (errorCode != SESSION_INVALID && errorCode != SESSION_TIME_OUT) return false;
    const std::string text =
        LangDefine::getValue(errorCode == SESSION_INVALID ? sessionInvalidTextId : sessionTimeOutTextId);
    serverValidatedErrorMsg = LanUtil::formateStr({text, std::to_string(errorCode)});
    return true;
}

void ServerProxy::reLoginWithMessage() {
    LuaUtil::relogin();
    OperateAlert::show(std::exchange(serverValidatedErrorMsg, {}));
}

void ServerProxy::showServerFullMessage() {
    ConnectionManager::getInstace().closeConnenction(Connection::VALIDATION_SOCKET);
    ConnectionManager::getInstace().closeConnenction(Connection::MAIN_SOCKET);
    FrameTimerManager::getInstance().removeCallback({this, &ServerProxy::onHeart});
    ServerListData::DelLastLoginInfoInPlayerPrefs();

    MessageBox{.des = LangDefine::getValue(registrationFullTextId),
               .type = MessageBox::question,
               .onSubClick =
                   [](const Value&) {
                       engine::log::info("requestRecomandServer");
                       MsgUtil::callFunc(EventsDefine::REQUEST_RECOMMOND_SERVER);
                   },
               .onCancelClick =
                   [](const Value&) {
                       engine::log::info("cancelRecommend");
                       WindowMananger::getInstance().setWindowVisible(WindowDefine::ServerSelectWindow, true);
                       closeWindow(WindowDefine::ActivityIndicatorWindow);
                   },
               .cancelName = LanUtil::getValue(LanUtil::cancelTextId)}
        .open();
}

void ServerProxy::onHeart(float) {
    ConnectionManager& connections = ConnectionManager::getInstace();
    if (!con()->isConnect()) {
        // The message box that leads the player to the login is shown again if another one has replaced it.
        if (SessionState::phase() == connectionLost &&
            !WindowMananger::getInstance().isWindowShowing(WindowDefine::TipsWindow))
            connections.errorAlert(LanUtil::getValue(LanUtil::connectionLostTextId), false);
        return;
    }
    // Until the login is answered, no heartbeat is sent. Its answer would be mistaken for the answer to the
    // login.
    if (connectionAwaitingAnswer.lock() == con()) return;
    std::int32_t& unansweredHeartbeats = connections.hearBeatTimes;
    if (unansweredHeartbeats > 2 || GlobalVar::testHeartBeat) {
        LogManager::getInstance().addFightLog("连接超时 心跳包超过2次没返回，显示重连 " +
                                              std::to_string(unansweredHeartbeats));
        LuaUtil::setValue(closeConnectionCommand, LanUtil::getValue(serverSilentTextId));
        return;
    }
    Proto10100005 request;
    request.role_id = PlayerData::getInstance().data().roleId;
    if (!_isUpdatePlayerInfo && request.role_id == 0)
        return engine::log::info("onHeart return PlayerData.getInstance().data.roleId 0");
    ++unansweredHeartbeats;
    con()->sendMsg(request);
}

void ServerProxy::rHeartBeat(const Value&) {
    ConnectionManager::getInstace().hearBeatTimes = 0;
}

void ServerProxy::sRandomName(const Value& sex) {
    Proto10100002 request;
    request.sex = engine::readNumber<std::int32_t>(sex.text());
    sendRequest(request);
}

void ServerProxy::sendRequest(const ProtoMessage& request) {
    const auto proxy = std::dynamic_pointer_cast<ServerProxy>(ProxyManager::getProxy("ServerProxy"));
    if (proxy) {
        if (proxy->isRoleEntering) return;  // otherwise, the player could create a second role
        proxy->isRoleEntering = dynamic_cast<const Proto10100003*>(&request) != nullptr;
        // Scripts may also request random names during the game. Waiting for that answer would only delay the
        // heartbeats.
        if (proxy->isRoleEntering || !proxy->_isUpdatePlayerInfo) proxy->startAnswerTimeout(con());
    }
    con()->sendMsg(request);
}

void ServerProxy::rRandomName(const Proto50100002& reply) {
    MsgUtil::callFunc(EventsDefine::BACK_RANDOM_NAME, reply.name);
}

void ServerProxy::rCreateRole(const Value& param) {
    if (ByteCode::of(param)->getErrorCode() != 0) return;
    engine::log::info(" receive Proto50100003 rCreateRole");
    SDKInterface::IsCreateRole = true;
}

void ServerProxy::rOnServerOrder(const Proto80100008& queueUpdate) {
    GlobalVar::serverOrderCount = queueUpdate.wait_time;
    if (queueUpdate.wait_time <= 0 || isLoginQueueMessageDismissed) return;
    showQueuePosition(queueUpdate.wait_time);
    closeWindow(WindowDefine::ActivityIndicatorWindow);
}

void ServerProxy::showQueuePosition(std::int32_t queuePosition) {
    // The message box owns this token, so the token expires when the message box closes or shows another
    // text.
    const auto token = std::make_shared<int>();
    loginQueueMessageToken = token;
    const std::string text = LanUtil::getValue(LanUtil::serverFullTextId);
    MessageBox{.des = LanUtil::formateStr({text, std::to_string(queuePosition)}),
               .onSubClick = [token](const Value&) { isLoginQueueMessageDismissed = true; },
               .subName = LanUtil::getValue(LanUtil::confirmTextId)}
        .open();
}

void ServerProxy::closeLoginQueueMessage(const Value&) {
    if (!loginQueueMessageToken.expired()) closeWindow(WindowDefine::TipsWindow);
}

void ServerProxy::onGetAnnouncement(const Value&) {
    if (!GlobalVar::announcementContents.empty()) return showAnnouncement();
    std::string form = "func=notice&package=" + std::to_string(ServerConfig::market);
    if (UploadManager::responseByGZip) form += "&gzencode=1";
    UploadManager::getInstance().uploadPhpPost(
        UrlManager::prefixRequestReportUrl(),
        AESClass::randomKeyAndEncryContent(AESClass::decodeSdkStrToJson(form)),
        [self = std::static_pointer_cast<ServerProxy>(shared_from_this())](const std::string& answer,
                                                                           const Value&) {
            const std::string notice = AESClass::getDecryptPhpContent(answer);
            if (notice.empty()) return;
            GlobalVar::bShowAnnouncement = true;
            GlobalVar::announcementContents = notice;
            self->showAnnouncement();
        });
}

void ServerProxy::showAnnouncement() {
    MsgUtil::callFunc(EventNames::AnnouncementInfoUpdate, GlobalVar::announcementContents);
    openWindow(WindowDefine::AnnouncementWindow, GlobalVar::announcementContents);
}

void ServerProxy::onRelogin(const Value&) {
    ConnectionManager::getInstace().loginOut();
}

void ServerProxy::onSDKLoginOut(const Value&) {
    if (!SessionState::bSystemLoginOut || !SDKInterface::IsNeedSDKBackShowLogin()) return;
    ConnectionManager::getInstace().loginOut();
}

void ServerProxy::paltformLoginBack(const Value&) {
    if (std::exchange(SessionState::bReconnectLoginOut, false)) ConnectionManager::getInstace().loginOut();
    openWindow(WindowDefine::ServerSelectWindow);
}

}  // namespace client
