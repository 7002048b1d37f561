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

/// The lists of all files in the application package, in the local folder and on the content server, with
/// their versions. With them, UrlManager::isNewestFileInInlay() decides from where a resource is loaded, and
/// isFileAllowed() whether a file may be used. The content update sets the lists when the game starts. After
/// that, code that stores or deletes a file in the local folder must record the change here.
///
/// If the deployment has a "codePatchKey", the content server's list must be signed, see SignedFile. Then a
/// listed file is used only if it has the listed digest, and a script that isn't listed is never used. Files
/// of the package and files that are requested by their full address aren't checked. The signed list of the
/// last update stays in the local folder, for starts without an update.
///
/// Main thread only, except functions that say otherwise.
class FileLists : public engine::Permanent {
public:
    static FileLists& getInstance();

    /// The entry for a resource path, never null. If the list doesn't have the path, the entry has no digest.
    std::shared_ptr<CWebUpdateVo> getWebFileVo(const std::string& url) const;
    std::shared_ptr<CWebUpdateVo> getInlayFileVo(const std::string& url) const;
    /// A file that was deleted from the local folder counts as not listed. Any thread may call this.
    std::shared_ptr<CWebUpdateVo> getLocalFileVo(const std::string& url) const;

    /// Whether the lists allow a file with this MD5 to be used. `loadType` says where the file was read: 1 in
    /// the local folder, 2 on the content server.
    bool isFileAllowed(const std::string& url, const std::string& md5, std::int32_t loadType,
                       bool isScriptFile);
    /// To be called when isFileAllowed() is false for a file of the content server. The file may have been
    /// published after the lists were loaded, so this function requests a newer list. As long as it returns
    /// true, call isFileAllowed() again in the next frame.
    bool requestNewerList();

    /// Any thread may call these three functions. The first enters a file into the local folder's list, the
    /// second stores that list and returns whether it worked, the third stores it in the background.
    void updateLocalFileParam(const std::shared_ptr<CWebUpdateVo>& entry);
    bool saveAllFilesToLocale();
    void saveLocalListInBackground();
    /// Removes the digest of a local file that will be replaced. The file stays, but doesn't count as valid.
    void clearDigest(const std::string& path);
    /// The file is then loaded from the package or the content server.
    void deleteLocalFile(const std::string& url);
    /// To be called when a file of the local folder couldn't be decoded. Deletes the file and returns true,
    /// unless it still has the digest with which it was stored.
    bool deleteFileIfDamaged(const std::string& url);
    /// Stores a downloaded file in the local folder, unless its digest is wrong.
    void SetVoLoadOver(const std::shared_ptr<CWebUpdateVo>& vo, std::string_view data);
    /// Called when a downloaded file was stored in the local folder, to enter it into the list of that
    /// folder. CWebUpdateBackMgr replaces this function by its own, which also counts the file.
    engine::Callback<void(const std::shared_ptr<CWebUpdateVo>&)> onFileStored =
        [this](const std::shared_ptr<CWebUpdateVo>& vo) {
            updateLocalFileParam(vo);
            saveLocalListInBackground();
        };
    /// Stores webResVersion as the version of the local content, which the next start reads.
    void saveLocalResVersion() const;
    /// Adds a file to the list of the local folder if `type` is 1, otherwise to the list of the package.
    void addFileToDic(std::int32_t type, const std::string& path, const std::string& md5, std::int64_t size,
                      std::int16_t isModel, std::int16_t loadLv, std::int32_t state);

    // Functions for the content update

    static bool requiresSignedList();
    void setLocalFileList(const std::shared_ptr<FileListLoadParam>& list);
    /// Sets the content server's list. Its version must be webResVersion. If `isForUpdate` is false, the list
    /// is only used to check the digests of files. Throws FormatError if it isn't a list of files, or if it
    /// must be signed and isn't.
    void setServerFileList(const std::shared_ptr<FileListLoadParam>& list, bool isForUpdate);
    /// Uses the list that the last update has stored, so that the server's list needn't be downloaded. This
    /// is possible if both have the same version, or if the server's version is older and the phone has all
    /// files of the stored one. Otherwise, returns false.
    bool useStoredList();
    /// Uses only the digests of the stored list, whatever its version. Returns false if no list is stored.
    bool useStoredDigests();

    std::shared_ptr<FileListLoadParam> inlayFileParam;  ///< files in the application package
    /// Files in the local folder. Use the functions above instead, because other threads change this list.
    std::shared_ptr<FileListLoadParam> localFileParam;
    std::shared_ptr<FileListLoadParam> webFileParam;  ///< files on the content server
    /// Used instead of webFileParam while that is null: before the update, if the update is skipped, and on
    /// desktops. Only the digests of this list are used.
    std::shared_ptr<FileListLoadParam> signedFileList;
    std::int64_t signedResVersion = 0;  ///< version of the signed list that the last update has stored

    /// Versions of the whole content in the package, the local folder and on the server. Larger is newer.
    std::int64_t inlayResVersion = 0, localResVersion = 0, webResVersion = 0;
    std::string webResSignature;  ///< signature of the content server's list, see SignedFile

    bool fileVersionLoaded = false;  ///< the file lists are loaded
    std::int32_t isUpdateEnd = 0;    ///< 1 once the content update is over

    /// The list of the local folder is stored after this many downloads. Values below 1 count as 1.
    std::atomic<std::int32_t> SAVE_INTERVAL = 30;

private:
    FileLists();

    const std::shared_ptr<CWebUpdateVo> auo;  // the entry that is returned for unlisted files

    // State of requestNewerList(), which requests the server's version first, and then the list.
    std::shared_ptr<FileListLoadParam> newerFileList;
    std::shared_ptr<engine::WebRequest> newerVersionRequest, newerListRequest;
    std::int64_t newerResVersion = 0;
    std::string newerResSignature;
    double nextListRequestTime = 0;  // the next list isn't requested before this real time

    mutable std::mutex localListLock;  // guards localFileParam and its content
    std::mutex saveLock;               // guards the list's file on the disk; locked before localListLock
    std::atomic<bool> isListSaveScheduled = false;
    std::atomic<bool> hasUnflushedFiles = false;  // files were added after the list was last stored
};

}  // namespace client
