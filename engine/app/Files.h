#pragma once

#include "engine/core/Error.h"

#include <cstdint>
#include <cstdio>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

/// A file that can't be read or written; the message names it and the reason.
class FileError : public Error {
public:
    using Error::Error;
};

/// Files and folders of the disk. Any thread may call; paths are UTF-8 with "/" between names. What fails
/// throws a FileError, and so does a path with a zero byte.
namespace files {

bool exists(const std::string& path);  ///< false for a folder, see folderExists()
bool folderExists(const std::string& path);
std::uint64_t length(const std::string& path);

/// The whole file as it is now, also while somebody else writes it.
std::string read(const std::string& path);
/// The same without the mark EF BB BF at its beginning.
std::string readText(const std::string& path);

enum class Mark { none, utf8 };  ///< utf8: a new file begins with EF BB BF

/// Missing folders are made. The file is replaced in one step, so a reader or a crash never meets half of it.
void write(const std::string& path, std::string_view bytes, Mark mark = Mark::none);
/// The same for what must not be lost: when it returns, not even a power cut takes the file or leaves it
/// empty. That can take as long as a frame.
void writeToDisk(const std::string& path, std::string_view bytes, Mark mark = Mark::none);
/// Goes on at the end; makes the file and its folders when there are none.
void append(const std::string& path, std::string_view bytes, Mark mark = Mark::none);
/// Waits until all that was written in this folder is on the disk, and with it the rest of that file system.
void flushToDisk(const std::string& folder);
/// Replaces a file that is there already.
void rename(const std::string& from, const std::string& to);
/// A missing file is no error.
void remove(const std::string& path);

void makeFolder(const std::string& path);  ///< with its parents; one that is there is no error
/// With all that is in it; links are removed, not followed. A missing folder is no error.
void removeFolder(const std::string& path);

/// A name in the same folder for a file that is renamed to `path` when it is complete. No other thread or
/// process uses that name.
std::string temporaryPathFor(const std::string& path);
/// Deletes the drafts in a folder and below it whose processes have ended without finishing them.
void removeTemporaryFiles(const std::string& folder);

/// Whether so many more bytes fit onto the disk on which this path lies. The path itself needn't exist.
bool hasRoomFor(const std::string& path, std::int64_t bytes);
/// Whether the rights and the file system allow writing there. The path itself needn't exist.
bool isWritable(const std::string& path);

/// Full paths, sorted by name.
std::vector<std::string> filesIn(const std::string& folder);
std::vector<std::string> foldersIn(const std::string& folder);
/// Every file of this name in the folder and all below it.
std::vector<std::string> find(const std::string& folder, std::string_view name);

/// Without "." and "..", from the root on; "\" becomes "/". The file need not exist.
std::string fullPath(const std::string& path);
/// `name` inside `folder`, for names that came from outside: throws when it would lead out of the folder.
std::string inside(const std::string& folder, std::string_view name);

}  // namespace files

/// A file that grows piece by piece, like a download that goes on where it was cut. Closes itself.
class FileWriter {
public:
    enum class Start { atTheEnd, empty };
    explicit FileWriter(const std::string& path, Start start = Start::atTheEnd);

    void write(std::string_view bytes);
    /// Hands everything to the system: others see it from now on.
    void flush();
    /// The same, and waits until the disk has it.
    void flushToDisk();
    /// Bytes in the file so far, those from earlier runs included.
    std::uint64_t length() const { return bytes; }
    /// Throws if something couldn't be written. The destructor closes the file, too, but ignores failures.
    void close();

private:
    std::string path;
    std::unique_ptr<std::FILE, int (*)(std::FILE*)> file;
    std::uint64_t bytes = 0;
};

}  // namespace engine
