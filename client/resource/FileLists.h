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

/// The lists of the files in the package, in the local folder and on the content server, with their versions.
/// UrlManager::isNewestFileInInlay() decides by them where a resource is read, isGenuine() whether a file may
/// be used. The content update fills them at the start. After that, code that stores or deletes a local file
/// enters the change here.
///
/// Where the deployment has a "codePatchKey", the content server's list must be signed, see SignedFile. Then
/// a listed file is used only with its listed digest, and an unlisted script not at all; only files of the
/// package aren't checked. The signed list of the last update stays in the local folder, for starts without
/// an update.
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

    /// Whether the lists allow a file with this MD5 to be used. `loadType` tells where it was read: 1 in the
    /// local folder, 2 on the content server.
    bool isGenuine(const std::string& url, const std::string& md5, std::int32_t loadType, bool isCode);
    /// For a file of the content server that isn't genuine. It may have been published after the lists were
    /// read, so this looks for a newer list. While it returns true, isGenuine() is to be asked again in the
    /// next frame.
    bool awaitsNewerList();

    /// Any thread may call these three. The first enters a file into the local list, the second stores that
    /// list and returns whether it worked, the third stores it in the background.
    void updateLocalFileParam(const std::shared_ptr<CWebUpdateVo>& auv);
    bool saveAllFilesToLocale();
    void saveAllFilesSoon();
    /// For a local copy that will be replaced: it stays, but no longer counts as any version of the file.
    void forgetDigest(const std::string& path);
    /// Deletes the local copy, so that the file is read elsewhere.
    void dropLocalFile(const std::string& url);
    /// For a local copy that couldn't be decoded. Deletes it and returns true, unless it is still what was
    /// stored.
    bool dropSpoiltFile(const std::string& url);
    /// For the loader: stores a fetched file in the local folder, unless its digest is wrong.
    void SetVoLoadOver(const std::shared_ptr<CWebUpdateVo>& vo, std::string_view data);
    /// Called when the loader has stored a file in the local folder, to enter it into the local list.
    /// CWebUpdateBackMgr replaces this function by its own, which also counts the file.
    engine::Callback<void(const std::shared_ptr<CWebUpdateVo>&)> onStored =
        [this](const std::shared_ptr<CWebUpdateVo>& vo) {
            updateLocalFileParam(vo);
            saveAllFilesSoon();
        };
    /// Stores the server's version as that of the local content, for the next start.
    void saveLocalResVersion() const;
    /// For the scripts. Type 1 is the local list, any other the packaged one.
    void addFileToDic(std::int32_t type, const std::string& path, const std::string& md5, std::int64_t size,
                      std::int16_t isModel, std::int16_t loadLv, std::int32_t state);

    // For the update.

    static bool isListSigned();
    void takeLocalList(const std::shared_ptr<FileListLoadParam>& list);
    /// Takes the content server's list for webResVersion. Without `isForUpdate` only its digests are used.
    /// Throws FormatError when it is no list, or when it must be signed and isn't.
    void takeServerList(const std::shared_ptr<FileListLoadParam>& list, bool isForUpdate);
    /// Takes the list that an earlier start has stored, instead of the content server's. Returns false unless
    /// the server still has that version, or an older one than the phone has completely.
    bool readServerList();
    /// Takes only the digests of the stored list, whichever version it has. False when there is none.
    bool readSignedList();

    std::shared_ptr<FileListLoadParam> inlayFileParam;  ///< packaged
    std::shared_ptr<FileListLoadParam> localFileParam;  ///< other threads change it: use the functions above
    std::shared_ptr<FileListLoadParam> webFileParam;    ///< on the content server
    /// A signed list of which only the digests are used: before an update, without one, and on desktops.
    std::shared_ptr<FileListLoadParam> signedFileParam;
    std::int64_t signedResVersion = 0;  ///< of the signed list that an update has stored

    /// Versions of the content as a whole. Larger is newer.
    std::int64_t inlayResVersion = 0, localResVersion = 0, webResVersion = 0;
    std::string webResSign;  ///< signature of the content server's list, see SignedFile

    bool fileVersionLoaded = false;  ///< the lists are loaded and decide where a resource is read
    std::int32_t isUpdateEnd = 0;    ///< 1 once the content update is over

    /// The local list is stored again after so many downloads. Below 1 it counts as 1.
    std::atomic<std::int32_t> SAVE_INTERVAL = 30;

private:
    FileLists();

    const std::shared_ptr<CWebUpdateVo> auo;  // the entry of unlisted files

    // For awaitsNewerList(). The version is read first.
    std::shared_ptr<FileListLoadParam> newerFileParam;
    std::shared_ptr<engine::WebRequest> newerVersion, newerList;
    std::int64_t newerResVersion = 0;
    std::string newerResSign;
    double newerListDue = 0;  // real time

    mutable std::mutex localListLock;  // guards localFileParam and its content
    std::mutex saveLock;               // guards the stored list; taken before localListLock
    std::atomic<bool> isSaveDue = false;
    std::atomic<bool> hasNewFiles = false;  // since the list was last stored
};

}  // namespace client
