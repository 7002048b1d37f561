#include "client/resource/CWebUpdateDefine.h"

#include "client/resource/UnpackFileManager.h"
#include "client/resource/UrlManager.h"
#include "client/sdk/SDKPlatform.h"
#include "engine/app/Platform.h"

namespace client {
namespace {

using engine::Platform;

bool isApple() {
    return engine::platform() == Platform::iphone || engine::platform() == Platform::macosEditor;
}

const std::string& cachedServerAddress(std::string& cachedAddress, const std::string& fileName) {
    if (cachedAddress.empty()) cachedAddress = UrlManager::getUrl() + "/" + fileName;
    return cachedAddress;
}

std::string packagedFileAddress(const std::string& resourcePath, const std::string& name) {
    const auto renamedFileAddress = UnpackFileManager::getInstance().getInlayFilePath(resourcePath);
    return renamedFileAddress ? *renamedFileAddress : UrlManager::GetInlayFilePath(name);
}

}  // namespace

std::string CWebUpdateDefine::localeAllFile() {
    return UrlManager::ResourcesRootPath() + "/update.data";
}
std::string CWebUpdateDefine::localResVersionFile() {
    return UrlManager::ResourcesRootPath() + "/resVersion.txt";
}
std::string CWebUpdateDefine::localAppVersionFile() {
    return UrlManager::ResourcesRootPath() + "/appVersion.txt";
}
std::string CWebUpdateDefine::localDllVersionFile() {
    return UrlManager::ResourcesRootPath() + "/dllVersion.txt";
}
std::string CWebUpdateDefine::localSignedListFile() {
    return UrlManager::ResourcesRootPath() + "/signed.data";
}
std::string CWebUpdateDefine::localeUnpackState() {
    return UrlManager::ResourcesRootPath() + "/unpackFile.txt";
}

std::string CWebUpdateDefine::localAppFile() {
    return UrlManager::ResourcesRootPath() + "/ms_" + SDKPlatform::GetPackageName() +
           (isApple() ? ".ipa" : ".apk");
}

std::string CWebUpdateDefine::serverAppFile() {
    const std::string name = "/_app/qz_" + SDKPlatform::GetPackageName();
    return isApple() ? serverIosAppUrl + name + ".plist" : UrlManager::getUrl() + name + ".apk";
}

const std::string& CWebUpdateDefine::serverVersionFile() {
    return cachedServerAddress(_serverVersionFile, _serverVersionFileName);
}
const std::string& CWebUpdateDefine::serverAllFile() {
    return cachedServerAddress(_serverAllFile, _serverAllFileName);
}
const std::string& CWebUpdateDefine::updateControlFile() {
    return cachedServerAddress(_updateControlFile, "update_control.txt");
}

void CWebUpdateDefine::serverVersionFile(const std::string& fileName) {
    _serverVersionFileName = fileName;
    _serverVersionFile.clear();
    serverVersionFile();
}
void CWebUpdateDefine::serverAllFile(const std::string& fileName) {
    _serverAllFileName = fileName;
    _serverAllFile.clear();
    serverAllFile();
}

void CWebUpdateDefine::ResetUrl() {
    _updateControlFile.clear();
    _serverAllFile.clear();
    _serverVersionFile.clear();
}

const std::string& CWebUpdateDefine::inlayVersionFile() {
    static const std::string address = UrlManager::GetInlayFilePath("unPackageVersion.txt");
    return address;
}
const std::string& CWebUpdateDefine::inlayFileList() {
    static const std::string address = packagedFileAddress("/update.data", "update.data");
    return address;
}
const std::string& CWebUpdateDefine::inlayPackFile() {
    static const std::string address =
        packagedFileAddress(UrlManager::PACK_FILE_NAME, UrlManager::PACK_FILE_NAME);
    return address;
}

const std::string& CWebUpdateDefine::getInlayFontByName(const std::string& fontName) {
    std::string& cachedAddress = _inlayFontDic[fontName];
    if (!cachedAddress.empty()) return cachedAddress;
    const std::string path = UrlManager::fixFileSuffix("/uiatlas/" + fontName);
    if (const auto renamedFileAddress = UnpackFileManager::getInstance().getInlayFilePath(path))
        cachedAddress = *renamedFileAddress;
    else if (engine::isWindows())
        cachedAddress = UrlManager::GetRealResourcesRootPath(path).rsUrl;
    else
        cachedAddress = UrlManager::GetInlayFilePath(UrlManager::FIX_RESNAME + path);
    return cachedAddress;
}

}  // namespace client
