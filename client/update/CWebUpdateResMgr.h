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

/// Brings the content up to date before the game starts, and fills FileLists, by which UrlManager then
/// decides where a resource is read.
///
/// Each step starts the next. They read the packaged, local and published versions, let CWebUpdateAppMgr
/// offer a newer application, then read the three lists of files and compare them. Mandatory files are
/// downloaded at once, the others during play by CWebUpdateBackMgr. At the end comes the event "UPDATE_END".
/// Where resources come straight from the content server, only its list is read, if that is signed.
///
/// Main thread only, except what says otherwise.
class CWebUpdateResMgr : public engine::Permanent {
public:
    static CWebUpdateResMgr& getInstance();

    void checkWebUpdate();
    /// Only reads the lists of files, then ends like an update. But where lists are signed, an update that
    /// was cut off is continued.
    void skipCheckUpdate();

    // Larger is newer. dll: the code patch, app: the application package. FileLists has those of the content.
    std::int64_t inlayDllVersion = 0, inlayAppVersion = 0;
    std::int64_t localDllVersion = 0, localAppVersion = 0;
    std::int64_t webDllVersion = 0, webAppVersion = 0;
    std::string webAppSign;  ///< signature of the application package, see SignedFile

    bool isSkipped = false;  ///< this start doesn't update the content

    /// For the version file. The player waits for it, so the time limit is short. A file of more than 1 MB is
    /// refused, since it could take a lot of memory as JSON.
    static LoadOptions versionOptions() { return {.timeOut = 15, .timestamp = 1, .mostBytes = 1 << 20}; }

    // What the server's version file says about downloads.
    std::atomic<bool> isRedownload = false;  ///< begin cut-off downloads anew instead of going on
    std::atomic<std::int32_t> timeout = 20000, ReadWriteTimeout = 20000;  ///< milliseconds

private:
    CWebUpdateResMgr() = default;

    using Step = void (CWebUpdateResMgr::*)();
    /// A version file or a list of files that the update reads.
    struct Source {
        std::int32_t fileType;
        std::string address;
        LoadOptions options = {};
        /// Throws FormatError when the file makes no sense, which counts as a failure.
        std::function<void(const std::shared_ptr<LoadParam>&)> use;
        Step next;
        std::function<void()> lost = {};  ///< called instead of `next` when all tries have failed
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
    /// The entries of a published file and of its local copy.
    struct Entries {
        std::shared_ptr<CWebUpdateVo> published;
        std::shared_ptr<CWebUpdateVo> stored;
    };
    void onLocalFilesKnown(const std::vector<Entries>& files);
    void checkHotfix();
    void checkEnd();
    void compareLists(const std::vector<Entries>& files);
    void dropOldStartFiles();

    // The mandatory downloads, in CWebUpdateHotfix.cpp. Functions with a Down run on that download's thread.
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
    std::int32_t rereads = 0;                // automatic ones since the player was last asked
    std::atomic<bool> isSavingList = false;  // by a download's thread

    std::recursive_mutex hotfixLock;  // guards the next block while downloads run
    std::vector<std::shared_ptr<CWebUpdateVo>> hotfixList;
    std::vector<std::shared_ptr<CWebUpdateVo>> errorList;  // given up in this pass
    std::vector<Down> httpHelpers;                         // under way
    std::vector<Down> failedHelpers;                       // to be tried again at once
    std::vector<Down> storing;                             // arrived, to be checked and put in place
    std::size_t currentLoadIndex = 0;                      // in hotfixList, of the next to start
    std::int32_t errorDownCount = 0;                       // failures in a row, of all files
    std::int32_t lostFilesInARow = 0;
    bool isServerSilent = false;  // several files were lost in a row, the last one by a timeout
    std::int32_t unsavedFiles = 0;
    std::int64_t curLoadedSize = 0;  // of the files that are done

    std::int64_t hotfixSize = 0;
    bool isRefreshTick = false;  // mandatory files are being loaded, maybe in a further pass
};

}  // namespace client
