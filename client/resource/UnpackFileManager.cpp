#include "client/resource/UnpackFileManager.h"

#include "client/config/LangDefine.h"
#include "client/core/EventsDefine.h"
#include "client/core/MsgUtil.h"
#include "client/lua/LuaUtil.h"
#include "client/resource/CWebUpdateDefine.h"
#include "client/resource/FileLists.h"
#include "client/resource/UrlManager.h"
#include "client/resource/holders/ZipLoadParam.h"
#include "client/resource/loader/HeldFile.h"
#include "client/resource/loader/LoadFileType.h"
#include "client/ui/windows/LoadingScreenData.h"
#include "client/ui/windows/MessageBox.h"
#include "engine/app/Files.h"
#include "engine/core/Background.h"
#include "engine/core/Json.h"
#include "engine/core/Log.h"
#include "engine/core/MainThread.h"
#include "engine/core/Number.h"
#include "engine/core/Text.h"
#include "engine/net/LocalFile.h"

namespace client {
namespace {

/// The full path of a resource in the local folder. Returns nothing and logs an error if the path leads out
/// of that folder.
std::optional<std::string> localFilePath(std::string_view path) {
    try {
        path.remove_prefix(path.starts_with('/') ? 1 : 0);
        return engine::files::pathInside(UrlManager::ResourcesRootPath(), path);
    } catch (const engine::FileError& error) {
        engine::log::error("not kept: {}", error.what());
        return std::nullopt;
    }
}

template <class T>
std::optional<T> find(const std::unordered_map<std::string, T>& map, const std::string& key) {
    const auto found = map.find(key);
    return found == map.end() ? std::nullopt : std::optional(found->second);
}

}  // namespace

UnpackFileManager& UnpackFileManager::getInstance() {
    static UnpackFileManager& instance = *new UnpackFileManager;
    return instance;
}

void UnpackFileManager::initUnPInfo(const engine::Json& gameInfo) {
    if (gameInfo.isNull()) return;
    zipList.clear();
    if (const std::string root = gameInfo["root"].toText(); !root.empty()) {
        UrlManager::FIX_RESNAME = root;
        UrlManager::FIX_IPHONE = "/Raw/" + root;
    }
    inLayFileDecryptDic.clear();
    for (const auto& [resourcePath, file] : gameInfo["noChange"].members())
        if (const std::string text = file.toText(); !text.empty())
            inLayFilePathDic[resourcePath] = parsePackagedFileEntry(text, resourcePath);
    for (const auto& [targetPath, file] : gameInfo["unP"].members())
        if (!file.toText().empty()) resourcesInArchives.insert(targetPath);

    const auto unpackState = LuaUtil::ReadLocalFile(CWebUpdateDefine::localeUnpackState());
    if (!unpackState)
        throw engine::FormatError("the file that tells whether the archives are unpacked is missing");
    if (unpackState->empty() || engine::readNumber<std::int32_t>(*unpackState) == 0)
        readArchiveList(gameInfo["unP"]);
}

void UnpackFileManager::readArchiveList(const engine::Json& unP) {
    engine::OrderedMap<std::string, Archive> archives;
    for (const auto& [targetPath, file] : unP.members())
        if (const std::string text = file.toText(); !text.empty())
            archives[parsePackagedFileEntry(text, {})]
                .targetPaths[targetPath.substr(targetPath.rfind('/') + 1)] = targetPath;
    fileLen = archives.size();
    zipList = std::move(archives);
}

std::string UnpackFileManager::parsePackagedFileEntry(const std::string& entryText,
                                                      const std::string& resourcePath) {
    const auto parts = engine::text::split(entryText, ",");
    const std::string path(parts[0]);
    const std::string address = UrlManager::GetInlayFilePath(path);
    if (parts.size() > 2) {
        const FileDecryptStruct insertedBytes{path, engine::readNumber<std::int32_t>(parts[1]),
                                              engine::readNumber<std::int32_t>(parts[2])};
        // Callers of getInlayFileDecryptStruct() know only the file's address or only the resource's path.
        inLayFileDecryptDic.emplace(address, insertedBytes);
        if (!resourcePath.empty()) inLayFileDecryptDic.emplace(resourcePath, insertedBytes);
    }
    return address;
}

void UnpackFileManager::unpackToLocal() {
    if (zipList.empty()) return MsgUtil::callFunc(EventNames::FILE_PACK_INIT);
    showProgress();
    loadNextArchive();
}

void UnpackFileManager::showProgress() const {
    LoadingScreenData::show(
        static_cast<std::int64_t>(fileLen), static_cast<std::int64_t>(fileLen - zipList.size()),
        LangDefine::getValue(LangDefine::updateProgressTextId), LoadingScreenData::LOADING_RES);
}

/// Only one archive is loaded at a time, because it needs twice its size in memory.
void UnpackFileManager::loadNextArchive() {
    LoadManager::getInstance().Load(LoadFileType::ZIP, zipList.begin()->first,
                                    {this, &UnpackFileManager::onZipFileLoaded},
                                    {.errorFun = {this, &UnpackFileManager::onZipFileError}, .isReal = true});
}

void UnpackFileManager::onZipFileLoaded(LoadRequest& request, const engine::Value& /*customParam*/) {
    const auto zip = std::make_shared<HeldFile<ZipLoadParam>>(request, "unPFInfo");
    if (!*zip || !(*zip)->checkRes()) {
        zip->giveBack(true);
        return onZipFileError(request);
    }
    // Writing the files may take seconds, so this runs in the background. No other code uses the members that
    // writeArchiveFiles() changes until it is done.
    engine::background::run([this, zip, address = request.url(), &archive = zipList[request.url()]] {
        const bool areFilesWritten = writeArchiveFiles(archive, **zip);
        engine::mainThread::post([this, zip, address, areFilesWritten] {
            zip->giveBack(true);
            if (areFilesWritten) return finishArchive(address);
            MessageBox::askToRetry([this](const engine::Value&) { loadNextArchive(); },
                                   LangDefine::diskFullTextId);
        });
    });
}

void UnpackFileManager::onZipFileError(LoadRequest& request) {
    // LoadManager must not retry, because this function does.
    LoadManager::getInstance().removeErrorMapUrl(request.url());
    if (--zipList[request.url()].remainingTries > 0) return loadNextArchive();
    engine::log::error("going on without the packaged archive {}", request.url());
    finishArchive(request.url());
}

bool UnpackFileManager::writeArchiveFiles(Archive& archive, const ZipLoadParam& zip) {
    while (!archive.targetPaths.empty()) {
        const auto [name, targetPath] = *archive.targetPaths.begin();
        const auto bytes = zip.getZipByte(name);
        if (const auto localPath = bytes ? localFilePath(targetPath) : std::nullopt) {
            if (LuaUtil::saveFileToLocale(*localPath, *bytes))
                replaceFileList.push_back(targetPath);
            else if (engine::files::hasFreeSpace(*localPath, static_cast<std::int64_t>(bytes->size())))
                haveAllWritesSucceeded = false;
            else
                return false;
        }
        archive.targetPaths.remove(name);
    }
    return true;
}

void UnpackFileManager::finishArchive(const std::string& address) {
    zipList.remove(address);
    showProgress();
    zipList.empty() ? MsgUtil::callFunc(EventNames::FILE_PACK_INIT) : loadNextArchive();
}

void UnpackFileManager::unpackEnd() {
    replaceFileList.clear();
    if (haveAllWritesSucceeded) LuaUtil::saveFileToLocale(CWebUpdateDefine::localeUnpackState(), "1", false);
}

std::optional<std::string> UnpackFileManager::getInlayFilePath(const std::string& resourcePath) const {
    return find(inLayFilePathDic, resourcePath);
}
std::optional<FileDecryptStruct> UnpackFileManager::getInlayFileDecryptStruct(
    const std::string& filePath) const {
    return find(inLayFileDecryptDic, filePath);
}

void UnpackFileManager::saveEncryptResToSd(const std::string& address, const std::string& url) const {
    FileLists& lists = FileLists::getInstance();
    const auto localPath = localFilePath(url);
    // Without the list of the local folder, the version of the copy couldn't be recorded.
    if (!localPath || !lists.localFileParam) return;
    const auto vo = engine::make<CWebUpdateVo>();
    vo->path(url);
    vo->md5(lists.getInlayFileVo(url)->md5());
    if (vo->md5().empty()) vo->md5(CWebUpdateVo::unlistedDigest);
    engine::background::run([&lists, localPath = *localPath, address, vo] {
        if (engine::files::exists(localPath)) return;
        std::string bytes = engine::readLocalFile(address);
        if (UrlManager::isEncryptUrl(address)) bytes = UrlManager::ResDecryptEx(std::move(bytes), vo->path());
        if (bytes.empty() || !LuaUtil::saveFileToLocale(localPath, bytes)) return;
        vo->size(static_cast<std::int64_t>(bytes.size()));
        lists.updateLocalFileParam(vo);
        lists.saveLocalListInBackground();
    });
}

}  // namespace client
