#include "client/update/CWebUpdateBackMgr.h"

#include "client/config/LangDefine.h"
#include "client/core/EventsDefine.h"
#include "client/core/FrameTimerManager.h"
#include "client/core/GlobalVar.h"
#include "client/core/ServerConfig.h"
#include "client/lua/LuaUtil.h"
#include "client/resource/FileLists.h"
#include "client/resource/UrlManager.h"
#include "client/sdk/EnvConfig.h"
#include "client/sdk/SDKInfo.h"
#include "client/start/GameEnter.h"
#include "client/ui/windows/MessageBox.h"
#include "client/update/CWebUpdateDown.h"
#include "client/update/WebReqState.h"
#include "engine/app/Platform.h"
#include "engine/core/Background.h"
#include "engine/core/Log.h"
#include "engine/core/MainThread.h"
#include "engine/core/Text.h"
#include "engine/net/Network.h"

#include <algorithm>
#include <utility>

namespace client {
namespace {

using engine::network::Reachability;

constexpr float intervalTime = 5;  // seconds between two downloads
constexpr float limitFps = 15;     // frames per second below which downloads wait
// After a file with more bytes than this, the list of local files is saved at once.
constexpr std::int64_t M_SAVESIZE = 10 << 20;

// The questions before mobile data is used, and the buttons below them.
constexpr std::int32_t startOnMobileDataTextId = 42;  // "{1}" is the size of the download
constexpr std::int32_t continueOnMobileDataTextId = 45;
constexpr std::int32_t downloadNowTextId = 44;
constexpr std::int32_t downloadLaterTextId = 43;

/// Returns the kind of network that leads to the content server. The server's name may have a port:
/// "content.example:8091".
Reachability reachability() {
    const std::string& server = ServerConfig::cdn_server;
    return engine::network::reachability(server.substr(0, server.find(':')));
}

/// Returns true if mobile data may be used without asking the player. Only Apple's devices may do this, and
/// only if the centre server allows it. That permission is stored in `enableHDR`, despite its name.
bool mayUseMobileData() {
    return EnvConfig::Instance().enableHDR == 1 && (engine::platform() == engine::Platform::iphone ||
                                                    engine::platform() == engine::Platform::macosPlayer);
}

}  // namespace

CWebUpdateBackMgr& CWebUpdateBackMgr::getInstance() {
    static CWebUpdateBackMgr& instance = *new CWebUpdateBackMgr;
    return instance;
}

CWebUpdateBackMgr::CWebUpdateBackMgr() {
    FileLists::getInstance().onFileStored = {this, &CWebUpdateBackMgr::onFileStored};
}

void CWebUpdateBackMgr::init(const std::vector<Entry>& updateList) {
    currentUpdateDic.clear();
    m_totalSize = m_hasSize = 0;
    for (const Entry& vo : updateList) {
        currentUpdateDic.set(vo->path(), vo);
        m_totalSize += vo->size();
    }
    currentUpdateList = updateList;
    currentIndex = 0;
    m_errorDownDic.clear();
    m_isLoading = false;
    mayStoreVersion = true;
    isUpdatingBgOver = false;
    if (updateList.empty()) return SetUpdateOverState();
    MsgUtil::addEventListener(EventsDefine::NETWORK_CHANGE, {this, &CWebUpdateBackMgr::onNetworkChange});
}

void CWebUpdateBackMgr::SetUpdateOverState() {
    engine::log::info("SetUpdateOverState ");
    m_isLoading = false;
    isUpdatingBgOver = true;
    MsgUtil::removeEventListener(EventsDefine::NETWORK_CHANGE, {this, &CWebUpdateBackMgr::onNetworkChange});
}

void CWebUpdateBackMgr::checkWebBackState() {
    isBeganCheck = true;
    const Reachability network = reachability();
    engine::log::info("checkWebBackState over:{} wifi:{} network:{}", isUpdatingBgOver, SDKInfo::isWifi(),
                      static_cast<int>(network));
    if (isUpdatingBgOver) return FileLists::getInstance().saveLocalListInBackground();
    if (currentUpdateList.empty() || network == Reachability::none) return stopLoad();
    if (network == Reachability::local) return startLoad();
    askPlayerOrStartDownload(engine::text::replaceAll(LangDefine::getValue(startOnMobileDataTextId), "{1}",
                                                      LuaUtil::toSizeM(m_totalSize, false) + "MB"));
}

void CWebUpdateBackMgr::onNetworkChange(const engine::Value& /*eventData*/) {
    if (!isBeganCheck) return;
    const Reachability network = reachability();
    engine::log::info("onNetworkChange wifi:{} network:{}", SDKInfo::isWifi(), static_cast<int>(network));
    if (SDKInfo::isWifi()) {
        if (network == Reachability::local) startLoad();
        return;
    }
    stopLoad();
    askPlayerOrStartDownload(LangDefine::getValue(continueOnMobileDataTextId));
}

void CWebUpdateBackMgr::askPlayerOrStartDownload(std::string question) {
    if (mayUseMobileData()) return startLoad();
    MessageBox{.des = std::move(question),
               .type = MessageBox::question,
               .onSubClick = {this, &CWebUpdateBackMgr::onContinueDown},
               .onCancelClick = {this, &CWebUpdateBackMgr::onCancel},
               .subName = LangDefine::getValue(downloadNowTextId),
               .cancelName = LangDefine::getValue(downloadLaterTextId)}
        .open();
}

void CWebUpdateBackMgr::onContinueDown(const engine::Value& /*box*/) {
    startLoad();
}
void CWebUpdateBackMgr::onCancel(const engine::Value& /*box*/) {
    stopLoad();
}

void CWebUpdateBackMgr::startLoad() {
    if (std::exchange(m_isLoading, true)) return;
    beginUpdate(0);
}

void CWebUpdateBackMgr::stopLoad() {
    m_isLoading = false;
    DownloadCalcOver();
    engine::log::info("background download: stopped, {} of {} bytes", m_hasSize, m_totalSize);
}

void CWebUpdateBackMgr::beginUpdate(float /*elapsed*/) {
    FrameTimerManager& timers = FrameTimerManager::getInstance();
    while (m_isLoading && !help && !isDownloadPassEnding && !GlobalVar::isAppQuit) {
        if (GameEnter::fps < limitFps)
            return timers.addDelay("URM_BEGIN_UPDATE", 1, {this, &CWebUpdateBackMgr::beginUpdate},
                                   {.repeat = 1});
        if (currentIndex >= currentUpdateList.size()) {
            isDownloadPassEnding = true;
            return timers.addDelay("BACK_DOWN_FINISH", 0.01f, {this, &CWebUpdateBackMgr::DownAssetFinish},
                                   {.repeat = 1});
        }
        const Entry vo = currentUpdateList[currentIndex];
        if (vo->state != CWebUpdateVo::done && needsDownload(*vo))
            DownAsset(vo);
        else
            loadOver(*vo);
    }
}

bool CWebUpdateBackMgr::needsDownload(const CWebUpdateVo& vo) {
    const auto localFile = FileLists::getInstance().getLocalFileVo(vo.path());
    return localFile->md5().empty() || localFile->md5() != vo.md5();
}

void CWebUpdateBackMgr::DownAsset(const Entry& vo) {
    vo->state = CWebUpdateVo::loading;
    checkCalcTick();
    // The download calls these functions on background threads.
    help = engine::make<CWebUpdateDown>(
        vo, m_limitSpeed,
        [this](const Entry& vo) { engine::mainThread::post([this, vo] { loadItemOverHandler(vo); }); },
        [this](const Entry& vo) { engine::mainThread::post([this, vo] { loadItemErrorHandler(vo); }); },
        [this](std::int64_t chunkSize, std::int64_t receivedSize) {
            currentFileReceivedBytes = receivedSize;
            m_calcDownSpeedSize += chunkSize;
        });
    help->AsyDownLoad(UrlManager::GetServerFilePath(vo->path()), UrlManager::ResourcesRootPath(), 2);
}

void CWebUpdateBackMgr::loadItemOverHandler(const Entry& vo) {
    m_errorDownDic.remove(vo->path());
    loadOver(*vo);
    recordStoredFile(vo);
    scheduleNextDownload();
}

void CWebUpdateBackMgr::loadItemErrorHandler(const Entry& vo) {
    // LoadManager may have downloaded the same file meanwhile, because the game needed it.
    if (vo->state != CWebUpdateVo::done && ++m_errorDownDic[vo->path()] >= maxErrorDownNum) {
        vo->state = CWebUpdateVo::abandoned;
        ++currentIndex;
    }
    scheduleNextDownload();
}

void CWebUpdateBackMgr::scheduleNextDownload() {
    help = nullptr;
    currentFileReceivedBytes = 0;
    FrameTimerManager::getInstance().addDelay("URM_BEGIN_UPDATE", intervalTime,
                                              {this, &CWebUpdateBackMgr::beginUpdate}, {.repeat = 1});
}

void CWebUpdateBackMgr::loadOver(CWebUpdateVo& vo) {
    ++currentIndex;
    m_hasSize += vo.size();
    vo.state = CWebUpdateVo::done;
}

void CWebUpdateBackMgr::recordStoredFile(const Entry& vo) {
    FileLists& fileLists = FileLists::getInstance();
    fileLists.updateLocalFileParam(vo);
    if (++loadFinishSaveCount < fileLists.SAVE_INTERVAL && vo->size() <= M_SAVESIZE && m_isLoading) return;
    loadFinishSaveCount = 0;
    fileLists.saveLocalListInBackground();
}

void CWebUpdateBackMgr::DownAssetFinish(float /*elapsed*/) {
    // This runs in the background, because writing the last files to the disk may take longer than a frame.
    engine::background::run([this] {
        const bool isSaved = FileLists::getInstance().saveAllFilesToLocale();
        engine::mainThread::post([this, isSaved] {
            isDownloadPassEnding = false;
            DownLoadFinish(isSaved);
        });
    });
}

void CWebUpdateBackMgr::DownLoadFinish(bool isSaved) {
    if (!m_errorDownDic.empty()) {
        if (++m_finisNum < finishCheckMaxNum) return retryFailedFiles();
        mayStoreVersion = false;
    }
    DownloadCalcOver();
    m_finisNum = 0;
    m_errorDownDic.clear();
    currentUpdateList.clear();
    currentUpdateDic.clear();
    currentIndex = 0;
    SetUpdateOverState();
    // If files are missing, the new version isn't stored. Otherwise, the next start could treat outdated
    // files as current.
    if (!mayStoreVersion || !isSaved) return;
    FileLists::getInstance().saveLocalResVersion();
    MsgUtil::callFunc(EventsDefine::BACKGROUND_DOWNLOAD_END);
}

void CWebUpdateBackMgr::retryFailedFiles() {
    const auto previousFiles = std::exchange(currentUpdateDic, {});
    currentUpdateList.clear();
    currentIndex = 0;
    for (const auto& [path, failures] : std::exchange(m_errorDownDic, {})) {
        const Entry& vo = *previousFiles.find(path);
        vo->state = CWebUpdateVo::pending;
        currentUpdateDic.set(path, vo);
        currentUpdateList.push_back(vo);
    }
    beginUpdate(0);
}

void CWebUpdateBackMgr::onFileStored(const Entry& vo) {
    const Entry* listedFile = currentUpdateDic.find(vo->path());
    CWebUpdateVo& updatedFile = listedFile ? **listedFile : *vo;
    if (listedFile && updatedFile.state == CWebUpdateVo::abandoned) m_hasSize += vo->size();
    m_errorDownDic.remove(vo->path());  // LoadManager has already downloaded this file
    if (listedFile && updatedFile.state != CWebUpdateVo::loading)
        engine::runGuarded(vo->path(),
                           [&] { deletePartialDownload(UrlManager::ResourcesRootPath() + vo->path()); });
    // In this state, beginUpdate() doesn't download the file again, but only adds its size to m_hasSize.
    updatedFile.state = CWebUpdateVo::done;
    recordStoredFile(vo);
}

float CWebUpdateBackMgr::currentProgress() const {
    if (isUpdatingBgOver) return 1;
    const auto receivedBytes = static_cast<float>(m_hasSize + m_currFileDownSize());
    const float progress = receivedBytes / static_cast<float>(std::max<std::int64_t>(m_totalSize, 1));
    return progress >= 1 ? 0.996f : progress;
}

void CWebUpdateBackMgr::ShowCalcDownSchedule(bool isShow) {
    if (isUpdatingBgOver || isCalcDownSchedule == isShow) return;
    isCalcDownSchedule = isShow;
    if (!m_isLoading) return;
    if (isShow)
        checkCalcTick();
    else
        DownloadCalcOver();
}

void CWebUpdateBackMgr::checkCalcTick() {
    if (!isCalcDownSchedule || isCalcDownTick) return;
    isCalcDownTick = true;
    m_calcDownSpeedSize = 0;
    FrameTimerManager::getInstance().addDelay("BACK_DOWN_CALC", calcDownIntervalTime,
                                              {this, &CWebUpdateBackMgr::DownloadCalcRun});
}

void CWebUpdateBackMgr::DownloadCalcRun(float elapsed) {
    const double bytes = static_cast<double>(m_calcDownSpeedSize.exchange(0));
    m_downSpeed = static_cast<std::int64_t>(bytes / std::max(elapsed, 0.001f));
}

void CWebUpdateBackMgr::DownloadCalcOver() {
    isCalcDownTick = false;
    m_downSpeed = 0;
    FrameTimerManager::getInstance().removeCallback({this, &CWebUpdateBackMgr::DownloadCalcRun});
}

}  // namespace client
