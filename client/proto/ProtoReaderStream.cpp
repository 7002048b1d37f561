#include "client/proto/ProtoReaderStream.h"

#include "engine/core/Encoding.h"

namespace client {
namespace {

bool isUtf8(std::string_view bytes) {
    for (std::size_t i = 0; i < bytes.size();) {
        const auto leadByte = static_cast<unsigned char>(bytes[i]);
        if (leadByte < 0x80) {
            ++i;
            continue;
        }
        if (leadByte < 0xC2 || leadByte > 0xF4) return false;
        const std::size_t length = leadByte < 0xE0 ? 2 : leadByte < 0xF0 ? 3 : 4;
        if (length > bytes.size() - i) return false;
        char32_t character = leadByte & (0x7F >> length);
        for (const std::size_t end = i++ + length; i < end; ++i) {
            if ((bytes[i] & 0xC0) != 0x80) return false;
            character = character << 6 | (bytes[i] & 0x3F);
        }
        const bool isSurrogate = character >= 0xD800 && character < 0xE000;
        const bool isOverlong = (length == 3 && character < 0x800) || (length == 4 && character < 0x10000);
        if (isSurrogate || isOverlong || character > 0x10FFFF) return false;
    }
    return true;
}

}  // namespace

void assignAsUtf8(std::string& text, std::string_view bytes) {
    if (isUtf8(bytes)) [[likely]]
        text.assign(bytes);
    else
        text = engine::fromUtf8(bytes);
}

ProtoReaderStream::Varint ProtoReaderStream::readLongVarint(const char* next, const char* end) {
    std::uint64_t value = 0;
    for (unsigned shift = 0; next != end; shift += 7) {
        const char byte = *next++;
        value |= static_cast<std::uint64_t>(byte & 0x7F) << (shift % 64);
        if (isLastVarintByte(byte)) break;
    }
    return {value, next};
}

}  // namespace client
