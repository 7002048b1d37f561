#pragma once

#include "engine/core/Shared.h"

#include <cstdint>
#include <string>
#include <string_view>

namespace client {

/// Writes the fields of binary records, which ByteArray can read, except 64-bit numbers. Scripts use this
/// class, too.
class WriteByteArray : public engine::Shared {
public:
    void writeByte(std::uint8_t value);
    void writeBool(bool value) { writeByte(value ? 1 : 0); }
    void writeBoolean(bool value) { writeBool(value); }
    void writeInt16(std::int16_t value);
    void writeInt32(std::int32_t value);
    void writeIntLong(std::int64_t value);
    /// Throws engine::ArgumentError for more than 32,767 bytes, because the length is stored in 16 bits.
    /// Nothing is written then.
    void writeString(std::string_view text);
    void writeByteList(std::string_view bytes);

    const std::string& getBytes() const { return byteSource; }
    void clear() { byteSource.clear(); }

private:
    std::string byteSource;
};

}  // namespace client
