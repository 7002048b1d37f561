#pragma once

#include <cstddef>
#include <optional>
#include <string>
#include <string_view>
#include <utility>

namespace client {

/// Cuts the stream of a game server into its packets. Each begins with the number of bytes that follow, four
/// bytes, little-endian; no packet has fewer than eight.
class ByteArrayBuffer {
public:
    void pushByteArray(std::string_view bytes) {
        buffer.erase(0, std::exchange(consumed, 0));
        buffer += bytes;
    }

    /// The next whole packet with its length in front, good until the next push; none while some of it is
    /// missing. A length that makes no sense throws engine::FormatError: nobody knows where the next one
    /// begins.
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
