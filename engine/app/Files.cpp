#include "engine/app/Files.h"

#include "engine/core/Encoding.h"
#include "engine/core/Number.h"

#include <fcntl.h>
#include <signal.h>
#include <sys/statvfs.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <cerrno>
#include <cstring>
#include <filesystem>
#include <system_error>
#include <utility>

namespace engine {
namespace {

namespace fs = std::filesystem;

[[noreturn]] void fail(std::string_view action, const std::string& path, int error = errno) {
    throw FileError("can't {} {}: {}", action, path, std::strerror(error));
}

void throwOnError(const std::error_code& error, std::string_view action, const std::string& path) {
    if (error) throw FileError("can't {} {}: {}", action, path, error.message());
}

/// If a path had a zero byte, the system would ignore everything after it and open another file.
bool hasNoZeroByte(const std::string& path) {
    return path.find('\0') == path.npos;
}
const std::string& checkedPath(const std::string& path) {
    if (!hasNoZeroByte(path)) throw FileError("a path has a zero byte: {}", path);
    return path;
}

using FilePointer = std::unique_ptr<std::FILE, int (*)(std::FILE*)>;

/// The paths in this folder for which `isWanted` is true, sorted by name.
template <class Iterator, class Wanted>
std::vector<std::string> listPaths(const std::string& folder, Wanted isWanted) {
    std::vector<std::string> paths;
    std::error_code error;
    for (Iterator entry(checkedPath(folder), error), end; !error && entry != end; entry.increment(error))
        if (isWanted(*entry)) paths.push_back(entry->path());
    throwOnError(error, "list", folder);
    std::ranges::sort(paths);
    return paths;
}

constexpr std::string_view temporarySuffix = ".new";

/// True for the name of a temporary file, like "a.txt.4711-1.new", if the process 4711 has ended.
bool isAbandonedTemporaryFile(const std::string& name) {
    if (!name.ends_with(temporarySuffix)) return false;
    const std::size_t suffixStart = name.size() - temporarySuffix.size();
    const std::size_t dash = name.rfind('-', suffixStart);
    const std::size_t dot = name.rfind('.', dash);
    if (dash == name.npos || dot == name.npos) return false;
    const auto process = tryReadNumber<pid_t>(name.substr(dot + 1, dash - dot - 1));
    const auto number = tryReadNumber<unsigned>(name.substr(dash + 1, suffixStart - dash - 1));
    return process && *process > 0 && number && kill(*process, 0) != 0 && errno == ESRCH;
}

void replaceFile(const std::string& path, std::string_view bytes, files::ByteOrderMark mark,
                 bool waitsForDisk) {
    const std::string temporaryPath = files::temporaryPathFor(checkedPath(path));
    try {
        FileWriter writer(temporaryPath, FileWriter::Start::empty);
        if (mark == files::ByteOrderMark::utf8) writer.write(byteOrderMark);
        writer.write(bytes);
        if (waitsForDisk) writer.flushToDisk();
        writer.close();
        files::rename(temporaryPath, path);
    } catch (...) {
        unlink(temporaryPath.c_str());
        throw;
    }
}

/// The path itself, or the nearest folder above it that exists.
fs::path nearestExistingPath(const std::string& path) {
    fs::path existingPath = files::fullPath(path);
    std::error_code ignored;
    while (!fs::exists(existingPath, ignored) && existingPath.has_relative_path())
        existingPath = existingPath.parent_path();
    return existingPath;
}

/// Writes a folder to the disk with `syncFunction`, which is fsync() or syncfs(). Failures are ignored, since
/// some file systems don't support these functions.
void syncFolder(const std::string& folder, int (*syncFunction)(int)) {
    const int descriptor = open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (descriptor < 0) return;
    syncFunction(descriptor);
    close(descriptor);
}

}  // namespace

namespace files {

bool exists(const std::string& path) {
    std::error_code ignored;
    return hasNoZeroByte(path) && fs::is_regular_file(path, ignored);
}

bool folderExists(const std::string& path) {
    std::error_code ignored;
    return hasNoZeroByte(path) && fs::is_directory(path, ignored);
}

std::uint64_t fileSize(const std::string& path) {
    std::error_code error;
    const auto bytes = fs::file_size(checkedPath(path), error);
    throwOnError(error, "measure", path);
    return bytes;
}

std::string read(const std::string& path) {
    const FilePointer file(std::fopen(checkedPath(path).c_str(), "rb"), &std::fclose);
    if (!file) fail("read", path);
    std::string bytes;
    std::size_t length = 0;
    do {
        bytes.resize(std::max<std::size_t>(64 * 1024, length * 2));
        length += std::fread(bytes.data() + length, 1, bytes.size() - length, file.get());
    } while (length == bytes.size());
    if (std::ferror(file.get())) fail("read", path);
    bytes.resize(length);
    bytes.shrink_to_fit();  // frees unused memory, since callers may keep the text for long
    return bytes;
}

std::string readText(const std::string& path) {
    std::string text = read(path);
    if (text.starts_with(byteOrderMark)) text.erase(0, byteOrderMark.size());
    return text;
}

void write(const std::string& path, std::string_view bytes, ByteOrderMark mark) {
    replaceFile(path, bytes, mark, false);
}

void writeAndFlush(const std::string& path, std::string_view bytes, ByteOrderMark mark) {
    replaceFile(path, bytes, mark, true);
    // The folder contains the new file's name, so the folder must be on the disk, too.
    syncFolder(fs::path(path).parent_path(), &fsync);
}

void flushToDisk(const std::string& folder) {
    syncFolder(folder, &syncfs);
}

void append(const std::string& path, std::string_view bytes, ByteOrderMark mark) {
    FileWriter writer(path);
    if (mark == ByteOrderMark::utf8 && writer.length() == 0) writer.write(byteOrderMark);
    writer.write(bytes);
    writer.close();
}

void rename(const std::string& from, const std::string& to) {
    std::error_code error;
    fs::rename(checkedPath(from), checkedPath(to), error);
    throwOnError(error, "rename " + from + " to", to);
}

void remove(const std::string& path) {
    if (unlink(checkedPath(path).c_str()) != 0 && errno != ENOENT) fail("delete", path);
}

void makeFolder(const std::string& path) {
    std::error_code error;
    fs::create_directories(checkedPath(path), error);
    throwOnError(error, "make the folder", path);
}

void removeFolder(const std::string& path) {
    std::error_code error;
    fs::remove_all(checkedPath(path), error);
    throwOnError(error, "delete the folder", path);
}

std::string temporaryPathFor(const std::string& path) {
    static std::atomic<unsigned> temporaryFileCount;
    return path + "." + std::to_string(getpid()) + "-" + std::to_string(++temporaryFileCount) +
           std::string(temporarySuffix);
}

void removeAbandonedTemporaryFiles(const std::string& folder) {
    if (!folderExists(folder)) return;
    for (const std::string& temporaryPath :
         listPaths<fs::recursive_directory_iterator>(folder, [](const fs::directory_entry& entry) {
             return isAbandonedTemporaryFile(entry.path().filename());
         }))
        remove(temporaryPath);
}

bool hasFreeSpace(const std::string& path, std::int64_t bytes) {
    // std::filesystem::space() isn't used: on phones it returns the largest number when the disk is full.
    struct statvfs disk {};
    return statvfs(nearestExistingPath(path).c_str(), &disk) != 0 ||
           std::cmp_less(bytes, std::uint64_t{disk.f_bavail} * disk.f_frsize);
}

bool isWritable(const std::string& path) {
    return access(nearestExistingPath(path).c_str(), W_OK) == 0;
}

std::vector<std::string> filesIn(const std::string& folder) {
    return listPaths<fs::directory_iterator>(
        folder, [](const fs::directory_entry& entry) { return files::exists(entry.path()); });
}

std::vector<std::string> foldersIn(const std::string& folder) {
    return listPaths<fs::directory_iterator>(
        folder, [](const fs::directory_entry& entry) { return files::folderExists(entry.path()); });
}

std::vector<std::string> find(const std::string& folder, std::string_view name) {
    return listPaths<fs::recursive_directory_iterator>(folder, [&](const fs::directory_entry& entry) {
        return entry.path().filename() == name && files::exists(entry.path());
    });
}

std::string fullPath(const std::string& path) {
    if (path.empty()) throw FileError("an empty path");  // fs::absolute("") is the current folder on phones
    std::string pathWithForwardSlashes = path;
    std::ranges::replace(pathWithForwardSlashes, '\\', '/');
    std::error_code error;
    std::string absolutePath = fs::absolute(pathWithForwardSlashes, error).lexically_normal();
    throwOnError(error, "make a full path of", '"' + path + '"');
    if (absolutePath.size() > 1 && absolutePath.ends_with('/')) absolutePath.pop_back();
    return absolutePath;
}

std::string pathInside(const std::string& folder, std::string_view name) {
    std::string pathWithForwardSlashes(name);
    std::ranges::replace(pathWithForwardSlashes, '\\', '/');
    const fs::path path = fs::path(pathWithForwardSlashes).lexically_normal();
    if (path.empty() || path == "." || path.is_absolute() || *path.begin() == ".." ||
        pathWithForwardSlashes.find('\0') != std::string::npos)
        throw FileError("\"{}\" doesn't lead to a place inside {}", name, folder);
    return folder + "/" + path.string();
}

}  // namespace files

FileWriter::FileWriter(const std::string& path, Start start) : path(path), file(nullptr, &std::fclose) {
    const std::string folder = fs::path(checkedPath(path)).parent_path();
    if (!folder.empty()) files::makeFolder(folder);
    file.reset(std::fopen(path.c_str(), start == Start::empty ? "wb" : "ab"));
    if (!file) fail("write", path);
    if (start == Start::atEndOfFile) ownLength = files::fileSize(path);
}

void FileWriter::write(std::string_view newBytes) {
    if (std::fwrite(newBytes.data(), 1, newBytes.size(), file.get()) != newBytes.size()) fail("write", path);
    ownLength += newBytes.size();
}

void FileWriter::flush() {
    if (std::fflush(file.get()) != 0) fail("write", path);
}

void FileWriter::flushToDisk() {
    flush();
    if (fdatasync(fileno(file.get())) != 0) fail("write", path);
}

void FileWriter::close() {
    if (file && std::fclose(file.release()) != 0) fail("write", path);
}

}  // namespace engine
