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
        buffer.erase(0, std::exchange(consumed, 0));
        buffer += bytes;
    }

    /// The next whole packet with its length field, valid until the buffer changes. None while a part of it
    /// is missing. An impossible length throws engine::FormatError, because the start of the next packet is
    /// then unknown.
    std::optional<std::string_view> split();

    void clear() {
        buffer.clear();
        consumed = 0;
    }

private:
    std::string buffer;
    std::size_t consumed = 0;
};

}  // namespace client
