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
    const auto text = [&](const char* key) { return record[key].toText(); };
    const auto number = [&](const char* key) { return engine::tryReadNumber<std::int32_t>(text(key)); };

    PhoneModel = text("sys_model");
    SystemVersion = text("sys_version");
    MACAddress = text("mac");
    AvailMemory = number("AvailMemory").value_or(0);
    TotalMemory = engine::deviceInfo().memoryMb;
    CustomDevice = text("custom_device");
    ServerConfig::IMEI = text("imei");
    ServerConfig::IMSI = text("imsi");
    if (const auto notch = number("ScreenHight"); notch && GlobalVar::screenOffset == 0)
        setNotchWidth(*notch);
    PackageName = text("package_name");
    OaId = text("oa_id");
    AndroidId = text("AN_id");
    Uuid = text("uuid");
    // The login may have set ExtendId already, so a record without this value mustn't clear it.
    if (record.has("extend_id")) ExtendId = text("extend_id");
    ChannelSortId = text("channelSortId");
    SessionId = text("session_id");
    CurrSDKChannelSortId = text("currSDKChannelSortId");
    GameId = number("gameid").value_or(-1);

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
