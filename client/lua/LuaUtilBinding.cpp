#include "client/config/LanUtil.h"
#include "client/core/GlobalVar.h"
#include "client/core/OutLog.h"
#include "client/fight/FightPlayManager.h"
#include "client/login/screens/BulletinManager.h"
#include "client/lua/LuaManager.h"
#include "client/lua/LuaUtilParts.h"
#include "client/net/ConnectionManager.h"
#include "client/net/MsgPacket.h"
#include "client/ui/windows/OperateAlert.h"
#include "engine/app/Application.h"
#include "engine/app/Clock.h"
#include "engine/core/Number.h"
#include "engine/device/Device.h"
#include "engine/script/CallbackConvert.h"

#include <optional>

namespace client {
namespace {

using engine::script::Function;
using engine::script::Table;

constexpr std::int32_t copiedTextId = 49;

// Scripts may leave out the last argument of LuaUtil::addLuaMsg().
template <class Handler>
void addLuaMsg(std::int32_t msgid, const Table& ltable, const Handler& handler) {
    LuaUtil::addLuaMsg(msgid, ltable, handler, false);
}
template <class Handler>
void addLuaMsgWithDisVn(std::int32_t msgid, const Table& ltable, const Handler& handler, bool disVn) {
    LuaUtil::addLuaMsg(msgid, ltable, handler, disVn);
}

/// Copies a text to the clipboard. If the script passes nil, the clipboard is emptied.
void CopyTemplate(const std::optional<std::string>& text) {
    engine::clipboardText(text.value_or(""));
    if (text) OperateAlert::show(LanUtil::getValue(copiedTextId));
}

void writeLog(const std::string& text) {
    if (GlobalVar::no_tips)
        OutLog::Log({text + "   " + engine::toText(engine::Clock::getInstance().realTime())});
}

}  // namespace

void bindLuaUtil(const engine::script::Module& module) {
    LuaUtilBinding luaUtil = module.bindClass<LuaUtil>("LuaUtil");
    luaUtil
        .function<&addLuaMsg<Function>, &addLuaMsg<std::string>, &addLuaMsgWithDisVn<Function>,
                  &addLuaMsgWithDisVn<std::string>>("addLuaMsg")
        .function<&LuaUtil::sendSocket>("sendSocket")
        .function<&LuaUtil::decodeProtoBufByteArray>("decodeProtoBufByteArray")
        .function<&LuaUtil::setValue>("setValue")
        .function<[](std::int32_t) { return engine::Value(); }>("getValue");

    luaUtil.function<&LuaUtil::requestAllServerList>("requestAllServerList")
        .function<&LuaUtil::getServerListStr>("getServerListStr")
        .function<&LuaUtil::openLoadTips>("openLoadTips")
        .function<&LuaUtil::relogin>("relogin")
        .function<&LuaUtil::reconnectLoginOut>("reconnectLoginOut")
        .function<[] { ConnectionManager::getInstace().closeAllSocket(); }>("closeAllSocket")
        .function<[] { engine::Application::getInstance().quit(); }>("DropOutGame")
        .function<[] { BulletinManager::Instance().bulietinRequest(); }>("bulietinRequest")
        .function<&LuaUtil::GetCustomHeadIcon>("GetCustomHeadIcon")
        .function<&LuaUtil::ShowReviewView>("ShowReviewView")
        .function<[] { return true; }>("IsQRVVersion")
        .function<[](const std::string& address) { engine::Application::getInstance().openUrl(address); }>(
            "openUrl");

    luaUtil.function<&CopyTemplate>("CopyTemplate")
        .function<[] { return engine::clipboardText(); }>("PasteTemplate")
        .function<&writeLog>("log")
        .function<[](const std::string& name) { LuaManager::getInstance().RefreshLuaFile(name); }>(
            "RefreshLuaFile")
        .variableWithGetter<[] { return FightPlayManager::instance().curShowRecordId(); }>(
            "curFightRecordId");

    bindActors(luaUtil);
    bindCamera(luaUtil);
    bindResources(luaUtil);
    bindScenes(luaUtil);
    bindSounds(luaUtil);
    bindUiItems(luaUtil);
    bindVideos(luaUtil);
}

}  // namespace client
