#include "engine/net/LocalFile.h"

#include "engine/app/Files.h"
#include "engine/core/Error.h"
#include "engine/core/Zip.h"

#include <filesystem>
#include <limits>
#include <mutex>
#include <optional>
#include <string_view>

namespace engine {
namespace {

constexpr std::string_view fileScheme = "file://";
constexpr std::string_view packageScheme = "jar:file://";

/// The zip package that was read last. It stays open, because listing the thousands of members of the
/// application's own package takes longer than reading one of them.
struct LastReadPackage {
    std::string path;
    std::filesystem::file_time_type modificationTime;
    ZipArchive archive;
};

std::optional<std::string> readFromPackage(const std::string& path, std::string_view memberName) {
    // These two are never destroyed, because threads may read until the very end of the process.
    static std::mutex& mutex = *new std::mutex;
    static std::optional<LastReadPackage>& lastReadPackage = *new std::optional<LastReadPackage>;

    const std::lock_guard lock(mutex);
    const auto modificationTime = std::filesystem::last_write_time(path);
    if (!lastReadPackage || lastReadPackage->path != path ||
        lastReadPackage->modificationTime != modificationTime)
        lastReadPackage = LastReadPackage{
            path, modificationTime, ZipArchive::fromFile(path, std::numeric_limits<std::uint64_t>::max())};
    return lastReadPackage->archive.read(memberName);
}

}  // namespace

std::string readLocalFile(const std::string& address) {
    if (address.starts_with(packageScheme)) {
        const size_t separator = address.find("!/");
        if (separator == std::string::npos) throw Error("no member of a package: {}", address);
        const std::string packagePath =
            address.substr(packageScheme.size(), separator - packageScheme.size());
        auto bytes = readFromPackage(packagePath, std::string_view(address).substr(separator + 2));
        if (!bytes) throw Error("not in the package: {}", address);
        return *std::move(bytes);
    }
    const std::string path = address.starts_with(fileScheme) ? address.substr(fileScheme.size()) : address;
    // Only regular files are read, because a pipe or a device could block for ever.
    if (!files::exists(path)) throw Error("no such file: {}", path);
    return files::read(path);
}

}  // namespace engine
