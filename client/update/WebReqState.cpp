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

WebReqState::WebReqState(const std::string& path, std::shared_ptr<const CWebUpdateVo> published,
                         std::int32_t cacheSize, bool startsFromBeginning)
    : path(path),
      content(published->md5()),
      published(std::move(published)),
      Buffer(static_cast<std::size_t>(cacheSize), '\0') {
    if (startsFromBeginning || !isPublishedFile(path)) open(startsFromBeginning);
}

WebReqState::WebReqState(const std::string& path, const std::string& content, std::int32_t cacheSize,
                         bool startsFromBeginning)
    : path(path), content(content), Buffer(static_cast<std::size_t>(cacheSize), '\0') {
    open(startsFromBeginning);
}

bool WebReqState::isPublishedFile(const std::string& file) const {
    return published && !content.empty() && engine::files::exists(file) &&
           published->isCompleteSize(static_cast<std::int64_t>(engine::files::length(file))) &&
           published->describes(file);
}

void WebReqState::open(bool startsFromBeginning) {
    using engine::files::exists;
    for (const std::string& file : {path, partial, marker}) removeBlockingFiles(file);
    hasMarkerFile =
        !startsFromBeginning && !content.empty() && exists(marker) && engine::files::read(marker) == content;
    if (!hasMarkerFile && (startsFromBeginning || !isPublishedFile(partial))) deleteFile();
    fs.emplace(partial);
}

void WebReqState::mark() {
    engine::files::write(marker, content);
    hasMarkerFile = true;
}

bool WebReqState::isDownloadComplete() const {
    return !fs || (published && published->isCompleteSize(length()));
}

void WebReqState::receive(engine::Download& answer, const std::function<void(std::int64_t)>& onChunk) {
    const int status = answer.status();
    if (status != 200 && status != 206) throw engine::Error("HttpStatusCode Error {}", status);
    if (status == 200) deleteReceivedBytes();  // the server sends the whole file, not only the requested part
    const std::int64_t contentLength = answer.contentLength().value_or(0);
    if (published && length() + contentLength > published->maxBytes())
        throw engine::Error("{} bytes are too many", length() + contentLength);
    std::int64_t count = 0;
    while (const std::size_t chunk = answer.read(Buffer)) {
        count += static_cast<std::int64_t>(chunk);
        if (count > contentLength) throw engine::Error("the server sends more than it promised");
        onChunk(static_cast<std::int64_t>(chunk));
        if (!hasMarkerFile && length() >= minBytesToResume) mark();
        fs->write(std::string_view(Buffer).substr(0, chunk));
        fs->flush();  // flushed bytes stay on the disk even if the process is killed
    }
    if (count < contentLength) throw engine::Error("interrupt load");
}

void WebReqState::finish() {
    if (fs) {
        if (published && !published->md5().empty() && !published->describes(partial)) {
            deleteReceivedBytes();
            throw engine::Error("the file isn't the published one");
        }
        fs->close();
        engine::files::rename(partial, path);
        fs.reset();
    }
    engine::files::remove(marker);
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
    for (std::size_t end = path.rfind('/'); end != path.npos && end > 0; end = path.rfind('/', end - 1)) {
        const std::string folder = path.substr(0, end);
        if (folderExists(folder)) return;
        if (engine::files::exists(folder)) return engine::files::remove(folder);
    }
}

std::optional<std::int32_t> storageProblemTextId(const std::string& path, std::int64_t bytes) {
    const std::string partial = path + WebReqState::FILE_SUFFIX;
    if (engine::files::exists(partial)) bytes -= static_cast<std::int64_t>(engine::files::length(partial));
    if (!engine::files::hasFreeSpace(partial, bytes)) return LangDefine::diskFullTextId;
    if (!engine::files::isWritable(partial)) return LangDefine::diskNotWritableTextId;
    return {};
}

}  // namespace client
