#include "engine/script/PbCodec.h"
#include "engine/script/Stack.h"

#include <lua.hpp>

#include <algorithm>
#include <array>

namespace engine::script::pb {
namespace {

/// Decodes the default value of a `bytes` field, which a compiled schema writes with escapes like "\303".
std::string unescaped(std::string_view text) {
    std::string bytes;
    for (std::size_t i = 0; i < text.size(); ++i) {
        if (text[i] != '\\' || i + 1 == text.size()) {
            bytes += text[i];
            continue;
        }
        const char letter = text[++i];
        if (letter >= '0' && letter <= '7') {
            int value = 0;
            for (int digits = 0; digits < 3 && i < text.size() && text[i] >= '0' && text[i] <= '7';
                 ++digits, ++i)
                value = value * 8 + (text[i] - '0');
            --i;
            bytes += static_cast<char>(value);
        } else {
            constexpr std::string_view letters = "abfnrtv", meanings = "\a\b\f\n\r\t\v";
            const std::size_t known = letters.find(letter);
            bytes += known == letters.npos ? letter : meanings[known];
        }
    }
    return bytes;
}

}  // namespace

void pushFieldNames(lua_State* L, const Type& type) {
    if (type.keys) return type.keys.push(L);
    lua_createtable(L, static_cast<int>(type.fields.size()), 0);
    for (std::size_t i = 0; i < type.fields.size(); ++i) {
        stack::pushText(L, type.fields[i].name);
        lua_rawseti(L, -2, static_cast<int>(i + 1));
    }
    type.keys = Convert<Table>::read(L, -1);
}

void applyHook(lua_State* L, const Function& function) {
    const int value = lua_gettop(L);
    const detail::StackGuard guard(L);
    detail::pushErrorHandler(L);
    function.push(L);
    lua_pushvalue(L, value);
    detail::call(L, 1, 1);
    if (!lua_isnil(L, -1)) lua_replace(L, value);
}

void MessageDecoder::message(const Type& type, std::string_view bytes, bool isNew) {
    if (++depth > maxNestingLevels)
        throw ArgumentError("messages are nested deeper than {} levels", maxNestingLevels);
    luaL_checkstack(L, 10, "message");
    const int table = lua_gettop(L);
    pushFieldNames(L, type);
    const int keys = table + 1;
    if (options.defaults == Defaults::always) {
        pushDefaultsTable(type);
        lua_pushnil(L);
        while (lua_next(L, keys + 1)) {
            // Skips "__index": the table of default values is also used as a metatable.
            if (lua_type(L, -2) == LUA_TSTRING && stack::readText(L, -2).starts_with("__")) {
                lua_pop(L, 1);
                continue;
            }
            lua_pushvalue(L, -2);
            lua_insert(L, -2);
            lua_rawset(L, table);
        }
        lua_settop(L, keys);
    }

    std::array<std::uint64_t, 4> few{};  // one bit for each field: whether the message has the field
    std::vector<std::uint64_t> many(type.fields.size() > 256 ? type.fields.size() / 64 + 1 : 0);
    std::uint64_t* const present = many.empty() ? few.data() : many.data();

    Reader reader(bytes);
    while (!reader.isAtEnd()) {
        std::uint64_t key = 0;
        if (!reader.tryReadVarint(key)) break;
        const Field* field =
            key >> 3 <= INT32_MAX ? type.field(static_cast<std::int32_t>(key >> 3)) : nullptr;
        if (!field || schema.isTypeCleared(*field)) {
            if (!reader.trySkipValue(key)) break;  // the fields before the damaged one are kept
            continue;
        }
        const auto position = static_cast<int>(field - type.fields.data());
        present[position / 64] |= std::uint64_t(1) << (position % 64);
        if (field->isList) {
            entries(*field, wireTypeOf(key), reader, table, keys, position);
            continue;
        }
        lua_rawgeti(L, keys, position + 1);
        value(*field, wireTypeOf(key), reader);
        lua_rawset(L, table);
        if (field->oneofIndex) {
            stack::pushText(L, field->oneof);
            lua_rawgeti(L, keys, position + 1);
            lua_rawset(L, table);
        }
    }
    fillAbsentFields(type, table, keys, present, isNew);
    lua_settop(L, table);
    --depth;
}

void MessageDecoder::hook(const Type& type) {
    if (options.callsDecodeHooks && type.decodeHook) applyHook(L, type.decodeHook);
}

void MessageDecoder::entries(const Field& field, Wire wire, Reader& reader, int table, int keys,
                             int position) {
    lua_rawgeti(L, keys, position + 1);
    lua_rawget(L, table);
    if (!lua_istable(L, -1)) {
        lua_pop(L, 1);
        pushEmptyList(field);
        lua_rawgeti(L, keys, position + 1);
        lua_pushvalue(L, -2);
        lua_rawset(L, table);
    }
    const int list = lua_gettop(L);
    auto count = static_cast<int>(lua_objlen(L, list));
    if (schema.isMap(field)) {
        entry(schema.typeOf(field), wire, reader, list);
    } else if (wire == Wire::length && field.wire != Wire::length) {
        Reader packed(reader.take(reader.varint()));
        while (!packed.isAtEnd()) {
            value(field, field.wire, packed);
            lua_rawseti(L, list, ++count);
        }
    } else {
        do {  // the next field of the message is usually another entry of this list
            value(field, wire, reader);
            lua_rawseti(L, list, ++count);
        } while (reader.trySkipKey(fieldKey(field.number, wire)));
    }
    lua_settop(L, list - 1);
}

void MessageDecoder::entry(const Type& type, Wire wire, Reader& reader, int map) {
    if (wire != Wire::length) throw ArgumentError("a map entry has wire type {}", static_cast<int>(wire));
    const Field* keyField = type.field(1);
    const Field* valueField = type.field(2);
    if (!keyField || !valueField) throw ArgumentError("'{}' is no map entry", type.name);
    lua_pushnil(L);
    lua_pushnil(L);
    Reader inner(reader.take(reader.varint()));
    while (!inner.isAtEnd()) {
        std::uint64_t key = 0;
        if (!inner.tryReadVarint(key)) break;
        const Field* field = key >> 3 == 1 ? keyField : key >> 3 == 2 ? valueField : nullptr;
        if (field && !schema.isTypeCleared(*field)) {
            value(*field, wireTypeOf(key), inner);
            lua_replace(L, field == keyField ? map + 1 : map + 2);
        } else if (!inner.trySkipValue(key)) {
            break;
        }
    }
    for (const Field* field : {keyField, valueField}) {
        const int place = field == keyField ? map + 1 : map + 2;
        if (!lua_isnil(L, place)) continue;
        pushZeroValue(*field, type.isProto3);
        lua_replace(L, place);
    }
    lua_rawset(L, map);
}

void MessageDecoder::value(const Field& field, Wire wire, Reader& reader) {
    if (wire != field.wire)
        throw ArgumentError("field '{}' ({}) has wire type {}", field.name, kindName(field.kind),
                            static_cast<int>(wire));
    if (field.kind == Kind::message) {
        const Type& type = schema.typeOf(field);
        const std::string_view bytes = reader.take(reader.varint());
        lua_createtable(L, 0, static_cast<int>(type.fields.size()));
        message(type, bytes);
        return hook(type);
    }
    if (field.kind == Kind::enumeration) {
        const Type& type = schema.typeOf(field);
        enumeration(type, reader.varint());
        return hook(type);
    }
    decodeSingleValue(L, field.kind, reader, options.int64Format);
}

void MessageDecoder::enumeration(const Type& type, std::uint64_t bits) {
    const std::string* name =
        options.decodesEnumsAsNames ? type.valueName(static_cast<std::int32_t>(bits)) : nullptr;
    name ? stack::pushText(L, *name) : pushIntegerBits(L, bits, options.int64Format);
}

void MessageDecoder::pushEmptyList(const Field& field) {
    lua_newtable(L);
    const Table& metatable = schema.isMap(field) ? pb.mapMetatable : pb.listMetatable;
    if (!metatable) return;
    metatable.push(L);
    lua_setmetatable(L, -2);
}

void MessageDecoder::pushEmptyMessage(const Type& type) {
    lua_newtable(L);
    message(type, {});
    hook(type);
}

// Values for fields that the message doesn't have

bool MessageDecoder::usesDefaultValues(const Type& type) const {
    return options.defaults == Defaults::automatic ? type.isProto3 : options.defaults != Defaults::never;
}

void MessageDecoder::fillAbsentFields(const Type& type, int table, int keys, const std::uint64_t* present,
                                      bool isNew) {
    const bool addsLists = usesDefaultValues(type) || options.addsMissingLists;
    const bool addsMessages = options.addsMissingMessages;
    // With Defaults::always the values are set already, and with Defaults::metatable scripts get them from
    // the metatable.
    const bool addsValues = usesDefaultValues(type) && options.defaults == Defaults::automatic;
    const std::size_t count = addsLists || addsMessages || addsValues ? type.fields.size() : 0;
    for (std::size_t i = 0; i < count; ++i) {
        if (present[i / 64] >> (i % 64) & 1) continue;
        const Field& field = type.fields[i];
        const bool isMessage = !field.isList && field.kind == Kind::message;
        if (field.isList ? !addsLists
            : isMessage  ? !addsMessages || field.oneofIndex
                         : !addsValues || field.hasPresence)
            continue;
        if (schema.isTypeCleared(field)) continue;
        lua_rawgeti(L, keys, static_cast<int>(i + 1));
        if (!isNew) {
            lua_pushvalue(L, -1);
            lua_rawget(L, table);
            const bool isSet = !lua_isnil(L, -1);
            lua_pop(L, isSet ? 2 : 1);
            if (isSet) continue;
        }
        if (field.isList) {
            pushEmptyList(field);
        } else if (isMessage) {
            // If a type contains itself, the inner message is nil. Otherwise this would never end.
            const Type& inner = schema.typeOf(field);
            emptied.push_back(&type);
            if (std::find(emptied.begin(), emptied.end(), &inner) == emptied.end())
                pushEmptyMessage(inner);
            else
                lua_pushnil(L);
            emptied.pop_back();
        } else if (!type.defaults) {
            pushZeroValue(field, true);
        } else {  // uses the table of default values, which scripts may have changed
            pushDefaultsTable(type);
            lua_pushvalue(L, -2);
            lua_rawget(L, -2);
            lua_remove(L, -2);
        }
        lua_rawset(L, table);
    }
    if (options.defaults == Defaults::metatable) {
        pushDefaultsTable(type);
        lua_setmetatable(L, table);
    }
}

void MessageDecoder::pushDefaultsTable(const Type& type) {
    if (type.defaults) return type.defaults.push(L);
    lua_newtable(L);
    const int table = lua_gettop(L);
    pushFieldNames(L, type);
    for (std::size_t i = 0; i < type.fields.size(); ++i) {
        const Field& field = type.fields[i];
        if (field.isList || field.kind == Kind::message || field.oneofIndex ||
            (type.isProto3 && field.hasPresence) || schema.isTypeCleared(field))
            continue;
        lua_rawgeti(L, table + 1, static_cast<int>(i + 1));
        type.isProto3 ? pushZeroValue(field, true) : pushDefaultValue(field);
        lua_rawset(L, table);
    }
    lua_settop(L, table);
    lua_pushvalue(L, table);
    lua_setfield(L, table, "__index");
    type.defaults = Convert<Table>::read(L, -1);
}

void MessageDecoder::pushZeroValue(const Field& field, bool isProto3) {
    switch (field.kind) {
        case Kind::boolean: return lua_pushboolean(L, false);
        case Kind::text:
        case Kind::bytes: return lua_pushliteral(L, "");
        case Kind::message: return pushEmptyMessage(schema.typeOf(field));
        case Kind::enumeration: {
            const Type& type = schema.typeOf(field);
            const std::int64_t first = isProto3 || type.values.empty() ? 0 : type.values.front().second;
            return enumeration(type, static_cast<std::uint64_t>(first));
        }
        default: return lua_pushnumber(L, 0);
    }
}

void MessageDecoder::pushDefaultValue(const Field& field) {
    if (!field.defaultText) return lua_pushnil(L);
    const std::string& text = *field.defaultText;
    switch (field.kind) {
        case Kind::none:
        case Kind::group:
        case Kind::message: return lua_pushnil(L);
        case Kind::boolean:
            return text == "true" || text == "false" ? lua_pushboolean(L, text == "true") : lua_pushnil(L);
        case Kind::text: return stack::pushText(L, text);
        case Kind::bytes: return stack::pushText(L, unescaped(text));
        case Kind::enumeration: {
            const Type& type = schema.typeOf(field);
            const auto number = type.value(text);
            return number ? enumeration(type, static_cast<std::uint64_t>(std::int64_t(*number)))
                          : lua_pushnil(L);
        }
        default: break;
    }
    // Encodes the default value and decodes it again, because scripts must get it in the same form as other
    // values of this kind.
    Output bytes;
    stack::pushText(L, text);
    const bool isNumber = !encodeSingleValue(bytes, field.kind, L, -1);
    lua_pop(L, 1);
    Reader reader(bytes.from(0));
    isNumber ? decodeSingleValue(L, field.kind, reader, options.int64Format) : lua_pushnil(L);
}

void MessageDecoder::pushValueForMissingField(const Type& type, const Field& field) {
    const bool hasDefault = usesDefaultValues(type) || (field.isList && options.addsMissingLists);
    if (!hasDefault || schema.isTypeCleared(field)) return lua_pushnil(L);
    if (field.kind == Kind::message && !field.oneofIndex) return pushEmptyMessage(schema.typeOf(field));
    if (field.isList) return pushEmptyList(field);
    pushDefaultsTable(type);
    stack::getRawField(L, -1, field.name.c_str());
    lua_remove(L, -2);
}

}  // namespace engine::script::pb
