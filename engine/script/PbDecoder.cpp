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
            for (int digitCount = 0; digitCount < 3 && i < text.size() && text[i] >= '0' && text[i] <= '7';
                 ++digitCount, ++i)
                value = value * 8 + (text[i] - '0');
            --i;
            bytes += static_cast<char>(value);
        } else {
            constexpr std::string_view letters = "abfnrtv", meanings = "\a\b\f\n\r\t\v";
            const std::size_t letterIndex = letters.find(letter);
            bytes += letterIndex == letters.npos ? letter : meanings[letterIndex];
        }
    }
    return bytes;
}

}  // namespace

void pushFieldNames(lua_State* L, const Type& type) {
    if (type.fieldNames) return type.fieldNames.push(L);
    lua_createtable(L, static_cast<int>(type.fields.size()), 0);
    for (std::size_t i = 0; i < type.fields.size(); ++i) {
        stack::pushText(L, type.fields[i].name);
        lua_rawseti(L, -2, static_cast<int>(i + 1));
    }
    type.fieldNames = Convert<Table>::read(L, -1);
}

void applyHook(lua_State* L, const Function& function) {
    const int valueIndex = lua_gettop(L);
    const detail::StackGuard guard(L);
    detail::pushErrorHandler(L);
    function.push(L);
    lua_pushvalue(L, valueIndex);
    detail::call(L, 1, 1);
    if (!lua_isnil(L, -1)) lua_replace(L, valueIndex);
}

void MessageDecoder::decodeMessage(const Type& type, std::string_view bytes, bool isNewTable) {
    if (++depth > maxNestingLevels)
        throw ArgumentError("messages are nested deeper than {} levels", maxNestingLevels);
    luaL_checkstack(L, 10, "message");
    const int tableIndex = lua_gettop(L);
    pushFieldNames(L, type);
    const int fieldNamesIndex = tableIndex + 1;
    if (options.defaults == DefaultsMode::always) {
        pushDefaultsTable(type);
        lua_pushnil(L);
        while (lua_next(L, fieldNamesIndex + 1)) {
            // Skips "__index": the table of default values is also used as a metatable.
            if (lua_type(L, -2) == LUA_TSTRING && stack::readText(L, -2).starts_with("__")) {
                lua_pop(L, 1);
                continue;
            }
            lua_pushvalue(L, -2);
            lua_insert(L, -2);
            lua_rawset(L, tableIndex);
        }
        lua_settop(L, fieldNamesIndex);
    }

    std::array<std::uint64_t, 4> inlineBits{};  // one bit for each field: whether the message has the field
    std::vector<std::uint64_t> allocatedBits(type.fields.size() > 256 ? type.fields.size() / 64 + 1 : 0);
    std::uint64_t* const presentFieldBits = allocatedBits.empty() ? inlineBits.data() : allocatedBits.data();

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
        const auto fieldIndex = static_cast<int>(field - type.fields.data());
        presentFieldBits[fieldIndex / 64] |= std::uint64_t(1) << (fieldIndex % 64);
        if (field->isList) {
            decodeListEntries(*field, wireTypeOf(key), reader, tableIndex, fieldNamesIndex, fieldIndex);
            continue;
        }
        lua_rawgeti(L, fieldNamesIndex, fieldIndex + 1);
        decodeValue(*field, wireTypeOf(key), reader);
        lua_rawset(L, tableIndex);
        if (field->oneofIndex) {
            stack::pushText(L, field->oneofName);
            lua_rawgeti(L, fieldNamesIndex, fieldIndex + 1);
            lua_rawset(L, tableIndex);
        }
    }
    fillMissingFields(type, tableIndex, fieldNamesIndex, presentFieldBits, isNewTable);
    lua_settop(L, tableIndex);
    --depth;
}

void MessageDecoder::callDecodeHook(const Type& type) {
    if (options.callsDecodeHooks && type.decodeHook) applyHook(L, type.decodeHook);
}

void MessageDecoder::decodeListEntries(const Field& field, WireType wireType, Reader& reader, int tableIndex,
                                       int fieldNamesIndex, int fieldIndex) {
    lua_rawgeti(L, fieldNamesIndex, fieldIndex + 1);
    lua_rawget(L, tableIndex);
    if (!lua_istable(L, -1)) {
        lua_pop(L, 1);
        pushEmptyList(field);
        lua_rawgeti(L, fieldNamesIndex, fieldIndex + 1);
        lua_pushvalue(L, -2);
        lua_rawset(L, tableIndex);
    }
    const int listIndex = lua_gettop(L);
    auto count = static_cast<int>(lua_objlen(L, listIndex));
    if (schema.isMap(field)) {
        decodeMapEntry(schema.typeOf(field), wireType, reader, listIndex);
    } else if (wireType == WireType::length && field.wireType != WireType::length) {
        Reader packedReader(reader.readBytes(reader.readVarint()));
        while (!packedReader.isAtEnd()) {
            decodeValue(field, field.wireType, packedReader);
            lua_rawseti(L, listIndex, ++count);
        }
    } else {
        do {  // the next field of the message is usually another entry of this list
            decodeValue(field, wireType, reader);
            lua_rawseti(L, listIndex, ++count);
        } while (reader.trySkipKey(fieldKey(field.number, wireType)));
    }
    lua_settop(L, listIndex - 1);
}

