#include "client/net/ByteArrayBuffer.h"

#include "engine/core/ByteReader.h"

#include <cstdint>

namespace client {

std::optional<std::string_view> ByteArrayBuffer::split() {
    constexpr std::int32_t headerSize = 8;
    constexpr std::size_t lengthFieldSize = sizeof(std::int32_t);
    const std::string_view unreadBytes = std::string_view(buffer).substr(consumedByteCount);
    if (unreadBytes.size() < lengthFieldSize) return std::nullopt;
    const auto length = engine::ByteReader(unreadBytes).read<std::int32_t>();
    constexpr std::int32_t maxLength = 16 << 20;  // without this limit, a wrong length could fill the memory
    if (length < headerSize || length > maxLength)
        throw engine::FormatError("a packet can't have {} bytes", length);
    const std::size_t packetSize = lengthFieldSize + static_cast<std::size_t>(length);
    if (unreadBytes.size() < packetSize) return std::nullopt;
    consumedByteCount += packetSize;
    return unreadBytes.substr(0, packetSize);
}

}  // namespace client
