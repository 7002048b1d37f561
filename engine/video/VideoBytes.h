#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string>

namespace engine {

/// The bytes of a video, wherever they lie. One thread reads; any may stop(). Inside this folder only.
class VideoBytes {
public:
    /// A web address, file:// and a full path, a plain path, or jar:file://PACKAGE!/assets/MEMBER. Anything
    /// else is taken for a plain path, whatever it looks like. A failure is thrown here or by read().
    static std::shared_ptr<VideoBytes> open(const std::string& address);
    static std::shared_ptr<VideoBytes> inMemory(std::shared_ptr<const std::string> bytes);

    virtual ~VideoBytes() = default;

    /// Reads bytes from this place on and returns how many there were, 0 at the end. Waits for those that a
    /// web server hasn't sent yet.
    virtual std::size_t read(std::int64_t place, std::span<char> into) = 0;
    /// None while it isn't known.
    virtual std::optional<std::int64_t> length() const = 0;
    /// A read() that waits for the server fails at once, and so does every later one that would have to wait.
    virtual void stop() {}
};

}  // namespace engine
