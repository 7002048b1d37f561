#include "client/resource/UrlManager.h"

#include "client/config/LangDefine.h"
#include "client/core/EventsDefine.h"
#include "client/core/MsgUtil.h"
#include "client/data/PlayerData.h"
#include "client/login/ServerConfig.h"
#include "client/net/crypto/AESClass.h"
#include "client/net/crypto/CryptoBase.h"
#include "client/resource/UnpackFileManager.h"
#include "client/resource/update/CWebUpdateResMgr.h"
#include "client/sdk/SDKPlatform.h"
#include "client/start/Deployment.h"
#include "client/ui/windows/TipsData.h"
#include "client/ui/windows/WinParam.h"
#include "engine/app/Application.h"
#include "engine/app/Clock.h"
#include "engine/app/Files.h"
#include "engine/app/Platform.h"
#include "engine/assets/Bundle.h"
#include "engine/core/Date.h"
#include "engine/core/Encoding.h"
#include "engine/core/Error.h"
#include "engine/core/Json.h"
#include "engine/core/Log.h"
#include "engine/core/Number.h"
#include "engine/core/Text.h"

#include <algorithm>

namespace client {
namespace {

using engine::Platform;
using engine::platform;

std::string forward(std::string path) {
    return engine::text::replaceAll(path, "\\", "/");
}
std::string dataPath() {
    return forward(engine::Application::getInstance().dataPath());
}
std::string persistentDataPath() {
    return forward(engine::Application::getInstance().persistentDataPath());
}

bool contains(const std::string& text, std::string_view part) {
    return text.find(part) != text.npos;
}

/// A packaged file by the name that the packer gave it.
std::string packaged(const std::string& path) {
    switch (platform()) {
        case Platform::android: return "jar:file://" + dataPath() + "!/assets/" + path;
        case Platform::iphone: return "file://" + dataPath() + "/Raw/" + path;
        case Platform::macosEditor: return "file://" + dataPath() + "/StreamingAssets/" + path;
        default: return {};
    }
}

std::string ticks() {
    return std::to_string(engine::Date::local(engine::Clock::getInstance().now()).sinceYearOne().count());
}

const std::string& door(std::string& kept, const char* path) {
    if (kept.empty()) kept = UrlManager::FIX_HTTP() + ServerConfig::center_server + path;
    return kept;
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
            // Beside the program's folder: C:/Games/App/App_Data gives C:/Games/qzResources.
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

    const CWebUpdateResMgr& resMgr = CWebUpdateResMgr::getInstance();
    const bool isLoaded = resMgr.fileVersionLoaded;
    if (!isLoaded)
        for (const std::string& needed :
             {std::string("login_bg.jpg"), std::string("gui_loadingring"), std::string("/uiatlas/heiti_font"),
              PlayerData::getInstance().phpData.login_bg, PlayerData::getInstance().phpData.sdk_login_bg})
            if (contains(url, needed)) return checkLoadType(url, inlay);

    const std::string inlayMd5 = resMgr.getInlayFileVo(url)->md5();
    const std::string localMd5 = resMgr.getLocalFileVo(url)->md5();
    const std::string webMd5 = resMgr.getWebFileVo(url)->md5();
    if (inlayMd5.empty() && localMd5.empty() && webMd5.empty())
        return isLoaded ? web : checkLoadType(url, web);

    const std::int64_t newest =
        std::max({resMgr.inlayResVersion, resMgr.localResVersion, resMgr.webResVersion});
    const bool isLocalGood = !localMd5.empty() && (webMd5.empty() || webMd5 == localMd5);
    if (resMgr.localResVersion == newest && !localMd5.empty()) return isLocalGood ? local : web;
    if (!inlayMd5.empty()) {
        if (resMgr.inlayResVersion == newest) return localMd5 == inlayMd5 ? local : inlay;
        if (inlayMd5 == webMd5) return inlay;
        // Without a list of the content server nobody knows a newer copy than the packaged one.
        if (!resMgr.webFileParam && localMd5.empty()) return inlay;
    }
    return isLocalGood ? local : web;
}

UrlStruct UrlManager::getResByType(const std::string& fileName, std::int32_t loadType) {
    const bool isLocal = loadType == 1;
    std::string root;
    if (loadType == 2 || serverRes()) {
        root = getUrl();
        loadType = 2;
    } else if (platform() == Platform::macosEditor) {
        root = "file://" + dataPath() + "/StreamingAssets/qzResources";
    } else if (isLocal) {
        root = "file://" + persistentDataPath() + FIX_RESOURCE;
    } else {
        root = platform() == Platform::android ? "jar:file://" + dataPath() + "!/assets/qzResources"
                                               : "file://" + dataPath() + FIX_IPHONE;
        loadType = 0;
    }
    std::string url = root + fileName;

    if (platform() == Platform::windowsEditor && loadType == 2 && loacalResPaths) {
        const auto mapped = loacalResPaths->find(fileName);
        if (mapped != loacalResPaths->end()) url = "file://" + mapped->second;
    } else if (loadType == 0) {
        const auto alias = inlayResPathRefDic.find(resName + fileName);
        if (alias != inlayResPathRefDic.end()) url = packaged(alias->second);
    }
    return {loadType, url, fileName};
}

std::int32_t UrlManager::checkLoadType(const std::string& url, std::int32_t defaultType) {
    return engine::files::exists(ResourcesRootPath() + url) ? 1 : defaultType;
}

bool UrlManager::leadsUpwards(std::string_view path) {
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
    const std::string address = packaged(name);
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
    static std::string kept;
    return door(kept, "/single/callback");
}
const std::string& UrlManager::prefixRequestLoginStr() {
    static std::string kept;
    return door(kept, "/single/login");
}
const std::string& UrlManager::prefixRequestServerListStr() {
    static std::string kept;
    return door(kept, "/single/servers");
}
const std::string& UrlManager::prefixRequestServerStateStr() {
    static std::string kept;
    return door(kept, "/single/state");
}
const std::string& UrlManager::prefixRequestRecomStr() {
    static std::string kept;
    return door(kept, "/single/recom");
}
const std::string& UrlManager::prefixRequestReportUrl() {
    static std::string kept;
    return door(kept, "/connector/client");
}

std::string UrlManager::getNewTime() {
    return "?zzx=" + ticks();
}

std::string UrlManager::getVersionTimestamp(std::int32_t timestamp) {
    if (timestamp == 1) return getNewTime();
    if (timestamp != 2) return {};
    if (versionTimestamp.empty()) versionTimestamp = getNewTime();  // one for the whole run
    return versionTimestamp;
}

void UrlManager::initLocalResPath() {
    if (platform() != Platform::windowsEditor || loacalResPaths) return;
    const auto text = engine::builtInText("localRes");
    if (!text) return;
    try {
        const engine::Json paths = engine::Json::read(*text);
        if (!paths.isObject()) return;
        loacalResPaths.emplace();
        for (const auto& [path, file] : paths.members()) loacalResPaths->emplace(path, file.toText());
    } catch (const engine::FormatError&) {
        // No map, then.
    }
}

void UrlManager::readLoacalQzResourcesPath() {
    const auto text = engine::builtInText("LocalQzResourcesPath");
    if (!text) return engine::log::plain("can't read LocalQzResourcesPath.txt");
    localQzResPath = *text;
    engine::log::plain(" LocalQzResourcesPath.txt is {}", *text);
}

void UrlManager::ReadResKey() {
    if (const auto text = engine::builtInText("resKey")) resKey(*text);
}

void UrlManager::resKey(const std::string& text) {
    _resKey = text;
    isEncrypt = !text.empty();
    _encryptType = -1;
    const auto pieces = engine::text::split(text, ":");
    if (pieces.size() < 2) return;
    _encryptType = engine::readNumber<std::int32_t>(pieces[0]);
    _resKey = std::string(pieces[1]);
}

void UrlManager::ReadPandoraBox() {
    pandoraBox = engine::builtInText("PandoraBox").value_or("");
}

void UrlManager::ReadEpimetheus() {
    const auto text = engine::builtInText("Epimetheus");
    if (!text) return;
    const auto plain = AESClass::AesDecrypt(*text, pandoraBox);
    if (!plain) throw engine::FormatError("the packaged names can't be read");
    for (const std::string_view line : engine::text::split(*plain, "\n")) {
        if (line.empty()) continue;
        const std::size_t bar = line.find('|');
        if (bar == line.npos) throw engine::FormatError("a packaged name without its other one");
        const bool isNew = inlayResPathRefDic.emplace(line.substr(0, bar), line.substr(bar + 1)).second;
        if (!isNew) throw engine::FormatError("a packaged name stands twice");
    }
}

bool UrlManager::isEncryptUrl(const std::string& url) {
    return isEncrypt && contains(url, "!/assets/") && !contains(url, "login_ui_logo");
}

std::string UrlManager::ResDecryptEx(std::string data, const std::string& filePath) {
    if (!isEncrypt) return data;
    if (_encryptType == 2) {
        auto plain = AESClass::AesDecrypt(engine::Bytes{std::move(data)}, _resKey);
        if (!plain) throw engine::FormatError("{} doesn't fit the packaged key", filePath);
        return std::move(plain->data);
    }
    if (_encryptType != 1 && _encryptType != 3) return data;
    std::string plain = std::move(RC4Crypto::RC4.EncryptEx({std::move(data)}, _resKey)->data);
    if (_encryptType == 1) return plain;
    const auto inserted = UnpackFileManager::getInstance().getInlayFileDecryptStruct(filePath);
    if (!inserted) return plain;
    const std::int64_t start = std::int64_t(inserted->insertIdx) - 1;
    if (start < 0 || inserted->insertLen < 0 || start + inserted->insertLen > std::int64_t(plain.size()))
        throw engine::FormatError("{} is shorter than what was put into it", filePath);
    return plain.erase(static_cast<std::size_t>(start), static_cast<std::size_t>(inserted->insertLen));
}

std::string UrlManager::ResEncrypt(const std::string& content) {
    return isEncrypt ? RC4Crypto::ConvertStringToHex(StringEncrypt::Encrypt(content, _resKey)) : content;
}
std::string UrlManager::ResDecrypt(const std::string& content) {
    return isEncrypt ? StringEncrypt::Decrypt(RC4Crypto::ConvertHexToString(content), _resKey) : content;
}
std::string UrlManager::ResEncryptEx(std::string data) {
    return isEncrypt ? std::move(RC4Crypto::RC4.EncryptEx({std::move(data)}, _resKey)->data) : data;
}

void UrlManager::CleanGameCache(const std::string& srcPath, bool rebootGameTips) {
    if (srcPath.empty() || engine::files::fullPath(srcPath) == "/")
        throw engine::ArgumentError("refused to empty the folder '{}'", srcPath);
    for (const std::string& folder : engine::files::foldersIn(srcPath)) engine::files::removeFolder(folder);
    for (const std::string& file : engine::files::filesIn(srcPath)) engine::files::remove(file);
    engine::log::plain("清空文件夹：{}", srcPath);
    if (!rebootGameTips) return;

    const auto tips = engine::make<TipsData>();
    tips->type = 2;
    tips->des = LangDefine::getValue(50);
    tips->subName(LangDefine::getValue(1));
    tips->onSubClick = [](const engine::Value&) { reboot(); };
    MsgUtil::callFunc(EventsDefine::WIN_SHOW_HIDE, WinParam::getWinParam("TipsWindow", 1, tips));
}

void UrlManager::reboot() {
    engine::Application::getInstance().quit();
}

}  // namespace client
