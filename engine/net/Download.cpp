#include "engine/net/Download.h"

#include "engine/core/Log.h"
#include "engine/net/HttpThread.h"

#include <strings.h>

#include <algorithm>
#include <atomic>
#include <charconv>
#include <condition_variable>
#include <cstring>
#include <future>
#include <list>
#include <mutex>
#include <string_view>
#include <utility>

namespace engine {
namespace {

/// When this many bytes wait for the reader, the transfer pauses.
constexpr size_t maxWaitingBytes = 1 << 20;

/// Returns the rest of the header line if it begins with `name`. Upper and lower case don't matter.
std::optional<std::string_view> headerValue(std::string_view name, std::string_view line) {
    if (line.size() < name.size() || strncasecmp(line.data(), name.data(), name.size()) != 0) return {};
    line.remove_prefix(name.size());
    line.remove_prefix(std::min(line.find_first_not_of(' '), line.size()));
    return line;
}

std::optional<std::int64_t> numberAtStart(std::string_view text) {
    std::int64_t number = 0;
    const auto result = std::from_chars(text.data(), text.data() + text.size(), number);
    if (result.ec != std::errc() || number < 0) return {};
    return number;
}

/// The threads of all downloads, which read the answers.
struct ReaderThreads {
    std::mutex mutex;
    std::list<std::future<void>> runningThreads;
    bool isStopped = false;
};

ReaderThreads& readerThreads() {
    static ReaderThreads& instance = *new ReaderThreads;
    return instance;
}

}  // namespace

/// The buffer between the network thread, which fills it, and the reader's thread, which empties it.
struct Download::Stream final : HttpTransfer, std::enable_shared_from_this<Stream> {
    explicit Stream(const DownloadOptions& options) : options(options) {}

    // The network thread calls these functions.
    void prepare(CURL* curl) override;
    void readHeader(std::string_view line);
    bool receive(std::string_view bytes) override;
    void end(const std::string& error) override;

    // The reader's thread calls these functions.
    void waitForResponse();
    void refillBuffer();

    /// Ends the transfer with an error for the reader. If several things fail, the reader gets the first
    /// reason. Any thread may call this.
    void fail(const std::string& reason);
    void throwIfFailed() const {
        if (hasTimedOut) throw TimeoutError(failure);
        if (!failure.empty()) throw Error(failure);
    }

    const DownloadOptions options;
    std::atomic<bool> isDownloadClosed = false;

    std::mutex mutex;  // guards the members below, up to `failure`
    std::condition_variable stateChanged;
    bool hasServerAnswered = false;
    bool hasTransferEnded = false;
    bool isPaused = false;
    int httpStatus = 0;
    std::optional<std::int64_t> contentLength;
    std::string receivedBytes;
    std::string failure;

    // The headers of the answer that is arriving. Each redirect has headers of its own. Network thread only.
    std::optional<std::int64_t> declaredLength;
    std::optional<std::int64_t> rangeStart;
    bool isRedirect = false;

