#include "client/lua/LuaCommand.h"
#include "client/sdk/C_GameReported.h"
#include "client/sdk/DeviceQuality.h"
#include "client/sdk/SDKInterface.h"
#include "client/sdk/SignatureUtil.h"
#include "engine/core/Log.h"
#include "engine/device/Device.h"

namespace client {

namespace {

void logDeviceInfo() {
    const engine::DeviceInfo& device = engine::deviceInfo();
    engine::log::info(
        "设备模型：{} , 设备名称：{}, 设备唯一标识：{}，显卡名称：{},显卡类型：{}, 显卡供应商：{} , "
        "显卡固件id：{},显卡类型版本：{},显存大小：{}，处理器名称：{}, |不支持在此设备运行的属性：n/a",
        device.model, device.name, device.uniqueId, device.graphicsName, device.graphicsType,
        device.graphicsVendor, device.graphicsVendorId, device.graphicsVersion, device.graphicsMemoryMb,
        device.processor);
}

}  // namespace

LuaCommands deviceCommands() {
    static constexpr LuaCommand commands[]{
        {116, "switches smooth edges off (0) or on (2)",
         [](std::int32_t level) { DeviceQuality::setAntiAliasing(level); }},
        {118, "logs the model, graphics and processor of the device", [] { logDeviceInfo(); }},
        {119, "sets how coarse streamed textures are, from 0 (fine) to 7 (coarse)",
         [](std::int32_t bias) { DeviceQuality::SetStreamingMipMapBias(static_cast<float>(bias)); }},
        {125, "reports to the operators' statistics that the player creates a role",
         [] { C_GameReported::Instance().reportedData(ReportType::CREATE_ROLE); }},
        {131, "tells the platform's SDK the new name of the player's role",
         [](const std::string& name) {
             engine::log::info("luautil 131");
             if (const auto& sdkInterface = SDKInterface::Instance()) sdkInterface->RenewRoleName(name);
         }},
        {10105, "asks the text moderation whether a text is allowed; needs a table with type and content",
         [](const engine::script::Table& parameters) {
             SignatureUtil::Instance().CheckContent(parameters.parse<std::int32_t>("type"),
                                                    parameters.parse<std::string>("content"));
         }},
    };
    return commands;
}

}  // namespace client
