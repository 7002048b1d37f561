#include "client/net/ConnectionManager.h"

#include "client/actor/ThingUtil.h"
#include "client/config/CommonConfig.h"
#include "client/config/LanUtil.h"
#include "client/core/CommonUtil.h"
#include "client/core/ContainerUtil.h"
#include "client/core/EventsDefine.h"
#include "client/core/FrameTimerManager.h"
#include "client/core/GlobalVar.h"
#include "client/core/LogManager.h"
#include "client/core/MsgUtil.h"
#include "client/core/ServerConfig.h"
#include "client/core/SessionState.h"
#include "client/core/TweenUtil.h"
#include "client/data/PlayerData.h"
#include "client/fight/FightPlayManager.h"
#include "client/lua/LuaManager.h"
#include "client/lua/LuaUtil.h"
#include "client/media/AudioManager.h"
#include "client/media/ChatRecordSound.h"
#include "client/net/LoginData.h"
#include "client/scene/GameWorld.h"
#include "client/sdk/SDKInterface.h"
#include "client/story/ActingManager.h"
#include "client/ui/windows/LoadingScreenData.h"
#include "client/ui/windows/MessageBox.h"
#include "client/ui/windows/ShowWindow.h"
#include "client/ui/windows/WindowDefine.h"
#include "client/ui/windows/WindowMananger.h"
#include "client/update/CWebUpdateBackMgr.h"
#include "engine/app/Clock.h"
#include "engine/app/Platform.h"
#include "engine/core/Log.h"

#include <algorithm>
#include <functional>
#include <initializer_list>
#include <utility>

