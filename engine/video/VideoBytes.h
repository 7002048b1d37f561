#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string>

namespace engine {

/// The bytes of a video from memory, from a file or from a web server. One thread reads them, and any thread
/// may call stop(). Include this header only from engine/video.
class VideoBytes {
public:
    /// For the forms of the address, see VideoPlayer::url(). If the video can't be opened, either this
    /// function or read() throws an error.
    static std::shared_ptr<VideoBytes> open(const std::string& address);
    static std::shared_ptr<VideoBytes> fromMemory(std::shared_ptr<const std::string> bytes);

    virtual ~VideoBytes() = default;

    /// Reads bytes from this position on. Returns how many were read, which is 0 at the end. Waits for bytes
    /// that a web server hasn't sent yet.
    virtual std::size_t read(std::int64_t offset, std::span<char> buffer) = 0;
    /// Empty as long as the length isn't known.
    virtual std::optional<std::int64_t> length() const = 0;
    /// From now on, read() throws an error instead of waiting for the server. This also ends a read() that is
    /// waiting already.
    virtual void stop() {}
};

}  // namespace engine
