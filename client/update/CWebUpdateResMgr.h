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

/// Updates the content before the game starts, and fills FileLists.
///
/// Each step starts the next one. The first steps read the versions of the package, of the local folder and
/// of the content server. Then CWebUpdateAppMgr offers a newer application. The next steps read the three
/// lists of files and compare them. Mandatory files are downloaded at once, the others by CWebUpdateBackMgr
/// during the game. At the end, the event "UPDATE_END" is raised. If all resources are loaded directly from
/// the content server, only its list is read, and only if it is signed.
///
/// Main thread only, except functions that say otherwise.
class CWebUpdateResMgr : public engine::Permanent {
public:
    static CWebUpdateResMgr& getInstance();

    void checkWebUpdate();
    /// Reads the lists of files without downloading any file, then raises "UPDATE_END". But if the lists must
    /// be signed and an earlier update was interrupted, updates the content like checkWebUpdate().
    void skipCheckUpdate();

    // Versions of the code patch (dll) and of the application package (app): in the package, in the local
    // folder and on the server. Larger is newer. FileLists has the versions of the content.
    std::int64_t inlayDllVersion = 0, inlayAppVersion = 0;
    std::int64_t localDllVersion = 0, localAppVersion = 0;
    std::int64_t webDllVersion = 0, webAppVersion = 0;
    std::string webAppSignature;  ///< signature of the application package, see SignedFile

    bool isUpdateSkipped = false;  ///< true after skipCheckUpdate(), unless it has to update the content

    /// The player waits for the server's version file, so the time limit is short. A file of more than 1 MB
    /// is refused, because it could take a lot of memory as JSON.
    static LoadOptions versionFileOptions() { return {.timeOut = 15, .timestamp = 1, .maxBytes = 1 << 20}; }

    // Settings for downloads, from the server's version file.
    std::atomic<bool> isRedownload = false;  ///< interrupted downloads restart at the first byte
    std::atomic<std::int32_t> timeout = 20000, ReadWriteTimeout = 20000;  ///< milliseconds

private:
    CWebUpdateResMgr() = default;

    using Step = void (CWebUpdateResMgr::*)();
    /// A version file or a list of files that the update reads.
    struct FileToRead {
        std::int32_t fileType;
        std::string address;
        LoadOptions options = {};
        /// Reads the loaded file. Throws FormatError if the file can't be used, which counts as a failure.
        std::function<void(const std::shared_ptr<LoadParam>&)> readLoadedFile;
        Step nextStep;
        std::function<void()> onFailure = {};  ///< called instead of `nextStep` if all tries have failed
        int remainingTries = 3;
    };
    void load(const FileToRead& fileToRead);
    void retry(FileToRead fileToRead);
    void readServerFilesAgain();
    void askForRetry(std::int32_t textId);

    // The steps of the update, in their order.
    void begin();
    void onLocalVersionLoaded();
    void onLoadWebVersion();
    void checkApp();
    void inlayResFileLoaded();
    void onInlayFileListLoaded();
    void onLocalFileListLoaded();
    void onUnpackedFilesAddedToList();
    void serverAllFileLoaded();
    void onServerAllFileLoaded();
    /// The entries of one file in the server's list and in the list of the local folder.
    struct FileEntryPair {
        std::shared_ptr<CWebUpdateVo> publishedFile;
        std::shared_ptr<CWebUpdateVo> storedFile;
    };
    void onLocalFilesChecked(const std::vector<FileEntryPair>& files);
    void checkHotfix();
    void checkEnd();
    void compareLists(const std::vector<FileEntryPair>& files);
    void deleteOldStartupFiles();

    // The download of the mandatory files, see CWebUpdateHotfix.cpp. Functions with a parameter of type Down
    // run on background threads. BeginLoadFile() and loadServerFile() run on these and on the main thread.
    using Down = std::shared_ptr<CWebUpdateDown2>;
    void onContinueDown();
    void BeginLoadFile();
    void loadServerFile(const std::shared_ptr<CWebUpdateVo>& vo);
    void clearhttpHelper(const Down& download);
    void onAllBytesReceived(const Down& download);
    void onLoadComplete(const Down& download);
    void onLoadError(const Down& download);
    void HotfixErrorCheck();
    void HotfixFinish();
    void clearHotfixData();
    void refreshProgress(float deltaTime);

    FileLists& fileLists = FileLists::getInstance();
    std::int32_t automaticRetryCount = 0;    // automatic retries since the player was last asked
    std::atomic<bool> isSavingList = false;  // a download's thread is saving the list of local files

    std::recursive_mutex hotfixLock;  // guards the members from here to curLoadedSize during downloads
    std::vector<std::shared_ptr<CWebUpdateVo>> hotfixList;
    std::vector<std::shared_ptr<CWebUpdateVo>> errorList;  // files that this pass couldn't download
    std::vector<Down> httpHelpers;                         // running downloads
    std::vector<Down> downloadsToRetry;                    // failed downloads that are tried again at once
    std::vector<Down> downloadsBeingStored;                // complete downloads whose files are being stored
    std::size_t currentLoadIndex = 0;                      // index in hotfixList of the next file to download
    std::int32_t errorDownCount = 0;                       // failures in a row, of all files together
    std::int32_t failedFileCountInARow = 0;
    bool isServerUnresponsive = false;  // many files in a row have failed, the last one by a timeout
    std::int32_t unsavedEntryCount = 0;
    std::int64_t curLoadedSize = 0;  // bytes of the files that are complete

    std::int64_t hotfixSize = 0;
    bool isRefreshTick = false;  // mandatory files are being downloaded, in the first or a later pass
};

}  // namespace client
