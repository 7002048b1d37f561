#include "client/config/ConfigManager.h"
#include "client/config/LangDefine.h"
#include "client/core/EventsDefine.h"
#include "client/core/FrameTimerManager.h"
#include "client/core/MsgUtil.h"
#include "client/core/SessionState.h"
#include "client/core/crypto/AESClass.h"
#include "client/fight/FightPlayManager.h"
#include "client/login/servers/ServerSelectRequests.h"
#include "client/lua/LuaManager.h"
#include "client/lua/LuaUtil.h"
#include "client/net/ConnectionManager.h"
#include "client/resource/UploadManager.h"
#include "client/resource/UrlManager.h"
#include "client/resource/holders/ShaderMananger.h"
#include "client/resource/loader/LoadManager.h"
#include "client/scene/Scene3DManager.h"
#include "client/sdk/SDKInterface.h"
#include "client/ui/windows/LoadingScreenData.h"
#include "client/ui/windows/MessageBox.h"
#include "client/ui/windows/OperateAlert.h"
#include "client/ui/windows/WindowDefine.h"
#include "engine/app/Platform.h"
#include "engine/app/StoredSettings.h"
#include "engine/core/Log.h"

#include <fmt/format.h>

namespace client {
namespace {

void onLogioOut() {
    FightPlayManager::instance().exitFight();
    Scene3DManager::instance().destoryAllScene();
    LoadManager::getInstance().clearAllLoading();
    // clearAllLoading() may have cancelled the first load of shaders, scripts and tables, so it is started
    // again.
    ShaderMananger::getInstance().init();
    LuaManager::getInstance().resumeLoading();
    ConfigManager& configManager = ConfigManager::getInstance();
    if (!configManager.firstConfigLoaded) configManager.loadFirstFileList();

    const auto dataCenter = LuaManager::getInstance().getTable("DataCenter");
    if (!dataCenter) return;
    // An error in the scripts must not stop the logout.
    engine::runGuarded("DataCenter.isRequiredFuncOpen", [&] { dataCenter.clear("isRequiredFuncOpen"); });
    if (!FightPlayManager::instance().isInFight) return;
    engine::runGuarded("the end of the fight", [&] {
        if (const auto fightManager = dataCenter.getExact<engine::script::Table>("fightManager"))
            fightManager->call("doActuallyExitFight");
    });
}

/// Logs the player out if the SDK doesn't answer within 10 seconds, for example because the player has
/// cancelled the logout in the SDK's window. The game is already closed then, so he can't return to it. Does
/// nothing if the player is at the login.
void logOutAfterTimeout() {
    constexpr float maxWaitSeconds = 10;
    if (SessionState::phase() != SessionState::Phase::loggingOut) return;
    const auto logOutUnlessDone = [logoutCountBefore = ConnectionManager::getInstace().logoutCount](float) {
        ConnectionManager& connections = ConnectionManager::getInstace();
        if (connections.logoutCount == logoutCountBefore) connections.loginOut();
    };
    FrameTimerManager::getInstance().delayCall(maxWaitSeconds, logOutUnlessDone, /*runsWhilePaused=*/true);
}

/// The address of the picture in the server's answer, or an empty Value if there is none.
engine::Value headIcon(const engine::Json& picture) {
    if (!picture.isObject()) throw engine::FormatError("an answer about a head icon has no data");
    const engine::Json& address = picture["img_url"];
    if (address.isNull()) return {};
    if (!address.toText().empty()) LoadManager::getInstance().addNerverDisposeUrl(address.toText());
    return address.toText();
}

}  // namespace

void LuaUtil::relogin() {
    const bool sdkOpensLogin = !engine::isWindows() && SDKInterface::IsNeedSDKBackShowLogin();
    if (sdkOpensLogin && !SessionState::markLoggingOut()) return;
    onLogioOut();
    if (SessionState::phase() == SessionState::Phase::loggingOut) {
        ConnectionManager::getInstace().stopReconnect();
        // The scene is already deleted. The loading screen covers the game's buttons until the SDK answers.
        LoadingScreenData::show(100, 0, "", LoadingScreenData::LOADING_NOR);
    }
    // ConnectionManager::loginOut() shows the login. It is called when the SDK answers, or here if there is
    // no answer to wait for.
    if (sdkOpensLogin && engine::runGuarded("the logout of the SDK", &SDKInterface::LoginOut))
        return logOutAfterTimeout();
    ConnectionManager::getInstace().loginOut();
    if (!engine::isWindows() && !sdkOpensLogin) SDKInterface::LoginOut();
    MsgUtil::callFunc(EventNames::ON_HIDE_WINDOWN);
}

void LuaUtil::reconnectLoginOut() {
    onLogioOut();
    SessionState::bReconnectLoginOut = false;
    ConnectionManager::getInstace().loginOut();
    if (!SDKInterface::IsNeedSDKBackShowLogin()) SDKInterface::Login();
}

void LuaUtil::requestAllServerList() {
    UploadManager::getInstance().uploadPhpPost(UrlManager::prefixRequestServerListStr(),
                                               ServerSelectRequests::serverListRequestFields(),
                                               &LuaUtil::OnRequestServerListBack);
}

void LuaUtil::OnRequestServerListBack(const std::string& text, const engine::Value& /*param*/) {
    setServerListStr(text);
    MsgUtil::callFunc(EventNames::LuaUtil_OnRequestServerListBack);
}

void LuaUtil::openLoadTips() {
    MessageBox{.des = LangDefine::getValue(LangDefine::serverListFailedTextId),
               .windowName = WindowDefine::LoadTipsWindow}
        .open();
}

void LuaUtil::GetCustomHeadIcon(const std::string& roleId,
                                const engine::Callback<void(const engine::Value&)>& completeFun) {
    const auto onError = [](const std::string&, const engine::Value&) {
        engine::log::info("GetCustomHeadIcon Error===");
    };
    const auto onAnswer = [completeFun, onError](const std::string& text, const engine::Value& param) {
        const std::string content = AESClass::getDecryptPhpContent(text);
        if (content.empty()) return onError(text, param);
        const engine::Json answer = engine::Json::read(content);
        if (!answer.isObject()) throw engine::FormatError("an answer about a head icon is no object");
        if (answer["code"].toInt32() == 1) return completeFun(headIcon(answer["data"]));
        OperateAlert::show(
            fmt::format("错误号：{} , msg:{}", answer["code"].toText("0"), answer["msg"].toText()));
    };
    UploadManager::getInstance().uploadPhpPost(
        UrlManager::prefixRequestReportUrl(), engine::Json::Members{{"func", "rolePic"}, {"role_id", roleId}},
        onAnswer, onError);
}

void LuaUtil::ShowReviewView() {
    constexpr const char* settingKey = "ShowReviewView_SDK";
    engine::StoredSettings& settings = engine::StoredSettings::getInstance();
    if (!settings.has(settingKey)) settings.setInt(settingKey, 1);
}

}  // namespace client
