#include "client/sdk/SDKInterface.h"

#include "client/core/EventsDefine.h"
#include "client/core/LogManager.h"
#include "client/core/MsgUtil.h"
#include "client/core/ServerConfig.h"
#include "client/core/TimeTransform.h"
#include "client/data/PlayerData.h"
#include "client/data/RoleData.h"
#include "client/media/AudioClipCompressor.h"
#include "client/resource/UploadManager.h"
#include "client/resource/UrlManager.h"
#include "client/sdk/C_GameReported.h"
#include "client/sdk/JsonObject.h"
#include "client/sdk/RoleReport.h"
#include "client/sdk/SDKInfo.h"
#include "client/sdk/SDKMessageHandle.h"
#include "client/ui/windows/WindowDefine.h"
#include "client/ui/windows/WindowMananger.h"
#include "engine/app/Application.h"
#include "engine/app/Files.h"
#include "engine/app/Platform.h"
#include "engine/core/Class.h"
#include "engine/core/Log.h"
#include "engine/core/Number.h"
#include "engine/core/Text.h"
#include "engine/input/Input.h"
#include "engine/java/Java.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>
#include <utility>

namespace client {

using engine::Json;

void SDKInterface::SdkConfig(const std::string& settings) {
    sdkConfig = settings;
    const Json platform = readJsonObject(settings)["Platform"];
    canCallJava = !platform.isNull() && !engine::text::equalIgnoringCase(platform.toText(), "nosdk");
}

void SDKInterface::Create() {
    if (instance) return;
    engine::describe<SDKInterface, engine::Component>("SDKInterface")
        .method<&SDKInterface::OnMessage>("OnMessage")
        .method<&SDKInterface::ScreenHight>("ScreenHight")
        .method<&SDKInterface::SendPhoneData>("SendPhoneData")
        .method<&SDKInterface::OnOpenAlbum>("OnOpenAlbum")
        .method<&SDKInterface::acceptADVID>("acceptADVID");
    engine::SceneObject& object = engine::SceneObject::make("SDKInterface");
    object.survivesSceneChange = true;
    instance = &object.add<SDKInterface>();
    CreateRoleTime = TimeTransform::GetUnix();
    sdkConfigVersion = readJsonObject(sdkConfig)["ShowVersion"].toText();
    // If the SDK fails, the player can't log in, but the start goes on and doesn't end at a black screen.
    engine::runGuarded("the platform's SDK", &SDKInterface::Init);
}

void SDKInterface::CallSDKInterface(const std::string& methodName, const std::vector<engine::Value>& param) {
    engine::log::info("CallSDKInterface :{} , {}", methodName, engine::toText(param.empty()));
    if (!canCallJava || engine::platform() != engine::Platform::android) return;
    engine::java::activity()->call(methodName, param);
    LogManager::getInstance().showLog("CallSDKInterface:" + methodName);
}

void SDKInterface::callIfSdkHasMethod(const std::string& methodName,
                                      const std::vector<engine::Value>& param) {
    try {
        CallSDKInterface(methodName, param);
    } catch (const engine::JavaError&) {
        // The SDKs of some distribution channels don't have this method.
    }
}

bool SDKInterface::isCurrentMarketIn(const std::vector<std::int32_t>& markets) {
    return std::ranges::find(markets, ServerConfig::market) != markets.end();
}

void SDKInterface::Exit() {
    CallSDKInterface("Exit", {std::to_string(PlayerData::getInstance().data().fighting)});
}

void SDKInterface::onFixedStep() {
    constexpr std::int32_t fixedStepsIgnoredAfterPress = 10;
    if (ignoredBackKeySteps > 0) {
        --ignoredBackKeySteps;
        return;
    }
    const engine::Input& input = engine::Input::getInstance();
    if (!input.wentDown(engine::Key::escape) && !input.wentDown(engine::Key::home)) return;
    ignoredBackKeySteps = fixedStepsIgnoredAfterPress;
    if (WindowMananger::getInstance().isWindowShowing(WindowDefine::ServerSelectWindow))
        MsgUtil::callFunc(EventNames::SERVER_SELECT_BACK);
    else
        Exit();
}

void SDKInterface::Login(const std::optional<std::string>& platform) {
    CallSDKInterface("Login", {platform ? engine::Value(*platform) : engine::Value()});
}

void SDKInterface::OnLoginResponse(const std::string& access_token, const std::string& user_id,
                                   const std::string& unique_id) {
    const Json loginResponse(
        Json::Members{{"access_token", access_token}, {"user_id", user_id}, {"unique_id", unique_id}});
    CallSDKInterface("OnLoginResponse", {loginResponse.write()});
}

void SDKInterface::OpenUserCenter() {
    engine::log::info("OpenUserCenter");
    CallSDKInterface("OpenUserCenter");
}

void SDKInterface::ShowService() {
    engine::log::info("ShowService");
    CallSDKInterface("ShowService");
}

void SDKInterface::ShieldPush(bool isShield) {
    CallSDKInterface("ShieldPush", {engine::toText(isShield)});
}

std::optional<engine::Bytes> SDKInterface::GetAudioByte() {
    try {
        const std::string& folder = engine::Application::getInstance().persistentDataPath();
        return engine::Bytes{AudioClipCompressor::zip(engine::files::read(folder + "/msc/iat.wav"))};
    } catch (const engine::FileError&) {
        return std::nullopt;
    }
}

void SDKInterface::UpdatePlayerInfo() {
    const std::string report = roleReport::playerText();
    if (IsCreateRole) CreateRole(report);
    CallSDKInterface("UpdatePlayerInfo", {report});
}

void SDKInterface::CreateRole(const std::string& roleInfo) {
    if (isCurrentMarketIn(vekDontUpdateLevel)) return;
    CallSDKInterface("CreateRole", {roleInfo});
    IsCreateRole = false;
}

void SDKInterface::UpdateLevel(std::int32_t level) {
    PlayerData::getInstance().data().lvl = level;
    if (!isCurrentMarketIn(vekDontUpdateLevel)) CallSDKInterface("UpdateLevel", {roleReport::levelText()});
}

void SDKInterface::ServerLogin() {
    if (SDKPlatform::CUR_PLATFORM == channel27) CallSDKInterface("ServerLogin", {roleReport::serverText()});
}

void SDKInterface::SubmitGiftCode(const std::string& giftCode) {
    if (!giftCode.empty()) CallSDKInterface("submitGiftCode", {giftCode});
}

void SDKInterface::SubmitUserOnlineTime(std::int64_t userOnlineTime, std::int64_t totalOnlineTime) {
    CallSDKInterface("UserOnlinTime", {fmt::format("{}|{}", userOnlineTime, totalOnlineTime)});
}

void SDKInterface::UseItem(const std::string& amounts, std::int64_t itemID) {
    CallSDKInterface("UseItem", {fmt::format("{} {}", amounts, itemID)});
}

void SDKInterface::BuyItem(const std::string& amounts, std::int64_t itemID) {
    CallSDKInterface("BuyItem", {fmt::format("{} {}", amounts, itemID)});
}

void SDKInterface::submitOrdinaryEventsData(const std::string& eventType,
                                            const std::optional<std::string>& jsonInfo) {
    if (SDKPlatform::CUR_PLATFORM == nosdk) return;
    CallSDKInterface("submitOrdinaryEventsData",
                     {eventType, jsonInfo ? engine::Value(*jsonInfo) : engine::Value()});
}

void SDKInterface::OnMessage(const std::string& msg) {
    if (!msg.empty()) SDKMessageHandle::HandleMessage(msg);
}

void SDKInterface::ScreenHight(const std::string& notchHigh) {
    if (notchHigh.empty()) return engine::log::info("java层刘海屏返回有问题 ：{}", notchHigh);
    engine::log::info("刘海屏高度 --  ：{}", notchHigh);
    if (const auto pixels = engine::tryReadNumber<std::int32_t>(notchHigh)) SDKInfo::setNotchWidth(*pixels);
}

void SDKInterface::SendPhoneData(const std::string& param) {
    constexpr auto maxForwardedReportType = static_cast<std::int32_t>(ReportType::SDK_LOGIN_COMPLETE);
    const Json record = readJsonObject(param);
    if (record.isNull()) return engine::log::info(" SendPhoneData 获取失败");
    const auto location = engine::tryReadNumber<std::int32_t>(record["location"].toText());
    if (!location || *location > maxForwardedReportType) return;
    Json::Members form = record.members();
    if (!form.contains("func")) form.set("func", "device");
    UploadManager::getInstance().uploadPhpPost(
        UrlManager::prefixRequestReportUrl(), std::move(form),
        [](const std::string& text, const engine::Value&) { engine::log::info("发送埋点成功--{}", text); },
        [](const std::string& text, const engine::Value&) { engine::log::info("发送埋点错误--{}", text); });
}

void SDKInterface::OnOpenAlbum(const std::string& str) {
    MsgUtil::callFunc(EventNames::SELECT_FILE, str);
}

void SDKInterface::acceptADVID(const std::string& msg) {
    if (!msg.empty()) advChnnelID = msg;
}

}  // namespace client
