#include "client/sdk/SDKInfo.h"
#include "engine/script/BoundClass.h"

namespace client {

void bindSDKInfo(const engine::script::Module& module) {
    module.bindClass<SDKInfo>("SDKInfo")
        .constant("NO_NET", SDKInfo::NO_NET)
        .constant("NET_WIFT", SDKInfo::NET_WIFT)
        .constant("NET_2G", SDKInfo::NET_2G)
        .constant("NET_3G", SDKInfo::NET_3G)
        .constant("NET_4G", SDKInfo::NET_4G)
        .function<&SDKInfo::isWifi>("isWifi")
        .variable<&SDKInfo::NetState>("NetState")
        .variable<&SDKInfo::PhoneModel>("PhoneModel")
        .variable<&SDKInfo::SystemVersion>("SystemVersion")
        .variable<&SDKInfo::MACAddress>("MACAddress")
        .variable<&SDKInfo::AvailMemory>("AvailMemory")
        .variable<&SDKInfo::TotalMemory>("TotalMemory")
        .variable<&SDKInfo::CustomDevice>("CustomDevice")
        .variable<&SDKInfo::PackageName>("PackageName")
        .variable<&SDKInfo::OaId>("OaId")
        .variable<&SDKInfo::AndroidId>("AndroidId")
        .variable<&SDKInfo::Uuid>("Uuid")
        .variable<&SDKInfo::ExtendId>("ExtendId")
        .variable<&SDKInfo::ChannelSortId>("ChannelSortId")
        .variable<&SDKInfo::CurrSDKChannelSortId>("CurrSDKChannelSortId")
        .variable<&SDKInfo::SessionId>("SessionId")
        .variable<&SDKInfo::isCanShowAccountCenter>("isCanShowAccountCenter")
        .variable<&SDKInfo::isShowServericer>("isShowServericer")
        .variable<&SDKInfo::GameId>("GameId")
        .variable<&SDKInfo::reduce>("reduce")
        .variable<&SDKInfo::isIPv4>("isIPv4");
}

}  // namespace client
