#include "client/lua/LuaForm.h"
#include "client/sdk/SDKInterface.h"
#include "engine/script/BoundClass.h"
#include "engine/script/List.h"

#include <fmt/ranges.h>

namespace client {
namespace {

using engine::Value;
using Bridge = SDKInterface;

void pay(const std::string& param) {
    Bridge::PointOut(param);
}
void buy(std::int32_t goldNum, float money) {
    Bridge::Instance()->PointOut(goldNum, money);
}
void buyInCurrency(std::int32_t goldNum, float money, std::int32_t money_type) {
    Bridge::Instance()->PointOut(goldNum, money, money_type);
}
void buyGoods(std::int32_t goldNum, float money, std::int32_t money_type, std::int32_t conf_id,
              const std::string& goodsName) {
    Bridge::Instance()->PointOut(goldNum, money, money_type, conf_id, goodsName);
}
void GetOrderId(const std::string& extParam, const engine::script::Table& data) {
    Bridge::Instance()->GetOrderId(extParam, jsonFromTable(data));
}
void SendMsgToPhp(const std::string& msg) {
    Bridge::Instance()->SendMsgToPhp(msg);
}

std::string stringAppend(const std::string& separator, const std::vector<std::string>& items) {
    return fmt::format("{}", fmt::join(items, separator));
}
void nothing(const Value&) {}

template <auto function, class Type = decltype(function)>
struct AsMethod;
template <auto function, class Result, class... Args>
struct AsMethod<function, Result (*)(Args...)> {
    static Result call(const Bridge&, Args... args) { return function(args...); }
};

/// Binds functions that scripts may call both on the class and on its only object.
template <auto... functions>
void bindAsFunctionAndMethod(auto& bridge, const char* name) {
    bridge.template function<functions...>(name).template method<&AsMethod<functions>::call...>(name);
}

}  // namespace

void bindSDKInterface(const engine::script::Module& module) {
    auto bridge = module.bindClass<Bridge, engine::Component>("SDKInterface");
    bridge.variableGetter<&Bridge::Instance>("Instance")
        .variable<const std::string&, &Bridge::SdkConfig, &Bridge::SdkConfig>("SdkConfig")
        .function<&Bridge::Create>("Create")
        .function<&Bridge::Init>("Init")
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
        .function<&Bridge::onBeginSpeaking>("onBeginSpeaking")
        .function<&Bridge::onStopSpeaking>("onStopSpeaking");
    bindAsFunctionAndMethod<&Bridge::CallChannelFunc, &Bridge::CallSDKInterface>(bridge, "CallSDKInterface");
    bindAsFunctionAndMethod<&Bridge::CallChannelFunc>(bridge, "CallChannelFunc");
    bindAsFunctionAndMethod<&Bridge::TurnToAppStore>(bridge, "TurnToAppStore");
    bindAsFunctionAndMethod<&Bridge::GetAudioByte>(bridge, "GetAudioByte");
    bindAsFunctionAndMethod<&pay, &buy, &buyInCurrency, &buyGoods>(bridge, "PointOut");
    bindAsFunctionAndMethod<&GetOrderId>(bridge, "GetOrderId");
    bindAsFunctionAndMethod<&SendMsgToPhp>(bridge, "SendMsgToPhp");
    bindAsFunctionAndMethod<&Bridge::writeServerSignToLog>(bridge, "writeServerSignToLog");
    bindAsFunctionAndMethod<&Bridge::RemoveServerLog>(bridge, "RemoveServerLog");
    bindAsFunctionAndMethod<&stringAppend>(bridge, "stringAppend");
    bridge.method<&Bridge::SendRechargeCallbackToSDK>("SendRechargeCallbackToSDK")
        .function<&Bridge::UpdatePlayerInfo>("UpdatePlayerInfo")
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
    bridge.variableGetter<&Bridge::IsNeedSDKBackShowLogin>("IsNeedSDKBackShowLogin")
        .variableGetter<&Bridge::IsASRate>("IsASRate")
        .variableGetter<&Bridge::IsNeedLoginOut>("IsNeedLoginOut")
        .variableGetter<&Bridge::IsNeedShowCenter>("IsNeedShowCenter")
        .constant("IsZORLogin", false)
        .constant("IsNeedPriorServerList", false)
        .variable<&Bridge::IsCreateRole>("IsCreateRole")
        .variable<&Bridge::CreateRoleTime>("CreateRoleTime")
        .variable<&Bridge::sdkConfigVersion>("sdkConfigVersion")
        .variable<&Bridge::IsDontNeedEffect>("IsDontNeedEffect")
        .variable<&Bridge::openId>("openId")
        .field<&Bridge::message>("message")
        .readOnlyField<&Bridge::advChnnelID>("advChnnelID");

    // Scripts may call these functions, but they do nothing.
    for (const char* name : {"Print", "GetChannelID", "iosHomeToPhp"})
        bindAsFunctionAndMethod<&nothing>(bridge, name);
}

}  // namespace client
