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

std::optional<std::uint64_t> toIntegerBits(double number, FieldKind kind) {
    number = std::nearbyint(number);
    // Lua rounds INT64_MAX and UINT64_MAX to 2^63 and 2^64, so these two numbers are converted back.
    const bool isSigned =
        kind == FieldKind::int64 || kind == FieldKind::sint64 || kind == FieldKind::sfixed64;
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
    const auto integerBits = integerBitsAt(L, index);
    return integerBits ? std::optional<double>(static_cast<std::int64_t>(*integerBits)) : std::nullopt;
}

}  // namespace

std::optional<std::uint64_t> integerBitsAt(lua_State* L, int index, FieldKind kind) {
    if (lua_type(L, index) == LUA_TNUMBER) return toIntegerBits(lua_tonumber(L, index), kind);
    if (const std::int64_t* int64 = int64At(L, index)) return static_cast<std::uint64_t>(*int64);
    if (lua_type(L, index) != LUA_TSTRING) return std::nullopt;
    if (const auto integerBits = toIntegerBits(stack::readText(L, index))) return integerBits;
    return lua_isnumber(L, index) ? toIntegerBits(lua_tonumber(L, index), kind) : std::nullopt;
}

const char* expectedIntegerType(lua_State* L, int index) {
    return lua_type(L, index) == LUA_TNUMBER ? "number of 64 bits" : "number";
}

void pushSigned(lua_State* L, std::int64_t number, Int64Format int64Format) {
    if (int64Format == Int64Format::number || (number >= 0 && number <= UINT32_MAX))
        return lua_pushnumber(L, static_cast<double>(number));
    stack::pushText(L, int64Format == Int64Format::text
                           ? fmt::format("#{}", number)
                           : fmt::format("#0x{:X}", static_cast<std::uint64_t>(number)));
}

void pushUnsigned(lua_State* L, std::uint64_t number, Int64Format int64Format) {
    if (int64Format == Int64Format::number || number <= UINT32_MAX)
        return lua_pushnumber(L, static_cast<double>(number));
    stack::pushText(
        L, int64Format == Int64Format::text ? fmt::format("#{}", number) : fmt::format("#0x{:X}", number));
}

void pushIntegerBits(lua_State* L, std::uint64_t bits, Int64Format int64Format) {
    int64Format == Int64Format::number
        ? lua_pushnumber(L, static_cast<double>(static_cast<std::int64_t>(bits)))
        : pushUnsigned(L, bits, int64Format);
}

void decodeSingleValue(lua_State* L, FieldKind kind, Reader& reader, Int64Format int64Format) {
    switch (kind) {
        case FieldKind::int32: return lua_pushnumber(L, static_cast<std::int32_t>(reader.readVarint()));
        case FieldKind::uint32: return lua_pushnumber(L, static_cast<std::uint32_t>(reader.readVarint()));
        case FieldKind::int64:
            return pushSigned(L, static_cast<std::int64_t>(reader.readVarint()), int64Format);
        case FieldKind::uint64: return pushUnsigned(L, reader.readVarint(), int64Format);
        case FieldKind::sint32:
            return lua_pushnumber(
                L, static_cast<std::int32_t>(unzigzag(static_cast<std::uint32_t>(reader.readVarint()))));
        case FieldKind::sint64: return pushSigned(L, unzigzag(reader.readVarint()), int64Format);
        case FieldKind::fixed32: return lua_pushnumber(L, reader.readFixed<std::uint32_t>());
        case FieldKind::sfixed32: return lua_pushnumber(L, reader.readFixed<std::int32_t>());
        case FieldKind::fixed64: return pushUnsigned(L, reader.readFixed<std::uint64_t>(), int64Format);
        case FieldKind::sfixed64: return pushSigned(L, reader.readFixed<std::int64_t>(), int64Format);
        case FieldKind::float32: return lua_pushnumber(L, reader.readFixed<float>());
        case FieldKind::float64: return lua_pushnumber(L, reader.readFixed<double>());
        case FieldKind::boolean: return lua_pushboolean(L, reader.readVarint() != 0);
        case FieldKind::enumeration: return pushIntegerBits(L, reader.readVarint(), int64Format);
        case FieldKind::text:
        case FieldKind::bytes:
        case FieldKind::message: {
            return stack::pushText(L, reader.readBytes(reader.readVarint()));
        }
        case FieldKind::group: throw ArgumentError("groups are not supported");
        case FieldKind::none: throw ArgumentError("the schema tells no type");
    }
}

const char* encodeSingleValue(OutputBuffer& bytes, FieldKind kind, lua_State* L, int index) {
    switch (kind) {
        case FieldKind::boolean:
            if (!lua_isboolean(L, index)) return "boolean";
            bytes.addVarint(lua_toboolean(L, index) ? 1 : 0);
            return nullptr;
        case FieldKind::text:
        case FieldKind::bytes:
        case FieldKind::message:
            if (lua_type(L, index) != LUA_TSTRING) return "string";
            bytes.addText(stack::readText(L, index));
            return nullptr;
        case FieldKind::float32:
        case FieldKind::float64: {
            const auto number = doubleAt(L, index);
            if (!number) return "number";
            kind == FieldKind::float32 ? bytes.addFixed(static_cast<float>(*number))
                                       : bytes.addFixed(*number);
            return nullptr;
        }
        case FieldKind::group: throw ArgumentError("groups are not supported");
        case FieldKind::none: throw ArgumentError("the schema tells no type");
        default: break;
    }
    const auto integerBits = integerBitsAt(L, index, kind);
    if (!integerBits) return expectedIntegerType(L, index);
    switch (kind) {
        case FieldKind::fixed32:
        case FieldKind::sfixed32: bytes.addFixed(static_cast<std::uint32_t>(*integerBits)); break;
        case FieldKind::fixed64:
        case FieldKind::sfixed64: bytes.addFixed(*integerBits); break;
        default: bytes.addVarint(varintOf(kind, *integerBits));
    }
    return nullptr;
}

}  // namespace engine::script::pb
