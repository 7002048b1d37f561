#include "client/net/ByteArrayBuffer.h"

#include "engine/core/ByteReader.h"

#include <cstdint>

namespace client {

std::optional<std::string_view> ByteArrayBuffer::split() {
    constexpr std::int32_t headerSize = 8;
    constexpr std::size_t lengthFieldSize = sizeof(std::int32_t);
    const std::string_view rest = std::string_view(buffer).substr(consumed);
    if (rest.size() < lengthFieldSize) return std::nullopt;
    const auto length = engine::ByteReader(rest).read<std::int32_t>();
    constexpr std::int32_t longest = 16 << 20;  // without this limit, a wrong length could fill the memory
    if (length < headerSize || length > longest)
        throw engine::FormatError("a packet can't have {} bytes", length);
    const std::size_t size = lengthFieldSize + static_cast<std::size_t>(length);
    if (rest.size() < size) return std::nullopt;
    consumed += size;
    return rest.substr(0, size);
}

}  // namespace client
