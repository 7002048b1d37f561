#include "client/resource/FileLists.h"

#include "client/core/Deployment.h"
#include "client/core/SignedFile.h"
#include "client/lua/LuaUtil.h"
#include "client/resource/CWebUpdateDefine.h"
#include "client/resource/UnpackFileManager.h"
#include "client/resource/UrlManager.h"
#include "engine/app/Clock.h"
#include "engine/app/Files.h"
#include "engine/core/Background.h"
#include "engine/core/Digest.h"
#include "engine/core/Encoding.h"
#include "engine/core/Error.h"
#include "engine/core/Json.h"
#include "engine/core/Log.h"
#include "engine/core/MainThread.h"
#include "engine/core/Number.h"
#include "engine/core/Text.h"
#include "engine/net/WebRequest.h"

#include <algorithm>
#include <utility>
#include <vector>

namespace client {
namespace {

/// Time between two requests for a newer list of files during play. A new list may reach the content server a
/// little later than the files in it.
constexpr double minSecondsBetweenListRequests = 5;
/// This is longer than the time above, because a list may have megabytes.
constexpr double minSecondsAfterUnusableList = 60;

bool isSignedByPublisher(std::string_view listText, std::int64_t version, std::string_view signature) {
    return SignedFile{"res", version, signature}.hasValidSignature(engine::sha256(listText));
}

void storeSignedList(std::string_view listText, std::int64_t version, const std::string& signature) {
    const std::string file = CWebUpdateDefine::localSignedListFile();
    const std::string text = fmt::format("{} {}\n{}", version, signature, listText);
    if (engine::files::exists(file) && engine::files::read(file) == text) return;
    LuaUtil::saveFileToLocale(file, text);
}

struct StoredList {
    std::shared_ptr<FileListLoadParam> fileList;  ///< null if there is no stored list that can be used
    std::int64_t version = 0;
};

/// `isUsable` gets the version and the signature of the stored list, and returns whether the caller can use
/// it. It is called first, because checking and parsing a list of several megabytes takes long.
template <class IsUsable>
StoredList readStoredList(IsUsable isUsable) {
    const std::string file = CWebUpdateDefine::localSignedListFile();
    if (!engine::files::exists(file)) return {};
    const std::string text = engine::files::read(file);
    const std::size_t headerEnd = std::min(text.find('\n'), text.size());
    const auto headerFields = engine::text::split(std::string_view(text).substr(0, headerEnd), " ");
    const std::string_view listText = std::string_view(text).substr(std::min(headerEnd + 1, text.size()));
    const auto version = engine::tryReadNumber<std::int64_t>(headerFields.front());
    if (version && !isUsable(*version, headerFields.back())) return {};
    if (!version || !isSignedByPublisher(listText, *version, headerFields.back())) {
        engine::log::error("{} isn't the publisher's list", file);
        return {};
    }
    auto fileList = engine::make<FileListLoadParam>();
    fileList->initFromText(std::string(listText), false);
    if (fileList->isBroken()) return {};
    return {fileList, *version};
}

std::shared_ptr<CWebUpdateVo> findEntry(const std::shared_ptr<FileListLoadParam>& fileList,
                                        const std::string& url) {
    const auto* entry = fileList ? fileList->list().find(url) : nullptr;
    return entry ? *entry : nullptr;
}

}  // namespace

FileLists& FileLists::getInstance() {
    static FileLists& instance = *new FileLists;
    return instance;
}

FileLists::FileLists() : auo(engine::make<CWebUpdateVo>()) {
    auo->size(-1);
}

std::shared_ptr<CWebUpdateVo> FileLists::getWebFileVo(const std::string& url) const {
    const auto entry = findEntry(webFileParam, url);
    return entry ? entry : auo;
}

std::shared_ptr<CWebUpdateVo> FileLists::getInlayFileVo(const std::string& url) const {
    const bool isReadableInPackage = !UnpackFileManager::getInstance().isInArchive(url);
    const auto entry = isReadableInPackage ? findEntry(inlayFileParam, url) : nullptr;
    return entry ? entry : auo;
}

std::shared_ptr<CWebUpdateVo> FileLists::getLocalFileVo(const std::string& url) const {
    const std::lock_guard lock(localListLock);
    const auto entry = findEntry(localFileParam, url);
    return entry && LuaUtil::checkLocalFileExists(url, false) ? entry : auo;
}

bool FileLists::isFileAllowed(const std::string& url, const std::string& md5, std::int32_t loadType,
                              bool isScriptFile) {
    if (!isScriptFile && !requiresSignedList()) return true;
    // The game shows pictures before it has loaded any list. They are checked with the list that the last
    // update has stored.
    if (requiresSignedList() && !webFileParam) useStoredDigests();
    std::vector<std::shared_ptr<CWebUpdateVo>> entries{findEntry(webFileParam, url),
                                                       findEntry(signedFileList, url)};
    if (!isScriptFile)
        entries.push_back(findEntry(newerFileList, url));  // scripts must all be of one version
    if (loadType == 1) {
        // The file in the local folder may be a copy of the packaged one.
        entries.push_back(findEntry(inlayFileParam, url));
        if (!requiresSignedList()) entries.push_back(getLocalFileVo(url));
    }
    std::erase_if(entries, [](const auto& vo) { return !vo || !vo->hasDigest(); });
    if (entries.empty()) return !isScriptFile || !requiresSignedList();
    return std::ranges::any_of(
        entries, [&](const auto& vo) { return engine::text::equalIgnoringCase(vo->md5(), md5); });
}

bool FileLists::requestNewerList() {
    using engine::WebRequest;
    const double now = engine::Clock::getInstance().realSeconds();
    if (!newerVersionRequest && !newerListRequest) {
        if (!requiresSignedList() || now < nextListRequestTime) return false;
        nextListRequestTime = now + minSecondsBetweenListRequests;
        newerVersionRequest =
            WebRequest::get(CWebUpdateDefine::serverVersionFile() + UrlManager::getNewTime(),
                            {.timeLimit = 10, .maxBytes = 1 << 20});
        return true;
    }
    if (!(newerVersionRequest ? newerVersionRequest : newerListRequest)->isDone()) return true;
    try {
        if (const auto finishedRequest = std::exchange(newerVersionRequest, nullptr)) {
            const engine::Json versionFile = engine::Json::read(finishedRequest->text());
            const std::int64_t publishedVersion = versionFile["res"].toInt64();
            if (publishedVersion <= std::max(newerResVersion, webResVersion)) return false;
            newerResVersion = publishedVersion;
            newerResSignature = versionFile["resSign"].toText();
            newerListRequest =
                WebRequest::get(CWebUpdateDefine::serverAllFile() + UrlManager::versionQuery(newerResVersion),
                                {.timeLimit = 20, .maxBytes = 64 << 20});
            return true;
        }
        const auto finishedRequest = std::exchange(newerListRequest, nullptr);
        const auto list = engine::make<FileListLoadParam>();
        list->initFromText(finishedRequest->bytes(), false);
        if (!isSignedByPublisher(finishedRequest->bytes(), newerResVersion, newerResSignature) ||
            list->isBroken())
            throw engine::FormatError("it isn't the publisher's list");
        newerFileList = list;
        return true;
    } catch (const engine::FormatError& error) {
        newerResVersion = 0;  // so that a later call requests the list again
        nextListRequestTime = now + minSecondsAfterUnusableList;
        engine::log::warn("no newer list: {}", error.what());
        return false;
    }
}

bool FileLists::requiresSignedList() {
    return !Deployment::getInstance().codePatchKey.empty();
}

void FileLists::setLocalFileList(const std::shared_ptr<FileListLoadParam>& list) {
    const std::lock_guard lock(localListLock);
    localFileParam = list;
}

void FileLists::setServerFileList(const std::shared_ptr<FileListLoadParam>& list, bool isForUpdate) {
    if (requiresSignedList()) {
        // The list must be signed, because it decides which scripts may run.
        if (!isSignedByPublisher(list->text(), webResVersion, webResSignature))
            throw engine::FormatError("it isn't the publisher's list of this version");
        if (isForUpdate) storeSignedList(list->text(), webResVersion, webResSignature);
    }
    if (list->isBroken()) throw engine::FormatError("it is no list of files");
    signedFileList = nullptr;
    (isForUpdate ? webFileParam : signedFileList) = list;
}

bool FileLists::useStoredList() {
    if (!requiresSignedList()) return false;
    // An attacker in the network could send an old signed list, to make the game use old scripts with known
    // faults. So an older version never replaces a newer one if the phone has all files of the newer one.
    const auto isNewer = [this](std::int64_t version) {
        return std::min(version, localResVersion) > webResVersion;
    };
    const StoredList storedList = readStoredList([&](std::int64_t version, std::string_view signature) {
        return isNewer(version) || (version == webResVersion && signature == webResSignature);
    });
    if (!storedList.fileList) return false;
    if (isNewer(storedList.version))
        engine::log::warn("version {} stays: the server's {} is older", storedList.version, webResVersion);
    webFileParam = storedList.fileList;
    signedFileList = nullptr;
    webResVersion = storedList.version;
    UrlManager::versionTimestamp = UrlManager::versionQuery(webResVersion);
    return true;
}

bool FileLists::useStoredDigests() {
    if (signedFileList) return true;
    const StoredList storedList = readStoredList([](std::int64_t, std::string_view) { return true; });
    if (!storedList.fileList) return false;
    signedFileList = storedList.fileList;
    signedResVersion = storedList.version;
    // Download addresses end with the version of the content. The stored list may be out of date, so its
    // version is only used while the server's version isn't known.
    if (webResVersion == 0) UrlManager::versionTimestamp = UrlManager::versionQuery(storedList.version);
    return true;
}

void FileLists::updateLocalFileParam(const std::shared_ptr<CWebUpdateVo>& entry) {
    const std::lock_guard lock(localListLock);
    if (!localFileParam) return;
    localFileParam->setAutpUpdateVo(entry);
    if (!entry->md5().empty()) hasUnflushedFiles = true;
}

bool FileLists::saveAllFilesToLocale() {
    const std::lock_guard saveGuard(saveLock);
    std::string text;
    {
        // Locked only while the text is built, so that other threads don't wait for the disk.
        const std::lock_guard lock(localListLock);
        if (!localFileParam) return true;
        text = localFileParam->genSaveString();
    }
    // The files must be on the disk before the list. Otherwise a power cut could leave empty files that are
    // listed as complete.
    if (hasUnflushedFiles.exchange(false)) engine::files::flushToDisk(UrlManager::ResourcesRootPath());
    return LuaUtil::saveFileToLocale(CWebUpdateDefine::localeAllFile(), text, false);
}

void FileLists::saveLocalListInBackground() {
    if (isListSaveScheduled.exchange(true)) return;
    engine::background::run([this] {
        isListSaveScheduled = false;  // reset first, so that a change during the saving starts another one
        saveAllFilesToLocale();
    });
}

void FileLists::clearDigest(const std::string& path) {
    const auto vo = engine::make<CWebUpdateVo>();
    vo->path(path);
    updateLocalFileParam(vo);
}

void FileLists::deleteLocalFile(const std::string& url) {
    clearDigest(url);
    saveLocalListInBackground();
    LuaUtil::deleteFile(UrlManager::ResourcesRootPath() + url);
}

bool FileLists::deleteFileIfDamaged(const std::string& url) {
    const auto localEntry = getLocalFileVo(url);
    if (localEntry->hasDigest() && localEntry->matchesFile(UrlManager::ResourcesRootPath() + url))
        return false;
    engine::log::error("the local copy of {} is spoilt", url);
    deleteLocalFile(url);
    return true;
}

void FileLists::SetVoLoadOver(const std::shared_ptr<CWebUpdateVo>& vo, std::string_view data) {
    // Computing the digest and writing the file may take longer than a frame.
    engine::background::run([this, vo, data = std::string(data)] {
        if (vo->hasDigest() && !engine::text::equalIgnoringCase(engine::toHex(engine::md5(data)), vo->md5()))
            return engine::log::warn("{} isn't kept: it isn't the published file", vo->path());
        if (LuaUtil::saveFileToLocale(UrlManager::ResourcesRootPath() + vo->path(), data))
            engine::mainThread::post([this, vo] { onFileStored(vo); });
    });
}

void FileLists::saveLocalResVersion() const {
    LuaUtil::saveFileToLocale(CWebUpdateDefine::localResVersionFile(), std::to_string(webResVersion), false);
}

void FileLists::addFileToDic(std::int32_t type, const std::string& path, const std::string& md5,
                             std::int64_t size, std::int16_t isModel, std::int16_t loadLv,
                             std::int32_t state) {
    const auto vo = engine::make<CWebUpdateVo>();
    vo->path(path);
    vo->md5(md5);
    vo->size(size);
    vo->isModel(isModel);
    vo->loadLv(loadLv);
    vo->state = state;
    if (type == 1)
        updateLocalFileParam(vo);
    else if (inlayFileParam)
        inlayFileParam->setAutpUpdateVo(vo);
}

}  // namespace client
