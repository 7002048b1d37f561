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

void showHotfixProgress(std::int64_t all, std::int64_t done, const std::string& text) {
    LoadingScreenData::show(all, done, text, LoadingScreenData::LOADING_HOTFIX);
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
    MessageBox{.des = engine::text::replaceAll(LangDefine::getValue(3), "{1}",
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
    while (httpHelpers.size() < MAX_HTTPHELPERS_NUM && storing.size() < MAX_HTTPHELPERS_NUM) {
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
    if (httpHelpers.empty() && storing.empty()) engine::mainThread::post([this] { HotfixErrorCheck(); });
}

void CWebUpdateResMgr::loadServerFile(const std::shared_ptr<CWebUpdateVo>& tmpVo) {
    using Answer = CWebUpdateDown2::HttpCompleteDelegate;
    httpHelpers.push_back(engine::make<CWebUpdateDown2>(UrlManager::GetServerFilePath(tmpVo->path()), tmpVo,
                                                        Answer(this, &CWebUpdateResMgr::onAllBytesReceived),
                                                        Answer(this, &CWebUpdateResMgr::onLoadComplete),
                                                        Answer(this, &CWebUpdateResMgr::onLoadError)));
}

void CWebUpdateResMgr::clearhttpHelper(const Down& c) {
    std::erase(httpHelpers, c);
    std::erase(storing, c);
}

void CWebUpdateResMgr::onAllBytesReceived(const Down& cWebUD2) {
    const std::lock_guard lock(hotfixLock);
    clearhttpHelper(cWebUD2);
    storing.push_back(cWebUD2);
    BeginLoadFile();
}

void CWebUpdateResMgr::onLoadComplete(const Down& cWebUD2) {
    const std::shared_ptr<CWebUpdateVo>& vo = cWebUD2->param;
    lists.updateLocalFileParam(vo);
    bool mustSaveList = false;
    {
        const std::lock_guard lock(hotfixLock);
        errorDownCount = failedFileCountInARow = 0;
        isServerUnresponsive = false;
        curLoadedSize += vo->size();
        mustSaveList = ++unsavedEntryCount >= lists.SAVE_INTERVAL;
        if (mustSaveList) unsavedEntryCount = 0;
        clearhttpHelper(cWebUD2);
        BeginLoadFile();
    }
    // If another thread is still saving the list, this thread doesn't wait. The list is saved again later.
    if (!mustSaveList || isSavingList.exchange(true)) return;
    lists.saveAllFilesToLocale();
    isSavingList = false;
}

void CWebUpdateResMgr::onLoadError(const Down& cWebUD2) {
    const std::lock_guard lock(hotfixLock);
    clearhttpHelper(cWebUD2);
    // After a timeout, the file isn't tried again in this pass, because the next try could take as long.
    if (++errorDownCount < errorDownCountMax && !cWebUD2->hasTimedOut) {
        downloadsToRetry.push_back(cWebUD2);
    } else {
        errorDownCount = 0;
        errorList.push_back(cWebUD2->param);
        if (++failedFileCountInARow >= maxFailedFilesInARow) {
            isServerUnresponsive = cWebUD2->hasTimedOut;
            while (currentLoadIndex < hotfixList.size()) errorList.push_back(hotfixList[currentLoadIndex++]);
        }
    }
    BeginLoadFile();
}

void CWebUpdateResMgr::HotfixErrorCheck() {
    engine::log::plain("update: {} mandatory files are missing", errorList.size());
    if (errorList.empty()) return HotfixFinish();
    failedFileCountInARow = 0;
    for (const auto& vo : errorList)
        if (const auto text = storageProblemTextId(UrlManager::ResourcesRootPath() + vo->path(), vo->size()))
            return askForRetry(*text);
    std::exchange(isServerUnresponsive, false) ? askForRetry(LangDefine::updateFailedTextId)
                                               : readServerFilesAgain();
}

void CWebUpdateResMgr::HotfixFinish() {
    if (std::exchange(isRefreshTick, false)) {
        FrameTimerManager::getInstance().removeCallback({this, &CWebUpdateResMgr::refreshProgress});
        showHotfixProgress(1, 1, LangDefine::getValue(12));
    }
    lists.localResVersion = lists.webResVersion;
    // If all files have digests, the new version number is stored before the optional files are downloaded.
    // The next start then compares digests to find the outdated files. Outdated files without digests are
    // only found while the old version number is stored.
    const bool allFilesHaveDigests = std::ranges::none_of(
        lists.webFileParam->list(), [](const auto& entry) { return entry.second->md5().empty(); });
    // This runs in the background, because writing the last files to the disk may take some time.
    engine::background::run([this, allFilesHaveDigests] {
        const bool isSaved = lists.saveAllFilesToLocale();
        engine::mainThread::post([this, isSaved, allFilesHaveDigests] {
            // If the list of local files couldn't be saved, the next start might not notice that files are
            // missing. So the version isn't stored then.
            if (isSaved && (allFilesHaveDigests || CWebUpdateBackMgr::getInstance().isUpdatingBgOver))
                lists.saveLocalResVersion();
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
    std::int64_t done = 0;
    {
        const std::lock_guard lock(hotfixLock);
        done = curLoadedSize;
        for (const auto* downloads : {&httpHelpers, &downloadsToRetry, &storing})
            for (const Down& download : *downloads) done += download->curSize();
    }
    showHotfixProgress(hotfixSize, done,
                       LangDefine::getValue(12) + "(" + LuaUtil::toSizeM(done, false) + "MB/" +
                           LuaUtil::toSizeM(hotfixSize, false) + "MB)");
}

}  // namespace client
