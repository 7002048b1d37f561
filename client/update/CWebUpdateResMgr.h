#pragma once

#include "client/resource/FileLists.h"
#include "client/resource/loader/LoadManager.h"
#include "engine/core/Shared.h"

#include <atomic>
#include <cstdint>
#include <functional>
#include <memory>
#include <mutex>
#include <string>
#include <vector>

namespace client {

class CWebUpdateDown2;

/// Brings the content up to date before the game starts, and fills FileLists, by which everybody decides from
/// then on where a resource is read.
///
/// One step starts the next: the packaged, local and published versions; a newer application, which
/// CWebUpdateAppMgr offers; the three lists; what differs between them. Mandatory files are downloaded at
/// once, the others during play by CWebUpdateBackMgr. The event "UPDATE_END" tells the end. Where resources
/// come straight from the content server there is nothing to do.
///
/// Main thread only, except what says otherwise.
class CWebUpdateResMgr : public engine::Permanent {
public:
    static CWebUpdateResMgr& getInstance();

    void checkWebUpdate();
    /// Only reads what the package and the local folder hold, then ends like an update. But one that was cut
    /// off goes on.
    void skipCheckUpdate();

    // Larger is newer. dll: the code patch, app: the application package. FileLists has those of the content.
    std::int64_t inlayDllVersion = 0, inlayAppVersion = 0;
    std::int64_t localDllVersion = 0, localAppVersion = 0;
    std::int64_t webDllVersion = 0, webAppVersion = 0;
    std::string webAppSign;  ///< of the application package, see SignedFile

    bool isSkipped = false;  ///< nobody asked the content server

    /// For the version file, which is short. With the server silent the player waits for it, and as JSON it
    /// takes a lot more room.
    static LoadOptions versionOptions() { return {.timeOut = 15, .timestamp = 1, .mostBytes = 1 << 20}; }

    // What the server's version file says about downloads.
    std::atomic<bool> isRedownload = false;  ///< never goes on where one was cut off
    std::atomic<std::int32_t> timeout = 20000, ReadWriteTimeout = 20000;  ///< milliseconds

private:
    CWebUpdateResMgr() = default;

    using Step = void (CWebUpdateResMgr::*)();
    /// A file by which the update goes.
    struct Source {
        std::int32_t fileType;
        std::string address;
        LoadOptions options = {};
        /// Throws FormatError when the file makes no sense, which counts as a failure.
        std::function<void(const std::shared_ptr<LoadParam>&)> use;
        Step next;
        std::function<void()> lost = {};  ///< instead of `next`, once it has failed so often
        int tries = 3;
    };
    void load(const Source& source);
    void retry(Source source);
    void readAgain();
    void askForRetry(std::int32_t text);

    // The steps, in their order.
    void begin();
    void onLocalVersionLoaded();
    void onLoadWebVersion();
    void checkApp();
    void inlayResFileLoaded();
    void onInlayFileListLoaded();
    void onLocalFileListLoaded();
    void onUnpackedFilesListed();
    void serverAllFileLoaded();
    void onServerAllFileLoaded();
    /// Of a published file, and of what lies in its place in the local folder.
    struct Entries {
        std::shared_ptr<CWebUpdateVo> published;
        std::shared_ptr<CWebUpdateVo> stored;
    };
    void onLocalFilesKnown(const std::vector<Entries>& files);
    void checkHotfix();
    void checkEnd();
    void compareLists(const std::vector<Entries>& files);
    void dropOldStartFiles();

    // The mandatory downloads, in CWebUpdateHotfix.cpp. Those with a download run on its thread.
    using Down = std::shared_ptr<CWebUpdateDown2>;
    void onContinueDown();
    void BeginLoadFile();
    void loadServerFile(const std::shared_ptr<CWebUpdateVo>& tmpVo);
    void clearhttpHelper(const Down& c);
    void onReceived(const Down& cWebUD2);
    void onLoadComplete(const Down& cWebUD2);
    void onLoadError(const Down& cWebUD2);
    void HotfixErrorCheck();
    void HotfixFinish();
    void clearHotfixData();
    void refreshProgress(float deltaTime);

    FileLists& lists = FileLists::getInstance();
    std::int32_t rereads = 0;                // since the player last knew that something is wrong
    std::atomic<bool> isSavingList = false;  // for a download

    std::recursive_mutex hotfixLock;  // guards the next block while downloads run
    std::vector<std::shared_ptr<CWebUpdateVo>> hotfixList;
    std::vector<std::shared_ptr<CWebUpdateVo>> errorList;  // given up in this pass
    std::vector<Down> httpHelpers;                         // under way
    std::vector<Down> failedHelpers;                       // to be tried again at once
    std::vector<Down> storing;                             // arrived, to be checked and written
    std::size_t currentLoadIndex = 0;                      // in hotfixList, of the next to start
    std::int32_t errorDownCount = 0;                       // failures in a row, of all files
    std::int32_t lostFilesInARow = 0;
    bool isServerSilent = false;  // the last files were lost to silence
    std::int32_t unsavedFiles = 0;
    std::int64_t curLoadedSize = 0;  // of the files that are done

    std::int64_t hotfixSize = 0;
    bool isRefreshTick = false;  // mandatory files are being loaded, maybe in a further pass
};

}  // namespace client