void MessageDecoder::decodeMapEntry(const Type& type, WireType wireType, Reader& reader, int mapIndex) {
    if (wireType != WireType::length)
        throw ArgumentError("a map entry has wire type {}", static_cast<int>(wireType));
    const Field* keyField = type.field(1);
    const Field* valueField = type.field(2);
    if (!keyField || !valueField) throw ArgumentError("'{}' is no map entry", type.name);
    lua_pushnil(L);
    lua_pushnil(L);
    Reader entryReader(reader.readBytes(reader.readVarint()));
    while (!entryReader.isAtEnd()) {
        std::uint64_t key = 0;
        if (!entryReader.tryReadVarint(key)) break;
        const Field* field = key >> 3 == 1 ? keyField : key >> 3 == 2 ? valueField : nullptr;
        if (field && !schema.isTypeCleared(*field)) {
            decodeValue(*field, wireTypeOf(key), entryReader);
            lua_replace(L, field == keyField ? mapIndex + 1 : mapIndex + 2);
        } else if (!entryReader.trySkipValue(key)) {
            break;
        }
    }
    for (const Field* field : {keyField, valueField}) {
        const int stackIndex = field == keyField ? mapIndex + 1 : mapIndex + 2;
        if (!lua_isnil(L, stackIndex)) continue;
        pushZeroValue(*field, type.isProto3);
        lua_replace(L, stackIndex);
    }
    lua_rawset(L, mapIndex);
}

void MessageDecoder::decodeValue(const Field& field, WireType wireType, Reader& reader) {
    if (wireType != field.wireType)
        throw ArgumentError("field '{}' ({}) has wire type {}", field.name, kindName(field.kind),
                            static_cast<int>(wireType));
    if (field.kind == FieldKind::message) {
        const Type& type = schema.typeOf(field);
        const std::string_view bytes = reader.readBytes(reader.readVarint());
        lua_createtable(L, 0, static_cast<int>(type.fields.size()));
        decodeMessage(type, bytes);
        return callDecodeHook(type);
    }
    if (field.kind == FieldKind::enumeration) {
        const Type& type = schema.typeOf(field);
        pushEnumValue(type, reader.readVarint());
        return callDecodeHook(type);
    }
    decodeSingleValue(L, field.kind, reader, options.int64Format);
}

void MessageDecoder::pushEnumValue(const Type& type, std::uint64_t bits) {
    const std::string* name =
        options.decodesEnumsAsNames ? type.valueName(static_cast<std::int32_t>(bits)) : nullptr;
    name ? stack::pushText(L, *name) : pushIntegerBits(L, bits, options.int64Format);
}

void MessageDecoder::pushEmptyList(const Field& field) {
    lua_newtable(L);
    const Table& metatable = schema.isMap(field) ? typeLibrary.mapMetatable : typeLibrary.listMetatable;
    if (!metatable) return;
    metatable.push(L);
    lua_setmetatable(L, -2);
}

void MessageDecoder::pushEmptyMessage(const Type& type) {
    lua_newtable(L);
    decodeMessage(type, {});
    callDecodeHook(type);
}

// Values for fields that the message doesn't have

bool MessageDecoder::usesDefaultValues(const Type& type) const {
    return options.defaults == DefaultsMode::automatic ? type.isProto3
                                                       : options.defaults != DefaultsMode::never;
}

