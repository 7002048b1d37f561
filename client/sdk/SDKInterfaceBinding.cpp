#include "client/lua/LuaForm.h"
#include "client/sdk/SDKInterface.h"
#include "engine/script/BoundClass.h"
#include "engine/script/List.h"

#include <fmt/ranges.h>

namespace client {
namespace {

using engine::Value;
using Sdk = SDKInterface;

void pay(const std::string& param) {
    Sdk::PointOut(param);
}
void buy(std::int32_t goldNum, float money) {
    Sdk::Instance()->PointOut(goldNum, money);
}
void buyInCurrency(std::int32_t goldNum, float money, std::int32_t money_type) {
    Sdk::Instance()->PointOut(goldNum, money, money_type);
}
void buyGoods(std::int32_t goldNum, float money, std::int32_t money_type, std::int32_t conf_id,
              const std::string& goodsName) {
    Sdk::Instance()->PointOut(goldNum, money, money_type, conf_id, goodsName);
}
void GetOrderId(const std::string& extParam, const engine::script::Table& data) {
    Sdk::Instance()->GetOrderId(extParam, jsonFromTable(data));
}
void SendMsgToPhp(const std::string& msg) {
    Sdk::Instance()->SendMsgToPhp(msg);
}

std::string stringAppend(const std::string& separator, const std::vector<std::string>& items) {
    return fmt::format("{}", fmt::join(items, separator));
}
void doNothing(const Value&) {}

template <auto function, class Type = decltype(function)>
struct MethodAdapter;
template <auto function, class Result, class... Args>
struct MethodAdapter<function, Result (*)(Args...)> {
    static Result call(const Sdk&, Args... args) { return function(args...); }
};

/// Binds functions that scripts may call both on the class and on its only object.
template <auto... functions>
void bindAsFunctionAndMethod(auto& boundClass, const char* name) {
    boundClass.template function<functions...>(name).template method<&MethodAdapter<functions>::call...>(
        name);
}

}  // namespace

void bindSDKInterface(const engine::script::Module& module) {
    auto boundClass = module.bindClass<Sdk, engine::Component>("SDKInterface");
    boundClass.variableWithGetter<&Sdk::Instance>("Instance")
        .variable<const std::string&, &Sdk::SdkConfig, &Sdk::SdkConfig>("SdkConfig")
        .function<&Sdk::Create>("Create")
        .function<&Sdk::Init>("Init")
        .function<&Sdk::Exit>("Exit")
        .function<&Sdk::Login>("Login")
        .function<&Sdk::LoginOut>("LoginOut")
        .function<&Sdk::comPelLoginOut>("comPelLoginOut")
        .method<&Sdk::OnLoginResponse>("OnLoginResponse")
        .method<&Sdk::initUserInfo>("initUserInfo")
        .function<&Sdk::ShowCenter>("ShowCenter")
        .method<&Sdk::OpenUserCenter>("OpenUserCenter")
        .method<&Sdk::ShowService>("ShowService")
        .function<&Sdk::OpenPrivacyPolicy>("OpenPrivacyPolicy")
        .method<&Sdk::showShareDialog>("showShareDialog")
        .function<&Sdk::PopupDialog>("PopupDialog")
        .function<&Sdk::GetDeviceNotchHigh>("GetDeviceNotchHigh")
        .function<&Sdk::OpenAlbum>("OpenAlbum")
        .function<&Sdk::copyToClipboard>("copyToClipboard")
        .function<&Sdk::ShieldPush>("ShieldPush")
        .function<&Sdk::NightPushEnable>("NightPushEnable")
        .function<&Sdk::onBeginSpeaking>("onBeginSpeaking")
        .function<&Sdk::onStopSpeaking>("onStopSpeaking");
    bindAsFunctionAndMethod<&Sdk::CallChannelFunc, &Sdk::CallSDKInterface>(boundClass, "CallSDKInterface");
    bindAsFunctionAndMethod<&Sdk::CallChannelFunc>(boundClass, "CallChannelFunc");
    bindAsFunctionAndMethod<&Sdk::TurnToAppStore>(boundClass, "TurnToAppStore");
    bindAsFunctionAndMethod<&Sdk::GetAudioByte>(boundClass, "GetAudioByte");
    bindAsFunctionAndMethod<&pay, &buy, &buyInCurrency, &buyGoods>(boundClass, "PointOut");
    bindAsFunctionAndMethod<&GetOrderId>(boundClass, "GetOrderId");
    bindAsFunctionAndMethod<&SendMsgToPhp>(boundClass, "SendMsgToPhp");
    bindAsFunctionAndMethod<&Sdk::writeServerSignToLog>(boundClass, "writeServerSignToLog");
    bindAsFunctionAndMethod<&Sdk::RemoveServerLog>(boundClass, "RemoveServerLog");
    bindAsFunctionAndMethod<&stringAppend>(boundClass, "stringAppend");
    boundClass.method<&Sdk::SendRechargeCallbackToSDK>("SendRechargeCallbackToSDK")
        .function<&Sdk::UpdatePlayerInfo>("UpdatePlayerInfo")
        .function<&Sdk::CreateRole>("CreateRole")
        .function<&Sdk::UpdateLevel>("UpdateLevel")
        .function<&Sdk::ServerLogin>("ServerLogin")
        .method<&Sdk::RenewRoleName>("RenewRoleName")
        .function<&Sdk::onEnterGame>("onEnterGame")
        .function<&Sdk::onNewbieGuide>("onNewbieGuide")
        .function<&Sdk::onVipLevelUp>("onVipLevelUp")
        .function<&Sdk::onGoldArrive>("onGoldArrive")
        .function<&Sdk::SubmitGiftCode>("SubmitGiftCode")
        .function<&Sdk::SubmitUserOnlineTime>("SubmitUserOnlineTime")
        .function<&Sdk::AcceptTaskMission>("AcceptTaskMission")
        .function<&Sdk::SubmitTaskMission>("SubmitTaskMission")
        .function<&Sdk::UseItem>("UseItem")
        .function<&Sdk::BuyItem>("BuyItem")
        .function<&Sdk::GetGold>("GetGold")
        .function<&Sdk::submitOrdinaryEventsData>("submitOrdinaryEventsData");
    boundClass.method<&Sdk::OnMessage>("OnMessage")
        .method<&Sdk::ScreenHight>("ScreenHight")
        .method<&Sdk::SendPhoneData>("SendPhoneData")
        .method<&Sdk::OnOpenAlbum>("OnOpenAlbum")
        .method<&Sdk::acceptADVID>("acceptADVID");
    boundClass.variableWithGetter<&Sdk::IsNeedSDKBackShowLogin>("IsNeedSDKBackShowLogin")
        .variableWithGetter<&Sdk::IsASRate>("IsASRate")
        .variableWithGetter<&Sdk::IsNeedLoginOut>("IsNeedLoginOut")
        .variableWithGetter<&Sdk::IsNeedShowCenter>("IsNeedShowCenter")
        .constant("IsZORLogin", false)
        .constant("IsNeedPriorServerList", false)
        .variable<&Sdk::IsCreateRole>("IsCreateRole")
        .variable<&Sdk::CreateRoleTime>("CreateRoleTime")
        .variable<&Sdk::sdkConfigVersion>("sdkConfigVersion")
        .variable<&Sdk::IsDontNeedEffect>("IsDontNeedEffect")
        .variable<&Sdk::openId>("openId")
        .field<&Sdk::message>("message")
        .readOnlyField<&Sdk::advChnnelID>("advChnnelID");

    // Scripts may call these functions, but they do nothing.
    for (const char* name : {"Print", "GetChannelID", "iosHomeToPhp"})
        bindAsFunctionAndMethod<&doNothing>(boundClass, name);
}

}  // namespace client