namespace client {
namespace {

constexpr const char* reconnectingWindowName = WindowDefine::ReconnectingWindow;
constexpr const char* retryWindowName = WindowDefine::ReconnectWindow;

/// Phones that change their network may lose this many connections in a row, each soon after connecting. If
/// more are lost, the server is at fault.
constexpr std::int32_t maxShortLivedConnections = 5;

using enum SessionState::Phase;

/// Runs all steps, even if some of them throw. Most steps call scripts or listeners, and an error in these
/// must not prevent the return to the login.
void runAllSteps(std::initializer_list<std::function<void()>> steps) {
    for (const auto& step : steps) engine::runGuarded("a step of the logout", step);
}

/// Resets the global values that belong to the player's role, so that the next role doesn't start with them.
void resetRoleValues() {
    GlobalVar::roleId = 0;
    GlobalVar::serverRoleData = nullptr;
    GlobalVar::maxPassPoint = 0;
    PlayerData::getInstance().selectedId(0);
    ThingUtil::instance().clearHideList();
}

/// Shows the user interface if scripts have hidden it, because the player needs its windows to continue.
void showUserInterface() {
    if (PlayerData::getInstance().uiShowState == 1) return;
    MsgUtil::callFunc(EventNames::UI_SHOW_STATE);
    PlayerData::getInstance().hasShownUiForLogin = true;
}

}  // namespace

ConnectionManager& ConnectionManager::getInstace() {
    // Never destroyed, because scripts and windows may still request a connection while the process ends.
    static ConnectionManager& instance = *new ConnectionManager;
    return instance;
}

void ConnectionManager::onBagTimer() {
    // This loop doesn't use iterators, because a packet may close and open connections.
    for (std::size_t i = 0; i < list.size(); ++i)
        if (const auto connection = list[i]; connection->isConnect() || connection->isConnecting())
            connection->onBagTimer();
}

std::shared_ptr<Connection> ConnectionManager::getConnection(std::int32_t socketType) {
    const auto found = std::ranges::find(list, socketType, &Connection::socket_type);
    if (found != list.end()) return *found;
    return list.emplace_back(engine::make<Connection>(socketType));
}

void ConnectionManager::closeConnenction(std::int32_t socketType) {
    const auto found = std::ranges::find(list, socketType, &Connection::socket_type);
    if (found == list.end()) return;
    (*found)->close();
    list.erase(found);
}

void ConnectionManager::closeAllSocket() {
    for (const std::int32_t type : {Connection::CHAT_SOCKET, Connection::KUAFU_SOCKET,
                                    Connection::VALIDATION_SOCKET, Connection::MAIN_SOCKET})
        closeConnenction(type);
    PlayerData::getInstance().isKuaFuOpen = false;
    engine::runGuarded("ADD_CHECK_CHAT_SOCKET",
                       [] { MsgUtil::callFunc(EventsDefine::ADD_CHECK_CHAT_SOCKET, 0); });
    engine::log::info("closeAllSocket");
    if (!ActingManager::getInstance().hasPendingActions()) GlobalVar::isActing = false;
    hearBeatTimes = 0;
}

void ConnectionManager::errorAlert(const std::string& text, bool needReconnect) {
    const auto sessionPhase = SessionState::phase();
    if (needReconnect && sessionPhase == reconnecting) return;  // onReconnecting() makes the next attempt
    if (needReconnect && sessionPhase != loggingInAgain && SessionState::offlineTips() == 0) {
        if (SessionState::markReconnecting()) startReconnect();
    } else if (SessionState::markConnectionLost()) {
        showConnectionLost(text);
    }
}

void ConnectionManager::showConnectionLost(const std::string& text) {
    engine::runGuarded("Socket_Dis", [] { MsgUtil::callFunc(EventNames::Socket_Dis); });
    engine::runGuarded("UI_SHOW_STATE", &showUserInterface);
    stopReconnect();
    closeWindow(WindowDefine::ActivityIndicatorWindow);  // the client no longer waits for an answer
    // This message box replaces any other one, because the player can only go to the login now.
    MessageBox{.des = text,
               .onSubClick = {this, &ConnectionManager::doReLogin},
               .subName = LanUtil::getValue(LanUtil::confirmTextId)}
        .open();
    ContainerUtil::clearAll();
    PlayerData::getInstance().dispose();
    TweenUtil::dispose();
    closeAllSocket();
}

void ConnectionManager::startReconnect() {
    LogManager::getInstance().addFightLog("网络重连 startReconnect");
    const engine::Clock& clock = engine::Clock::getInstance();
    if (SessionState::connectCount == 0) startConnectTime = clock.realTime();
    // A faulty server may close each new connection within a few seconds, or a little later while a role is
    // entering the game. canConnectTime is 5 s after the latest attempt to connect. If there were several
    // attempts, the network is at fault and not the server.
    const double now = clock.realSeconds();
    const bool isRoleEntering = !SessionState::isInGame() && GlobalVar::serverRoleData;
    const bool wasShortLived = connectTime == 1 && now < canConnectTime + (isRoleEntering ? 5 : 0);
    shortLivedConnectionCount = wasShortLived ? shortLivedConnectionCount + 1 : 0;
    connectTime = 0;
    canConnectTime = shortLivedConnectionCount < maxShortLivedConnections ? now : now + 5;
    FrameTimerManager::getInstance().removeCallback({this, &ConnectionManager::onReconnecting});
    // The timer also runs while the game is paused, because the window opened below covers the button that
    // ends the pause.
    FrameTimerManager::getInstance().add("delayConnect", 0.1f, {this, &ConnectionManager::onReconnecting},
                                         {.runsWhilePaused = true});
    openWindow(reconnectingWindowName, 0);
    closeAllSocket();  // last, because it notifies scripts, which may take the player to the login
}

void ConnectionManager::onReconnecting(float) {
    const auto connection = getConnection(Connection::MAIN_SOCKET);
    if (connection->isConnecting()) return;
    if (connection->isConnect()) return stopReconnect();
    if (connectTime > CommonConfig::getConnectTime() ||
        shortLivedConnectionCount > maxShortLivedConnections) {
        SessionState::markReconnectFailed();
        // Makes startReconnect() count short-lived connections from 0 if the player tries again.
        canConnectTime = 0;
        stopReconnect();
        openWindow(retryWindowName);
        return closeAllSocket();
    }
    const double now = engine::Clock::getInstance().realSeconds();
    if (now < canConnectTime) return;
    canConnectTime = now + 5;
    ++connectTime;
    closeAllSocket();
    engine::runGuarded("UPDATE_RECONNECT_TIMES",
                       [this] { MsgUtil::callFunc(EventsDefine::UPDATE_RECONNECT_TIMES, connectTime); });
    // Both calls above notify scripts, which may have taken the player to the login.
    if (FrameTimerManager::getInstance().hasFunction({this, &ConnectionManager::onReconnecting}) < 0) return;
    getConnection(Connection::MAIN_SOCKET)
        ->connect(ServerConfig::single_server.value_or(""), ServerConfig::single_port);
}

void ConnectionManager::stopReconnect() {
    // Until all background downloads are done, the message box may be a question about them.
    if (CWebUpdateBackMgr::getInstance().isUpdatingBgOver) closeWindow(WindowDefine::TipsWindow);
    if (SessionState::phase() == reconnecting) SessionState::endConnectionInterruption();
    FrameTimerManager::getInstance().removeCallback({this, &ConnectionManager::onReconnecting});
    closeWindow(retryWindowName);
    closeWindow(reconnectingWindowName);
}

void ConnectionManager::CachingSendMsgData(std::string msgBA, std::int32_t msgId) {
    engine::log::info("缓存发送失败的消息号 {}", msgId);
    msgCachingList.push_back({std::move(msgBA), msgId});
}

void ConnectionManager::SendCachingMsg() {
    engine::log::info("SendCachingMsg");
    const auto connection = getConnection(Connection::MAIN_SOCKET);
    while (!msgCachingList.empty() && connection->isConnect()) {
        const auto& [body, messageNumber] = msgCachingList.front();
        engine::log::info("网络重连成功 , SendCachingMsg 发送缓存消息号 ：{} , length:{}", messageNumber,
                          body.size());
        if (connection->sendBytes(messageNumber, body) == -1) return;
        msgCachingList.pop_front();
    }
}

void ConnectionManager::leaveGameToChangeRole() {
    isLoggingOut = true;  // so that no step of clearConnection() can start a logout
    clearConnection();
    isLoggingOut = false;
    SessionState::markEnteringGame();
    LoadingScreenData::show(100, 0, "", LoadingScreenData::LOADING_NOR);
}

void ConnectionManager::loginOut() {
    // A step of the logout may call this function again.
    if (std::exchange(isLoggingOut, true)) return engine::log::warn("a logout within a logout");
    ++logoutCount;
    LoginData::clearAddress();
    closeAllSocket();
    reLogin();
    isLoggingOut = false;
}

void ConnectionManager::reLogin() {
    clearCachedMessages();
    clearConnection();
    runAllSteps({
        &showUserInterface,
        [] {
            if (SDKInterface::IsNeedSDKBackShowLogin()) MsgUtil::callFunc(EventNames::ON_HIDE_WINDOWN);
        },
        [] { AudioManager::play("LOGIN_WIN_BG"); },
        [] {
            if (!GlobalVar::useLoginScene) openWindow(WindowDefine::LoginBgWindow);
        },
        [] { openWindow(WindowDefine::StartWindow); },
        [] { closeWindow(WindowDefine::ServerSelectWindow); },
    });
}

void ConnectionManager::clearConnection() {
    SessionState::markLoggedOut();
    hearBeatTimes = 0;
    canConnectTime = 0;
    runAllSteps({
        [] { FightPlayManager::instance().resetAtLogout(); },
        [] { ContainerUtil::clearAll(); },
        [] { PlayerData::getInstance().dispose(); },
        [] { MsgUtil::callFunc(EventsDefine::RESET_ISRETURNLOGIN); },
        [] { TweenUtil::dispose(); },
        [] { AudioManager::removeAllSound(); },
        [] { ChatRecordSound::getInstance()->clear(); },
        [] { WindowMananger::getInstance().removeAllWindow(); },
        [] { MessageBox::discardUnanswered(); },
        // If scripts are missing, a message box asks the player to load them again. The steps above have
        // closed this message box, so the scripts are loaded again without asking.
        [] { LuaManager::getInstance().resumeLoading(); },
        [this] { stopReconnect(); },
        [] {
            if (GlobalVar::gameWorld) GlobalVar::gameWorld->dispose();
        },
        [] { LuaManager::getInstance().getFuntion("clearLua").call(); },
        &resetRoleValues,
        [] { CommonUtil::clearMemory(false, true, {}, false); },
    });
}

void ConnectionManager::doReLogin(const engine::Value&) {
    if (engine::isWindows())
        LuaUtil::relogin();
    else
        LuaUtil::reconnectLoginOut();
}

void ConnectionManager::sdkLoginOut() {
    // The SDK may call this function from its own window, which needs a moment to close.
    FrameTimerManager::getInstance().add("sdkLoginOut", 0.6f, {this, &ConnectionManager::_doSdkLoginOut},
                                         {.repeat = 1, .runsWhilePaused = true});
}

void ConnectionManager::_doSdkLoginOut(float) {
    loginOut();
}

}  // namespace client
