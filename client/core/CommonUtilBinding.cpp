#include "client/core/CommonUtil.h"
#include "engine/app/Application.h"
#include "engine/app/Files.h"
#include "engine/core/Log.h"
#include "engine/script/List.h"

#include <optional>
#include <string>

namespace client {
namespace {

bool isOwnPath(const std::string& path) {
    const engine::Application& application = engine::Application::getInstance();
    const std::string full = engine::files::fullPath(path);
    const auto isIn = [&](const std::string& folder) {
        return !folder.empty() && full.starts_with(folder + "/");
    };
    return isIn(application.persistentDataPath()) || isIn(application.dataPath()) ||
           isIn(application.packagedAssetsPath());
}

/// Without a text the file stays as it is.
bool saveFileToLocale(const std::string& path, const std::optional<std::string>& str, bool checkCreate) {
    if (!isOwnPath(path)) {
        engine::log::warn("a script may not write {}: it lies outside the client's folders", path);
        return false;
    }
    return str && CommonUtil::saveFileToLocale(path, *str, checkCreate);
}

}  // namespace

void bindCommonUtil(const engine::script::Module& module) {
    module.bindClass<CommonUtil>("CommonUtil")
        .function<&CommonUtil::clearMemory>("clearMemory")
        .function<&CommonUtil::logError>("logError")
        .function<&CommonUtil::isConnected>("isConnected")
        .function<&CommonUtil::isWifi>("isWifi")
        .function<&CommonUtil::getBatteryLevel>("getBatteryLevel")
        .function<&CommonUtil::IsChina>("IsChina")
        .function<&CommonUtil::getVersionInfo>("getVersionInfo")
        .function<&CommonUtil::getReplaceFileName>("getReplaceFileName")
        .function<&CommonUtil::getMD5>("getMD5")
        .function<&CommonUtil::resPath>("resPath")
        .function<&saveFileToLocale>("saveFileToLocale")
        .function<&CommonUtil::showTextureInfo>("showTextureInfo")
        .readOnlyVariableBy<&CommonUtil::isApplePlatform>("isApplePlatform")
        .readOnlyVariableBy<&CommonUtil::isGooglePlatform64>("isGooglePlatform64")
        .readOnlyVariableBy<&CommonUtil::bShowStartEff>("bShowStartEff")
        .variable<&CommonUtil::lanTypeEnum>("lanTypeEnum");
}

}  // namespace client
