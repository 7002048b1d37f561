#pragma once

#include <cstddef>
#include <optional>
#include <string>
#include <string_view>
#include <utility>

namespace client {

/// Splits the bytes from a game server into packets. Each packet begins with the number of bytes that follow,
/// a little-endian std::int32_t that is at least 8.
class ByteArrayBuffer {
public:
    void pushByteArray(std::string_view bytes) {
        buffer.erase(0, std::exchange(consumedByteCount, 0));
        buffer += bytes;
    }

    /// Returns the next complete packet with its length field, or std::nullopt while a part of the packet is
    /// missing. The result is valid until the buffer changes. Throws engine::FormatError if the length is
    /// impossible, because then nobody knows where the next packet starts.
    std::optional<std::string_view> split();

    void clear() {
        buffer.clear();
        consumedByteCount = 0;
    }

private:
    std::string buffer;
    std::size_t consumedByteCount = 0;
};

}  // namespace client
