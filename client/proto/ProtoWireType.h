#pragma once

#include <cstdint>

namespace client {

/// How a value in a message is encoded. The low three bits of the value's key contain this type, and the bits
/// above them the field number.
enum class ProtoWireType : std::uint8_t {
    varint = 0,  ///< Seven bits per byte, lowest first. All bytes except the last have the top bit set.
    fixed64 = 1,
    lengthDelimited = 2,  ///< A varint with the number of bytes, then the bytes.
    fixed32 = 5,
};

}  // namespace client
