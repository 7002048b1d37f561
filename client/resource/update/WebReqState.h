#pragma once

#include "engine/app/Files.h"

#include <cstdint>
#include <functional>
#include <optional>
#include <string>

namespace engine {
class Download;
}

namespace client {

/// A file on its way into the local folder. What has arrived lies beside its place, "/a.ab_", together with a
/// marker, "/a.ab_QZ", that tells which content it belongs to. So when the process ends in the middle, the
/// next one goes on from there, if it wants the same content. One thread at a time.
class WebReqState {
public:
    static constexpr const char* FILE_SUFFIX = "_";
    static constexpr const char* MD5_SUFFIX = "_QZ";

    /// `md5` may be any text that stands for one content; an empty one fits none that lies there. With
    /// `startsAnew` neither does any other.
    WebReqState(const std::string& path, const std::string& md5, std::int32_t cacheSize, bool startsAnew);

    /// Of what is there already.
    std::int64_t length() const { return static_cast<std::int64_t>(fs->length()); }
    void dropBytes() { fs.emplace(partial, engine::FileWriter::Start::empty); }

    /// Adds what the answer brings, chunk by chunk, and tells each chunk's length before it is written.
    /// Throws unless it is all that the server promised.
    void receive(engine::Download& answer, const std::function<void(std::int64_t chunk)>& onChunk);

    /// The raw MD5 of the whole.
    std::string digest();
    /// Puts the file into its place.
    void finish();
    void deleteFile();

private:
    const std::string path;
    const std::string partial = path + FILE_SUFFIX;
    const std::string marker = path + MD5_SUFFIX;
    std::string Buffer;
    std::optional<engine::FileWriter> fs;
};

// The raw digest of a file of any size.
std::string sha256OfFile(const std::string& path);
std::string md5OfFile(const std::string& path);

}  // namespace client
