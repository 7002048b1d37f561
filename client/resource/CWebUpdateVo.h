#pragma once

#include "engine/core/Shared.h"

#include <cstdint>
#include <string>
#include <utility>

namespace client {

/// An entry of a list of files. Several lists can share one entry: a change of it shows in all of them.
class CWebUpdateVo : public engine::Shared {
public:
    static constexpr std::int16_t mandatory = 2;  ///< isModel() of a file that the game needs to start
    static constexpr std::int32_t pending = 0, loading = 1, abandoned = 2, done = 3;
    /// Value of md5() for a file that was stored without a known digest.
    static constexpr const char* unlistedDigest = "T0";

    /// MD5 of the file, in hexadecimal digits. Empty if it isn't known.
    const std::string& md5() const { return _md5; }
    void md5(std::string digest) { changeField(_md5, std::move(digest)); }
    bool hasDigest() const { return !_md5.empty() && _md5 != unlistedDigest; }
    std::int64_t size() const { return _size; }
    void size(std::int64_t bytes) { changeField(_size, bytes); }
    std::int16_t isModel() const { return _isModel; }
    void isModel(std::int16_t kind) { changeField(_isModel, kind); }
    /// Files with a smaller level are downloaded first.
    std::int16_t loadLv() const { return _loadLv; }
    void loadLv(std::int16_t level) { changeField(_loadLv, level); }
    /// Path of the file below the resource root, beginning with "/".
    const std::string& path() const { return _path; }
    void path(std::string newPath) { changeField(_path, std::move(newPath)); }

    /// Whether a file of this length is complete.
    bool isCompleteSize(std::int64_t bytes) const;
    /// Whether the file at this path has the digest of this entry. Throws if the file can't be read.
    bool matchesFile(const std::string& file) const;
    /// Maximum number of bytes to download for this file: its size, or 512 MB if the size isn't known.
    std::int64_t maxBytes() const { return _size > 0 ? _size : 512 << 20; }

    std::int32_t state = pending;

    /// The line that describes this file in a saved list.
    const std::string& genSaveStr();

private:
    template <class T>
    void changeField(T& field, T value) {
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
