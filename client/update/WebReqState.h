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

/// A file that is being downloaded into the local folder. The bytes that have arrived lie beside its place,
/// "/a.ab_", together with a marker, "/a.ab_QZ", that tells which content they belong to. So when the process
/// ends in the middle, the next one can go on from there, if it wants the same content. One thread at a time,
/// and for a listed file not the main one: comparing its digest may take seconds.
class WebReqState {
public:
    static constexpr const char* FILE_SUFFIX = "_";
    static constexpr const char* MD5_SUFFIX = "_QZ";

    /// For a file in a list. `startsAnew` ignores what an earlier run has left.
    WebReqState(const std::string& path, std::shared_ptr<const CWebUpdateVo> published,
                std::int32_t cacheSize, bool startsAnew);
    /// For a file in no list. The text `content` identifies its version.
    WebReqState(const std::string& path, const std::string& content, std::int32_t cacheSize, bool startsAnew);

    /// Whether all bytes are there, so that no request is needed, only finish(). An earlier run may have been
    /// killed after it had stored the file and before its list said so.
    bool isWhole() const;
    /// Bytes of the part that has arrived; 0 if the whole file is in its place already.
    std::int64_t length() const { return fs ? static_cast<std::int64_t>(fs->length()) : 0; }
    void dropBytes() { fs.emplace(partial, engine::FileWriter::Start::empty); }

    /// Writes the answer chunk by chunk, and passes the length of each to `onChunk` first. Throws unless
    /// exactly the promised length arrives, and at once when that is more than was published.
    void receive(engine::Download& answer, const std::function<void(std::int64_t chunk)>& onChunk);

    /// Puts the file into its place. When it isn't the published one, drops the bytes and throws.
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

/// Deletes a partial download that isn't needed any more, with its marker.
void dropPartial(const std::string& path);

/// Deletes what prevents a file from being written here: a folder in its place, or a file in place of one of
/// its folders. A damaged disk or another application may have left them.
void removeObstacles(const std::string& path);

/// The text for the player, see LangDefine, when the disk can't take the file. `bytes` is the size of the
/// whole file; the part that has arrived is subtracted. None when it can.
std::optional<std::int32_t> storageProblem(const std::string& path, std::int64_t bytes);

}  // namespace client
