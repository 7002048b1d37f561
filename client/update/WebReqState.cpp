#include "client/update/WebReqState.h"

#include "client/config/LangDefine.h"
#include "client/resource/CWebUpdateVo.h"
#include "engine/core/Error.h"
#include "engine/net/Download.h"

namespace client {
namespace {

/// An interrupted download can only continue if it has a marker file. This file is written when the download
/// has received this many bytes. Downloading fewer bytes again is as quick as writing the file.
constexpr std::int64_t minBytesToResume = 1 << 16;

}  // namespace

WebReqState::WebReqState(const std::string& path, std::shared_ptr<const CWebUpdateVo> publishedFile,
                         std::int32_t bufferSize, bool startsFromBeginning)
    : path(path),
      contentId(publishedFile->md5()),
      publishedFile(std::move(publishedFile)),
      Buffer(static_cast<std::size_t>(bufferSize), '\0') {
    if (startsFromBeginning || !isPublishedFile(path)) openPartialFile(startsFromBeginning);
}

WebReqState::WebReqState(const std::string& path, const std::string& contentId, std::int32_t bufferSize,
                         bool startsFromBeginning)
    : path(path), contentId(contentId), Buffer(static_cast<std::size_t>(bufferSize), '\0') {
    openPartialFile(startsFromBeginning);
}

bool WebReqState::isPublishedFile(const std::string& file) const {
    return publishedFile && !contentId.empty() && engine::files::exists(file) &&
           publishedFile->isCompleteSize(static_cast<std::int64_t>(engine::files::fileSize(file))) &&
           publishedFile->matchesFile(file);
}

void WebReqState::openPartialFile(bool startsFromBeginning) {
    using engine::files::exists;
    for (const std::string& file : {path, partialPath, markerPath}) removeBlockingFiles(file);
    hasMarkerFile = !startsFromBeginning && !contentId.empty() && exists(markerPath) &&
                    engine::files::read(markerPath) == contentId;
    if (!hasMarkerFile && (startsFromBeginning || !isPublishedFile(partialPath))) deleteFile();
    fs.emplace(partialPath);
}

void WebReqState::writeMarkerFile() {
    engine::files::write(markerPath, contentId);
    hasMarkerFile = true;
}

bool WebReqState::isDownloadComplete() const {
    return !fs || (publishedFile && publishedFile->isCompleteSize(length()));
}

void WebReqState::receive(engine::Download& response, const std::function<void(std::int64_t)>& onChunk) {
    const int status = response.status();
    if (status != 200 && status != 206) throw engine::Error("HttpStatusCode Error {}", status);
    if (status == 200) deleteReceivedBytes();  // the server sends the whole file, not only the requested part
    const std::int64_t contentLength = response.contentLength().value_or(0);
    if (publishedFile && length() + contentLength > publishedFile->maxBytes())
        throw engine::Error("{} bytes are too many", length() + contentLength);
    std::int64_t receivedSize = 0;
    while (const std::size_t chunkSize = response.read(Buffer)) {
        receivedSize += static_cast<std::int64_t>(chunkSize);
        if (receivedSize > contentLength) throw engine::Error("the server sends more than it promised");
        onChunk(static_cast<std::int64_t>(chunkSize));
        if (!hasMarkerFile && length() >= minBytesToResume) writeMarkerFile();
        fs->write(std::string_view(Buffer).substr(0, chunkSize));
        fs->flush();  // flushed bytes stay on the disk even if the process is killed
    }
    if (receivedSize < contentLength) throw engine::Error("interrupt load");
}

void WebReqState::finish() {
    if (fs) {
        if (publishedFile && !publishedFile->md5().empty() && !publishedFile->matchesFile(partialPath)) {
            deleteReceivedBytes();
            throw engine::Error("the file isn't the published one");
        }
        fs->close();
        engine::files::rename(partialPath, path);
        fs.reset();
    }
    engine::files::remove(markerPath);
}

void WebReqState::deleteFile() {
    fs.reset();
    deletePartialDownload(path);
}

void deletePartialDownload(const std::string& path) {
    for (const char* suffix : {WebReqState::FILE_SUFFIX, WebReqState::MD5_SUFFIX})
        engine::files::remove(path + suffix);
}

void removeBlockingFiles(const std::string& path) {
    using engine::files::folderExists;
    if (folderExists(path)) engine::files::removeFolder(path);
    for (std::size_t slashPosition = path.rfind('/'); slashPosition != path.npos && slashPosition > 0;
         slashPosition = path.rfind('/', slashPosition - 1)) {
        const std::string folder = path.substr(0, slashPosition);
        if (folderExists(folder)) return;
        if (engine::files::exists(folder)) return engine::files::remove(folder);
    }
}

std::optional<std::int32_t> storageProblemTextId(const std::string& path, std::int64_t neededBytes) {
    const std::string partialPath = path + WebReqState::FILE_SUFFIX;
    if (engine::files::exists(partialPath))
        neededBytes -= static_cast<std::int64_t>(engine::files::fileSize(partialPath));
    if (!engine::files::hasFreeSpace(partialPath, neededBytes)) return LangDefine::diskFullTextId;
    if (!engine::files::isWritable(partialPath)) return LangDefine::diskNotWritableTextId;
    return {};
}

}  // namespace client
