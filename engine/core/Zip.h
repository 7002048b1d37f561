#pragma once

#include <cstddef>
#include <cstdint>
#include <limits>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace engine {

/// A zip archive, in memory or on disk. Its members keep their order and can be read one by one. Two threads
/// must not use it at the same time. Opening an archive throws FormatError if it is empty or damaged, if it
/// would unpack to more than its limit, or if the path of a member leads out of the archive's folder. So the
/// members can safely be written to disk under their names.
class ZipArchive {
public:
    /// By default, an archive may unpack to 100 times its own size, but at least to 64 MiB and at most to 1
    /// GiB. Without a limit, a small malicious archive could unpack to enough zeros to fill the memory.
    explicit ZipArchive(std::string bytes, std::optional<std::uint64_t> maxUnpackedBytes = std::nullopt);
    /// By default there is no limit, since this function is meant for trusted files, like the application's
    /// own package.
    static ZipArchive fromFile(const std::string& path,
                               std::uint64_t maxUnpackedBytes = std::numeric_limits<std::uint64_t>::max());
    ZipArchive(ZipArchive&&) noexcept;
    ZipArchive& operator=(ZipArchive&&) noexcept;
    ~ZipArchive();

    struct Member {
        std::string name;  ///< The path in the archive, with "/" between folders.
        std::size_t size;  ///< The unpacked size in bytes.
        bool isFolder() const { return name.ends_with('/'); }
    };
    const std::vector<Member>& members() const { return memberList; }
    std::optional<std::size_t> find(std::string_view name) const;

    /// Unpacks a member. Throws FormatError if it is damaged.
    std::string read(std::size_t index) const;
    /// Returns an empty optional if there is no member of this name.
    std::optional<std::string> read(std::string_view name) const;

private:
    struct Source;
    explicit ZipArchive(std::unique_ptr<Source> source, std::uint64_t maxUnpackedBytes);
    void readMemberList(std::uint64_t maxUnpackedBytes);

    std::unique_ptr<Source> source;
    std::vector<Member> memberList;
    std::unordered_map<std::string, std::size_t> indicesByName;
};

/// A file for makeZip(), which packs files from memory and keeps their order. A name that ends with "/" makes
/// a folder. The same files always give the same archive, byte for byte.
struct ContentToZip {
    std::string name;
    std::string bytes;
};
std::string makeZip(const std::vector<ContentToZip>& files);

/// Input for writeZip(), which packs files of any size from the disk into an archive file. If that file
/// exists, it is replaced in one step.
struct FileToZip {
    std::string name;
    std::string path;
};
void writeZip(const std::string& path, const std::vector<FileToZip>& files);

}  // namespace engine
