// This file has the functions of CWebUpdateResMgr that download the mandatory files. Several downloads run at
// the same time. Each starts the next one from its own thread, so that no download has to wait for the next
// frame.

#include "client/config/LangDefine.h"
#include "client/core/FrameTimerManager.h"
#include "client/core/GlobalVar.h"
#include "client/lua/LuaUtil.h"
#include "client/resource/UrlManager.h"
#include "client/sdk/C_GameReported.h"
#include "client/sdk/SDKInfo.h"
#include "client/ui/windows/LoadingScreenData.h"
#include "client/ui/windows/MessageBox.h"
#include "client/update/CWebUpdateBackMgr.h"
#include "client/update/CWebUpdateDown2.h"
#include "client/update/CWebUpdateResMgr.h"
#include "client/update/WebReqState.h"
#include "engine/app/Application.h"
#include "engine/core/Background.h"
#include "engine/core/Log.h"
#include "engine/core/MainThread.h"
#include "engine/core/Text.h"

#include <algorithm>
#include <iterator>
#include <utility>

namespace client {
namespace {

constexpr std::size_t MAX_HTTPHELPERS_NUM = 5;
constexpr std::int32_t errorDownCountMax = 3;
/// If this many files in a row couldn't be downloaded, the server counts as unreachable. Otherwise, the
/// player could wait for hours until thousands of other files have failed, too. The limit is above the number
/// of parallel downloads, because all of these fail when a phone changes its network, although the next
/// downloads succeed.
constexpr std::int32_t maxFailedFilesInARow = MAX_HTTPHELPERS_NUM + 1;

constexpr std::int32_t downloadQuestionTextId = 3;  // "{1}" is the size of the download

void showHotfixProgress(std::int64_t totalSize, std::int64_t receivedSize, const std::string& text) {
    LoadingScreenData::show(totalSize, receivedSize, text, LoadingScreenData::LOADING_HOTFIX);
}

}  // namespace

void CWebUpdateResMgr::checkHotfix() {
    // If the download is tried again, the player has already agreed to it.
    if (isRefreshTick) return hotfixList.empty() ? HotfixFinish() : BeginLoadFile();
    C_GameReported::Instance().reportedDataV2(
        ReportedTypeV2::update_done,
        engine::Json::Members{{"generic_enum", hotfixList.empty() ? "none" : "hot"}});
    if (hotfixList.empty()) return HotfixFinish();
    refreshProgress(0);
    if (SDKInfo::isWifi()) return onContinueDown();
    MessageBox{.des = engine::text::replaceAll(LangDefine::getValue(downloadQuestionTextId), "{1}",
                                               LuaUtil::toSizeM(hotfixSize, false) + "MB"),
               .type = MessageBox::question,
               .onSubClick = [this](const engine::Value&) { onContinueDown(); },
               .onCancelClick = [](const engine::Value&) { engine::Application::getInstance().quit(); }}
        .open();
}

void CWebUpdateResMgr::onContinueDown() {
    C_GameReported::Instance().reportedDataV2(ReportedTypeV2::update_download);
    isRefreshTick = true;
    FrameTimerManager::getInstance().addDelay("HOTFIX_LOAD", 0.1f,
                                              {this, &CWebUpdateResMgr::refreshProgress});
    BeginLoadFile();
}

void CWebUpdateResMgr::BeginLoadFile() {
    const std::lock_guard lock(hotfixLock);
    if (GlobalVar::isAppQuit) return;
    // On a slow disk, new downloads wait until earlier files are checked and stored.
    while (httpHelpers.size() < MAX_HTTPHELPERS_NUM && downloadsBeingStored.size() < MAX_HTTPHELPERS_NUM) {
        if (!downloadsToRetry.empty()) {
            httpHelpers.push_back(downloadsToRetry.back());
            downloadsToRetry.pop_back();
        } else if (currentLoadIndex < hotfixList.size()) {
            loadServerFile(hotfixList[currentLoadIndex++]);
        } else {
            break;
        }
        httpHelpers.back()->AsyDownLoad();
    }
    if (httpHelpers.empty() && downloadsBeingStored.empty())
        engine::mainThread::post([this] { HotfixErrorCheck(); });
}

void CWebUpdateResMgr::loadServerFile(const std::shared_ptr<CWebUpdateVo>& vo) {
    using DownloadCallback = CWebUpdateDown2::HttpCompleteDelegate;
    httpHelpers.push_back(
        engine::make<CWebUpdateDown2>(UrlManager::GetServerFilePath(vo->path()), vo,
                                      DownloadCallback(this, &CWebUpdateResMgr::onAllBytesReceived),
                                      DownloadCallback(this, &CWebUpdateResMgr::onLoadComplete),
                                      DownloadCallback(this, &CWebUpdateResMgr::onLoadError)));
}

void CWebUpdateResMgr::clearhttpHelper(const Down& download) {
    std::erase(httpHelpers, download);
    std::erase(downloadsBeingStored, download);
}

void CWebUpdateResMgr::onAllBytesReceived(const Down& download) {
    const std::lock_guard lock(hotfixLock);
    clearhttpHelper(download);
    downloadsBeingStored.push_back(download);
    BeginLoadFile();
}

void CWebUpdateResMgr::onLoadComplete(const Down& download) {
    const std::shared_ptr<CWebUpdateVo>& vo = download->param;
    fileLists.updateLocalFileParam(vo);
    bool mustSaveList = false;
    {
        const std::lock_guard lock(hotfixLock);
        errorDownCount = failedFileCountInARow = 0;
        isServerUnresponsive = false;
        curLoadedSize += vo->size();
        mustSaveList = ++unsavedEntryCount >= fileLists.SAVE_INTERVAL;
        if (mustSaveList) unsavedEntryCount = 0;
        clearhttpHelper(download);
        BeginLoadFile();
    }
    // If another thread is still saving the list, this thread doesn't wait. The list is saved again later.
    if (!mustSaveList || isSavingList.exchange(true)) return;
    fileLists.saveAllFilesToLocale();
    isSavingList = false;
}

void CWebUpdateResMgr::onLoadError(const Down& download) {
    const std::lock_guard lock(hotfixLock);
    clearhttpHelper(download);
    // After a timeout, the file isn't tried again in this pass, because the next try could take as long.
    if (++errorDownCount < errorDownCountMax && !download->hasTimedOut) {
        downloadsToRetry.push_back(download);
    } else {
        errorDownCount = 0;
        errorList.push_back(download->param);
        if (++failedFileCountInARow >= maxFailedFilesInARow) {
            isServerUnresponsive = download->hasTimedOut;
            while (currentLoadIndex < hotfixList.size()) errorList.push_back(hotfixList[currentLoadIndex++]);
        }
    }
    BeginLoadFile();
}

void CWebUpdateResMgr::HotfixErrorCheck() {
    engine::log::info("update: {} mandatory files are missing", errorList.size());
    if (errorList.empty()) return HotfixFinish();
    failedFileCountInARow = 0;
    for (const auto& vo : errorList)
        if (const auto textId =
                storageProblemTextId(UrlManager::ResourcesRootPath() + vo->path(), vo->size()))
            return askForRetry(*textId);
    std::exchange(isServerUnresponsive, false) ? askForRetry(LangDefine::updateFailedTextId)
                                               : readServerFilesAgain();
}

void CWebUpdateResMgr::HotfixFinish() {
    if (std::exchange(isRefreshTick, false)) {
        FrameTimerManager::getInstance().removeCallback({this, &CWebUpdateResMgr::refreshProgress});
        showHotfixProgress(1, 1, LangDefine::getValue(LangDefine::updateProgressTextId));
    }
    fileLists.localResVersion = fileLists.webResVersion;
    // If all files have digests, the new version number is stored before the optional files are downloaded.
    // The next start then compares digests to find the outdated files. Outdated files without digests are
    // only found while the old version number is stored.
    const bool allFilesHaveDigests = std::ranges::none_of(
        fileLists.webFileParam->list(), [](const auto& entry) { return entry.second->md5().empty(); });
    // This runs in the background, because writing the last files to the disk may take some time.
    engine::background::run([this, allFilesHaveDigests] {
        const bool isSaved = fileLists.saveAllFilesToLocale();
        engine::mainThread::post([this, isSaved, allFilesHaveDigests] {
            // If the list of local files couldn't be saved, the next start might not notice that files are
            // missing. So the version isn't stored then.
            if (isSaved && (allFilesHaveDigests || CWebUpdateBackMgr::getInstance().isUpdatingBgOver))
                fileLists.saveLocalResVersion();
            checkEnd();
        });
    });
}

void CWebUpdateResMgr::clearHotfixData() {
    hotfixList.clear();
    errorList.clear();
    hotfixSize = 0;
    currentLoadIndex = 0;
    errorDownCount = 0;
}

void CWebUpdateResMgr::refreshProgress(float /*deltaTime*/) {
    std::int64_t receivedSize = 0;
    {
        const std::lock_guard lock(hotfixLock);
        receivedSize = curLoadedSize;
        for (const auto* downloads : {&httpHelpers, &downloadsToRetry, &downloadsBeingStored})
            for (const Down& download : *downloads) receivedSize += download->curSize();
    }
    showHotfixProgress(hotfixSize, receivedSize,
                       LangDefine::getValue(LangDefine::updateProgressTextId) + "(" +
                           LuaUtil::toSizeM(receivedSize, false) + "MB/" +
                           LuaUtil::toSizeM(hotfixSize, false) + "MB)");
}

}  // namespace client
