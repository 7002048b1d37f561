#include "client/resource/UrlManager.h"

#include "client/config/LangDefine.h"
#include "client/core/Deployment.h"
#include "client/core/ServerConfig.h"
#include "client/data/PlayerData.h"
#include "client/resource/FileLists.h"
#include "client/sdk/SDKPlatform.h"
#include "client/ui/windows/MessageBox.h"
#include "engine/app/Application.h"
#include "engine/app/Clock.h"
#include "engine/app/Files.h"
#include "engine/app/Platform.h"
#include "engine/assets/Bundle.h"
#include "engine/core/Date.h"
#include "engine/core/Error.h"
#include "engine/core/Json.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"

#include <algorithm>

namespace client {
namespace {

using engine::Platform;
using engine::platform;

constexpr std::int32_t cacheCleanedTextId = 50;

std::string withForwardSlashes(std::string path) {
    return engine::text::replaceAll(path, "\\", "/");
}
std::string dataPath() {
    return withForwardSlashes(engine::Application::getInstance().dataPath());
}
std::string persistentDataPath() {
    return withForwardSlashes(engine::Application::getInstance().persistentDataPath());
}

bool contains(const std::string& text, std::string_view part) {
    return text.find(part) != text.npos;
}

/// The address of a file in the application package. `path` is the name that the packer gave the file.
std::string packagedAddress(const std::string& path) {
    switch (platform()) {
        case Platform::android: return "jar:file://" + dataPath() + "!/assets/" + path;
        case Platform::iphone: return "file://" + dataPath() + "/Raw/" + path;
        case Platform::macosEditor: return "file://" + dataPath() + "/StreamingAssets/" + path;
        default: return {};
    }
}

std::string currentTicks() {
    return std::to_string(
        engine::Date::local(engine::Clock::getInstance().now()).ticksSinceYearOne().count());
}

/// The address of a path on the centre server.
const std::string& centreServerAddress(std::string& cachedAddress, const char* path) {
    if (cachedAddress.empty()) cachedAddress = UrlManager::FIX_HTTP() + ServerConfig::center_server + path;
    return cachedAddress;
}

}  // namespace

bool UrlManager::serverRes() {
    return platform() != Platform::android && platform() != Platform::iphone &&
           platform() != Platform::macosEditor;
}

std::string UrlManager::ResourcesRootPath() {
    switch (platform()) {
        case Platform::android:
        case Platform::iphone:
        case Platform::macosEditor: return persistentDataPath() + FIX_RESOURCE;
        case Platform::windowsPlayer:
        case Platform::windowsEditor: {
            // The resource folder lies next to the program's own folder: for C:/Games/App/App_Data, it is
            // C:/Games/qzResources.
            std::string folder = dataPath();
            for (int level = 0; level < 2; ++level)
                folder.resize(folder.find_last_of('/') + 1 ? folder.rfind('/') : 0);
            return folder + FIX_RESOURCE;
        }
        default: return {};
    }
}

std::string UrlManager::getUrl() {
    if (CDNResPath.empty()) CDNResPath = Deployment::getInstance().contentFolder;
    if (serverResourcesPath.empty())
        serverResourcesPath = localQzResPath.empty()
                                  ? FIX_HTTP() + ServerConfig::cdn_server + serverRootPath() + CDNResPath
                                  : localQzResPath;
    return serverResourcesPath;
}

std::string UrlManager::GetServerFilePath(const std::string& path) {
    const std::string root = getUrl();
    if (!root.starts_with("http")) return root + path;  // a local folder of a developer
    // These characters have a special meaning in an address, so they are escaped here. Others are escaped
    // when the request is sent, if necessary.
    std::string escapedPath = engine::text::replaceAll(path, "%", "%25");
    escapedPath = engine::text::replaceAll(escapedPath, "?", "%3F");
    return root + engine::text::replaceAll(escapedPath, "#", "%23");
}

void UrlManager::getHTTPUrl() {
    const std::string& host = SDKPlatform::CUR_PLATFORM == nosdk
                                  ? Deployment::getInstance().developerContentServer
                                  : ServerConfig::cdn_server;
    serverResourcesPath = "https://" + host + serverRootPath() + CDNResPath;
}

void UrlManager::serverRootPath(const std::string& path) {
    SceneData::serverRootPath = path;
    serverResourcesPath.clear();
}

UrlStruct UrlManager::GetRealResourcesRootPath(const std::string& fileName, bool isInlayPath) {
    return getResByType(fileName, !fileName.empty() ? isNewestFileInInlay(fileName) : isInlayPath ? 0 : 1);
}

std::int32_t UrlManager::isNewestFileInInlay(const std::string& url) {
    constexpr std::int32_t inlay = 0;
    constexpr std::int32_t local = 1;
    constexpr std::int32_t web = 2;
    if (contains(url, "autoUpdate") || contains(url, PACK_FILE_NAME)) return inlay;

    const FileLists& lists = FileLists::getInstance();
    const bool areListsLoaded = lists.fileVersionLoaded;
    if (!areListsLoaded && isStartupResource(url)) return checkLoadType(url, inlay);

    const auto localEntry = lists.getLocalFileVo(url);
    const std::string packagedMd5 = lists.getInlayFileVo(url)->md5();
    const std::string localMd5 = localEntry->md5();
    const std::string webMd5 = lists.getWebFileVo(url)->md5();
    if (packagedMd5.empty() && localMd5.empty() && webMd5.empty())
        return areListsLoaded ? web : checkLoadType(url, web);

    const std::int64_t newestVersion =
        std::max({lists.inlayResVersion, lists.localResVersion, lists.webResVersion});
    const bool isLocalCopyCurrent = !localMd5.empty() && (webMd5.empty() || webMd5 == localMd5);
    const bool isPackagedCopyCurrent = !packagedMd5.empty() && webMd5 == packagedMd5;
    if (lists.localResVersion == newestVersion && !localMd5.empty())
        return isLocalCopyCurrent ? local : isPackagedCopyCurrent ? inlay : web;
    if (!packagedMd5.empty()) {
        if (lists.inlayResVersion == newestVersion) return localMd5 == packagedMd5 ? local : inlay;
        if (isPackagedCopyCurrent) return inlay;
        // Without the content server's list and without a local copy, the packaged copy counts as the newest.
        // There are two exceptions: an update has begun to replace the file, or the signed list of the last
        // update has another digest for this file.
        const bool isBeingReplaced = localMd5.empty() && !localEntry->path().empty();
        const auto* const signedEntry =
            lists.signedFileList ? lists.signedFileList->list().find(url) : nullptr;
        const bool isPackagedCopyOutdated =
            signedEntry && !(*signedEntry)->md5().empty() && (*signedEntry)->md5() != packagedMd5;
        if (!lists.webFileParam && localMd5.empty() && !isBeingReplaced && !isPackagedCopyOutdated)
            return inlay;
    }
    return isLocalCopyCurrent ? local : web;
}

bool UrlManager::isStartupResource(const std::string& url) {
    const PhpDefineData& settings = PlayerData::getInstance().phpData;
    for (const std::string_view name :
         {std::string_view("login_bg.jpg"), std::string_view("gui_loadingring"),
          std::string_view("/uiatlas/heiti_font"), std::string_view("/uiatlas/commomAtlas"),
          std::string_view("/uiatlas/loginAtlas"), std::string_view(settings.login_bg),
          std::string_view(settings.sdk_login_bg)})
        if (!name.empty() && contains(url, name)) return true;
    return false;
}

UrlStruct UrlManager::getResByType(const std::string& fileName, std::int32_t loadType) {
    std::string root;
    if (loadType == 2 || serverRes()) {
        loadType = 2;
    } else if (loadType == 1) {
        root = "file://" + ResourcesRootPath();
    } else {
        root =
            platform() == Platform::iphone ? "file://" + dataPath() + FIX_IPHONE : packagedAddress(resName);
        loadType = 0;
    }
    std::string url = loadType == 2 ? GetServerFilePath(fileName) : root + fileName;

    if (platform() == Platform::windowsEditor && loadType == 2 && loacalResPaths) {
        const auto localPath = loacalResPaths->find(fileName);
        if (localPath != loacalResPaths->end()) url = "file://" + localPath->second;
    } else if (loadType == 0) {
        const auto alias = inlayResPathRefDic.find(resName + fileName);
        if (alias != inlayResPathRefDic.end()) url = packagedAddress(alias->second);
    }
    return {loadType, url, fileName};
}

std::int32_t UrlManager::checkLoadType(const std::string& url, std::int32_t defaultType) {
    return engine::files::exists(ResourcesRootPath() + url) ? 1 : defaultType;
}

bool UrlManager::isPathTraversal(std::string_view path) {
    while (!path.empty()) {
        const std::string_view segment = path.substr(0, path.find_first_of("/\\"));
        if (segment == "..") return true;
        path.remove_prefix(std::min(path.size(), segment.size() + 1));
    }
    return false;
}

std::string UrlManager::GetInlayFilePath(const std::string& path) {
    const auto alias = inlayResPathRefDic.find(path);
    const std::string& name = alias == inlayResPathRefDic.end() ? path : alias->second;
    const std::string address = packagedAddress(name);
    return address.empty() ? dataPath() + "/StreamingAssets/" + name : address;
}

std::string UrlManager::fixFileSuffix(const std::string& path) {
    switch (platform()) {
        case Platform::android: return path + ".ab";
        case Platform::iphone:
        case Platform::macosEditor: return path + ".os";
        default: return path + ".web";
    }
}

const std::string& UrlManager::prefixRequestStr() {
    static std::string cachedAddress;
    return centreServerAddress(cachedAddress, "/single/callback");
}
const std::string& UrlManager::prefixRequestLoginStr() {
    static std::string cachedAddress;
    return centreServerAddress(cachedAddress, "/single/login");
}
const std::string& UrlManager::prefixRequestServerListStr() {
    static std::string cachedAddress;
    return centreServerAddress(cachedAddress, "/single/servers");
}
const std::string& UrlManager::prefixRequestServerStateStr() {
    static std::string cachedAddress;
    return centreServerAddress(cachedAddress, "/single/state");
}
const std::string& UrlManager::prefixRequestRecomStr() {
    static std::string cachedAddress;
    return centreServerAddress(cachedAddress, "/single/recom");
}
const std::string& UrlManager::prefixRequestReportUrl() {
    static std::string cachedAddress;
    return centreServerAddress(cachedAddress, "/connector/client");
}

std::string UrlManager::getNewTime() {
    return "?zzx=" + currentTicks();
}

std::string UrlManager::getVersionTimestamp(std::int32_t timestampType) {
    if (timestampType == 1) return getNewTime();
    if (timestampType != 2) return {};
    if (versionTimestamp.empty()) versionTimestamp = getNewTime();  // the content version isn't known
    return versionTimestamp;
}

void UrlManager::initLocalResPath() {
    if (platform() != Platform::windowsEditor || loacalResPaths) return;
    const auto text = engine::readTextResource("localRes");
    if (!text) return;
    try {
        const engine::Json paths = engine::Json::read(*text);
        if (!paths.isObject()) return;
        loacalResPaths.emplace();
        for (const auto& [path, file] : paths.members()) loacalResPaths->emplace(path, file.toText());
    } catch (const engine::FormatError&) {
        // A damaged file "localRes" is ignored.
    }
}

void UrlManager::readLoacalQzResourcesPath() {
    const auto text = engine::readTextResource("LocalQzResourcesPath");
    if (!text) return engine::log::info("can't read LocalQzResourcesPath.txt");
    localQzResPath = *text;
    engine::log::info(" LocalQzResourcesPath.txt is {}", *text);
}

void UrlManager::CleanGameCache(const std::string& srcPath, bool rebootGameTips) {
    if (srcPath.empty() || engine::files::fullPath(srcPath) == "/")
        throw engine::ArgumentError("refused to empty the folder '{}'", srcPath);
    for (const std::string& folder : engine::files::foldersIn(srcPath)) engine::files::removeFolder(folder);
    for (const std::string& file : engine::files::filesIn(srcPath)) engine::files::remove(file);
    engine::log::info("清空文件夹：{}", srcPath);
    if (rebootGameTips)
        MessageBox{.des = LangDefine::getValue(cacheCleanedTextId),
                   .onSubClick = [](const engine::Value&) { reboot(); }}
            .open();
}

void UrlManager::reboot() {
    engine::Application::getInstance().quit();
}

}  // namespace client
