#include "client/update/CWebUpdateResMgr.h"

#include "client/config/LangDefine.h"
#include "client/core/EventsDefine.h"
#include "client/core/FrameTimerManager.h"
#include "client/lua/LuaUtil.h"
#include "client/resource/CWebUpdateDefine.h"
#include "client/resource/UnpackFileManager.h"
#include "client/resource/UrlManager.h"
#include "client/resource/holders/JsonLoadParam.h"
#include "client/resource/loader/LoadFileType.h"
#include "client/sdk/C_GameReported.h"
#include "client/ui/windows/MessageBox.h"
#include "client/update/CWebUpdateAppMgr.h"
#include "client/update/CWebUpdateBackMgr.h"
#include "client/update/CWebUpdateDown.h"
#include "client/update/CWebUpdateDown3.h"
#include "client/update/WebReqState.h"
#include "engine/app/Files.h"
#include "engine/app/Platform.h"
#include "engine/core/Background.h"
#include "engine/core/Error.h"
#include "engine/core/Log.h"
#include "engine/core/MainThread.h"
#include "engine/core/Number.h"

#include <algorithm>
#include <limits>
#include <utility>

namespace client {
namespace {

const std::string ownerTag = "AutoUpdate";

/// After so many automatic retries, the player is asked whether to try again.
constexpr std::int32_t maxAutomaticRetries = 2;

const engine::Json& jsonOf(const std::shared_ptr<LoadParam>& loadedFile) {
    const auto json = std::dynamic_pointer_cast<JsonLoadParam>(loadedFile);
    if (!json || !json->jsonObj().isObject()) throw engine::FormatError("it is no JSON object");
    return json->jsonObj();
}

std::shared_ptr<FileListLoadParam> fileListOf(const std::shared_ptr<LoadParam>& loadedFile) {
    const auto list = std::dynamic_pointer_cast<FileListLoadParam>(loadedFile);
    if (!list || list->isBroken()) throw engine::FormatError("it is no list of files");
    return list;
}

/// Reads a version from a local file. If the file is missing or empty, `version` stays as it is. If the text
/// isn't a number, `version` becomes 0.
void readLocalVersion(const std::string& path, std::int64_t& version) {
    engine::runGuarded(path, [&] {
        const std::string text = LuaUtil::ReadLocalFile(path).value_or("");
        if (!text.empty()) version = engine::tryReadNumber<std::int64_t>(text).value_or(0);
    });
}

/// Returns a positive integer from the version file, or `maxValue` if that is smaller. Returns `defaultValue`
/// if the file has no such number.
std::int32_t readPositiveSetting(const engine::Json& file, const char* key, std::int32_t defaultValue,
                                 std::int32_t maxValue = std::numeric_limits<std::int32_t>::max()) {
    const auto value = engine::tryReadNumber<std::int32_t>(file[key].toText());
    return value && *value > 0 ? std::min(*value, maxValue) : defaultValue;
}

}  // namespace

CWebUpdateResMgr& CWebUpdateResMgr::getInstance() {
    static CWebUpdateResMgr& instance = *new CWebUpdateResMgr;
    return instance;
}

void CWebUpdateResMgr::load(const FileToRead& fileToRead) {
    LoadManager& loader = LoadManager::getInstance();
    const auto onLoaded = [=, this, &loader](LoadRequest& request, const engine::Value&) {
        const auto loadedFile = loader.getResource(request, ownerTag);
        try {
            fileToRead.readLoadedFile(loadedFile);
        } catch (const engine::FormatError& error) {
            engine::log::error("{}: {}", fileToRead.address, error.what());
            loader.returnResource(loadedFile, ownerTag, true);
            return retry(fileToRead);
        }
        // The lists of files are used later, but the version files aren't needed any more.
        if (fileToRead.fileType == LoadFileType::JSON) loader.returnResource(loadedFile, ownerTag, true);
        (this->*fileToRead.nextStep)();
    };
    const auto onFailed = [=, this, &loader](LoadRequest& request) {
        loader.removeErrorMapUrl(request.url());  // so that LoadManager doesn't also try again
        // After a timeout, the player is asked at once, so that he needn't wait for another timeout.
        if (request.isTimeOut) automaticRetryCount = maxAutomaticRetries;
        retry(fileToRead);
    };
    LoadOptions options = fileToRead.options.withDefaults(300, 0, true);
    options.errorFun = onFailed;
    loader.Load(fileToRead.fileType, fileToRead.address, onLoaded, options);
}

void CWebUpdateResMgr::retry(FileToRead fileToRead) {
    if (--fileToRead.remainingTries > 0) return load(fileToRead);
    engine::log::error("the update can't read {}", fileToRead.address);
    if (fileToRead.onFailure) return fileToRead.onFailure();
    (this->*fileToRead.nextStep)();
}

/// While the server is switching to another version, its version file and list of files may not match.
void CWebUpdateResMgr::readServerFilesAgain() {
    if (++automaticRetryCount > maxAutomaticRetries) return askForRetry(LangDefine::updateFailedTextId);
    FrameTimerManager::getInstance().delayCall(1, [this](float) { onLoadWebVersion(); });
}

void CWebUpdateResMgr::askForRetry(std::int32_t textId) {
    automaticRetryCount = 0;
    // When the player answers, the server may have newer content. So its version file is read again.
    MessageBox{.des = LangDefine::getValue(textId),
               .onSubClick = [this](const engine::Value&) { onLoadWebVersion(); }}
        .open();
}

void CWebUpdateResMgr::checkWebUpdate() {
    isUpdateSkipped = false;
    begin();
}

void CWebUpdateResMgr::skipCheckUpdate() {
    engine::log::info("skipCheckUpdate");
    isUpdateSkipped = true;
    begin();
}

void CWebUpdateResMgr::begin() {
    fileLists.inlayResVersion = fileLists.webResVersion = inlayDllVersion = webDllVersion =
        fileLists.localResVersion = 0;
    fileLists.isUpdateEnd = 0;
    fileLists.fileVersionLoaded = false;
    curLoadedSize = 0;
    automaticRetryCount = 0;
    LoadManager::getInstance().clearError();
    engine::log::info("update: serverRes {}", UrlManager::serverRes());
    if (UrlManager::serverRes()) return FileLists::requiresSignedList() ? onLoadWebVersion() : checkEnd();

    engine::background::run(
        [folder = UrlManager::ResourcesRootPath()] { engine::files::removeAbandonedTemporaryFiles(folder); });
    // Creates these files if they are missing, as at the first start. Existing files stay as they are.
    for (const std::string& file :
         {CWebUpdateDefine::localResVersionFile(), CWebUpdateDefine::localAppVersionFile(),
          CWebUpdateDefine::localDllVersionFile()})
        LuaUtil::saveFileToLocale(file, "0", true);
    LuaUtil::saveFileToLocale(CWebUpdateDefine::localeAllFile(), "", true);

    load({.fileType = LoadFileType::JSON,
          .address = CWebUpdateDefine::inlayVersionFile(),
          .readLoadedFile =
              [this](const auto& loadedFile) {
                  const engine::Json& versions = jsonOf(loadedFile);
                  fileLists.inlayResVersion = versions["res"].toInt64();
                  inlayDllVersion = versions["dll"].toInt64();
                  inlayAppVersion = versions["app"].toInt64();
              },
          .nextStep = &CWebUpdateResMgr::onLocalVersionLoaded});
}

void CWebUpdateResMgr::onLocalVersionLoaded() {
    readLocalVersion(CWebUpdateDefine::localResVersionFile(), fileLists.localResVersion);
    readLocalVersion(CWebUpdateDefine::localDllVersionFile(), localDllVersion);
    readLocalVersion(CWebUpdateDefine::localAppVersionFile(), localAppVersion);
    isUpdateSkipped ? inlayResFileLoaded() : onLoadWebVersion();
}

void CWebUpdateResMgr::onLoadWebVersion() {
    load({.fileType = LoadFileType::JSON,
          .address = CWebUpdateDefine::serverVersionFile(),
          .options = versionFileOptions(),
          .readLoadedFile =
              [this](const auto& loadedFile) {
                  const engine::Json& file = jsonOf(loadedFile);
                  const std::int64_t resVersion = file["res"].toInt64();
                  const std::int64_t dllVersion = file["dll"].toInt64();
                  webAppVersion = file["app"].toInt64(webAppVersion);
                  fileLists.webResVersion = resVersion;
                  webDllVersion = dllVersion;
                  webAppSignature = file["appSign"].toText();
                  fileLists.webResSignature = file["resSign"].toText();
                  CWebUpdateDown::BufferSize = readPositiveSetting(file, "BufferSize", 2048, 1 << 20);
                  CWebUpdateDown3::AppBufferSize = readPositiveSetting(file, "AppBufferSize", 4096, 1 << 20);
                  timeout = readPositiveSetting(file, "timeout", 20000);
                  ReadWriteTimeout = readPositiveSetting(file, "ReadWriteTimeout", 20000);
                  isRedownload = file["isRedownload"].toText() == "1";
                  CWebUpdateBackMgr::getInstance().setLimitSpeed(
                      readPositiveSetting(file, "downloadSpeed", 0));
                  if (engine::isApple()) CWebUpdateDefine::serverIosAppUrl = file["iosAppUrl"].toText();
              },
          .nextStep = &CWebUpdateResMgr::checkApp,
          .onFailure = [this] { readServerFilesAgain(); },
          .remainingTries = 1});
}

void CWebUpdateResMgr::checkApp() {
    engine::log::info("versions packaged, local, published: res {} {} {}, dll {} {} {}, app {} {} {}",
                      fileLists.inlayResVersion, fileLists.localResVersion, fileLists.webResVersion,
                      inlayDllVersion, localDllVersion, webDllVersion, inlayAppVersion, localAppVersion,
                      webAppVersion);
    UrlManager::versionTimestamp = UrlManager::versionQuery(fileLists.webResVersion);
    if (isUpdateSkipped || UrlManager::serverRes()) return serverAllFileLoaded();
    engine::make<CWebUpdateAppMgr>()->Check({this, &CWebUpdateResMgr::inlayResFileLoaded});
}

void CWebUpdateResMgr::inlayResFileLoaded() {
    // If some mandatory files couldn't be downloaded, the update runs this step again. The lists of the
    // package and of the local folder are still valid then.
    if (fileLists.localFileParam) return onLocalFileListLoaded();
    load({.fileType = LoadFileType::FILE_LIST,
          .address = CWebUpdateDefine::inlayFileList(),
          .readLoadedFile =
              [this](const auto& loadedFile) { fileLists.inlayFileParam = fileListOf(loadedFile); },
          .nextStep = &CWebUpdateResMgr::onInlayFileListLoaded});
}

void CWebUpdateResMgr::onInlayFileListLoaded() {
    load({.fileType = LoadFileType::FILE_LIST,
          .address = "file://" + CWebUpdateDefine::localeAllFile(),
          .readLoadedFile =
              [this](const auto& loadedFile) { fileLists.setLocalFileList(fileListOf(loadedFile)); },
          .nextStep = &CWebUpdateResMgr::onLocalFileListLoaded,
          .onFailure =
              [this] {
                  // The stored list can't be read. Downloaded files are added to an empty one.
                  fileLists.setLocalFileList(engine::make<FileListLoadParam>());
                  onLocalFileListLoaded();
              }});
}

void CWebUpdateResMgr::onLocalFileListLoaded() {
    UnpackFileManager& unpackManager = UnpackFileManager::getInstance();
    if (unpackManager.replaceFileList.empty()) return onUnpackedFilesAddedToList();
    for (const std::string& path : unpackManager.replaceFileList)
        if (const auto* vo = fileLists.inlayFileParam ? fileLists.inlayFileParam->list().find(path) : nullptr)
            fileLists.updateLocalFileParam(*vo);
    // Saving the list may take seconds, because all unpacked files must be on the disk first.
    engine::background::run([this, &unpackManager] {
        const bool isSaved = fileLists.saveAllFilesToLocale();
        engine::mainThread::post([this, &unpackManager, isSaved] {
            if (isSaved) unpackManager.unpackEnd();
            onUnpackedFilesAddedToList();
        });
    });
}

void CWebUpdateResMgr::onUnpackedFilesAddedToList() {
    if (!isUpdateSkipped) return serverAllFileLoaded();
    if (!FileLists::requiresSignedList()) return checkEnd();
    // At the first start, no list is stored yet, so the server's list is loaded.
    if (!fileLists.useStoredDigests()) return onLoadWebVersion();
    if (fileLists.signedResVersion == fileLists.localResVersion) return checkEnd();
    // An update was interrupted, so scripts may be missing. The server may no longer have their version, so
    // the newest version is downloaded.
    isUpdateSkipped = false;
    onLoadWebVersion();
}

void CWebUpdateResMgr::serverAllFileLoaded() {
    // If this step runs again, the old list must leave the cache, or LoadManager would use it again.
    fileLists.fileVersionLoaded = false;
    LoadManager::getInstance().returnResource(std::exchange(fileLists.webFileParam, nullptr), ownerTag, true);
    const bool mustUpdateContent = !isUpdateSkipped && !UrlManager::serverRes();
    // Usually the server still has the version of the last start. Then the stored list is used, because the
    // list of a large game has several megabytes.
    if (mustUpdateContent && fileLists.useStoredList()) return onServerAllFileLoaded();
    load({.fileType = LoadFileType::FILE_LIST,
          .address = CWebUpdateDefine::serverAllFile(),
          .options = {.timestamp = 2},
          .readLoadedFile =
              [this, mustUpdateContent](const auto& loadedFile) {
                  fileLists.setServerFileList(std::dynamic_pointer_cast<FileListLoadParam>(loadedFile),
                                              mustUpdateContent);
              },
          .nextStep = &CWebUpdateResMgr::onServerAllFileLoaded,
          .onFailure = [this] { readServerFilesAgain(); },
          .remainingTries = 1});
}

void CWebUpdateResMgr::onServerAllFileLoaded() {
    // webFileParam is null if this run doesn't update the content. Then no files need to be compared.
    if (!fileLists.webFileParam) {
        fileLists.webResVersion = 0;
        return checkEnd();
    }
    std::vector<FileEntryPair> files;
    for (const auto& [path, vo] : fileLists.webFileParam->list()) files.push_back({vo, nullptr});
    // Checking whether thousands of files exist takes longer than a frame.
    engine::background::run([this, files = std::move(files)]() mutable {
        for (auto& [publishedFile, storedFile] : files)
            storedFile = fileLists.getLocalFileVo(publishedFile->path());
        engine::mainThread::post([this, files = std::move(files)] { onLocalFilesChecked(files); });
    });
}

void CWebUpdateResMgr::onLocalFilesChecked(const std::vector<FileEntryPair>& files) {
    fileLists.fileVersionLoaded = true;
    // The files are compared even if the versions are equal, because the stored version may not match the
    // local files: an update may have been interrupted, or an attacker in the network may have forged the
    // server's answer.
    compareLists(files);
    // Without this call, the login would show older sprites from the package.
    LoadManager::getInstance().removeOlderCopiesFromCache();
    const bool isUpToDate = fileLists.localResVersion == fileLists.webResVersion && hotfixList.empty() &&
                            CWebUpdateBackMgr::getInstance().isUpdatingBgOver;
    isUpToDate && !isRefreshTick ? checkEnd() : checkHotfix();
}

void CWebUpdateResMgr::compareLists(const std::vector<FileEntryPair>& files) {
    clearHotfixData();
    std::vector<std::shared_ptr<CWebUpdateVo>> updateList;
    std::vector<std::string> outdatedPaths;
    std::vector<std::string> unneededCopies;  // the package has the same files
    hotfixSize = curLoadedSize;
    for (const auto& [publishedFile, storedFile] : files) {
        const std::string& path = publishedFile->path();
        const bool isStored = !storedFile->path().empty();
        // If a file has no digest, only a new version of the whole content shows that the file may have
        // changed.
        const bool canCompareDigests =
            !publishedFile->md5().empty() || fileLists.localResVersion == fileLists.webResVersion;
        if (isStored && canCompareDigests && storedFile->md5() == publishedFile->md5()) continue;
        if (isStored && !storedFile->md5().empty()) outdatedPaths.push_back(path);
        if (const std::string& packagedDigest = fileLists.getInlayFileVo(path)->md5();
            !packagedDigest.empty() && packagedDigest == publishedFile->md5()) {
            if (isStored) unneededCopies.push_back(UrlManager::ResourcesRootPath() + path);
            continue;
        }
        if (publishedFile->isModel() == CWebUpdateVo::mandatory) {
            hotfixList.push_back(publishedFile);
            hotfixSize += publishedFile->size();
        } else {
            updateList.push_back(publishedFile);
        }
    }
    // Deletes the digests of outdated files from the saved list before these files are replaced. If the
    // client is killed meanwhile, the next start would otherwise mistake a replaced file for the old one.
    for (const std::string& path : outdatedPaths) fileLists.clearDigest(path);
    if (!outdatedPaths.empty()) fileLists.saveAllFilesToLocale();
    engine::background::run([files = std::move(unneededCopies)] {
        for (const std::string& file : files) {
            removeBlockingFiles(file);
            engine::files::remove(file);
        }
    });
    std::ranges::stable_sort(updateList, {}, [](const auto& vo) { return vo->loadLv(); });
    CWebUpdateBackMgr& backgroundManager = CWebUpdateBackMgr::getInstance();
    backgroundManager.init(updateList);
    engine::log::info("update: {} mandatory files of {} bytes, {} others of {} bytes", hotfixList.size(),
                      hotfixSize, updateList.size(), backgroundManager.m_totalSize);
}

void CWebUpdateResMgr::checkEnd() {
    engine::log::info("checkEnd");
    fileLists.fileVersionLoaded = true;
    fileLists.isUpdateEnd = 1;
    clearHotfixData();
    deleteOldStartupFiles();
    LoadManager::getInstance().removeOlderCopiesFromCache();
    LoadManager::getInstance().onCheckDispose(true);
    C_GameReported::Instance().reportedDataV2(ReportedTypeV2::update_download_complete);
    MsgUtil::callFunc(EventsDefine::UPDATE_END);
}

/// Startup resources are needed before the lists are loaded. Until then, their copies in the local folder are
/// used, if there are any. So a local copy that is older than the one in the package must be deleted.
void CWebUpdateResMgr::deleteOldStartupFiles() {
    if (!fileLists.inlayFileParam) return;
    for (const auto& [path, vo] : fileLists.inlayFileParam->list())
        if (UrlManager::isStartupResource(path) && LuaUtil::checkLocalFileExists(path, false) &&
            UrlManager::isNewestFileInInlay(path) == 0)
            engine::runGuarded(path, [this, &path = path] { fileLists.deleteLocalFile(path); });
}

}  // namespace client
