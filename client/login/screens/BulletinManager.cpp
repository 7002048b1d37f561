#include "client/login/screens/BulletinManager.h"

#include "client/core/EventsDefine.h"
#include "client/core/FrameTimerManager.h"
#include "client/core/MsgUtil.h"
#include "client/core/ServerConfig.h"
#include "client/core/crypto/AESClass.h"
#include "client/lua/LuaManager.h"
#include "client/resource/UploadManager.h"
#include "client/resource/UrlManager.h"
#include "client/sdk/C_GameReported.h"
#include "client/ui/windows/OperateAlert.h"
#include "engine/core/Log.h"

namespace client {

BulletinManager& BulletinManager::Instance() {
    static BulletinManager& instance = *new BulletinManager;
    return instance;
}

void BulletinManager::bulietinRequest() {
    C_GameReported::Instance().reportedDataV2(ReportedTypeV2::notice_loading);
    requestNoticeErrorTimes = 0;
    FrameTimerManager::getInstance().removeCallback({this, &BulletinManager::RequestBulietErrorCD});
    doBulietinRequest();
}

void BulletinManager::cancelRequest() {
    ++cancelCount;
    FrameTimerManager::getInstance().removeCallback({this, &BulletinManager::RequestBulietErrorCD});
    MsgUtil::removeEventListener(EventNames::INIT_LUA_COMPELETE, {this, &BulletinManager::onMainLuaLoaded});
}

void BulletinManager::doBulietinRequest() {
    const std::string form = fmt::format("func=notice&package={}{}", ServerConfig::market,
                                         UploadManager::responseByGZip ? "&gzencode=1" : "");
    const std::string& url = UrlManager::prefixRequestReportUrl();
    engine::log::info("{}?{}", url, form);
    UploadManager::getInstance().uploadPhpPost(
        url, AESClass::randomKeyAndEncryContent(AESClass::decodeSdkStrToJson(form)),
        {this, &BulletinManager::onPhpDataBulietin}, {this, &BulletinManager::onPhpDataBulietinErrs},
        cancelCount);
}

void BulletinManager::onPhpDataBulietinErrs(const std::string& /*text*/, const engine::Value& parameter) {
    if (parameter.asInt32() != cancelCount) return;
    engine::log::info("onPhpDataBulietinErrs");
    if (++requestNoticeErrorTimes > 2) return OperateAlert::show("请求公告数据失败  , 已尝试请求3次后仍失败");
    FrameTimerManager& timers = FrameTimerManager::getInstance();
    timers.removeCallback({this, &BulletinManager::RequestBulietErrorCD});
    timers.addDelay("REQUEST_BULIET_ERROR_CD", 0.5f, {this, &BulletinManager::RequestBulietErrorCD},
                    {.repeat = 1});
}

void BulletinManager::RequestBulietErrorCD(float /*elapsed*/) {
    doBulietinRequest();
}

void BulletinManager::onPhpDataBulietin(const std::string& text, const engine::Value& parameter) {
    if (parameter.asInt32() != cancelCount) return;
    requestNoticeErrorTimes = 0;
    if (text.empty() || text == "\"\"") return;
    bulletinStr = text;
    if (LuaManager::getInstance().getTable("DataCenter")) return showBulletin();
    MsgUtil::addEventListener(EventNames::INIT_LUA_COMPELETE, {this, &BulletinManager::onMainLuaLoaded});
}

void BulletinManager::onMainLuaLoaded(const engine::Value& /*argument*/) {
    MsgUtil::removeEventListener(EventNames::INIT_LUA_COMPELETE, {this, &BulletinManager::onMainLuaLoaded});
    if (LuaManager::getInstance().getTable("DataCenter")) showBulletin();
}

void BulletinManager::showBulletin() {
    LuaManager& scripts = LuaManager::getInstance();
    scripts.getTable("DataCenter").set("bulletinStr", bulletinStr);
    scripts.getFuntion("bulletinData").call();
    C_GameReported::Instance().reportedDataV2(ReportedTypeV2::notice_show);
}

}  // namespace client
