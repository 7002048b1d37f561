#include "client/resource/update/WebReqState.h"

#include "engine/core/Digest.h"
#include "engine/core/Error.h"
#include "engine/net/Download.h"

#include <array>
#include <fstream>

namespace client {
namespace {

std::string digestOf(const std::string& path, engine::Digest::Kind kind) {
    std::ifstream file(path, std::ios::binary);
    engine::Digest digest(kind);
    std::array<char, 65536> piece;
    do {
        file.read(piece.data(), piece.size());
        digest.add({piece.data(), static_cast<std::size_t>(file.gcount())});
    } while (file);
    if (!file.eof()) throw engine::FileError("can't read {}", path);
    return digest.finish();
}

}  // namespace

WebReqState::WebReqState(const std::string& path, const std::string& md5, std::int32_t cacheSize,
                         bool startsAnew)
    : path(path), Buffer(static_cast<std::size_t>(cacheSize), '\0') {
    using engine::files::exists;
    if (startsAnew || md5.empty() || !exists(marker) || engine::files::read(marker) != md5) {
        deleteFile();  // first, so that the marker never stands beside bytes of another content
        engine::files::write(marker, md5);
    }
    fs.emplace(partial);
}

void WebReqState::receive(engine::Download& answer, const std::function<void(std::int64_t)>& onChunk) {
    const int status = answer.status();
    if (status != 200 && status != 206) throw engine::Error("HttpStatusCode Error {}", status);
    if (status == 200) dropBytes();  // the whole file comes, whatever was asked for
    std::int64_t count = 0;
    while (const std::size_t chunk = answer.read(Buffer)) {
        count += static_cast<std::int64_t>(chunk);
        onChunk(static_cast<std::int64_t>(chunk));
        fs->write(std::string_view(Buffer).substr(0, chunk));
        fs->flush();  // what is on the disk needn't come again
    }
    if (answer.declaredLength() != count) throw engine::Error("interrupt load");
}

std::string WebReqState::digest() {
    return digestOf(partial, engine::Digest::Kind::md5);
}

void WebReqState::finish() {
    fs->close();
    engine::files::rename(partial, path);
    engine::files::remove(marker);
}

void WebReqState::deleteFile() {
    fs.reset();
    engine::files::remove(partial);
    engine::files::remove(marker);
}

std::string sha256OfFile(const std::string& path) {
    return digestOf(path, engine::Digest::Kind::sha256);
}
std::string md5OfFile(const std::string& path) {
    return digestOf(path, engine::Digest::Kind::md5);
}

}  // namespace client
