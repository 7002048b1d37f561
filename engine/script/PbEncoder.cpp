#include "engine/script/PbCodec.h"
#include "engine/script/Stack.h"

#include <lua.hpp>

#include <cmath>

namespace engine::script::pb {

void MessageEncoder::message(const Type& type) {
    if (++depth > maxNestingLevels)
        throw ArgumentError("messages are nested deeper than {} levels", maxNestingLevels);
    luaL_checkstack(L, 8, "message");
    const int table = lua_gettop(L);
    pushFieldNames(L, type);
    for (std::size_t i = 0; i < type.fields.size(); ++i) {
        lua_rawgeti(L, table + 1, static_cast<int>(i + 1));
        lua_rawget(L, table);
        if (const int given = lua_type(L, -1); given != LUA_TNIL) field(type, type.fields[i], given);
        lua_settop(L, table + 1);
    }
    lua_settop(L, table);
    --depth;
}

void MessageEncoder::hook(const Type& type) {
    if (options.callsEncodeHooks && type.encodeHook) applyHook(L, type.encodeHook);
}

void MessageEncoder::fail(const Field& field, std::string_view expected) {
    throw ArgumentError("field '{}': {} expected, got {}", field.name, expected, luaL_typename(L, -1));
}

std::uint64_t MessageEncoder::whole(const Field& field, int given) {
    if (given == LUA_TNUMBER) {
        const double number = lua_tonumber(L, -1);
        if (std::abs(number) < 0x1p53) [[likely]] {
            const auto whole = static_cast<std::int64_t>(number);
            if (static_cast<double>(whole) == number) return static_cast<std::uint64_t>(whole);
        }
    }
    const auto whole = integerBitsAt(L, -1, field.kind);
    if (!whole) fail(field, expectedIntegerType(L, -1));
    return *whole;
}

void MessageEncoder::field(const Type& type, const Field& field, int given) {
    const bool mayOmitZero = type.isProto3 && !field.hasPresence && !options.encodesDefaultValues;
    if (field.isSingleVarint) {  // a faster way for most fields
        const std::uint64_t bits = varintOf(field.kind, whole(field, given));
        if (bits != 0 || !mayOmitZero)
            bytes.end(Output::put(Output::put(bytes.begin(20), fieldKey(field.number, Wire::varint)), bits));
        return;
    }
    if (schema.isTypeCleared(field)) return;
    if (field.isList) {
        if (!lua_istable(L, -1)) fail(field, "table");
        return schema.isMap(field) ? map(field) : list(type, field);
    }
    const std::size_t start = bytes.size();
    bytes.varint(fieldKey(field.number, field.wire));
    const std::size_t content = bytes.size();
    value(field);
    // If every byte of the encoded value is 0, the value is 0, false or "", and can be left out.
    if (mayOmitZero && field.kind != Kind::message &&
        bytes.from(content).find_first_not_of('\0') == std::string_view::npos)
        bytes.cut(start);
}

void MessageEncoder::list(const Type& type, const Field& field) {
    const int table = lua_gettop(L);
    const auto count = static_cast<int>(lua_objlen(L, table));
    if (count == 0 && (!field.isPacked || type.isProto3)) return;
    std::size_t content = 0;
    if (field.isPacked) {
        bytes.varint(fieldKey(field.number, Wire::length));
        content = bytes.beginLengthPrefixedContent();
    }
    for (int i = 1; i <= count; ++i) {
        lua_rawgeti(L, table, i);
        if (!field.isPacked) bytes.varint(fieldKey(field.number, field.wire));
        value(field);
        lua_settop(L, table);
    }
    if (field.isPacked) bytes.endLengthPrefixedContent(content);
}

void MessageEncoder::map(const Field& field) {
    const Type& type = schema.typeOf(field);
    const Field* keyField = type.field(1);
    const Field* valueField = type.field(2);
    if (!keyField || !valueField) throw ArgumentError("'{}' is no map entry", type.name);
    const int table = lua_gettop(L);
    lua_pushnil(L);
    while (lua_next(L, table)) {
        bytes.varint(fieldKey(field.number, Wire::length));
        const std::size_t content = bytes.beginLengthPrefixedContent();
        lua_pushvalue(L, -2);
        bytes.varint(fieldKey(1, keyField->wire));
        value(*keyField);
        lua_settop(L, table + 2);
        if (!schema.isTypeCleared(*valueField)) {
            bytes.varint(fieldKey(2, valueField->wire));
            value(*valueField);
        }
        bytes.endLengthPrefixedContent(content);
        lua_settop(L, table + 1);
    }
}

void MessageEncoder::value(const Field& field) {
    if (field.kind == Kind::enumeration) return enumeration(field);
    if (field.kind == Kind::message) {
        const Type& type = schema.typeOf(field);
        hook(type);
        if (!lua_istable(L, -1)) fail(field, "table");
        const std::size_t content = bytes.beginLengthPrefixedContent();
        message(type);
        return bytes.endLengthPrefixedContent(content);
    }
    if (const char* expected = encodeSingleValue(bytes, field.kind, L, -1)) fail(field, expected);
}

void MessageEncoder::enumeration(const Field& field) {
    const Type& type = schema.typeOf(field);
    hook(type);
    if (lua_type(L, -1) == LUA_TSTRING) {
        const std::string_view name = stack::readText(L, -1);
        if (!name.starts_with('#')) {
            const auto number = type.value(name);
            if (!number)
                throw ArgumentError("field '{}': '{}' has no value '{}'", field.name, field.typeName, name);
            return bytes.varint(static_cast<std::uint64_t>(static_cast<std::int64_t>(*number)));
        }
    }
    if (const char* expected = encodeSingleValue(bytes, field.kind, L, -1)) fail(field, expected);
}

}  // namespace engine::script::pb
