#include "client/config/WriteByteArray.h"

#include "engine/core/ByteReader.h"

#include <limits>

namespace client {

using engine::appendNumber;

void WriteByteArray::writeByte(std::uint8_t value) {
    appendNumber(byteSource, value);
}
void WriteByteArray::writeInt16(std::int16_t value) {
    appendNumber(byteSource, value);
}
void WriteByteArray::writeInt32(std::int32_t value) {
    appendNumber(byteSource, value);
}
void WriteByteArray::writeIntLong(std::int64_t value) {
    appendNumber(byteSource, value);
}

void WriteByteArray::writeString(std::string_view text) {
    if (text.size() > std::numeric_limits<std::int16_t>::max())
        throw engine::ArgumentError("a text of {} bytes is too long for a byte record", text.size());
    writeInt16(static_cast<std::int16_t>(text.size()));
    byteSource += text;
}

void WriteByteArray::writeByteList(std::string_view bytes) {
    writeInt32(static_cast<std::int32_t>(bytes.size()));
    byteSource += bytes;
}

}  // namespace client
