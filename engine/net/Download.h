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
    /// The first byte wanted. A server may ignore it and send the whole file with status 200 instead of 206.
    std::int64_t offset = 0;
    std::chrono::milliseconds answerLimit{20000};
    std::chrono::milliseconds readLimit{20000};  ///< for each read()
};

/// Nothing came within a time limit.
class TimeoutError : public Error {
public:
    using Error::Error;
};

/// A file fetched from a web server outside the main thread, read piece by piece by a thread of its own:
///
///     Download::start(address, {.offset = lengthSoFar}, [path](Download& answer) {
///         if (answer.status() >= 400) return;
///         const bool goesOn = answer.status() == 206;
///         FileWriter file(path, goesOn ? FileWriter::Start::atTheEnd : FileWriter::Start::empty);
///         char chunk[4096];
///         while (const size_t length = answer.read(chunk)) file.write({chunk, length});
///     });
///
/// What goes wrong is thrown by status(), declaredLength() and read(). A slow reader slows the server down
/// instead of filling the memory.
class Download {
public:
    /// Called once, on a thread of its own, as soon as the server has answered or it is certain that it
    /// won't. The download is closed when this function returns.
    using Answered = std::function<void(Download&)>;

    /// Any thread may call, and any number of downloads may run at once. After network::stop(), `answered` is
    /// never called.
    static std::shared_ptr<Download> start(std::string address, DownloadOptions options, Answered answered);

    /// The status of the answer. 400 and above are returned, too, and not thrown.
    int status() const;
    /// Length of this answer in bytes, if the server tells it; with status 206 that of the part from the
    /// offset on. read() throws when fewer bytes come.
    std::optional<std::int64_t> declaredLength() const;
    /// Waits for bytes and tells how many came, 0 at the end of the file. Only inside `answered`.
    std::size_t read(std::span<char> into);

    /// From any thread and at any time: a waiting read() ends with an error, and so does every later one.
    void close();
    bool isClosed() const;

    /// For network::stop(): ends all downloads and returns when no `answered` runs any more.
    static void stopAll();

private:
    struct Stream;

public:
    explicit Download(std::shared_ptr<Stream> stream);

private:
    std::shared_ptr<Stream> stream;
};

}  // namespace engine
