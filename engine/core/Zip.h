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
/// One that is empty or damaged, that unpacks to more than its limit or that names a place outside its folder
/// throws FormatError when it is opened, so that whoever writes its members somewhere is safe.
class ZipArchive {
public:
    /// Unless a limit is given, it may unpack to 100 times its own size, a small one to 64 MiB and none to
    /// more than 1 GiB: a few bytes that came from outside can hold enough zeros to fill the memory.
    explicit ZipArchive(std::string bytes, std::optional<std::uint64_t> limit = std::nullopt);
    /// Without a limit unless one is given, like the application's own package.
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

/// Packs files of the disk one after the other, however large they are, into an archive there. One that is
/// there already is replaced in one step.
struct ZipFile {
    std::string name;
    std::string path;
};
void writeZip(const std::string& path, const std::vector<ZipFile>& files);

}  // namespace engine
