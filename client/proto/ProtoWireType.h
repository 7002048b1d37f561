#pragma once

#include <cstdint>

namespace client {

/// How a value is encoded, as the low three bits of its key tell; the field number is above them.
enum class ProtoWireType : std::uint8_t {
    varint = 0,  ///< Seven bits to a byte, the lowest first; all bytes but the last have the top bit set.
    eightBytes = 1,
    counted = 2,  ///< A varint that says how many bytes follow.
    fourBytes = 5,
};

}  // namespace client
