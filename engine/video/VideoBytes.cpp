#include "engine/video/VideoBytes.h"

#include "engine/app/Application.h"
#include "engine/app/Files.h"
#include "engine/core/Error.h"
#include "engine/net/Download.h"
#include "engine/net/LocalFile.h"

#include <fcntl.h>
#include <strings.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <cerrno>
#include <condition_variable>
#include <cstring>
#include <mutex>
#include <string_view>
#include <utility>

namespace engine {
namespace {

/// Without this limit, a server could fill the disk.
constexpr std::int64_t maxDownloadBytes = 1 << 30;

bool beginsWithIgnoringCase(const std::string& text, std::string_view prefix) {
    return strncasecmp(text.c_str(), prefix.data(), prefix.size()) == 0;
}

class VideoBytesInMemory final : public VideoBytes {
public:
    explicit VideoBytesInMemory(std::shared_ptr<const std::string> bytes) : bytes(std::move(bytes)) {}

    std::size_t read(std::int64_t offset, std::span<char> buffer) override {
        if (std::cmp_greater_equal(offset, bytes->size())) return 0;
        return bytes->copy(buffer.data(), buffer.size(), static_cast<std::size_t>(offset));
    }
    std::optional<std::int64_t> length() const override { return static_cast<std::int64_t>(bytes->size()); }

private:
    const std::shared_ptr<const std::string> bytes;
};

/// A file that stays readable as long as it is open, even if somebody replaces or deletes it.
class FileHandle {
public:
    explicit FileHandle(int descriptor, const std::string& name) : descriptor(descriptor) {
        if (descriptor < 0) throw Error("{}: {}", name, std::strerror(errno));
    }
    ~FileHandle() { close(descriptor); }
    FileHandle(const FileHandle&) = delete;
    FileHandle& operator=(const FileHandle&) = delete;

    std::size_t read(std::int64_t offset, std::span<char> buffer) const {
        const ssize_t count = pread(descriptor, buffer.data(), buffer.size(), offset);
        if (count < 0) throw Error("the video can't be read: {}", std::strerror(errno));
        return static_cast<std::size_t>(count);
    }
    void write(std::int64_t offset, std::string_view bytes) const {
        while (!bytes.empty()) {
            const ssize_t count = pwrite(descriptor, bytes.data(), bytes.size(), offset);
            if (count <= 0) throw Error("the video can't be kept: {}", std::strerror(errno));
            bytes.remove_prefix(static_cast<std::size_t>(count));
            offset += count;
        }
    }
    std::int64_t length() const { return lseek(descriptor, 0, SEEK_END); }

private:
    const int descriptor;
};

class VideoBytesInFile final : public VideoBytes {
public:
    explicit VideoBytesInFile(const std::string& path)
        : file(::open(path.c_str(), O_RDONLY | O_CLOEXEC), path) {}

    std::size_t read(std::int64_t offset, std::span<char> buffer) override {
        return file.read(offset, buffer);
    }
    std::optional<std::int64_t> length() const override { return file.length(); }

private:
    const FileHandle file;
};

/// Opens a file without a name, which is deleted when it is closed. It doesn't lie in the system's folder for
/// temporary files, because applications may not write there on phones.
int openTemporaryFile() {
    const std::string path =
        files::temporaryPathFor(Application::getInstance().persistentDataPath() + "/video");
    const int descriptor = ::open(path.c_str(), O_RDWR | O_CREAT | O_EXCL | O_CLOEXEC, S_IRUSR | S_IWUSR);
    if (descriptor >= 0) unlink(path.c_str());
    return descriptor;
}

/// A video from a server. Its bytes are kept on the disk, so that a video that loops is fetched only once.
class VideoBytesFromServer final : public VideoBytes {
public:
    explicit VideoBytesFromServer(const std::string& address) : cache(std::make_shared<DownloadCache>()) {
        download =
            Download::start(address, {}, [cache = cache](Download& response) { cache->fetch(response); });
    }
    ~VideoBytesFromServer() override { stop(); }

    std::size_t read(std::int64_t offset, std::span<char> buffer) override {
        return cache->read(offset, buffer);
    }
    std::optional<std::int64_t> length() const override {
        const std::lock_guard lock(cache->mutex);
        return cache->length;
    }
    void stop() override {
        cache->end("it was stopped");
        download->close();
    }

private:
    struct DownloadCache {
        const FileHandle file{openTemporaryFile(), "a file for the video"};
        mutable std::mutex mutex;  // guards the members below
        std::condition_variable changed;
        std::int64_t receivedBytes = 0;
        std::optional<std::int64_t> length;
        bool isOver = false;
        std::string failure;

        void fetch(Download& response) {
            try {
                if (response.status() >= 400) throw Error("the server answered with {}", response.status());
                {
                    const std::lock_guard lock(mutex);
                    length = response.contentLength();
                }
                std::array<char, 1 << 16> chunk;
                while (const std::size_t count = response.read(chunk)) {
                    if (receivedBytes > maxDownloadBytes)
                        throw Error("the video is longer than {} bytes", maxDownloadBytes);
                    file.write(receivedBytes, {chunk.data(), count});
                    const std::lock_guard lock(mutex);
                    receivedBytes += static_cast<std::int64_t>(count);
                    changed.notify_all();
                }
                end({});
            } catch (const std::exception& error) {
                end(error.what());
            }
        }
        void end(const std::string& reason) {
            const std::lock_guard lock(mutex);
            if (!isOver) failure = reason;
            if (!isOver && reason.empty()) length = receivedBytes;
            isOver = true;
            changed.notify_all();
        }
        std::size_t read(std::int64_t offset, std::span<char> buffer) {
            std::unique_lock lock(mutex);
            changed.wait(lock, [&] { return isOver || receivedBytes > offset; });
            if (receivedBytes <= offset) {
                if (!failure.empty()) throw Error(failure);
                return 0;
            }
            const auto count =
                std::min<std::int64_t>(receivedBytes - offset, static_cast<std::int64_t>(buffer.size()));
            lock.unlock();
            return file.read(offset, buffer.first(static_cast<std::size_t>(count)));
        }
    };

    const std::shared_ptr<DownloadCache> cache;
    std::shared_ptr<Download> download;
};

}  // namespace

std::shared_ptr<VideoBytes> VideoBytes::open(const std::string& address) {
    if (beginsWithIgnoringCase(address, "http://") || beginsWithIgnoringCase(address, "https://"))
        return std::make_shared<VideoBytesFromServer>(address);
    if (beginsWithIgnoringCase(address, "jar:"))
        return fromMemory(std::make_shared<const std::string>(readLocalFile(address)));
    const std::string path = address.starts_with("file://") ? address.substr(7) : address;
    // Only plain files are read, since a pipe or a device could block for ever.
    if (!files::exists(path)) throw Error("no such file: {}", path);
    return std::make_shared<VideoBytesInFile>(path);
}

std::shared_ptr<VideoBytes> VideoBytes::fromMemory(std::shared_ptr<const std::string> bytes) {
    return std::make_shared<VideoBytesInMemory>(std::move(bytes));
}

}  // namespace engine
