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

/// A zip archive, in memory or on disk, read member by member in its order. Not for two threads at once.
/// Opening it throws FormatError when it is empty or damaged, when it would unpack to more than its limit, or
/// when a member has a path outside its folder. So the members can be written to disk as they are.
class ZipArchive {
public:
    /// Without a given limit it may unpack to 100 times its own size, at least 64 MiB and at most 1 GiB: a
    /// few bytes from outside can hold enough zeros to fill the memory.
    explicit ZipArchive(std::string bytes, std::optional<std::uint64_t> limit = std::nullopt);
    /// Has no limit unless one is given, since it is meant for files like the application's own package.
    static ZipArchive fromFile(const std::string& path,
                               std::uint64_t limit = std::numeric_limits<std::uint64_t>::max());
    ZipArchive(ZipArchive&&) noexcept;
    ZipArchive& operator=(ZipArchive&&) noexcept;
    ~ZipArchive();

    struct Member {
        std::string name;  ///< With "/" between folders.
        std::size_t size;  ///< Unpacked.
        bool isFolder() const { return name.ends_with('/'); }
    };
    const std::vector<Member>& members() const { return list; }
    std::optional<std::size_t> find(std::string_view name) const;

    /// Throws FormatError when the member is damaged.
    std::string read(std::size_t index) const;
    /// None when there is no such member.
    std::optional<std::string> read(std::string_view name) const;

private:
    struct Source;
    explicit ZipArchive(std::unique_ptr<Source> source, std::uint64_t limit);
    void readList(std::uint64_t limit);

    std::unique_ptr<Source> source;
    std::vector<Member> list;
    std::unordered_map<std::string, std::size_t> places;
};

/// Packs files in this order; a name that ends with "/" makes a folder entry. The same files always give the
/// same bytes.
struct ZipInput {
    std::string name;
    std::string bytes;
};
std::string makeZip(const std::vector<ZipInput>& files);

/// Packs files of any size from the disk into an archive file. One that exists is replaced in one step.
struct ZipFile {
    std::string name;
    std::string path;
};
void writeZip(const std::string& path, const std::vector<ZipFile>& files);

}  // namespace engine