    // Only the reader's thread uses these members.
    bool hasTimedOut = false;
    std::string readBuffer;
    size_t readPosition = 0;
};

void Download::Stream::prepare(CURL* curl) {
    // CURLOPT_RESUME_FROM isn't used, because with it libcurl fails if a server ignores the offset and sends
    // the whole file.
    if (options.offset > 0)
        curl_easy_setopt(curl, CURLOPT_RANGE, (std::to_string(options.offset) + "-").c_str());
    const curl_write_callback headerCallback = [](char* line, size_t, size_t count, void* stream) {
        static_cast<Stream*>(stream)->readHeader({line, count});
        return count;
    };
    curl_easy_setopt(curl, CURLOPT_HEADERFUNCTION, headerCallback);
    curl_easy_setopt(curl, CURLOPT_HEADERDATA, this);
}

void Download::Stream::readHeader(std::string_view line) {
    if (line.starts_with("HTTP/")) {
        declaredLength.reset();
        rangeStart.reset();
        isRedirect = false;
    } else if (const auto lengthText = headerValue("Content-Length:", line)) {
        declaredLength = numberAtStart(*lengthText);
    } else if (const auto rangeText = headerValue("Content-Range: bytes ", line)) {
        rangeStart = numberAtStart(*rangeText);
    } else if (headerValue("Location:", line)) {
        isRedirect = status() / 100 == 3;
    } else if (line.find_first_not_of("\r\n") == line.npos && !isRedirect && status() >= 200) {
        if (status() == 206 && rangeStart && *rangeStart != options.offset)
            return fail("the server sends another part of the file");
        const std::lock_guard lock(mutex);
        if (hasServerAnswered) return;  // a server may send more header lines after the body
        hasServerAnswered = true;
        httpStatus = status();
        contentLength = declaredLength;
        stateChanged.notify_all();
    }
}

bool Download::Stream::receive(std::string_view bytes) {
    const std::lock_guard lock(mutex);
    isPaused = receivedBytes.size() >= maxWaitingBytes;
    if (isPaused) return false;
    receivedBytes += bytes;
    stateChanged.notify_all();
    return true;
}

void Download::Stream::end(const std::string& error) {
    const std::lock_guard lock(mutex);
    if (failure.empty()) failure = error;
    hasTransferEnded = true;
    stateChanged.notify_all();
}

void Download::Stream::fail(const std::string& reason) {
    end(reason);
    HttpThread::getInstance().cancel(shared_from_this());
}

void Download::Stream::waitForResponse() {
    std::unique_lock lock(mutex);
    if (stateChanged.wait_for(lock, options.responseTimeout,
                              [this] { return hasServerAnswered || hasTransferEnded; }))
        return;
    lock.unlock();
    hasTimedOut = true;
    fail("no answer within " + std::to_string(options.responseTimeout.count()) + " ms");
}

void Download::Stream::refillBuffer() {
    std::unique_lock lock(mutex);
    if (!stateChanged.wait_for(lock, options.readTimeout,
                               [this] { return hasTransferEnded || !receivedBytes.empty(); })) {
        lock.unlock();
        hasTimedOut = true;
        fail("no bytes within " + std::to_string(options.readTimeout.count()) + " ms");
        lock.lock();
    }
    // Bytes that arrived before a failure can still be read.
    if (receivedBytes.empty() || isDownloadClosed) throwIfFailed();
    readBuffer.clear();
    readBuffer.swap(receivedBytes);
    readPosition = 0;
    const bool mustResume = std::exchange(isPaused, false);
    lock.unlock();
    if (mustResume) HttpThread::getInstance().resume(shared_from_this());
}

std::shared_ptr<Download> Download::start(std::string address, DownloadOptions options,
                                          ResponseCallback onResponse) {
    const auto stream = std::make_shared<Stream>(options);
    const auto download = std::make_shared<Download>(stream);
    auto runReader = [download = download, onResponse = std::move(onResponse)]() mutable {
        download->stream->waitForResponse();
        runGuarded("answer of a download", [&] { onResponse(*download); });
        // Without this, the connection would stay open for ever if `onResponse` didn't read the whole file.
        download->close();
        // Frees what was captured, because the future keeps this lambda until another download starts.
        onResponse = nullptr;
        download.reset();
    };

    std::list<std::future<void>> endedThreads;  // joined after the unlock
    ReaderThreads& threads = readerThreads();
    {
        const std::lock_guard lock(threads.mutex);
        if (threads.isStopped) {
            download->close();
            return download;
        }
        for (auto reader = threads.runningThreads.begin(); reader != threads.runningThreads.end();) {
            const auto next = std::next(reader);
            if (reader->wait_for(std::chrono::seconds(0)) == std::future_status::ready)
                endedThreads.splice(endedThreads.end(), threads.runningThreads, reader);
            reader = next;
        }
        HttpThread::getInstance().start(address, stream);
        try {
            threads.runningThreads.push_back(std::async(std::launch::async, std::move(runReader)));
        } catch (...) {
            download->close();  // there is no thread to read the answer
            throw;
        }
    }
    return download;
}

void Download::stopAll() {
    ReaderThreads& threads = readerThreads();
    std::list<std::future<void>> runningThreads;
    {
        const std::lock_guard lock(threads.mutex);
        threads.isStopped = true;
        runningThreads.swap(threads.runningThreads);
    }
    HttpThread::getInstance().stop();  // readers that wait for an answer or for bytes get an error now
    for (const auto& reader : runningThreads) reader.wait();
}

Download::Download(std::shared_ptr<Stream> stream) : stream(std::move(stream)) {}

int Download::status() const {
    const std::lock_guard lock(stream->mutex);
    if (!stream->hasServerAnswered || isClosed()) stream->throwIfFailed();
    return stream->httpStatus;
}

std::optional<std::int64_t> Download::contentLength() const {
    status();
    const std::lock_guard lock(stream->mutex);
    return stream->contentLength;
}

size_t Download::read(std::span<char> buffer) {
    if (stream->readPosition == stream->readBuffer.size() || isClosed()) stream->refillBuffer();
    const size_t length = std::min(buffer.size(), stream->readBuffer.size() - stream->readPosition);
    std::memcpy(buffer.data(), stream->readBuffer.data() + stream->readPosition, length);
    stream->readPosition += length;
    return length;
}

void Download::close() {
    stream->fail("the download was closed");
    // This is set last, so that a thread that finds the download closed also finds the reason in `failure`.
    stream->isDownloadClosed = true;
}

bool Download::isClosed() const {
    return stream->isDownloadClosed;
}

}  // namespace engine
