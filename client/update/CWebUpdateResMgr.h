#pragma once

#include "client/config/LangDefine.h"
#include "client/resource/FileListLoadParam.h"
#include "engine/core/Shared.h"

#include <atomic>
#include <cstdint>
#include <functional>
#include <memory>
#include <mutex>
#include <string>
#include <vector>

namespace engine {
class WebRequest;
}

namespace client {

class CWebUpdateDown2;

/// Brings the content up to date before the game starts, and from then on keeps the three file lists and the
/// versions by which everybody decides where a resource is read.
///
/// One step starts the next: the packaged, local and published versions; a newer application, which
/// CWebUpdateAppMgr offers; the three lists; what differs between them. Mandatory files are downloaded at
/// once, the others during play by CWebUpdateBackMgr. The event "UPDATE_END" tells the end. Where resources
/// come straight from the content server there is nothing to do.
///
/// Where the deployment has a "codePatchKey", the content server's list must be signed, see SignedFile. Then
/// whatever it names is used only as it names it, and no script that it doesn't name. The last such list
/// stays in the local folder for starts without an update.
///
/// Main thread only, except what says otherwise.
class CWebUpdateResMgr : public engine::Permanent {
public:
    static CWebUpdateResMgr& getInstance();

    void checkWebUpdate();
    /// Only reads what the package and the local folder hold, then ends like an update.
    void skipCheckUpdate();

    /// The entry of a resource path; one without digest when the list doesn't have it, never null.
    std::shared_ptr<CWebUpdateVo> getWebFileVo(const std::string& url) const;
    std::shared_ptr<CWebUpdateVo> getInlayFileVo(const std::string& url) const;
    /// Any thread. A file that has gone from the local folder counts as not listed.
    std::shared_ptr<CWebUpdateVo> getLocalFileVo(const std::string& url) const;

    /// Whether a file with this MD5 may be used, by the lists. `loadType` tells where it lay: 1 in the local
    /// folder, 2 on the content server.
    bool isGenuine(const std::string& url, const std::string& md5, std::int32_t loadType, bool isCode);
    /// For a file of the content server that isn't: it may have been published since the lists were read.
    /// True while a newer list is on its way, and when it has just come; then isGenuine() is worth asking
    /// again.
    bool awaitsNewerList();

    /// Any thread, all three. The second stores the list and tells whether that worked, the third does it in
    /// the background.
    void updateLocalFileParam(const std::shared_ptr<CWebUpdateVo>& auv);
    bool saveAllFilesToLocale();
    void saveAllFilesSoon();
    /// The local copy is no good: it goes, and the file is read elsewhere.
    void dropLocalFile(const std::string& url);
    /// Somebody can't make anything of the local copy. Unless that is what was stored once it is dropped, and
    /// the answer is true.
    bool dropSpoiltFile(const std::string& url);
    /// From now on the next start takes the content for that of the server's version.
    void saveLocalResVersion() const;
    /// For the scripts. Type 1 is the local list, any other the packaged one.
    void addFileToDic(std::int32_t type, const std::string& path, const std::string& md5, std::int64_t size,
                      std::int16_t isModel, std::int16_t loadLv, std::int32_t state);

    std::shared_ptr<FileListLoadParam> inlayFileParam;  ///< packaged
    std::shared_ptr<FileListLoadParam> localFileParam;
    std::shared_ptr<FileListLoadParam> webFileParam;  ///< on the content server
    /// The publisher's signed list where nothing is updated by it: before and without an update, and on
    /// desktops.
    std::shared_ptr<FileListLoadParam> signedFileParam;

    // Larger is newer. res: the content as a whole, dll: the code patch, app: the application package.
    std::int64_t inlayResVersion = 0, inlayDllVersion = 0, inlayAppVersion = 0;
    std::int64_t localResVersion = 0, localDllVersion = 0, localAppVersion = 0;
    std::int64_t webResVersion = 0, webDllVersion = 0, webAppVersion = 0;
    std::string webAppSign;  ///< of the application package, see SignedFile
    std::string webResSign;  ///< of the content server's list

    bool fileVersionLoaded = false;  ///< from now on the lists decide
    std::int32_t isUpdateEnd = 0;
    bool isSkipped = false;  ///< nobody asked the content server

    /// After so many files the local list is stored again. Below 1 it counts as 1.
    std::atomic<std::int32_t> SAVE_INTERVAL = 30;

    // What the server's version file says about downloads.
    std::atomic<bool> isRedownload = false;  ///< never goes on where one was cut off
    std::atomic<std::int32_t> timeout = 20000, ReadWriteTimeout = 20000;  ///< milliseconds

private:
    CWebUpdateResMgr();

    using Step = void (CWebUpdateResMgr::*)();
    /// A file by which the update goes.
    struct Source {
        std::int32_t fileType;
        std::string address;
        std::int32_t timestamp = 0;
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
    void serverAllFileLoaded();
    void takeServerList(const std::shared_ptr<FileListLoadParam>& list);
    void onServerAllFileLoaded();
    void checkHotfix();
    void checkEnd();
    void compareLists();
    void forgetDigest(const std::string& path);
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

    std::shared_ptr<CWebUpdateVo> auo;  // of what is in no list
    std::int32_t rereads = 0;           // since the player last knew that something is wrong

    // For awaitsNewerList(). The version is read first.
    std::shared_ptr<FileListLoadParam> newerFileParam;
    std::shared_ptr<engine::WebRequest> newerVersion, newerList;
    std::int64_t newerResVersion = 0;
    std::string newerResSign;
    double newerListDue = 0;  // real time

    mutable std::mutex localListLock;  // localFileParam's content
    std::mutex saveLock;               // its file; taken before the other
    std::atomic<bool> isSaveDue = false;
    std::atomic<bool> hasNewFiles = false;   // since it was stored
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
    std::int32_t unsavedFiles = 0;
    std::int64_t curLoadedSize = 0;  // of the files that are done

    std::int64_t hotfixSize = 0;
    bool isRefreshTick = false;  // mandatory files are being loaded, maybe in a further pass
};

}  // namespace client
