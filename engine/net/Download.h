#pragma once

#include "engine/core/Error.h"

#include <chrono>
#include <cstddef>
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <string>

namespace engine {

struct DownloadOptions {
    /// The position of the first byte to download. A server may ignore it and send the whole file, with
    /// status 200 instead of 206.
    std::int64_t offset = 0;
    std::chrono::milliseconds responseTimeout{20000};
    std::chrono::milliseconds readTimeout{20000};  ///< for each read()
};

/// Thrown if the server has sent nothing within a time limit.
class TimeoutError : public Error {
public:
    using Error::Error;
};

/// Downloads a file from a web server without using the main thread. Each download has a thread of its own,
/// which reads the answer piece by piece:
///
///     Download::start(address, {.offset = lengthSoFar}, [path](Download& download) {
///         if (download.status() >= 400) return;
///         const bool resumes = download.status() == 206;
///         FileWriter file(path, resumes ? FileWriter::Start::atEndOfFile : FileWriter::Start::empty);
///         char chunk[4096];
///         while (const size_t length = download.read(chunk)) file.write({chunk, length});
///     });
///
/// If the download fails, read() throws the error. If it fails before the server has answered, status() and
/// contentLength() throw it, too. If the thread reads slowly, the server has to wait, so the bytes don't fill
/// the memory.
class Download {
public:
    /// A function that is called once, on the download's own thread, when the server has answered or the
    /// download has failed. When the function returns, the download is closed.
    using ResponseCallback = std::function<void(Download&)>;

    /// Any thread may call this, and many downloads may run at once. After network::stopTransfers(),
    /// `onResponse` is never called.
    static std::shared_ptr<Download> start(std::string address, DownloadOptions options,
                                           ResponseCallback onResponse);

    /// The HTTP status of the answer. Error statuses, 400 and above, are returned as well, and not thrown.
    int status() const;
    /// The length of this answer in bytes, if the server sends it. With status 206, this is the length of the
    /// part that begins at the requested offset. read() throws if fewer bytes arrive.
    std::optional<std::int64_t> contentLength() const;
    /// Waits for bytes, writes them to `buffer` and returns their number, 0 at the end of the file. Only the
    /// function that was given to start() may call this.
    std::size_t read(std::span<char> buffer);

    /// Stops the download. Any thread may call this at any time. A read() that is waiting throws an error
    /// then, and so does every later one.
    void close();
    bool isClosed() const;

    /// Only network::stopTransfers() calls this, see there.
    static void stopAll();

private:
    struct Stream;

public:
    explicit Download(std::shared_ptr<Stream> stream);

private:
    std::shared_ptr<Stream> stream;
};

}  // namespace engine
