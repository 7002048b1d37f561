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
    /// A web address, file:// and a full path, a plain path, or jar:file://PACKAGE!/assets/MEMBER. Nothing
    /// else is an address, whatever it looks like. A failure throws, here or when it is read.
    static std::shared_ptr<VideoBytes> open(const std::string& address);
    static std::shared_ptr<VideoBytes> inMemory(std::shared_ptr<const std::string> bytes);

    virtual ~VideoBytes() = default;

    /// How many there were from this place on, 0 at the end. Waits for a web server.
    virtual std::size_t read(std::int64_t place, std::span<char> into) = 0;
    /// None while nobody knows it.
    virtual std::optional<std::int64_t> length() const = 0;
    /// A read() that waits fails at once, and so does every later one.
    virtual void stop() {}
};

}  // namespace engine
