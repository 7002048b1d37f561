#include "client/sdk/C_GameReported.h"

#include "client/core/ServerConfig.h"
#include "client/data/PlayerData.h"
#include "client/data/RoleData.h"
#include "client/lua/LuaForm.h"
#include "client/resource/UploadManager.h"
#include "client/resource/UrlManager.h"
#include "client/sdk/SDKInfo.h"
#include "client/sdk/SDKInterface.h"
#include "engine/core/Log.h"
#include "engine/device/Device.h"
#include "engine/script/Reference.h"

#include <iterator>
#include <optional>
#include <string>
#include <utility>

namespace client {
namespace {

using engine::Json;

#define CLIENT_EVENT_NAME(name) #name,
constexpr const char* eventNames[]{CLIENT_REPORTED_EVENTS(CLIENT_EVENT_NAME)};
#undef CLIENT_EVENT_NAME

/// If scripts pass a number that no event has, this returns the number as a text.
std::string eventName(ReportedTypeV2 eventType) {
    const auto number = static_cast<std::int32_t>(eventType);
    return std::cmp_less(number, std::size(eventNames)) && number >= 0 ? eventNames[number]
                                                                       : std::to_string(number);
}

void report(const char* logPrefix, ReportedTypeV2 eventType, const Json& data) {
    std::optional<std::string> json;
    if (!data.isNull()) json = data.write();
    const std::string name = eventName(eventType);
    engine::log::info("{}{} , json:{}", logPrefix, name, json.value_or(""));
    // If the report fails, the game must go on.
    engine::runGuarded("a report", [&] { SDKInterface::submitOrdinaryEventsData(name, json); });
}

}  // namespace

C_GameReported& C_GameReported::Instance() {
    static C_GameReported& instance = *new C_GameReported;
    return instance;
}

void C_GameReported::reportedDataV2(ReportedTypeV2 eventType, const Json& paramDic) const {
    report("reportedDataV2 ", eventType, paramDic);
}

void C_GameReported::reportedDataV2FromLua(ReportedTypeV2 eventType,
                                           const engine::script::Table& paramTable) const {
    report("reportedDataV2FromLua : ", eventType, paramTable ? Json(jsonFromTable(paramTable)) : Json());
}

void C_GameReported::reportedData(ReportType reportType) const {
    if (reportType != ReportType::SDK_INIT_BEGIN) return;
    engine::log::info("C_GameReported reportedData pos: SDK_INIT_BEGIN");
    constexpr std::int64_t placeholderRoleId = 1'000'000'001;
    const std::int64_t roleId = PlayerData::getInstance().data().roleId;
    Json::Members form{{"func", "device"},
                       {"package", ServerConfig::market},
                       {"channel", ServerConfig::channel},
                       {"location", static_cast<std::int32_t>(reportType)},
                       {"account", ServerConfig::userID},
                       {"custom_device", SDKInfo::CustomDevice},
                       {"gpu", engine::deviceInfo().graphicsName}};
    const auto addIfKnown = [&](const char* name, const std::string& value) {
        if (!value.empty()) form.set(name, value);
    };
    addIfKnown("mac", SDKInfo::MACAddress);
    addIfKnown("sys_model", SDKInfo::PhoneModel);
    addIfKnown("sys_version", SDKInfo::SystemVersion);
    form.set("#account_id", roleId == 0 ? placeholderRoleId : roleId);
    form.set("server_flag", ServerConfig::sign);
    form.set("server_id", ServerConfig::serverId);
    addIfKnown("package_name", SDKInfo::PackageName);
    addIfKnown("uuid", SDKInfo::Uuid);
    addIfKnown("extend_id", SDKInfo::ExtendId);
    addIfKnown("android_id", SDKInfo::AndroidId);
    form.set("oa_id", SDKInfo::OaId);
    form.set("imei", ServerConfig::IMEI.value_or(""));
    form.set("imsi", ServerConfig::IMSI.value_or(""));
    if (SDKInfo::AvailMemory > 0) form.set("AvailMemory", SDKInfo::AvailMemory);
    UploadManager::getInstance().uploadPhpPost(UrlManager::prefixRequestReportUrl(), std::move(form));
}

}  // namespace client
