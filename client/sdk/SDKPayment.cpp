#include "client/core/ServerConfig.h"
#include "client/core/crypto/AESClass.h"
#include "client/data/PlayerData.h"
#include "client/data/RoleData.h"
#include "client/data/VipData.h"
#include "client/resource/UploadManager.h"
#include "client/resource/UrlManager.h"
#include "client/resource/loader/LoadManager.h"
#include "client/sdk/JsonObject.h"
#include "client/sdk/RoleReport.h"
#include "client/sdk/SDKInfo.h"
#include "client/sdk/SDKInterface.h"
#include "engine/app/Application.h"
#include "engine/app/Files.h"
#include "engine/core/Log.h"
#include "engine/core/Number.h"
#include "engine/net/WebRequest.h"

#include <algorithm>

namespace client {
namespace {

using engine::Json;

RoleData& role() {
    return PlayerData::getInstance().data();
}

}  // namespace

void SDKInterface::PointOut(std::int32_t goldNum, float money, std::int32_t money_type, std::int32_t conf_id,
                            const std::string& goodsName) {
    const std::string market = std::to_string(ServerConfig::market);
    const std::string roleIdentity =
        fmt::format("{}|{}|{}|{}", ServerConfig::sign, market, ServerConfig::userID, role().roleId);
    const std::string orderDescription =
        fmt::format("{} {}|{} {} {}", engine::toText(money), ServerConfig::sign, market, goldNum, goodsName);
    GetOrderId(orderDescription, Json::Members{{"getOrderId", 1},
                                               {"mac", SDKInfo::MACAddress},
                                               {"ext", roleIdentity},
                                               {"money", money},
                                               {"money_type", money_type},
                                               {"conf_id", conf_id},
                                               {"gold_num", goldNum},
                                               {"gold_name", goodsName},
                                               {"zoneId", ServerConfig::serverId},
                                               {"role_id", role().roleId},
                                               {"role_level", role().lvl},
                                               {"server", ServerConfig::sign},
                                               {"package", market},
                                               {"account", ServerConfig::userID},
                                               {"server_name", roleReport::serverName()},
                                               {"imei", ServerConfig::IMEI.value_or("")}});
}

void SDKInterface::GetOrderId(const std::string& extParam, const Json::Members& data) {
    const auto onComplete = [sdkInterface = engine::Handle<SDKInterface>(this),
                             buyerId = ServerConfig::userID](const std::string& text,
                                                             const engine::Value& paramObj) {
        // If another player has logged in meanwhile, he would pay for this order.
        if (ServerConfig::userID != buyerId) return engine::log::warn("no order: the player has changed");
        if (sdkInterface) sdkInterface->loadServerComplete(text, paramObj);
    };
    UploadManager::getInstance().uploadPhpPost(UrlManager::prefixRequestStr(), data, onComplete,
                                               {this, &SDKInterface::loadServerError}, extParam);
}

void SDKInterface::loadServerComplete(const std::string& text, const engine::Value& paramObj) {
    Json order = readJsonObject(AESClass::getDecryptPhpContent(text));
    if (order.isNull()) return engine::log::warn("no order: the answer makes no sense");
    if (const std::string error = order["error"].toText(); !error.empty())
        return engine::log::warn("no order: {}", error);
    if (SDKPlatform::CUR_PLATFORM == nosdk) return testEditorRecharge(order["orderId"].toText());
    order.set("myParam", paramObj.text());
    order.set("userId", ServerConfig::userID);
    PointOut(order.write());
}

void SDKInterface::loadServerError(const std::string& text, const engine::Value& /*paramObj*/) {
    engine::log::info("请求订单错误: {}", text);
}

void SDKInterface::testEditorRecharge(const std::string& orderId) {
    const std::string url = fmt::format("{}{}/single/charge/package/{}?extends={}|{}", UrlManager::FIX_HTTP(),
                                        ServerConfig::center_server, ServerConfig::market,
                                        engine::urlEncoded(orderId), engine::urlEncoded(ServerConfig::sign));
    engine::log::info("testEditorRecharge url: {}", url);
    LoadManager::getInstance().LoadJson(url, {});
}

void SDKInterface::SendRechargeCallbackToSDK(const std::string& order_id, float money,
                                             const std::string& good_name, std::int32_t amount,
                                             std::int32_t balance) {
    if (SDKPlatform::CUR_PLATFORM == nosdk) return;
    const Json report(Json::Members{{"money", money},
                                    {"good_name", good_name},
                                    {"amount", amount},
                                    {"balance", balance},
                                    {"roleLevel", role().lvl},
                                    {"vipType", PlayerData::getInstance().vipData().vipType},
                                    {"ext", order_id + "|" + ServerConfig::sign}});
    CallSDKInterface("RechargeCallbackToSDK", {report.write()});
}

std::string SDKInterface::serverLogPath() {
    return engine::Application::getInstance().persistentDataPath() + "/server.data";
}

void SDKInterface::writeServerSignToLog() {
    RemoveServerLog();
    engine::files::write(serverLogPath(), ServerConfig::sign + "\n", engine::files::ByteOrderMark::utf8);
}

void SDKInterface::RemoveServerLog() {
    engine::files::remove(serverLogPath());
}

void SDKInterface::SendMsgToPhp(const std::string& msg) {
    std::string serverSign;
    try {
        serverSign = engine::files::readText(serverLogPath());
        serverSign.erase(std::min(serverSign.find_first_of("\r\n"), serverSign.size()));
    } catch (const engine::FileError&) {
        // writeServerSignToLog() hasn't stored a server, so the current one is used.
    }
    if (serverSign.empty()) serverSign = ServerConfig::sign;
    zorUrl =
        fmt::format("{}&serverFlag={}&market={}", msg, engine::urlEncoded(serverSign), ServerConfig::market);
    LoadManager::getInstance().LoadJson(zorUrl, {this, &SDKInterface::SendComplete});
}

void SDKInterface::SendComplete(LoadRequest& /*request*/, const engine::Value& /*paramObj*/) {
    RemoveServerLog();
}

}  // namespace client
