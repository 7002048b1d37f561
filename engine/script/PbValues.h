#pragma once

#include "engine/script/PbSchema.h"
#include "engine/script/PbWire.h"

#include <cstdint>
#include <optional>

struct lua_State;

namespace engine::script::pb {

/// How scripts get 64-bit integers. Those from 0 to 2^32 - 1 are always plain Lua numbers.
enum class Int64Format { number, text, hexadecimal };

/// Reads an integer from the Lua stack: a number, which is rounded, an int64, or a text like "5", "#-5" or
/// "#0xFF". Returns its 64 bits, or nothing if the value is something else or too large.
std::optional<std::uint64_t> integerBitsAt(lua_State* L, int index, FieldKind kind = FieldKind::none);
/// If integerBitsAt() returns nothing, this is the expected type for the error message.
const char* expectedIntegerType(lua_State* L, int index);
/// Returns the bits that are written as a varint for this integer in a field of this kind.
inline std::uint64_t varintOf(FieldKind kind, std::uint64_t integerBits) {
    switch (kind) {
        case FieldKind::int32: return static_cast<std::uint64_t>(static_cast<std::int32_t>(integerBits));
        case FieldKind::uint32: return static_cast<std::uint32_t>(integerBits);
        case FieldKind::sint32:
            return static_cast<std::uint32_t>(zigzag(static_cast<std::int32_t>(integerBits)));
        case FieldKind::sint64: return zigzag(static_cast<std::int64_t>(integerBits));
        default: return integerBits;
    }
}

void pushSigned(lua_State* L, std::int64_t number, Int64Format int64Format);
void pushUnsigned(lua_State* L, std::uint64_t number, Int64Format int64Format);
/// Pushes a signed number or, if `int64Format` requests a text, an unsigned one. For example, if all bits are
/// 1, scripts get -1 or "#18446744073709551615".
void pushIntegerBits(lua_State* L, std::uint64_t bits, Int64Format int64Format);

/// Decodes one value and pushes it. A nested message is pushed as its bytes.
void decodeSingleValue(lua_State* L, FieldKind kind, Reader& reader, Int64Format int64Format);
/// Encodes the value at the stack index `index`. Returns null or, if the value doesn't fit, the expected type
/// for the error message.
const char* encodeSingleValue(OutputBuffer& bytes, FieldKind kind, lua_State* L, int index);

}  // namespace engine::script::pb
