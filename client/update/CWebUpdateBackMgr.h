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

/// Downloads the optional files of new content while the game runs: one at a time with a pause after each,
/// and none while frames are slow. The update hands them over, the scripts say when to begin. A file that
/// keeps failing is given up and tried once more at the end. Main thread only.
class CWebUpdateBackMgr : public engine::Permanent {
public:
    using Entry = std::shared_ptr<CWebUpdateVo>;

    static CWebUpdateBackMgr& getInstance();

    /// Takes the files that the update has found, in the order of the downloads. Doesn't start any yet.
    void init(const std::vector<Entry>& updateList);

    /// Scripts call this to let the downloads begin. Over a carrier's network it asks the player first.
    void checkWebBackState();
    void startLoad();
    /// Starts no further file. The one that is under way is finished.
    void stopLoad();

    /// 0 to 1; 1 only when all is over.
    float currentProgress() const;
    bool isLoading() const { return m_isLoading; }
    std::int64_t m_totalSize = 0;  ///< bytes of all files that the update handed over
    std::int64_t m_hasSize = 0;    ///< of those that are done
    /// Bytes of the current file so far; 0 unless the speed is measured.
    std::int64_t m_currFileDownSize() const { return isCalcDownTick ? currFileDownSize.load() : 0; }
    bool isUpdatingBgOver = false;  ///< nothing to download, or nothing more

    /// Starts or stops measuring the speed.
    void ShowCalcDownSchedule(bool isShow);
    /// KB/s.
    std::int32_t getSpeed() const { return m_isLoading ? static_cast<std::int32_t>(m_downSpeed / 1024) : 0; }
    /// KB/s; 0 for no limit. Applies from the next file on.
    void setLimitSpeed(std::int32_t limitSpeed) { m_limitSpeed = limitSpeed; }

    std::int32_t maxErrorDownNum = 3;    ///< failures after which a file is given up for this pass
    std::int32_t finishCheckMaxNum = 2;  ///< passes; all but the first are for files that were given up
    float calcDownIntervalTime = 0.95f;  ///< seconds between two measurements

private:
    CWebUpdateBackMgr();

    void SetUpdateOverState();
    void onNetworkChange(const engine::Value& o);
    void onContinueDown(const engine::Value& o);
    void onCancel(const engine::Value& o);
    void askOrStart(std::string question);

    void beginUpdate(float elapsed);
    static bool isNeeded(const CWebUpdateVo& vo);
    void DownAsset(const Entry& vo);
    void loadItemOverHandler(const Entry& vo);
    void loadItemErrorHandler(const Entry& vo);
    void scheduleNextDownload();
    void loadOver(CWebUpdateVo& vo);
    void onStored(const Entry& vo);
    void record(const Entry& vo);
    void DownAssetFinish(float elapsed);
    void DownLoadFinish(bool isSaved);
    void beginExtraPass();

    void checkCalcTick();
    void DownloadCalcRun(float elapsed);
    void DownloadCalcOver();

    // The current pass.
    engine::OrderedMap<std::string, Entry> currentUpdateDic;
    std::vector<Entry> currentUpdateList;
    std::size_t currentIndex = 0;
    engine::OrderedMap<std::string, std::int32_t> m_errorDownDic;  // failures by path, until the file is done
    std::int32_t m_finisNum = 0;                                   // passes that are over
    bool isComplete = false;  // init() was called, and no file was given up for good

    std::shared_ptr<CWebUpdateDown> help;  // while a file is under way
    std::int32_t loadFinishSaveCount = 0;  // files since the local list was stored
    bool isEnding = false;                 // a pass is through, and the list is being stored
    bool m_isLoading = false;
    bool isBeganCheck = false;
    std::int32_t m_limitSpeed = 0;

    bool isCalcDownSchedule = false;                    // the speed is to be measured
    bool isCalcDownTick = false;                        // it is being measured
    std::int64_t m_downSpeed = 0;                       // bytes a second
    std::atomic<std::int64_t> currFileDownSize = 0;     // both are written by the download's thread
    std::atomic<std::int64_t> m_calcDownSpeedSize = 0;  // since the last measurement
};

}  // namespace client
