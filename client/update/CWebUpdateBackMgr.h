#pragma once

#include "client/resource/CWebUpdateVo.h"
#include "engine/core/OrderedMap.h"
#include "engine/core/Shared.h"
#include "engine/core/Value.h"

#include <atomic>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace client {

class CWebUpdateDown;

/// Downloads the optional files of new content while the game runs. It loads one file at a time with a pause
/// after each, and none while the frame rate is low. CWebUpdateResMgr passes the files to init(), and scripts
/// start the downloads. A file that keeps failing is skipped and tried again at the end. Main thread only.
class CWebUpdateBackMgr : public engine::Permanent {
public:
    using Entry = std::shared_ptr<CWebUpdateVo>;

    static CWebUpdateBackMgr& getInstance();

    /// Sets the files to download, in this order. Doesn't start the downloads.
    void init(const std::vector<Entry>& updateList);

    /// Scripts call this to start the downloads. On mobile data, the player is asked first, unless the centre
    /// server allows Apple's devices to go on without asking.
    void checkWebBackState();
    void startLoad();
    /// Starts no further download. The current one continues to its end.
    void stopLoad();

    /// The portion of the downloads that is done, from 0 to 1. It is 1 only when all downloads are over.
    float currentProgress() const;
    bool isLoading() const { return m_isLoading; }
    std::int64_t m_totalSize = 0;  ///< bytes of all files that were passed to init()
    std::int64_t m_hasSize = 0;    ///< bytes of the files that are complete
    /// Bytes of the current file that this run of the client has received. 0 unless the speed is measured.
    std::int64_t m_currFileDownSize() const { return isCalcDownTick ? currentFileReceivedBytes.load() : 0; }
    bool isUpdatingBgOver = false;  ///< true if no download is left

    /// Starts or stops measuring the speed of the downloads.
    void ShowCalcDownSchedule(bool isShow);
    /// The measured speed in KB/s.
    std::int32_t getSpeed() const { return m_isLoading ? static_cast<std::int32_t>(m_downSpeed / 1024) : 0; }
    /// Sets the highest speed in KB/s, which applies from the next file on. 0 means no limit.
    void setLimitSpeed(std::int32_t limitSpeed) { m_limitSpeed = limitSpeed; }

    std::int32_t maxErrorDownNum = 3;    ///< failures after which a file is skipped until the next pass
    std::int32_t finishCheckMaxNum = 2;  ///< number of passes; all but the first one retry the skipped files
    float calcDownIntervalTime = 0.95f;  ///< seconds between two measurements of the speed

private:
    CWebUpdateBackMgr();

    void SetUpdateOverState();
    void onNetworkChange(const engine::Value& eventData);
    void onContinueDown(const engine::Value& box);
    void onCancel(const engine::Value& box);
    void askPlayerOrStartDownload(std::string question);

    void beginUpdate(float elapsed);
    static bool needsDownload(const CWebUpdateVo& vo);
    void DownAsset(const Entry& vo);
    void loadItemOverHandler(const Entry& vo);
    void loadItemErrorHandler(const Entry& vo);
    void scheduleNextDownload();
    void loadOver(CWebUpdateVo& vo);
    void onFileStored(const Entry& vo);
    void recordStoredFile(const Entry& vo);
    void DownAssetFinish(float elapsed);
    void DownLoadFinish(bool isSaved);
    void retryFailedFiles();

    void checkCalcTick();
    void DownloadCalcRun(float elapsed);
    void DownloadCalcOver();

    // The files of the current pass. The first pass downloads all files, later ones retry those that failed.
    engine::OrderedMap<std::string, Entry> currentUpdateDic;
    std::vector<Entry> currentUpdateList;
    std::size_t currentIndex = 0;
    engine::OrderedMap<std::string, std::int32_t> m_errorDownDic;  // failed downloads of each missing file
    std::int32_t m_finisNum = 0;                                   // number of passes that are over
    bool mayStoreVersion = false;  // false after a file has failed in all passes

    std::shared_ptr<CWebUpdateDown> help;  // the current download, or null
    std::int32_t loadFinishSaveCount = 0;  // files downloaded since the list of local files was saved
    bool isDownloadPassEnding = false;     // all files of a pass were tried, and the list is being saved
    bool m_isLoading = false;
    bool isBeganCheck = false;
    std::int32_t m_limitSpeed = 0;

    bool isCalcDownSchedule = false;  // the scripts have requested the speed
    bool isCalcDownTick = false;      // the speed is being measured
    std::int64_t m_downSpeed = 0;     // bytes per second
    // The download's thread changes these two values.
    std::atomic<std::int64_t> currentFileReceivedBytes = 0;  // bytes of the current file
    std::atomic<std::int64_t> m_calcDownSpeedSize = 0;       // bytes since the last measurement
};

}  // namespace client
