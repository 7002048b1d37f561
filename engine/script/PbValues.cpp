#include "engine/script/PbValues.h"

#include "engine/core/Number.h"
#include "engine/script/Int64.h"
#include "engine/script/Stack.h"

#include <fmt/format.h>
#include <lua.hpp>

#include <charconv>
#include <cmath>

namespace engine::script::pb {
namespace {

/// Reads an integer from a text, which may begin with several signs. Each minus negates the number.
std::optional<std::uint64_t> toIntegerBits(std::string_view text) {
    if (text.starts_with('#')) text.remove_prefix(1);
    bool isNegative = false;
    for (; text.starts_with('-') || text.starts_with('+'); text.remove_prefix(1))
        if (text.front() == '-') isNegative = !isNegative;
    const bool isHexadecimal = text.starts_with("0x") || text.starts_with("0X");
    if (isHexadecimal) text.remove_prefix(2);
    std::uint64_t bits = 0;
    const auto [end, error] =
        std::from_chars(text.data(), text.data() + text.size(), bits, isHexadecimal ? 16 : 10);
    if (error != std::errc() || end != text.data() + text.size()) return std::nullopt;
    if (!isNegative) return bits;
    if (bits > std::uint64_t(1) << 63) return std::nullopt;
    return 0 - bits;
}

std::optional<std::uint64_t> toIntegerBits(double number, Kind kind) {
    number = std::nearbyint(number);
    // Lua rounds INT64_MAX and UINT64_MAX to 2^63 and 2^64, so these two numbers are converted back.
    const bool isSigned = kind == Kind::int64 || kind == Kind::sint64 || kind == Kind::sfixed64;
    if (number == 0x1p63 && isSigned) return INT64_MAX;
    if (number == 0x1p64) return UINT64_MAX;
    if (number >= -0x1p63 && number < 0x1p63)
        return static_cast<std::uint64_t>(static_cast<std::int64_t>(number));
    if (number >= 0x1p63 && number < 0x1p64) return static_cast<std::uint64_t>(number);
    return std::nullopt;
}

std::optional<double> doubleAt(lua_State* L, int index) {
    if (lua_isnumber(L, index)) return lua_tonumber(L, index);
    if (lua_type(L, index) == LUA_TSTRING) {
        std::string_view text = stack::readText(L, index);
        if (text.starts_with('#')) text.remove_prefix(1);
        if (const auto number = tryReadNumber<double>(text)) return number;
    }
    const auto whole = integerBitsAt(L, index);
    return whole ? std::optional<double>(static_cast<std::int64_t>(*whole)) : std::nullopt;
}

}  // namespace

std::optional<std::uint64_t> integerBitsAt(lua_State* L, int index, Kind kind) {
    if (lua_type(L, index) == LUA_TNUMBER) return toIntegerBits(lua_tonumber(L, index), kind);
    if (const std::int64_t* large = int64At(L, index)) return static_cast<std::uint64_t>(*large);
    if (lua_type(L, index) != LUA_TSTRING) return std::nullopt;
    if (const auto whole = toIntegerBits(stack::readText(L, index))) return whole;
    return lua_isnumber(L, index) ? toIntegerBits(lua_tonumber(L, index), kind) : std::nullopt;
}

const char* expectedIntegerType(lua_State* L, int index) {
    return lua_type(L, index) == LUA_TNUMBER ? "number of 64 bits" : "number";
}

void pushSigned(lua_State* L, std::int64_t number, Int64Format as) {
    if (as == Int64Format::number || (number >= 0 && number <= UINT32_MAX))
        return lua_pushnumber(L, static_cast<double>(number));
    stack::pushText(L, as == Int64Format::text ? fmt::format("#{}", number)
                                               : fmt::format("#0x{:X}", static_cast<std::uint64_t>(number)));
}

void pushUnsigned(lua_State* L, std::uint64_t number, Int64Format as) {
    if (as == Int64Format::number || number <= UINT32_MAX)
        return lua_pushnumber(L, static_cast<double>(number));
    stack::pushText(L, as == Int64Format::text ? fmt::format("#{}", number) : fmt::format("#0x{:X}", number));
}

void pushIntegerBits(lua_State* L, std::uint64_t bits, Int64Format as) {
    as == Int64Format::number ? lua_pushnumber(L, static_cast<double>(static_cast<std::int64_t>(bits)))
                              : pushUnsigned(L, bits, as);
}

void decodeSingleValue(lua_State* L, Kind kind, Reader& reader, Int64Format as) {
    switch (kind) {
        case Kind::int32: return lua_pushnumber(L, static_cast<std::int32_t>(reader.varint()));
        case Kind::uint32: return lua_pushnumber(L, static_cast<std::uint32_t>(reader.varint()));
        case Kind::int64: return pushSigned(L, static_cast<std::int64_t>(reader.varint()), as);
        case Kind::uint64: return pushUnsigned(L, reader.varint(), as);
        case Kind::sint32:
            return lua_pushnumber(
                L, static_cast<std::int32_t>(unzigzag(static_cast<std::uint32_t>(reader.varint()))));
        case Kind::sint64: return pushSigned(L, unzigzag(reader.varint()), as);
        case Kind::fixed32: return lua_pushnumber(L, reader.fixed<std::uint32_t>());
        case Kind::sfixed32: return lua_pushnumber(L, reader.fixed<std::int32_t>());
        case Kind::fixed64: return pushUnsigned(L, reader.fixed<std::uint64_t>(), as);
        case Kind::sfixed64: return pushSigned(L, reader.fixed<std::int64_t>(), as);
        case Kind::float32: return lua_pushnumber(L, reader.fixed<float>());
        case Kind::float64: return lua_pushnumber(L, reader.fixed<double>());
        case Kind::boolean: return lua_pushboolean(L, reader.varint() != 0);
        case Kind::enumeration: return pushIntegerBits(L, reader.varint(), as);
        case Kind::text:
        case Kind::bytes:
        case Kind::message: {
            return stack::pushText(L, reader.take(reader.varint()));
        }
        case Kind::group: throw ArgumentError("groups are not supported");
        case Kind::none: throw ArgumentError("the schema tells no type");
    }
}

const char* encodeSingleValue(Output& bytes, Kind kind, lua_State* L, int index) {
    switch (kind) {
        case Kind::boolean:
            if (!lua_isboolean(L, index)) return "boolean";
            bytes.varint(lua_toboolean(L, index) ? 1 : 0);
            return nullptr;
        case Kind::text:
        case Kind::bytes:
        case Kind::message:
            if (lua_type(L, index) != LUA_TSTRING) return "string";
            bytes.text(stack::readText(L, index));
            return nullptr;
        case Kind::float32:
        case Kind::float64: {
            const auto number = doubleAt(L, index);
            if (!number) return "number";
            kind == Kind::float32 ? bytes.fixed(static_cast<float>(*number)) : bytes.fixed(*number);
            return nullptr;
        }
        case Kind::group: throw ArgumentError("groups are not supported");
        case Kind::none: throw ArgumentError("the schema tells no type");
        default: break;
    }
    const auto whole = integerBitsAt(L, index, kind);
    if (!whole) return expectedIntegerType(L, index);
    switch (kind) {
        case Kind::fixed32:
        case Kind::sfixed32: bytes.fixed(static_cast<std::uint32_t>(*whole)); break;
        case Kind::fixed64:
        case Kind::sfixed64: bytes.fixed(*whole); break;
        default: bytes.varint(varintOf(kind, *whole));
    }
    return nullptr;
}

}  // namespace engine::script::pb