void MessageDecoder::fillMissingFields(const Type& type, int tableIndex, int fieldNamesIndex,
                                       const std::uint64_t* presentFieldBits, bool isNewTable) {
    const bool addsLists = usesDefaultValues(type) || options.addsMissingLists;
    const bool addsMessages = options.addsMissingMessages;
    // With `always` the values are set already, and with `metatable` scripts get them from
    // the metatable.
    const bool addsValues = usesDefaultValues(type) && options.defaults == DefaultsMode::automatic;
    const std::size_t count = addsLists || addsMessages || addsValues ? type.fields.size() : 0;
    for (std::size_t i = 0; i < count; ++i) {
        if (presentFieldBits[i / 64] >> (i % 64) & 1) continue;
        const Field& field = type.fields[i];
        const bool isMessage = !field.isList && field.kind == FieldKind::message;
        if (field.isList ? !addsLists
            : isMessage  ? !addsMessages || field.oneofIndex
                         : !addsValues || field.hasPresence)
            continue;
        if (schema.isTypeCleared(field)) continue;
        lua_rawgeti(L, fieldNamesIndex, static_cast<int>(i + 1));
        if (!isNewTable) {
            lua_pushvalue(L, -1);
            lua_rawget(L, tableIndex);
            const bool isSet = !lua_isnil(L, -1);
            lua_pop(L, isSet ? 2 : 1);
            if (isSet) continue;
        }
        if (field.isList) {
            pushEmptyList(field);
        } else if (isMessage) {
            // If a type contains itself, the inner message is nil. Otherwise this would never end.
            const Type& fieldType = schema.typeOf(field);
            enclosingTypes.push_back(&type);
            if (std::find(enclosingTypes.begin(), enclosingTypes.end(), &fieldType) == enclosingTypes.end())
                pushEmptyMessage(fieldType);
            else
                lua_pushnil(L);
            enclosingTypes.pop_back();
        } else if (!type.defaultValues) {
            pushZeroValue(field, true);
        } else {  // uses the table of default values, which scripts may have changed
            pushDefaultsTable(type);
            lua_pushvalue(L, -2);
            lua_rawget(L, -2);
            lua_remove(L, -2);
        }
        lua_rawset(L, tableIndex);
    }
    if (options.defaults == DefaultsMode::metatable) {
        pushDefaultsTable(type);
        lua_setmetatable(L, tableIndex);
    }
}

void MessageDecoder::pushDefaultsTable(const Type& type) {
    if (type.defaultValues) return type.defaultValues.push(L);
    lua_newtable(L);
    const int tableIndex = lua_gettop(L);
    pushFieldNames(L, type);
    for (std::size_t i = 0; i < type.fields.size(); ++i) {
        const Field& field = type.fields[i];
        if (field.isList || field.kind == FieldKind::message || field.oneofIndex ||
            (type.isProto3 && field.hasPresence) || schema.isTypeCleared(field))
            continue;
        lua_rawgeti(L, tableIndex + 1, static_cast<int>(i + 1));
        type.isProto3 ? pushZeroValue(field, true) : pushDefaultValue(field);
        lua_rawset(L, tableIndex);
    }
    lua_settop(L, tableIndex);
    lua_pushvalue(L, tableIndex);
    lua_setfield(L, tableIndex, "__index");
    type.defaultValues = Convert<Table>::read(L, -1);
}

void MessageDecoder::pushZeroValue(const Field& field, bool isProto3) {
    switch (field.kind) {
        case FieldKind::boolean: return lua_pushboolean(L, false);
        case FieldKind::text:
        case FieldKind::bytes: return lua_pushliteral(L, "");
        case FieldKind::message: return pushEmptyMessage(schema.typeOf(field));
        case FieldKind::enumeration: {
            const Type& type = schema.typeOf(field);
            const std::int64_t defaultNumber =
                isProto3 || type.values.empty() ? 0 : type.values.front().second;
            return pushEnumValue(type, static_cast<std::uint64_t>(defaultNumber));
        }
        default: return lua_pushnumber(L, 0);
    }
}

void MessageDecoder::pushDefaultValue(const Field& field) {
    if (!field.defaultText) return lua_pushnil(L);
    const std::string& text = *field.defaultText;
    switch (field.kind) {
        case FieldKind::none:
        case FieldKind::group:
        case FieldKind::message: return lua_pushnil(L);
        case FieldKind::boolean:
            return text == "true" || text == "false" ? lua_pushboolean(L, text == "true") : lua_pushnil(L);
        case FieldKind::text: return stack::pushText(L, text);
        case FieldKind::bytes: return stack::pushText(L, unescaped(text));
        case FieldKind::enumeration: {
            const Type& type = schema.typeOf(field);
            const auto number = type.valueNumber(text);
            return number ? pushEnumValue(type, static_cast<std::uint64_t>(std::int64_t(*number)))
                          : lua_pushnil(L);
        }
        default: break;
    }
    // Encodes the default value and decodes it again, because scripts must get it in the same form as other
    // values of this kind.
    OutputBuffer bytes;
    stack::pushText(L, text);
    const bool isNumber = !encodeSingleValue(bytes, field.kind, L, -1);
    lua_pop(L, 1);
    Reader reader(bytes.bytesFrom(0));
    isNumber ? decodeSingleValue(L, field.kind, reader, options.int64Format) : lua_pushnil(L);
}

void MessageDecoder::pushValueForMissingField(const Type& type, const Field& field) {
    const bool hasDefault = usesDefaultValues(type) || (field.isList && options.addsMissingLists);
    if (!hasDefault || schema.isTypeCleared(field)) return lua_pushnil(L);
    if (field.kind == FieldKind::message && !field.oneofIndex) return pushEmptyMessage(schema.typeOf(field));
    if (field.isList) return pushEmptyList(field);
    pushDefaultsTable(type);
    stack::getRawField(L, -1, field.name.c_str());
    lua_remove(L, -2);
}

}  // namespace engine::script::pb
