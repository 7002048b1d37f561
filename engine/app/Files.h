#pragma once

#include "engine/core/Error.h"

#include <cstdint>
#include <cstdio>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

/// Thrown if a file can't be read or written. The message names the file and the reason.
class FileError : public Error {
public:
    using Error::Error;
};

/// Files and folders on the disk. Any thread may call these functions. Paths are UTF-8, with "/" between
/// names. A function that fails throws FileError, for example if a path has a zero byte.
namespace files {

bool exists(const std::string& path);  ///< false for a folder, see folderExists()
bool folderExists(const std::string& path);
std::uint64_t fileSize(const std::string& path);

/// The file may grow while this function reads it.
std::string read(const std::string& path);
/// Like read(), but without the byte order mark EF BB BF at the beginning of the file.
std::string readText(const std::string& path);

enum class ByteOrderMark { none, utf8 };  ///< utf8: a new file begins with the byte order mark EF BB BF

/// Writes a file, and makes missing folders. An existing file is replaced in one step, so that nobody ever
/// reads half of the new one, not even after a crash.
void write(const std::string& path, std::string_view bytes, ByteOrderMark mark = ByteOrderMark::none);
/// Like write(), but for files that must not be lost: when this function returns, the file is on the disk,
/// and even a power cut can't damage it. That can take as long as a frame.
void writeAndFlush(const std::string& path, std::string_view bytes, ByteOrderMark mark = ByteOrderMark::none);
/// Adds bytes at the end of a file. Makes the file and its folders if they are missing.
void append(const std::string& path, std::string_view bytes, ByteOrderMark mark = ByteOrderMark::none);
/// Waits until everything that was written in this folder is on the disk. This includes all other files of
/// the same file system. Failures are ignored.
void flushToDisk(const std::string& folder);
/// If there is a file at the new path, it is replaced.
void rename(const std::string& from, const std::string& to);
/// It is no error if the file is missing.
void remove(const std::string& path);

/// Also makes missing parent folders. It is no error if the folder exists.
void makeFolder(const std::string& path);
/// Deletes the folder and everything in it. Links are deleted, but not the files to which they lead. It is no
/// error if the folder is missing.
void removeFolder(const std::string& path);

/// A path in the same folder for a new file, which is renamed to `path` when it is complete. No other thread
/// or process uses that path.
std::string temporaryPathFor(const std::string& path);
/// Deletes the temporary files in a folder and below it that were left by processes which have ended.
void removeAbandonedTemporaryFiles(const std::string& folder);

/// True if the disk with this path has more free space than this, or if the system can't say how much it has.
/// The path itself needn't exist.
bool hasFreeSpace(const std::string& path, std::int64_t bytes);
/// True if the access rights and the file system allow writing at this path. The path itself needn't exist.
bool isWritable(const std::string& path);

/// The paths of all files or folders directly in this folder, sorted by name. Each begins with `folder`.
std::vector<std::string> filesIn(const std::string& folder);
std::vector<std::string> foldersIn(const std::string& folder);
/// The paths of all files with this name, in the folder and everywhere below it.
std::vector<std::string> find(const std::string& folder, std::string_view name);

/// The path from the root on, without "." and "..", and with "/" instead of "\". The file need not exist.
std::string fullPath(const std::string& path);
/// The path of `name` inside `folder`, for names from a server or an archive. Throws FileError if it would
/// lead out of the folder.
std::string pathInside(const std::string& folder, std::string_view name);

}  // namespace files

/// Writes a file piece by piece, like a download that is continued after an interruption.
class FileWriter {
public:
    enum class Start { atEndOfFile, empty };
    explicit FileWriter(const std::string& path, Start start = Start::atEndOfFile);

    void write(std::string_view newBytes);
    /// Passes all written bytes to the system, so that other code can read them in the file.
    void flush();
    /// Like flush(), but also waits until the bytes are on the disk.
    void flushToDisk();
    /// The size of the file in bytes so far, including what was written in earlier runs of the program.
    std::uint64_t length() const { return ownLength; }
    /// Throws if something couldn't be written. The destructor closes the file, too, but ignores failures.
    void close();

private:
    std::string path;
    std::unique_ptr<std::FILE, int (*)(std::FILE*)> file;
    std::uint64_t ownLength = 0;
};

}  // namespace engine
