#include "client/core/CommonUtil.h"
#include "engine/script/List.h"

#include <optional>
#include <string>

namespace client {
namespace {

/// Without a text the file stays as it is.
bool saveFileToLocale(const std::string& path, const std::optional<std::string>& str, bool checkCreate) {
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
