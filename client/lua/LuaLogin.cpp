#include "client/core/EventsDefine.h"
#include "client/core/GlobalVar.h"
#include "client/core/MsgUtil.h"
#include "client/lua/LuaManager.h"
#include "client/lua/LuaUtil.h"
#include "client/net/ConnectionManager.h"
#include "client/resource/loader/LoadManager.h"
#include "client/sdk/SDKInterface.h"
#include "engine/app/Platform.h"
#include "engine/core/Log.h"

namespace client {
namespace {

void onLogioOut() {
    LoadManager::getInstance().clearAllLoading();
    if (const auto data = LuaManager::getInstance().getTable("DataCenter")) data.clear("isRequiredFuncOpen");
}

}  // namespace

void LuaUtil::relogin() {
    onLogioOut();
    const bool hasSdk = !engine::isWindows() && SDKInterface::IsNeedSDKBackShowLogin();
    GlobalVar::bSystemLoginOut = hasSdk;
    // Its answer brings the login back. One that fails gives none, and must not keep the player in the game.
    if (hasSdk && engine::guarded("the logout of the SDK", &SDKInterface::LoginOut)) return;
    GlobalVar::bSystemLoginOut = false;
    ConnectionManager::getInstace().loginOut();
    if (!engine::isWindows() && !hasSdk) SDKInterface::LoginOut();
    MsgUtil::callFunc(OtherEvents::ON_HIDE_WINDOWN);
}

void LuaUtil::reconnectLoginOut() {
    onLogioOut();
    GlobalVar::bReconnectLoginOut = false;
    ConnectionManager::getInstace().loginOut();
    if (!SDKInterface::IsNeedSDKBackShowLogin()) SDKInterface::Login();
}

}  // namespace client
