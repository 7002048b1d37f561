#pragma once

#include "engine/app/Files.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>

namespace engine {
class Download;
}

namespace client {

class CWebUpdateVo;

/// A file that is being downloaded into the local folder. For the file "/a.ab", the received bytes are in
/// "/a.ab_". The marker file "/a.ab_QZ" has the digest or version of the content to which these bytes belong.
/// So if the process ends in the middle, the next one can continue the download, unless the content has
/// changed.
///
/// Only one thread may use an object at a time. For a file in the content server's list, this must not be the
/// main thread, because computing the file's digest may take seconds.
class WebReqState {
public:
    static constexpr const char* FILE_SUFFIX = "_";
    static constexpr const char* MD5_SUFFIX = "_QZ";

    /// For a file in the content server's list, where `publishedFile` is its entry. If `startsFromBeginning`
    /// is true, the part that an earlier run of the client has received is deleted.
    WebReqState(const std::string& path, std::shared_ptr<const CWebUpdateVo> publishedFile,
                std::int32_t bufferSize, bool startsFromBeginning);
    /// For a file that isn't in the content server's list, like the application package. The text `contentId`
    /// identifies the version of the file.
    WebReqState(const std::string& path, const std::string& contentId, std::int32_t bufferSize,
                bool startsFromBeginning);

    /// Returns true if all bytes have arrived. Then no request is needed, only finish(). This also happens if
    /// an earlier run was killed after it had stored the file, but before it had saved the list of local
    /// files.
    bool isDownloadComplete() const;
    /// Size of the part that has arrived, in bytes. 0 if the complete file is already stored.
    std::int64_t length() const { return fs ? static_cast<std::int64_t>(fs->length()) : 0; }
    void deleteReceivedBytes() { fs.emplace(partialPath, engine::FileWriter::Start::empty); }

    /// Writes the server's answer to the disk, chunk by chunk. Before each chunk, calls `onChunk` with its
    /// length. Throws if the answer doesn't have the announced length. If the server announces more bytes
    /// than the file may have, throws at once.
    void receive(engine::Download& response, const std::function<void(std::int64_t chunkSize)>& onChunk);

    /// Gives the complete file its final name. If the file isn't the published one, deletes the bytes and
    /// throws.
    void finish();
    void deleteFile();

private:
    bool isPublishedFile(const std::string& file) const;
    void openPartialFile(bool startsFromBeginning);
    void writeMarkerFile();

    const std::string path;
    const std::string partialPath = path + FILE_SUFFIX;
    const std::string markerPath = path + MD5_SUFFIX;
    const std::string contentId;  // text of the marker file: digest or version
    bool hasMarkerFile = false;
    const std::shared_ptr<const CWebUpdateVo> publishedFile;
    std::string Buffer;
    std::optional<engine::FileWriter> fs;  // empty if the complete file is already stored
};

/// Deletes the received part of a file and its marker file.
void deletePartialDownload(const std::string& path);

/// Deletes everything that prevents a file from being written to this path: a folder with the file's name, or
/// a file with the name of one of its folders. A damaged disk or another application may have left them.
void removeBlockingFiles(const std::string& path);

/// If the disk has no room for the file or can't be written, returns the key of a text for the player, see
/// LangDefine. Otherwise, returns std::nullopt. `neededBytes` is the size of the whole file; the part that
/// has already arrived is subtracted.
std::optional<std::int32_t> storageProblemTextId(const std::string& path, std::int64_t neededBytes);

}  // namespace client
