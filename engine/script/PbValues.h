#pragma once

#include "engine/script/PbSchema.h"
#include "engine/script/PbWire.h"

#include <cstdint>
#include <optional>

struct lua_State;

namespace engine::script::pb {

/// How scripts get integers of 64 bits. Those from 0 to 2^32 - 1 always come as numbers.
enum class Int64As { number, text, hexadecimal };

/// The bits of a whole number, given as a number, an int64 or a text like "5", "#-5" or "#0xFF". None for
/// anything else, and for what is too large.
std::optional<std::uint64_t> wholeAt(lua_State* L, int index, Kind kind = Kind::none);
/// What the error message says was expected when wholeAt() gives none.
const char* missingWhole(lua_State* L, int index);
/// The bits of a whole number as they stand in a varint of this kind.
inline std::uint64_t varintOf(Kind kind, std::uint64_t whole) {
    switch (kind) {
        case Kind::int32: return static_cast<std::uint64_t>(static_cast<std::int32_t>(whole));
        case Kind::uint32: return static_cast<std::uint32_t>(whole);
        case Kind::sint32: return static_cast<std::uint32_t>(zigzag(static_cast<std::int32_t>(whole)));
        case Kind::sint64: return zigzag(static_cast<std::int64_t>(whole));
        default: return whole;
    }
}

void pushSigned(lua_State* L, std::int64_t number, Int64As as);
void pushUnsigned(lua_State* L, std::uint64_t number, Int64As as);
/// For bits whose sign isn't known: all ones are -1 as a number, "#18446744073709551615" as a text.
void pushBits(lua_State* L, std::uint64_t bits, Int64As as);

/// Decodes one value and pushes it. A nested message is pushed as its bytes.
void pushPlain(lua_State* L, Kind kind, Reader& reader, Int64As as);
/// Encodes the value at `index`. Returns null, or what was expected instead of this value.
const char* writePlain(Output& bytes, Kind kind, lua_State* L, int index);

}  // namespace engine::script::pb
