#pragma once

#include "engine/core/Shared.h"

#include <cstdint>
#include <string>
#include <utility>

namespace client {

/// One file of a list. Lists can share an entry: a change in one of them shows in all.
class CWebUpdateVo : public engine::Shared {
public:
    static constexpr std::int16_t mandatory = 2;  ///< isModel of a file that the game doesn't start without
    static constexpr std::int32_t pending = 0, loading = 1, givenUp = 2, done = 3;
    /// In place of the digest of a stored file that no list names.
    static constexpr const char* unlisted = "T0";

    /// MD5 of the file's bytes as stored, in hexadecimal digits. Empty when it isn't known.
    const std::string& md5() const { return _md5; }
    void md5(std::string digest) { set(_md5, std::move(digest)); }
    bool hasDigest() const { return !_md5.empty() && _md5 != unlisted; }
    std::int64_t size() const { return _size; }
    void size(std::int64_t bytes) { set(_size, bytes); }
    std::int16_t isModel() const { return _isModel; }
    void isModel(std::int16_t kind) { set(_isModel, kind); }
    /// Files with a smaller level are downloaded first.
    std::int16_t loadLv() const { return _loadLv; }
    void loadLv(std::int16_t level) { set(_loadLv, level); }
    /// Below the resource root, beginning with "/".
    const std::string& path() const { return _path; }
    void path(std::string newPath) { set(_path, std::move(newPath)); }

    /// Whether a file of this length is complete.
    bool isWhole(std::int64_t bytes) const;
    /// Whether the file at this path has the entry's digest. Throws when the file can't be read.
    bool describes(const std::string& file) const;
    /// An answer that is longer than this isn't the file. 512 MB when the list doesn't have the size.
    std::int64_t mostBytes() const { return _size > 0 ? _size : 512 << 20; }

    std::int32_t state = pending;

    /// Its line in a saved list.
    const std::string& genSaveStr();

private:
    template <class T>
    void set(T& field, T value) {
        if (field == value) return;  // no needless write: another thread may be reading it
        field = std::move(value);
        str.clear();
    }

    std::string _md5;
    std::string _path;
    std::string str;
    std::int64_t _size = 0;
    std::int16_t _isModel = 0;
    std::int16_t _loadLv = 0;
};

}  // namespace client
