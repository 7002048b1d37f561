#include "client/sdk/SDKInfo.h"

#include "client/core/Deployment.h"
#include "client/core/GlobalVar.h"
#include "client/core/ServerConfig.h"
#include "client/sdk/BuglyUtil.h"
#include "client/sdk/C_GameReported.h"
#include "client/sdk/JsonObject.h"
#include "client/ui/windows/WindowMananger.h"
#include "engine/app/Clock.h"
#include "engine/core/Log.h"
#include "engine/core/Number.h"
#include "engine/device/Device.h"
#include "engine/device/Screen.h"
#include "engine/net/Network.h"

namespace client {

bool SDKInfo::isWifi() {
    return NetState == NET_WIFT && engine::network::reachability() != engine::network::Reachability::carrier;
}

void SDKInfo::SetPhoneInfo(const std::string& phoneInfo) {
    const engine::Json record = readJsonObject(phoneInfo);
    if (record.isNull()) return;
    const auto readText = [&](const char* key) { return record[key].toText(); };
    const auto readNumber = [&](const char* key) {
        return engine::tryReadNumber<std::int32_t>(readText(key));
    };

    PhoneModel = readText("sys_model");
    SystemVersion = readText("sys_version");
    MACAddress = readText("mac");
    AvailMemory = readNumber("AvailMemory").value_or(0);
    TotalMemory = engine::deviceInfo().memoryMb;
    CustomDevice = readText("custom_device");
    ServerConfig::IMEI = readText("imei");
    ServerConfig::IMSI = readText("imsi");
    if (const auto notchWidth = readNumber("ScreenHight"); notchWidth && GlobalVar::screenOffset == 0)
        setNotchWidth(*notchWidth);
    PackageName = readText("package_name");
    OaId = readText("oa_id");
    AndroidId = readText("AN_id");
    Uuid = readText("uuid");
    // The login may have set ExtendId already, so a record without this value mustn't clear it.
    if (record.has("extend_id")) ExtendId = readText("extend_id");
    ChannelSortId = readText("channelSortId");
    SessionId = readText("session_id");
    CurrSDKChannelSortId = readText("currSDKChannelSortId");
    GameId = readNumber("gameid").value_or(-1);

    BuglyUtil::Init(ServerConfig::channel, true, true, Deployment::getInstance().crashReportId, false, 0);
    BuglyUtil::SetAllThreadStackEnable(true, true);

    constexpr float secondsBetweenReports = 300;
    const float now = engine::Clock::getInstance().realTime();
    if (now - time <= secondsBetweenReports) return;
    time = now;
    C_GameReported::Instance().reportedData(ReportType::PHONE_INFO);
}

void SDKInfo::setNotchWidth(std::int32_t pixels) {
    const engine::Screen& screen = engine::Screen::getInstance();
    const std::int32_t width = screen.width();
    if (pixels < 0 || pixels >= width) return engine::log::warn("a notch of {} pixels?", pixels);
    reduce = pixels;
    // An SDK also reports 0 when it doesn't know the phone. The notch that the system reports is kept then.
    if (pixels == 0 && screen.safeArea().width < static_cast<float>(width)) return;
    WindowMananger::setNotchWidth(pixels);
}

}  // namespace client
