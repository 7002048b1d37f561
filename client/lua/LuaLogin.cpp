#include "client/core/EventsDefine.h"
#include "client/core/GlobalVar.h"
#include "client/core/MsgUtil.h"
#include "client/lua/LuaManager.h"
#include "client/lua/LuaUtil.h"
#include "client/net/ConnectionManager.h"
#include "client/resource/loader/LoadManager.h"
#include "client/sdk/SDKInterface.h"
#include "engine/app/Platform.h"

namespace client {
namespace {

void onLogioOut() {
    LoadManager::getInstance().clearAllLoading();
    if (const auto data = LuaManager::getInstance().getTable("DataCenter")) data.clear("isRequiredFuncOpen");
}

}  // namespace

void LuaUtil::relogin() {
    onLogioOut();
    GlobalVar::bSystemLoginOut = !engine::isWindows() && SDKInterface::IsNeedSDKBackShowLogin();
    if (GlobalVar::bSystemLoginOut) return SDKInterface::LoginOut();  // its answer brings the login back
    ConnectionManager::getInstace().loginOut();
    if (!engine::isWindows()) SDKInterface::LoginOut();
    MsgUtil::callFunc(OtherEvents::ON_HIDE_WINDOWN);
}

void LuaUtil::reconnectLoginOut() {
    onLogioOut();
    GlobalVar::bReconnectLoginOut = false;
    ConnectionManager::getInstace().loginOut();
    if (!SDKInterface::IsNeedSDKBackShowLogin()) SDKInterface::Login();
}

}  // namespace client
