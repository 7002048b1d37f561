#include "client/lua/LuaCommand.h"
#include "client/sdk/C_GameReported.h"
#include "client/sdk/DeviceQuality.h"
#include "client/sdk/SDKInterface.h"
#include "client/sdk/SignatureUtil.h"

namespace client {

LuaCommands deviceCommands() {
    static constexpr LuaCommand commands[]{
        {116, "smooth edges: 0 without, 2 with",
         [](std::int32_t level) { DeviceQuality::setAntiAliasing(level); }},
        {125, "reports that the player makes a role",
         [] { C_GameReported::Instance().reportedData(ReportType::CREATE_ROLE); }},
        {131, "tells the platform's SDK the new name of the role",
         [](const std::string& name) {
             if (const auto& bridge = SDKInterface::Instance()) bridge->RenewRoleName(name);
         }},
        {10105, "asks whether a text of the player may be shown",
         [](const engine::script::Table& text) {
             SignatureUtil::Instance().CheckContent(text.parse<std::int32_t>("type"),
                                                    text.get<std::string>("content"));
         }},
    };
    return commands;
}

}  // namespace client
