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

/// A file on its way into the local folder. What has arrived lies beside its place, "/a.ab_", together with a
/// marker, "/a.ab_QZ", that tells which content it belongs to. So when the process ends in the middle, the
/// next one goes on from there, if it wants the same content. One thread at a time, and not the main one: it
/// waits for the disk.
class WebReqState {
public:
    static constexpr const char* FILE_SUFFIX = "_";
    static constexpr const char* MD5_SUFFIX = "_QZ";

    /// A file that a list names. With `startsAnew` nothing that lies there counts.
    WebReqState(const std::string& path, std::shared_ptr<const CWebUpdateVo> published,
                std::int32_t cacheSize, bool startsAnew);
    /// One that no list names. The text stands for its content.
    WebReqState(const std::string& path, const std::string& content, std::int32_t cacheSize, bool startsAnew);

    /// No request is needed, only finish(). So it is with what an earlier run had stored when it was killed
    /// before its list told of it.
    bool isWhole() const;
    /// Of what is there already.
    std::int64_t length() const { return fs ? static_cast<std::int64_t>(fs->length()) : 0; }
    void dropBytes() { fs.emplace(partial, engine::FileWriter::Start::empty); }

    /// Adds what the answer brings, chunk by chunk, and tells each chunk's length before it is written.
    /// Throws unless it is all that the server promised, and at once when that is more than was published.
    void receive(engine::Download& answer, const std::function<void(std::int64_t chunk)>& onChunk);

    /// Puts the file into its place. Throws, and forgets the bytes, when it isn't the published one.
    void finish();
    void deleteFile();

private:
    bool isPublished(const std::string& file) const;
    void open(bool startsAnew);
    void mark();

    const std::string path;
    const std::string partial = path + FILE_SUFFIX;
    const std::string marker = path + MD5_SUFFIX;
    const std::string content;  // of the marker
    bool isMarked = false;
    const std::shared_ptr<const CWebUpdateVo> published;
    std::string Buffer;
    std::optional<engine::FileWriter> fs;  // none when the file lies in its place already
};

/// Of no use any more: the file has come by another way, or nobody wants it.
void dropPartial(const std::string& path);

/// So that a file can be written there: a folder in its place goes, and so does a file in that of its folder.
/// A damaged disk or another application may have left them.
void makeWay(const std::string& path);

/// What the player is told, see LangDefine, when the disk can't take so many bytes for this file besides
/// those that have arrived. None when it can.
std::optional<std::int32_t> storageProblem(const std::string& path, std::int64_t bytes);

}  // namespace client
