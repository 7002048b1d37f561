#include "client/lua/LuaForm.h"
#include "client/sdk/SDKInterface.h"
#include "engine/script/BoundClass.h"
#include "engine/script/List.h"

#include <fmt/ranges.h>

namespace client {
namespace {

using engine::Value;
using Bridge = SDKInterface;

void buy(Bridge& bridge, std::int32_t goldNum, float money) {
    bridge.PointOut(goldNum, money);
}
void buyFor(Bridge& bridge, std::int32_t goldNum, float money, std::int32_t money_type) {
    bridge.PointOut(goldNum, money, money_type);
}
void buyGoods(Bridge& bridge, std::int32_t goldNum, float money, std::int32_t money_type,
              std::int32_t conf_id, const std::string& goodsName) {
    bridge.PointOut(goldNum, money, money_type, conf_id, goodsName);
}

std::string stringAppend(const std::string& separator, const std::vector<std::string>& items) {
    return fmt::format("{}", fmt::join(items, separator));
}

}  // namespace

void bindSDKInterface(const engine::script::Module& module) {
    auto bridge = module.bindClass<Bridge, engine::Component>("SDKInterface");
    bridge.readOnlyVariableBy<&Bridge::Instance>("Instance")
        .variable<const std::string&, &Bridge::SdkConfig, &Bridge::SdkConfig>("SdkConfig")
        .function<&Bridge::Create>("Create")
        .function<&Bridge::Init>("Init")
        .function<[](const std::string& name) { Bridge::CallSDKInterface(name); }, &Bridge::CallSDKInterface>(
            "CallSDKInterface")
        .function<&Bridge::CallChannelFunc>("CallChannelFunc")
        .function<&Bridge::Exit>("Exit")
        .function<&Bridge::Login>("Login")
        .function<&Bridge::LoginOut>("LoginOut")
        .function<&Bridge::comPelLoginOut>("comPelLoginOut")
        .method<&Bridge::OnLoginResponse>("OnLoginResponse")
        .method<&Bridge::initUserInfo>("initUserInfo")
        .function<&Bridge::ShowCenter>("ShowCenter")
        .method<&Bridge::OpenUserCenter>("OpenUserCenter")
        .method<&Bridge::ShowService>("ShowService")
        .function<&Bridge::OpenPrivacyPolicy>("OpenPrivacyPolicy")
        .method<&Bridge::showShareDialog>("showShareDialog")
        .function<&Bridge::PopupDialog>("PopupDialog")
        .function<&Bridge::GetDeviceNotchHigh>("GetDeviceNotchHigh")
        .function<&Bridge::OpenAlbum>("OpenAlbum")
        .function<&Bridge::copyToClipboard>("copyToClipboard")
        .function<&Bridge::ShieldPush>("ShieldPush")
        .function<&Bridge::NightPushEnable>("NightPushEnable")
        .function<&Bridge::TurnToAppStore>("TurnToAppStore")
        .function<&Bridge::onBeginSpeaking>("onBeginSpeaking")
        .function<&Bridge::onStopSpeaking>("onStopSpeaking")
        .function<&Bridge::GetAudioByte>("GetAudioByte");
    bridge.method<&buy, &buyFor, &buyGoods>("PointOut")
        .function<[](const std::string& param) { Bridge::PointOut(param); }>("PointOut")
        .method<[](Bridge& bridge, const std::string& extParam, const engine::script::Table& data) {
            bridge.GetOrderId(extParam, formOf(data));
        }>("GetOrderId")
        .method<&Bridge::SendRechargeCallbackToSDK>("SendRechargeCallbackToSDK")
        .method<&Bridge::SendMsgToPhp>("SendMsgToPhp")
        .function<&Bridge::writeServerSignToLog>("writeServerSignToLog")
        .function<&Bridge::RemoveServerLog>("RemoveServerLog");
    bridge.function<&Bridge::UpdatePlayerInfo>("UpdatePlayerInfo")
        .function<&Bridge::CreateRole>("CreateRole")
        .function<&Bridge::UpdateLevel>("UpdateLevel")
        .function<&Bridge::ServerLogin>("ServerLogin")
        .method<&Bridge::RenewRoleName>("RenewRoleName")
        .function<&Bridge::onEnterGame>("onEnterGame")
        .function<&Bridge::onNewbieGuide>("onNewbieGuide")
        .function<&Bridge::onVipLevelUp>("onVipLevelUp")
        .function<&Bridge::onGoldArrive>("onGoldArrive")
        .function<&Bridge::SubmitGiftCode>("SubmitGiftCode")
        .function<&Bridge::SubmitUserOnlineTime>("SubmitUserOnlineTime")
        .function<&Bridge::AcceptTaskMission>("AcceptTaskMission")
        .function<&Bridge::SubmitTaskMission>("SubmitTaskMission")
        .function<&Bridge::UseItem>("UseItem")
        .function<&Bridge::BuyItem>("BuyItem")
        .function<&Bridge::GetGold>("GetGold")
        .function<&Bridge::submitOrdinaryEventsData>("submitOrdinaryEventsData");
    bridge.method<&Bridge::OnMessage>("OnMessage")
        .method<&Bridge::ScreenHight>("ScreenHight")
        .method<&Bridge::SendPhoneData>("SendPhoneData")
        .method<&Bridge::OnOpenAlbum>("OnOpenAlbum")
        .method<&Bridge::acceptADVID>("acceptADVID");
    bridge.readOnlyVariableBy<&Bridge::IsNeedSDKBackShowLogin>("IsNeedSDKBackShowLogin")
        .readOnlyVariableBy<&Bridge::IsASRate>("IsASRate")
        .readOnlyVariableBy<&Bridge::IsNeedLoginOut>("IsNeedLoginOut")
        .readOnlyVariableBy<&Bridge::IsNeedShowCenter>("IsNeedShowCenter")
        .constant("IsZORLogin", false)
        .constant("IsNeedPriorServerList", false)
        .variable<&Bridge::IsCreateRole>("IsCreateRole")
        .variable<&Bridge::CreateRoleTime>("CreateRoleTime")
        .variable<&Bridge::sdkConfigVersion>("sdkConfigVersion")
        .variable<&Bridge::IsDontNeedEffect>("IsDontNeedEffect")
        .variable<&Bridge::openId>("openId")
        .field<&Bridge::message>("message")
        .readOnlyField<&Bridge::advChnnelID>("advChnnelID");

    // Scripts may call these as ever, and nothing happens.
    bridge.function<[](const Value&) {}>("Print")
        .function<[] {}>("GetChannelID")
        .function<[](const Value&) {}>("iosHomeToPhp")
        .function<&stringAppend>("stringAppend");
}

}  // namespace client
