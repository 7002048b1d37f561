#pragma once

#include "client/resource/FileListLoadParam.h"
#include "engine/core/Callback.h"
#include "engine/core/Shared.h"

#include <atomic>
#include <cstdint>
#include <memory>
#include <mutex>
#include <string>
#include <string_view>

namespace engine {
class WebRequest;
}

namespace client {

/// Knows for everybody which files the package, the local folder and the content server have, in which
/// version, and which of them are genuine. UrlManager::isNewestFileInInlay() decides by that where a resource
/// is read. The content update fills it at the start; from then on whoever stores or drops a local file tells
/// it.
///
/// Where the deployment has a "codePatchKey", the content server's list must be signed, see SignedFile. Then
/// whatever it names is used only as it names it, and no script that it doesn't name. That of the last
/// update stays in the local folder for starts without one.
///
/// Main thread only, except what says otherwise.
class FileLists : public engine::Permanent {
public:
    static FileLists& getInstance();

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
    /// The local copy is about to be replaced: it stays, but no longer counts as any version of the file.
    void forgetDigest(const std::string& path);
    /// The local copy is no good: it goes, and the file is read elsewhere.
    void dropLocalFile(const std::string& url);
    /// Somebody can't make anything of the local copy. Unless that is what was stored once it is dropped, and
    /// the answer is true.
    bool dropSpoiltFile(const std::string& url);
    /// Keeps a file that the loader fetched on demand, if it is the published one.
    void SetVoLoadOver(const std::shared_ptr<CWebUpdateVo>& vo, std::string_view data);
    /// Enters a file that the loader has put into its place. CWebUpdateBackMgr takes this over, to count it.
    engine::Callback<void(const std::shared_ptr<CWebUpdateVo>&)> onStored =
        [this](const std::shared_ptr<CWebUpdateVo>& vo) {
            updateLocalFileParam(vo);
            saveAllFilesSoon();
        };
    /// From now on the next start takes the content for that of the server's version.
    void saveLocalResVersion() const;
    /// For the scripts. Type 1 is the local list, any other the packaged one.
    void addFileToDic(std::int32_t type, const std::string& path, const std::string& md5, std::int64_t size,
                      std::int16_t isModel, std::int16_t loadLv, std::int32_t state);

    // For the update.

    static bool isListSigned();
    void takeLocalList(const std::shared_ptr<FileListLoadParam>& list);
    /// The content server's list, as it came for webResVersion. Without an update only its digests count.
    /// Throws FormatError when it isn't the publisher's, or no list.
    void takeServerList(const std::shared_ptr<FileListLoadParam>& list, bool isForUpdate);
    /// Takes the list that an earlier start has stored for the content server's, if the server still has that
    /// version, or an older one than has come whole.
    bool readServerList();
    /// Takes only the digests of it, whichever version it is. False when there is none.
    bool readSignedList();

    std::shared_ptr<FileListLoadParam> inlayFileParam;  ///< packaged
    std::shared_ptr<FileListLoadParam> localFileParam;  ///< other threads change it: use the functions above
    std::shared_ptr<FileListLoadParam> webFileParam;    ///< on the content server
    /// The publisher's signed list where nothing is updated by it: before and without an update, and on
    /// desktops.
    std::shared_ptr<FileListLoadParam> signedFileParam;
    std::int64_t signedResVersion = 0;  ///< of the one that an update has stored

    /// Of the content as a whole. Larger is newer.
    std::int64_t inlayResVersion = 0, localResVersion = 0, webResVersion = 0;
    std::string webResSign;  ///< of the content server's list, see SignedFile

    bool fileVersionLoaded = false;  ///< from now on the lists decide
    std::int32_t isUpdateEnd = 0;    ///< 1 once the game may use everything that they name

    /// After so many files the local list is stored again. Below 1 it counts as 1.
    std::atomic<std::int32_t> SAVE_INTERVAL = 30;

private:
    FileLists();

    const std::shared_ptr<CWebUpdateVo> auo;  // of what is in no list

    // For awaitsNewerList(). The version is read first.
    std::shared_ptr<FileListLoadParam> newerFileParam;
    std::shared_ptr<engine::WebRequest> newerVersion, newerList;
    std::int64_t newerResVersion = 0;
    std::string newerResSign;
    double newerListDue = 0;  // real time

    mutable std::mutex localListLock;  // guards localFileParam and its content
    std::mutex saveLock;               // guards its file; taken before the other
    std::atomic<bool> isSaveDue = false;
    std::atomic<bool> hasNewFiles = false;  // since it was stored
};

}  // namespace client
