#include "client/sdk/SDKPlatform.h"

#include "client/core/LogManager.h"
#include "client/core/ProgramVersion.h"
#include "client/core/ServerConfig.h"
#include "client/resource/CWebUpdateDefine.h"
#include "client/resource/UrlManager.h"
#include "client/sdk/BuglyUtil.h"
#include "client/sdk/SDKInterface.h"
#include "engine/core/Error.h"
#include "engine/core/Json.h"
#include "engine/core/Log.h"
#include "engine/core/Number.h"
#include "engine/core/Text.h"

#include <variant>

namespace client {
namespace {

using engine::Json;

std::string channelName(std::int32_t type) {
    if (type == nosdk) return "nosdk";
    if (type == ios) return "ios";
    if (type >= channel01 && type <= channel29) return fmt::format("channel{:02}", type);
    return std::to_string(type);
}

std::int32_t channelByName(const std::string& name) {
    for (std::int32_t type = nosdk; type <= channel29; ++type)
        if (engine::text::equalIgnoringCase(name, channelName(type))) return type;
    if (engine::text::equalIgnoringCase(name, channelName(ios))) return ios;
    throw engine::FormatError("there is no channel \"{}\"", name);
}

struct ChannelSetting {
    const char* key;
    std::variant<std::string*, std::optional<std::string>*, std::int32_t*, bool*> target;
};

/// A value of `channelSettings` that the settings don't contain stays as it is. The others get a default.
void applyChannelSettings(const Json& settings) {
    using Platform = SDKPlatform;
    const ChannelSetting channelSettings[] = {
        {"Channel", &ServerConfig::channel},
        {"Market", &ServerConfig::market},
        {"CDNServer", &ServerConfig::cdn_server},
        {"CenterServer", &ServerConfig::center_server},
        {"CDNResRoot", &UrlManager::CDNResPath},
        {"Qualification", &Platform::QualificationInfo},
        {"TopTips", &Platform::TopTips},
        {"ShowAgeLogo", &Platform::ShowAgeLogo},
        {"ShowPrivacyPolicy", &Platform::ShowPrivacyBtn},
        {"ShowLoginUILogo", &Platform::ShowLoginUILogo},
        {"PrivacyAgreementName", &Platform::privacyAgreementName},
        {"UserAgreementName", &Platform::userAgreementName},
    };
    for (const auto& [key, target] : channelSettings) {
        const Json& value = settings[key];
        if (value.isNull()) continue;
        if (const auto* text = std::get_if<std::string*>(&target)) **text = value.toText();
        if (const auto* text = std::get_if<std::optional<std::string>*>(&target)) **text = value.toText();
        if (const auto* number = std::get_if<std::int32_t*>(&target)) **number = value.toInt32();
        if (const auto* flag = std::get_if<bool*>(&target)) **flag = value.toBoolean();
    }

    // "ShowAgreement" is a number or a boolean.
    const std::string agreement = settings["ShowAgreement"].toText("0");
    const auto number = engine::tryReadNumber<std::int32_t>(agreement);
    Platform::ShowAgreement = number ? *number : engine::readNumber<bool>(agreement);

    // The settings have replaced the servers' hosts, so the addresses that contain them are built again.
    ServerConfig::resetServer();
    UrlManager::serverResourcesPath.clear();
    CWebUpdateDefine::serverAllFile(settings["AllAndroidFileName"].toText("all_android.data"));
    CWebUpdateDefine::serverVersionFile(settings["VesionAndroidFileName"].toText("version_android.txt"));
}

}  // namespace

void SDKPlatform::Init() {
    static bool isInit = false;
    LogManager::getInstance().showLog("Init:" + engine::toText(isInit));
    if (isInit) return;
    isInit = true;

    SDKInterface::Create();
    LogManager::getInstance().showLog("SDKInterface.Create");
    if (SDKInterface::SdkConfig().empty()) return engine::log::info("未读取到sdkConfig配置文件 --");

    try {
        const Json settings = Json::read(SDKInterface::SdkConfig());
        IsPackageAll = settings["IsPackageAll"].toBoolean();
        CUR_PLATFORM = channelByName(settings["Platform"].toText("nosdk"));
        BuglyUtil::EnableBugly = settings["BuglyEnable"].toBoolean();
        ProgramVersion::SHOW_VERSION = settings["ShowVersion"].toText("1.0.1.1");
        UrlManager::bUseHTTPS = settings["UseHTTPS"].toBoolean();
        if (CUR_PLATFORM == nosdk) return;
        SceneData::init();  // replaces the hosts and the key that ServerConfig::initLocalTest() has set
        applyChannelSettings(settings);
    } catch (const engine::FormatError& error) {
        throw engine::FormatError("sdkConfig.txt: {}", error.what());
    }
    engine::log::info("channel {}: {}, market {}, centre server {}, list {}, versions {}",
                      channelName(CUR_PLATFORM), ServerConfig::channel, ServerConfig::market,
                      ServerConfig::center_server, CWebUpdateDefine::serverAllFile(),
                      CWebUpdateDefine::serverVersionFile());
}

std::string SDKPlatform::GetPackageName() {
    if (CUR_PLATFORM == channel01) return ChannelID.value_or("");
    const std::string name = channelName(CUR_PLATFORM);
    return ServerConfig::market == 0 ? name : name + "_" + std::to_string(ServerConfig::market);
}

}  // namespace client
