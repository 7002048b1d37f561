#include "engine/script/PbCodec.h"
#include "engine/script/Stack.h"

#include <lua.hpp>

#include <cmath>

namespace engine::script::pb {

void MessageEncoder::encodeMessage(const Type& type) {
    if (++depth > maxNestingLevels)
        throw ArgumentError("messages are nested deeper than {} levels", maxNestingLevels);
    luaL_checkstack(L, 8, "message");
    const int tableIndex = lua_gettop(L);
    pushFieldNames(L, type);
    for (std::size_t i = 0; i < type.fields.size(); ++i) {
        lua_rawgeti(L, tableIndex + 1, static_cast<int>(i + 1));
        lua_rawget(L, tableIndex);
        if (const int luaType = lua_type(L, -1); luaType != LUA_TNIL)
            encodeField(type, type.fields[i], luaType);
        lua_settop(L, tableIndex + 1);
    }
    lua_settop(L, tableIndex);
    --depth;
}

void MessageEncoder::callEncodeHook(const Type& type) {
    if (options.callsEncodeHooks && type.encodeHook) applyHook(L, type.encodeHook);
}

void MessageEncoder::throwTypeMismatch(const Field& field, std::string_view expected) {
    throw ArgumentError("field '{}': {} expected, got {}", field.name, expected, luaL_typename(L, -1));
}

std::uint64_t MessageEncoder::integerBitsOnTop(const Field& field, int luaType) {
    if (luaType == LUA_TNUMBER) {
        const double number = lua_tonumber(L, -1);
        if (std::abs(number) < 0x1p53) [[likely]] {
            const auto truncated = static_cast<std::int64_t>(number);
            if (static_cast<double>(truncated) == number) return static_cast<std::uint64_t>(truncated);
        }
    }
    const auto integerBits = integerBitsAt(L, -1, field.kind);
    if (!integerBits) throwTypeMismatch(field, expectedIntegerType(L, -1));
    return *integerBits;
}

void MessageEncoder::encodeField(const Type& type, const Field& field, int luaType) {
    const bool mayOmitZero = type.isProto3 && !field.hasPresence && !options.encodesDefaultValues;
    if (field.isSingleVarint) {  // a faster way for most fields
        const std::uint64_t bits = varintOf(field.kind, integerBitsOnTop(field, luaType));
        if (bits != 0 || !mayOmitZero)
            bytes.end(OutputBuffer::writeVarint(
                OutputBuffer::writeVarint(bytes.begin(20), fieldKey(field.number, WireType::varint)), bits));
        return;
    }
    if (schema.isTypeCleared(field)) return;
    if (field.isList) {
        if (!lua_istable(L, -1)) throwTypeMismatch(field, "table");
        return schema.isMap(field) ? encodeMap(field) : encodeList(type, field);
    }
    const std::size_t fieldStart = bytes.size();
    bytes.addVarint(fieldKey(field.number, field.wireType));
    const std::size_t contentStart = bytes.size();
    encodeValue(field);
    // If every byte of the encoded value is 0, the value is 0, false or "", and can be left out.
    if (mayOmitZero && field.kind != FieldKind::message &&
        bytes.bytesFrom(contentStart).find_first_not_of('\0') == std::string_view::npos)
        bytes.truncate(fieldStart);
}

void MessageEncoder::encodeList(const Type& type, const Field& field) {
    const int tableIndex = lua_gettop(L);
    const auto count = static_cast<int>(lua_objlen(L, tableIndex));
    if (count == 0 && (!field.isPacked || type.isProto3)) return;
    std::size_t contentStart = 0;
    if (field.isPacked) {
        bytes.addVarint(fieldKey(field.number, WireType::length));
        contentStart = bytes.beginLengthPrefixedContent();
    }
    for (int i = 1; i <= count; ++i) {
        lua_rawgeti(L, tableIndex, i);
        if (!field.isPacked) bytes.addVarint(fieldKey(field.number, field.wireType));
        encodeValue(field);
        lua_settop(L, tableIndex);
    }
    if (field.isPacked) bytes.endLengthPrefixedContent(contentStart);
}

void MessageEncoder::encodeMap(const Field& field) {
    const Type& type = schema.typeOf(field);
    const Field* keyField = type.field(1);
    const Field* valueField = type.field(2);
    if (!keyField || !valueField) throw ArgumentError("'{}' is no map entry", type.name);
    const int tableIndex = lua_gettop(L);
    lua_pushnil(L);
    while (lua_next(L, tableIndex)) {
        bytes.addVarint(fieldKey(field.number, WireType::length));
        const std::size_t contentStart = bytes.beginLengthPrefixedContent();
        lua_pushvalue(L, -2);
        bytes.addVarint(fieldKey(1, keyField->wireType));
        encodeValue(*keyField);
        lua_settop(L, tableIndex + 2);
        if (!schema.isTypeCleared(*valueField)) {
            bytes.addVarint(fieldKey(2, valueField->wireType));
            encodeValue(*valueField);
        }
        bytes.endLengthPrefixedContent(contentStart);
        lua_settop(L, tableIndex + 1);
    }
}

void MessageEncoder::encodeValue(const Field& field) {
    if (field.kind == FieldKind::enumeration) return encodeEnumValue(field);
    if (field.kind == FieldKind::message) {
        const Type& type = schema.typeOf(field);
        callEncodeHook(type);
        if (!lua_istable(L, -1)) throwTypeMismatch(field, "table");
        const std::size_t contentStart = bytes.beginLengthPrefixedContent();
        encodeMessage(type);
        return bytes.endLengthPrefixedContent(contentStart);
    }
    if (const char* expected = encodeSingleValue(bytes, field.kind, L, -1))
        throwTypeMismatch(field, expected);
}

void MessageEncoder::encodeEnumValue(const Field& field) {
    const Type& type = schema.typeOf(field);
    callEncodeHook(type);
    if (lua_type(L, -1) == LUA_TSTRING) {
        const std::string_view name = stack::readText(L, -1);
        if (!name.starts_with('#')) {
            const auto number = type.valueNumber(name);
            if (!number)
                throw ArgumentError("field '{}': '{}' has no value '{}'", field.name, field.typeName, name);
            return bytes.addVarint(static_cast<std::uint64_t>(static_cast<std::int64_t>(*number)));
        }
    }
    if (const char* expected = encodeSingleValue(bytes, field.kind, L, -1))
        throwTypeMismatch(field, expected);
}

}  // namespace engine::script::pb
