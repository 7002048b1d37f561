#include "client/config/ConfigManager.h"
#include "client/core/CommonUtil.h"
#include "client/lua/LuaUtil.h"
#include "client/net/ConnectionManager.h"
#include "client/resource/FileLists.h"
#include "client/sdk/SDKInfo.h"
#include "engine/app/Application.h"
#include "engine/app/Files.h"
#include "engine/core/Log.h"
#include "engine/script/List.h"

#include <fmt/format.h>

#include <optional>
#include <string>

namespace client {
namespace {

// Scripts see these functions as members of CommonUtil. The C++ class doesn't have them, because it would
// then depend on more subsystems.

/// True while there is a connection to the game server.
bool isConnected() {
    return ConnectionManager::getInstace().getConnection(1)->isConnect();
}

/// The versions of the content in the package, on the disk and on the content server: "3|5|5".
std::string getVersionInfo() {
    const auto& fileLists = FileLists::getInstance();
    return fmt::format("{}|{}|{}", fileLists.inlayResVersion, fileLists.localResVersion,
                       fileLists.webResVersion);
}

std::string getReplaceFileName(const std::string& tableName) {
    return ConfigManager::getInstance().getReplaceFileName(tableName);
}

bool isInClientFolder(const std::string& path) {
    const engine::Application& application = engine::Application::getInstance();
    const std::string absolutePath = engine::files::fullPath(path);
    const auto isInsideFolder = [&](const std::string& folder) {
        return !folder.empty() && absolutePath.starts_with(folder + "/");
    };
    return isInsideFolder(application.persistentDataPath()) || isInsideFolder(application.dataPath()) ||
           isInsideFolder(application.packagedAssetsPath());
}

/// Writes a text to a file. If the script passes nil instead of a text, the file stays as it is.
bool saveFileToLocale(const std::string& path, const std::optional<std::string>& text, bool checkCreate) {
    if (!isInClientFolder(path)) {
        engine::log::warn("a script may not write {}: it lies outside the client's folders", path);
        return false;
    }
    return text && LuaUtil::saveFileToLocale(path, *text, checkCreate);
}

}  // namespace

void bindCommonUtil(const engine::script::Module& module) {
    module.bindClass<CommonUtil>("CommonUtil")
        .function<&CommonUtil::clearMemory>("clearMemory")
        .function<&CommonUtil::logError>("logError")
        .function<&isConnected>("isConnected")
        .function<&SDKInfo::isWifi>("isWifi")
        .function<&CommonUtil::getBatteryLevel>("getBatteryLevel")
        .function<&CommonUtil::IsChina>("IsChina")
        .function<&getVersionInfo>("getVersionInfo")
        .function<&getReplaceFileName>("getReplaceFileName")
        .function<&CommonUtil::getMD5>("getMD5")
        .function<&CommonUtil::resPath>("resPath")
        .function<&saveFileToLocale>("saveFileToLocale")
        .function<&CommonUtil::showTextureInfo>("showTextureInfo")
        .variableWithGetter<&CommonUtil::isApplePlatform>("isApplePlatform")
        .variableWithGetter<&CommonUtil::isGooglePlatform64>("isGooglePlatform64")
        .variableWithGetter<&CommonUtil::bShowStartEff>("bShowStartEff")
        .variable<&CommonUtil::lanTypeEnum>("lanTypeEnum");
}

}  // namespace client
