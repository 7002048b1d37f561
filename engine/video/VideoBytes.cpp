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

bool beginsWithIgnoringCase(const std::string& text, std::string_view start) {
    return strncasecmp(text.c_str(), start.data(), start.size()) == 0;
}

class VideoBytesInMemory final : public VideoBytes {
public:
    explicit VideoBytesInMemory(std::shared_ptr<const std::string> bytes) : bytes(std::move(bytes)) {}

    std::size_t read(std::int64_t place, std::span<char> into) override {
        if (std::cmp_greater_equal(place, bytes->size())) return 0;
        return bytes->copy(into.data(), into.size(), static_cast<std::size_t>(place));
    }
    std::optional<std::int64_t> length() const override { return static_cast<std::int64_t>(bytes->size()); }

private:
    const std::shared_ptr<const std::string> bytes;
};

/// A file that stays readable as long as it is open, even if somebody replaces or deletes it.
class FileHandle {
public:
    explicit FileHandle(int handle, const std::string& name) : handle(handle) {
        if (handle < 0) throw Error("{}: {}", name, std::strerror(errno));
    }
    ~FileHandle() { close(handle); }
    FileHandle(const FileHandle&) = delete;
    FileHandle& operator=(const FileHandle&) = delete;

    std::size_t read(std::int64_t place, std::span<char> into) const {
        const ssize_t count = pread(handle, into.data(), into.size(), place);
        if (count < 0) throw Error("the video can't be read: {}", std::strerror(errno));
        return static_cast<std::size_t>(count);
    }
    void write(std::int64_t place, std::string_view bytes) const {
        while (!bytes.empty()) {
            const ssize_t count = pwrite(handle, bytes.data(), bytes.size(), place);
            if (count <= 0) throw Error("the video can't be kept: {}", std::strerror(errno));
            bytes.remove_prefix(static_cast<std::size_t>(count));
            place += count;
        }
    }
    std::int64_t length() const { return lseek(handle, 0, SEEK_END); }

private:
    const int handle;
};

class VideoBytesInFile final : public VideoBytes {
public:
    explicit VideoBytesInFile(const std::string& path)
        : file(::open(path.c_str(), O_RDONLY | O_CLOEXEC), path) {}

    std::size_t read(std::int64_t place, std::span<char> into) override { return file.read(place, into); }
    std::optional<std::int64_t> length() const override { return file.length(); }

private:
    const FileHandle file;
};

/// Opens a file without a name, which is deleted when it is closed. It doesn't lie in the system's folder for
/// temporary files, because applications may not write there on phones.
int openTemporaryFile() {
    const std::string path =
        files::temporaryPathFor(Application::getInstance().persistentDataPath() + "/video");
    const int handle = ::open(path.c_str(), O_RDWR | O_CREAT | O_EXCL | O_CLOEXEC, S_IRUSR | S_IWUSR);
    if (handle >= 0) unlink(path.c_str());
    return handle;
}

/// A video from a server. Its bytes are kept on the disk, so that a video that loops is fetched only once.
class VideoBytesFromServer final : public VideoBytes {
public:
    explicit VideoBytesFromServer(const std::string& address) : kept(std::make_shared<Kept>()) {
        download = Download::start(address, {}, [kept = kept](Download& answer) { kept->fetch(answer); });
    }
    ~VideoBytesFromServer() override { stop(); }

    std::size_t read(std::int64_t place, std::span<char> into) override { return kept->read(place, into); }
    std::optional<std::int64_t> length() const override {
        const std::lock_guard lock(kept->mutex);
        return kept->length;
    }
    void stop() override {
        kept->end("it was stopped");
        download->close();
    }

private:
    struct Kept {
        const FileHandle file{openTemporaryFile(), "a file for the video"};
        mutable std::mutex mutex;  // guards the members below
        std::condition_variable changed;
        std::int64_t arrived = 0;
        std::optional<std::int64_t> length;
        bool isOver = false;
        std::string failure;

        void fetch(Download& answer) {
            try {
                if (answer.status() >= 400) throw Error("the server answered with {}", answer.status());
                {
                    const std::lock_guard lock(mutex);
                    length = answer.contentLength();
                }
                std::array<char, 1 << 16> piece;
                while (const std::size_t count = answer.read(piece)) {
                    if (arrived > maxDownloadBytes)
                        throw Error("the video is longer than {} bytes", maxDownloadBytes);
                    file.write(arrived, {piece.data(), count});
                    const std::lock_guard lock(mutex);
                    arrived += static_cast<std::int64_t>(count);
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
            if (!isOver && reason.empty()) length = arrived;
            isOver = true;
            changed.notify_all();
        }
        std::size_t read(std::int64_t place, std::span<char> into) {
            std::unique_lock lock(mutex);
            changed.wait(lock, [&] { return isOver || arrived > place; });
            if (arrived <= place) {
                if (!failure.empty()) throw Error(failure);
                return 0;
            }
            const auto count =
                std::min<std::int64_t>(arrived - place, static_cast<std::int64_t>(into.size()));
            lock.unlock();
            return file.read(place, into.first(static_cast<std::size_t>(count)));
        }
    };

    const std::shared_ptr<Kept> kept;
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
