#pragma once

#include "engine/core/ByteReader.h"
#include "engine/core/Encoding.h"

#include <cstdint>
#include <string>
#include <string_view>

namespace client {

/// Reads the fields of binary records one after another. Configuration tables and voice messages consist of
/// such records, and WriteByteArray writes them. Numbers are little-endian, without padding.
///
/// The bytes aren't copied, so they must outlive this object. Reading past their end throws
/// engine::FormatError.
class ByteArray {
public:
    explicit ByteArray(std::string_view bytes = {}) : reader(bytes) {}

    std::size_t pos() const { return reader.position(); }

    std::int32_t readInt8() { return readByte(); }  ///< 0 to 255
    std::uint8_t readByte() { return reader.read<std::uint8_t>(); }
    bool readBool() { return readByte() != 0; }
    std::int32_t readInt16() { return reader.read<std::int16_t>(); }
    std::int32_t readInt32() { return reader.read<std::int32_t>(); }
    float readFloat32() { return reader.read<float>(); }

    // A negative length becomes a huge number in readBytes(), which then throws engine::FormatError.
    std::string readString() { return engine::fromUtf8(readBytes(readInt16())); }
    std::string readByteList() { return std::string(readBytes(readInt32())); }

private:
    std::string_view readBytes(std::int32_t length) {
        return reader.readBytes(static_cast<std::size_t>(length));
    }

    engine::ByteReader reader;
};

}  // namespace client
