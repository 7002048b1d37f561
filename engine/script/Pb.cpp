#include "engine/script/BoundClass.h"
#include "engine/script/Int64.h"
#include "engine/script/Internal.h"
#include "engine/script/PbSchema.h"

#include <fmt/format.h>

#include <array>
#include <bit>
#include <charconv>
#include <cmath>
#include <cstring>

// The module "pb": turns Lua tables into protobuf bodies and back, by compiled schemas.

namespace engine::script::pb {
namespace {

constexpr int deepestMessage = 100;

enum class Int64As { number, text, hexadecimal };
enum class Defaults { automatic, always, never, metatable };

struct Options {
    bool enumAsName = true;
    Int64As int64As = Int64As::number;
    Defaults defaults = Defaults::automatic;
    bool decodeDefaultArray = false;
    bool decodeDefaultMessage = false;
    bool encodeDefaults = false;
    bool decodeHooks = false;
    bool encodeHooks = false;
};

/// What "state" swaps.
struct Library : Shared {
    Schema schema;
    Options options;
};

/// The present one, as the upvalue of every function.
struct Present {
    std::shared_ptr<Library> module;
};

Library& module(lua_State* L) {
    return *static_cast<Present*>(lua_touserdata(L, lua_upvalueindex(1)))->module;
}

Type& typeNamed(lua_State* L, int index, Library& pb) {
    const std::string_view name = Convert<std::string_view>::read(L, index);
    Type* type = pb.schema.find(name);
    if (!type) throw ArgumentError("type '{}' does not exist", name);
    return *type;
}

bool isMapField(Schema& schema, const Field& field) {
    if (!field.isList || field.kind != Kind::message) return false;
    const Type* type = schema.find(field);
    return type && type->isMap;
}

/// Pushes the list of the type's field names, so that each is made only once.
void pushKeys(lua_State* L, const Type& type) {
    if (!type.keys) {
        lua_createtable(L, static_cast<int>(type.fields.size()), 0);
        for (std::size_t i = 0; i < type.fields.size(); ++i) {
            stack::pushText(L, type.fields[i].name);
            lua_rawseti(L, -2, static_cast<int>(i + 1));
        }
        type.keys = Convert<Table>::read(L, -1);
        return;
    }
    type.keys.push(L);
}

// Reading

class Reader {
public:
    explicit Reader(std::string_view bytes) : rest(bytes) {}

    bool isAtEnd() const { return rest.empty(); }

    std::uint64_t varint() {
        std::uint64_t value = 0;
        for (int shift = 0; shift < 70; shift += 7) {
            if (rest.empty()) throw ArgumentError("the message is cut off");
            const auto byte = static_cast<unsigned char>(rest.front());
            rest.remove_prefix(1);
            if (shift < 64) value |= static_cast<std::uint64_t>(byte & 0x7f) << shift;
            if (byte < 0x80) return value;
        }
        throw ArgumentError("a number has more than 10 bytes");
    }

    /// Passes over this key when it is the next one. Only for keys of one byte.
    bool skipKey(std::uint64_t key) {
        if (key > 127 || rest.empty() || static_cast<unsigned char>(rest.front()) != key) return false;
        rest.remove_prefix(1);
        return true;
    }

    std::string_view take(std::uint64_t size) {
        if (size > rest.size()) throw ArgumentError("the message is cut off");
        const std::string_view taken = rest.substr(0, size);
        rest.remove_prefix(size);
        return taken;
    }

    template <class T>
    T fixed() {
        T value;
        std::memcpy(&value, take(sizeof(T)).data(), sizeof(T));
        static_assert(std::endian::native == std::endian::little);
        return value;
    }

    void skip(std::uint32_t wire, int depth = 0) {
        switch (wire) {
            case 0: varint(); return;
            case 1: take(8); return;
            case 2: take(varint()); return;
            case 5: take(4); return;
            case 3:  // an old-style group, up to its end mark
                if (depth > deepestMessage) throw ArgumentError("groups are nested too deeply");
                while (true) {
                    const auto inner = static_cast<std::uint32_t>(varint() & 7);
                    if (inner == 4) return;
                    skip(inner, depth + 1);
                }
            default: throw ArgumentError("invalid wire type {}", wire);
        }
    }

private:
    std::string_view rest;
};

class Decoder {
public:
    Decoder(lua_State* L, Library& pb) : L(L), schema(pb.schema), options(pb.options) {}

    /// Fills the table at the top, which is new unless scripts gave it.
    void message(const Type& type, std::string_view bytes, int depth, bool isNew = true) {
        if (depth > deepestMessage)
            throw ArgumentError("messages are nested deeper than {} levels", deepestMessage);
        luaL_checkstack(L, 8, "message");
        const int table = lua_gettop(L);
        pushKeys(L, type);
        const int keys = table + 1;

        std::array<std::uint64_t, 4> few{};  // which fields came
        std::vector<std::uint64_t> many(type.fields.size() > 256 ? type.fields.size() / 64 + 1 : 0);
        std::uint64_t* const present = many.empty() ? few.data() : many.data();

        Reader reader(bytes);
        while (!reader.isAtEnd()) {
            const std::uint64_t key = reader.varint();
            const auto wire = static_cast<std::uint32_t>(key & 7);
            const Field* field =
                key >> 3 <= INT32_MAX ? type.field(static_cast<std::int32_t>(key >> 3)) : nullptr;
            if (!field) {
                reader.skip(wire);
                continue;
            }
            const auto position = static_cast<std::size_t>(field - type.fields.data());
            present[position / 64] |= std::uint64_t(1) << (position % 64);
            if (field->isList) {
                entries(*field, wire, reader, table, keys, position, depth);
                continue;
            }
            lua_rawgeti(L, keys, static_cast<int>(position + 1));
            single(*field, wire, reader, depth);
            lua_rawset(L, table);
            if (field->oneofIndex) {
                stack::pushText(L, field->oneof);
                lua_rawgeti(L, keys, static_cast<int>(position + 1));
                lua_rawset(L, table);
            }
        }
        fillIn(type, table, keys, present, isNew);
        lua_settop(L, table);
        if (options.decodeHooks && type.decodeHook) {
            const Table decoded = Convert<Table>::read(L, -1);
            const Value other = type.decodeHook.call<Value>(decoded);
            if (other.isNone()) return;
            lua_pop(L, 1);
            stack::pushValue(L, other);
        }
    }

    void defaultsOf(const Type& type) {  // pushes a table
        lua_createtable(L, 0, static_cast<int>(type.fields.size()));
        const int table = lua_gettop(L);
        pushKeys(L, type);
        for (std::size_t i = 0; i < type.fields.size(); ++i) {
            if (type.fields[i].isList || type.fields[i].kind == Kind::message) continue;
            lua_rawgeti(L, table + 1, static_cast<int>(i + 1));
            pushDefault(type.fields[i]);
            lua_rawset(L, table);
        }
        lua_settop(L, table);
    }

    void pushDefault(const Field& field) {
        if (!field.defaultText && wireOf(field.kind) != Wire::length && field.kind != Kind::boolean &&
            field.kind != Kind::enumeration)
            return lua_pushnumber(L, 0);
        const std::string text = field.defaultText.value_or("");
        switch (field.kind) {
            case Kind::boolean: return lua_pushboolean(L, text == "true");
            case Kind::text: return stack::pushText(L, text);
            case Kind::bytes: return stack::pushText(L, unescaped(text));
            case Kind::enumeration: {
                const Type& type = schema.typeOf(field);
                const auto number = type.value(text);
                return enumeration(field, number                ? *number
                                          : type.values.empty() ? 0
                                                                : type.values.front().second);
            }
            case Kind::decimal64:
            case Kind::decimal32: {
                if (text == "inf" || text == "-inf" || text == "nan")
                    return lua_pushnumber(L, std::strtod(text.c_str(), nullptr));
                double number = 0;
                std::from_chars(text.data(), text.data() + text.size(), number);
                return lua_pushnumber(L, number);
            }
            default: {
                std::int64_t number = 0;
                if (std::from_chars(text.data(), text.data() + text.size(), number).ec ==
                    std::errc::result_out_of_range) {
                    std::uint64_t large = 0;
                    std::from_chars(text.data(), text.data() + text.size(), large);
                    number = static_cast<std::int64_t>(large);
                }
                return whole(field.kind, static_cast<std::uint64_t>(number));
            }
        }
    }

private:
    /// Bytes beyond ASCII stand in a compiled schema as "\ooo".
    static std::string unescaped(std::string_view text) {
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

    void entries(const Field& field, std::uint32_t wire, Reader& reader, int table, int keys,
                 std::size_t position, int depth) {
        lua_rawgeti(L, keys, static_cast<int>(position + 1));
        lua_rawget(L, table);
        if (!lua_istable(L, -1)) {
            lua_pop(L, 1);
            pushList(field);
            lua_rawgeti(L, keys, static_cast<int>(position + 1));
            lua_pushvalue(L, -2);
            lua_rawset(L, table);
        }
        const int list = lua_gettop(L);
        if (isMapField(schema, field)) {
            entry(schema.typeOf(field), wire, reader, list, depth);
        } else if (wire == 2 && wireOf(field.kind) != Wire::length) {
            Reader packed(reader.take(reader.varint()));
            auto count = static_cast<int>(lua_objlen(L, list));
            while (!packed.isAtEnd()) {
                value(field, static_cast<std::uint32_t>(wireOf(field.kind)), packed, depth);
                lua_rawseti(L, list, ++count);
            }
        } else {
            // Entries mostly follow one another.
            auto count = static_cast<int>(lua_objlen(L, list));
            do {
                value(field, wire, reader, depth);
                lua_rawseti(L, list, ++count);
            } while (reader.skipKey(static_cast<std::uint64_t>(field.number) << 3 | wire));
        }
        lua_settop(L, list - 1);
    }

    void entry(const Type& type, std::uint32_t wire, Reader& reader, int map, int depth) {
        if (wire != 2) throw ArgumentError("a map entry has wire type {}", wire);
        const Field* keyField = type.field(1);
        const Field* valueField = type.field(2);
        if (!keyField || !valueField) throw ArgumentError("'{}' is no map entry", type.name);
        pushDefault(*keyField);
        if (valueField->kind == Kind::message)
            lua_pushnil(L);
        else
            pushDefault(*valueField);
        Reader inner(reader.take(reader.varint()));
        while (!inner.isAtEnd()) {
            const std::uint64_t key = inner.varint();
            const auto innerWire = static_cast<std::uint32_t>(key & 7);
            if (key >> 3 == 1) {
                value(*keyField, innerWire, inner, depth);
                lua_replace(L, -3);
            } else if (key >> 3 == 2) {
                value(*valueField, innerWire, inner, depth);
                lua_replace(L, -2);
            } else {
                inner.skip(innerWire);
            }
        }
        if (lua_isnil(L, -1)) lua_newtable(L), lua_replace(L, -2);
        lua_rawset(L, map);
    }

    void pushList(const Field& field) {
        lua_newtable(L);
        const Table& metatable = isMapField(schema, field) ? schema.mapMetatable : schema.listMetatable;
        if (!metatable) return;
        metatable.push(L);
        lua_setmetatable(L, -2);
    }

    void single(const Field& field, std::uint32_t wire, Reader& reader, int depth) {
        value(field, wire, reader, depth);
        if (field.kind != Kind::message || options.decodeDefaultMessage || !isEmptyMessage) return;
        lua_pop(L, 1);
        lua_pushnil(L);
    }

    void value(const Field& field, std::uint32_t wire, Reader& reader, int depth) {  // pushes it
        if (wire != static_cast<std::uint32_t>(wireOf(field.kind)))
            throw ArgumentError("field '{}' ({}) has wire type {}", field.name, nameOf(field.kind), wire);
        switch (field.kind) {
            case Kind::decimal64: return lua_pushnumber(L, reader.fixed<double>());
            case Kind::decimal32: return lua_pushnumber(L, reader.fixed<float>());
            case Kind::fixed64:
            case Kind::sfixed64: return whole(field.kind, reader.fixed<std::uint64_t>());
            case Kind::fixed32: return lua_pushnumber(L, reader.fixed<std::uint32_t>());
            case Kind::sfixed32: return lua_pushnumber(L, reader.fixed<std::int32_t>());
            case Kind::boolean: return lua_pushboolean(L, reader.varint() != 0);
            case Kind::text:
            case Kind::bytes: return stack::pushText(L, reader.take(reader.varint()));
            case Kind::enumeration: return enumeration(field, static_cast<std::int32_t>(reader.varint()));
            case Kind::message: {
                const Type& type = schema.typeOf(field);
                const std::string_view bytes = reader.take(reader.varint());
                lua_createtable(L, 0, static_cast<int>(type.fields.size()));
                message(type, bytes, depth + 1);
                isEmptyMessage = bytes.empty();
                return;
            }
            case Kind::group:
                throw ArgumentError("field '{}' is a group, which is not supported", field.name);
            default: return whole(field.kind, reader.varint());
        }
    }

    void whole(Kind kind, std::uint64_t bits) {
        const auto zigzag = [&] {
            return static_cast<std::int64_t>(bits >> 1) ^ -static_cast<std::int64_t>(bits & 1);
        };
        switch (kind) {
            case Kind::int32:
            case Kind::sfixed32: return lua_pushnumber(L, static_cast<std::int32_t>(bits));
            case Kind::uint32:
            case Kind::fixed32: return lua_pushnumber(L, static_cast<std::uint32_t>(bits));
            case Kind::sint32: return lua_pushnumber(L, static_cast<std::int32_t>(zigzag()));
            case Kind::sint64: return large(zigzag());
            case Kind::uint64:
            case Kind::fixed64:
                if (bits <= INT64_MAX) return large(static_cast<std::int64_t>(bits));
                if (options.int64As == Int64As::number) return lua_pushnumber(L, static_cast<double>(bits));
                return stack::pushText(L, options.int64As == Int64As::text ? fmt::format("#{}", bits)
                                                                           : fmt::format("#0x{:X}", bits));
            default: return large(static_cast<std::int64_t>(bits));
        }
    }

    void large(std::int64_t number) {
        if (options.int64As == Int64As::number || number == static_cast<std::int32_t>(number))
            return lua_pushnumber(L, static_cast<double>(number));
        if (options.int64As == Int64As::text) return stack::pushText(L, fmt::format("#{}", number));
        stack::pushText(L, fmt::format("#0x{:X}", static_cast<std::uint64_t>(number)));
    }

    void enumeration(const Field& field, std::int32_t number) {
        if (options.enumAsName)
            if (const std::string* name = schema.typeOf(field).valueName(number))
                return stack::pushText(L, *name);
        lua_pushnumber(L, number);
    }

    void fillIn(const Type& type, int table, int keys, const std::uint64_t* present, bool isNew) {
        const bool isAlways = options.defaults == Defaults::always;
        const bool isFilled = isAlways || (options.defaults == Defaults::automatic && type.isProto3);
        for (std::size_t i = 0; i < type.fields.size(); ++i) {
            if (present[i / 64] >> (i % 64) & 1) continue;
            const Field& field = type.fields[i];
            if (field.isList ? !isFilled && !options.decodeDefaultArray
                             : !isFilled || field.kind == Kind::message || (field.hasPresence && !isAlways) ||
                                   field.oneofIndex)
                continue;
            lua_rawgeti(L, keys, static_cast<int>(i + 1));
            if (!isNew) {
                lua_pushvalue(L, -1);
                lua_rawget(L, table);
                const bool isSet = !lua_isnil(L, -1);
                lua_pop(L, isSet ? 2 : 1);
                if (isSet) continue;
            }
            field.isList ? pushList(field) : pushDefault(field);
            lua_rawset(L, table);
        }
        if (options.defaults == Defaults::metatable) {
            if (!type.defaultsMetatable) {
                lua_newtable(L);
                if (type.defaults)
                    type.defaults.push(L);
                else
                    defaultsOf(type);
                lua_setfield(L, -2, "__index");
                type.defaultsMetatable = Convert<Table>::read(L, -1);
                lua_pop(L, 1);
            }
            type.defaultsMetatable.push(L);
            lua_setmetatable(L, table);
        }
    }

    lua_State* L;
    Schema& schema;
    const Options& options;
    bool isEmptyMessage = false;  ///< of the latest message that was read
};

// Writing

/// A text that grows by a few bytes at a time, as fast as it can.
class Output {
public:
    std::size_t size() const { return used; }
    char* at(std::size_t place) { return room.data() + place; }
    std::string_view from(std::size_t place) const { return {room.data() + place, used - place}; }
    void cut(std::size_t size) { used = size; }

    /// Where so many more bytes have room. What was written counts up to the end that is told.
    char* begin(std::size_t more) {
        if (used + more > room.size()) room.resize(2 * room.size() + more);
        return at(used);
    }
    void end(const char* end) { used = static_cast<std::size_t>(end - room.data()); }

    void add(std::string_view text) { end(std::copy(text.begin(), text.end(), begin(text.size()))); }
    /// Moves what lies behind.
    void insert(std::size_t place, std::string_view text) {
        begin(text.size());
        std::copy_backward(at(place), at(used), at(used + text.size()));
        std::copy(text.begin(), text.end(), at(place));
        used += text.size();
    }

private:
    std::string room;
    std::size_t used = 0;
};

class Encoder {
public:
    Encoder(lua_State* L, Library& pb) : L(L), schema(pb.schema), options(pb.options) {}

    Output bytes;

    /// From the table at the top, which stays.
    void message(const Type& type, int depth) {
        if (depth > deepestMessage)
            throw ArgumentError("messages are nested deeper than {} levels", deepestMessage);
        luaL_checkstack(L, 8, "message");
        const int table = lua_gettop(L);
        pushKeys(L, type);
        for (std::size_t i = 0; i < type.fields.size(); ++i) {
            lua_rawgeti(L, table + 1, static_cast<int>(i + 1));
            lua_rawget(L, table);
            if (!lua_isnil(L, -1)) field(type, type.fields[i], depth);
            lua_settop(L, table + 1);
        }
        lua_settop(L, table);
    }

private:
    [[noreturn]] void fail(const Field& field, std::string_view expected) {
        throw ArgumentError("field '{}': {} expected, got {}", field.name, expected, luaL_typename(L, -1));
    }

    void field(const Type& type, const Field& field, int depth) {  // the value lies at the top
        if (field.isList) {
            if (!lua_istable(L, -1)) fail(field, "table");
            if (isMapField(schema, field)) return map(field, depth);
            return list(field, depth);
        }
        const bool mayLeaveOut = type.isProto3 && !field.hasPresence && !options.encodeDefaults;
        if (isPlainVarint(field.kind)) {  // most fields are, and many of them 0
            const std::uint64_t bits = plainVarint(field);
            if (bits == 0 && mayLeaveOut) return;
            bytes.end(put(put(bytes.begin(20), keyOf(field, Wire::varint)), bits));
            return;
        }
        const std::size_t start = bytes.size();
        key(field, wireOf(field.kind));
        const std::size_t content = bytes.size();
        value(field, depth);
        if (mayLeaveOut && field.kind != Kind::message && isDefault(content)) bytes.cut(start);
    }

    static bool isPlainVarint(Kind kind) {
        return kind == Kind::int32 || kind == Kind::int64 || kind == Kind::uint32 || kind == Kind::uint64;
    }
    std::uint64_t plainVarint(const Field& field) {
        const bool isLarge = field.kind == Kind::int64 || field.kind == Kind::uint64;
        const std::int64_t lowest = isLarge ? INT64_MIN : field.kind == Kind::uint32 ? 0 : INT32_MIN;
        const std::int64_t highest = isLarge                      ? INT64_MAX
                                     : field.kind == Kind::uint32 ? UINT32_MAX
                                                                  : INT32_MAX;
        return static_cast<std::uint64_t>(whole(field, lowest, highest));
    }

    /// Whether the bytes from here on say 0, false or "".
    bool isDefault(std::size_t content) const {
        return bytes.from(content).find_first_not_of('\0') == std::string_view::npos;
    }

    void list(const Field& field, int depth) {
        const int table = lua_gettop(L);
        const auto count = static_cast<int>(lua_objlen(L, table));
        if (count == 0) return;
        std::size_t lengthPlace = 0;
        if (field.isPacked) {
            key(field, Wire::length);
            lengthPlace = beginLength();
        }
        for (int i = 1; i <= count; ++i) {
            lua_rawgeti(L, table, i);
            if (!field.isPacked) key(field, wireOf(field.kind));
            value(field, depth);
            lua_settop(L, table);
        }
        if (field.isPacked) endLength(lengthPlace);
    }

    void map(const Field& field, int depth) {
        const Type& type = schema.typeOf(field);
        const Field* keyField = type.field(1);
        const Field* valueField = type.field(2);
        if (!keyField || !valueField) throw ArgumentError("'{}' is no map entry", type.name);
        const int table = lua_gettop(L);
        lua_pushnil(L);
        while (lua_next(L, table)) {
            key(field, Wire::length);
            const std::size_t place = beginLength();
            lua_pushvalue(L, -2);  // a copy, since reading a key as text would confuse the walk
            key(*keyField, wireOf(keyField->kind));
            value(*keyField, depth);
            lua_pop(L, 1);
            key(*valueField, wireOf(valueField->kind));
            value(*valueField, depth);
            endLength(place);
            lua_settop(L, table + 1);
        }
    }

    void value(const Field& field, int depth) {  // from the top
        switch (field.kind) {
            case Kind::boolean:
                if (!lua_isboolean(L, -1)) fail(field, "boolean");
                return varint(lua_toboolean(L, -1) ? 1 : 0);
            case Kind::text:
            case Kind::bytes: {
                if (!lua_isstring(L, -1) && !int64At(L, -1)) fail(field, "string");
                const std::string_view text = stack::readText(L, -1);
                varint(text.size());
                return bytes.add(text);
            }
            case Kind::decimal64: return fixed(number(field));
            case Kind::decimal32: return fixed(static_cast<float>(number(field)));
            case Kind::fixed64:
            case Kind::sfixed64: return fixed(whole(field, INT64_MIN, INT64_MAX));
            case Kind::fixed32: return fixed(static_cast<std::uint32_t>(whole(field, 0, UINT32_MAX)));
            case Kind::sfixed32: return fixed(static_cast<std::int32_t>(whole(field, INT32_MIN, INT32_MAX)));
            case Kind::int32:
            case Kind::uint32:
            case Kind::int64:
            case Kind::uint64: return varint(plainVarint(field));
            case Kind::sint32: return zigzag(whole(field, INT32_MIN, INT32_MAX));
            case Kind::sint64: return zigzag(whole(field, INT64_MIN, INT64_MAX));
            case Kind::enumeration: return enumeration(field);
            case Kind::message: {
                const Type& type = schema.typeOf(field);
                if (!hooked(type) && !lua_istable(L, -1)) fail(field, "table");
                const std::size_t place = beginLength();
                message(type, depth + 1);
                return endLength(place);
            }
            case Kind::group:
                throw ArgumentError("field '{}' is a group, which is not supported", field.name);
        }
    }

public:
    /// Lets the type's hook replace the value at the top. False when there is none.
    bool hooked(const Type& type) {
        if (!options.encodeHooks || !type.encodeHook) return false;
        const Value given = stack::readValue(L, -1);
        const Value other = type.encodeHook.call<Value>(given);
        if (!other.isNone()) {
            lua_pop(L, 1);
            stack::pushValue(L, other);
        }
        if (!type.isEnumeration && !lua_istable(L, -1))
            throw ArgumentError("the hook of '{}' gave no table", type.name);
        return true;
    }

private:
    void enumeration(const Field& field) {
        const Type& type = schema.typeOf(field);
        hooked(type);
        if (lua_type(L, -1) == LUA_TSTRING) {
            const std::string_view name = stack::readText(L, -1);
            const auto number = type.value(name);
            if (!number)
                throw ArgumentError("field '{}': '{}' has no value '{}'", field.name, type.name, name);
            return varint(static_cast<std::uint64_t>(static_cast<std::int64_t>(*number)));
        }
        varint(static_cast<std::uint64_t>(whole(field, INT32_MIN, INT32_MAX)));
    }

    double number(const Field& field) {
        if (!lua_isnumber(L, -1) && !int64At(L, -1)) fail(field, "number");
        return stack::readNumber(L, -1);
    }

    std::int64_t whole(const Field& field, std::int64_t lowest, std::int64_t highest) {
        if (lua_type(L, -1) == LUA_TNUMBER) {
            const double number = lua_tonumber(L, -1);
            if (number >= static_cast<double>(lowest) && number <= static_cast<double>(highest) &&
                number < 0x1p63) {
                const auto whole = static_cast<std::int64_t>(number);
                if (static_cast<double>(whole) == number) return whole;
            }
        }
        try {
            return stack::readWhole(L, -1, lowest, highest);
        } catch (const ArgumentError& error) {
            throw ArgumentError("field '{}': {}", field.name, error.what());
        }
    }

    /// Writes a varint and gives its end.
    static char* put(char* place, std::uint64_t value) {
        for (; value > 127; value >>= 7) *place++ = static_cast<char>(value | 0x80);
        *place++ = static_cast<char>(value);
        return place;
    }
    void varint(std::uint64_t value) { bytes.end(put(bytes.begin(10), value)); }
    void zigzag(std::int64_t value) {
        varint(static_cast<std::uint64_t>(value) << 1 ^ static_cast<std::uint64_t>(value >> 63));
    }
    template <class T>
    void fixed(T value) {
        bytes.add({reinterpret_cast<const char*>(&value), sizeof(value)});
    }
    static std::uint64_t keyOf(const Field& field, Wire wire) {
        return static_cast<std::uint64_t>(field.number) << 3 | static_cast<std::uint64_t>(wire);
    }
    void key(const Field& field, Wire wire) { varint(keyOf(field, wire)); }

    // Most lengths take one byte, so one is kept free, and the content moves only when it is longer.
    std::size_t beginLength() {
        varint(0);
        return bytes.size();
    }
    void endLength(std::size_t content) {
        const std::size_t length = bytes.size() - content;
        if (length < 128) {
            *bytes.at(content - 1) = static_cast<char>(length);
            return;
        }
        char digits[10];
        const char* const end = put(digits, length);
        *bytes.at(content - 1) = digits[0];
        bytes.insert(content, {digits + 1, end});
    }

    lua_State* L;
    Schema& schema;
    const Options& options;
};

// What scripts call

int load(lua_State* L) {
    const std::string_view compiled = Convert<std::string_view>::read(L, 1);
    const bool isLoaded = module(L).schema.load(compiled);
    lua_pushboolean(L, isLoaded);
    lua_pushnumber(L, isLoaded ? static_cast<double>(compiled.size()) : 0);
    return 2;
}

int encode(lua_State* L) {
    const auto pb = std::static_pointer_cast<Library>(module(L).shared_from_this());
    const Schema::Use use(pb->schema);
    const Type& type = typeNamed(L, 1, *pb);
    lua_settop(L, 2);
    Encoder encoder(L, *pb);
    if (!encoder.hooked(type) && !lua_istable(L, 2)) stack::throwArgument(L, 2, "table");
    encoder.message(type, 1);
    stack::pushText(L, encoder.bytes.from(0));
    return 1;
}

int decode(lua_State* L) {
    const auto pb = std::static_pointer_cast<Library>(module(L).shared_from_this());
    const Schema::Use use(pb->schema);
    const Type& type = typeNamed(L, 1, *pb);
    lua_settop(L, 3);
    const std::string_view body = Convert<std::string_view>::read(L, 2);
    const bool isNew = lua_isnil(L, 3);
    if (isNew) {
        lua_createtable(L, 0, static_cast<int>(type.fields.size()));
        lua_replace(L, 3);
    } else if (!lua_istable(L, 3)) {
        stack::throwArgument(L, 3, "table");
    }
    Decoder(L, *pb).message(type, body, 1, isNew);
    return 1;
}

int enumeration(lua_State* L) {
    const Type& type = typeNamed(L, 1, module(L));
    if (lua_type(L, 2) == LUA_TNUMBER) {
        const std::string* name = type.valueName(Convert<std::int32_t>::read(L, 2));
        name ? stack::pushText(L, *name) : lua_pushnil(L);
    } else {
        const auto number = type.value(Convert<std::string_view>::read(L, 2));
        number ? lua_pushnumber(L, *number) : lua_pushnil(L);
    }
    return 1;
}

int option(lua_State* L) {
    static constexpr struct {
        std::string_view name;
        void (*set)(Options&);
    } known[]{
        {"enum_as_name", [](Options& o) { o.enumAsName = true; }},
        {"enum_as_value", [](Options& o) { o.enumAsName = false; }},
        {"int64_as_number", [](Options& o) { o.int64As = Int64As::number; }},
        {"int64_as_string", [](Options& o) { o.int64As = Int64As::text; }},
        {"int64_as_hexstring", [](Options& o) { o.int64As = Int64As::hexadecimal; }},
        {"auto_default_values", [](Options& o) { o.defaults = Defaults::automatic; }},
        {"use_default_values", [](Options& o) { o.defaults = Defaults::always; }},
        {"no_default_values", [](Options& o) { o.defaults = Defaults::never; }},
        {"use_default_metatable", [](Options& o) { o.defaults = Defaults::metatable; }},
        {"decode_default_array", [](Options& o) { o.decodeDefaultArray = true; }},
        {"no_decode_default_array", [](Options& o) { o.decodeDefaultArray = false; }},
        {"decode_default_message", [](Options& o) { o.decodeDefaultMessage = true; }},
        {"no_decode_default_message", [](Options& o) { o.decodeDefaultMessage = false; }},
        {"encode_default_values", [](Options& o) { o.encodeDefaults = true; }},
        {"no_encode_default_values", [](Options& o) { o.encodeDefaults = false; }},
        {"encode_order", [](Options&) {}},  // fields are always written in ascending order
        {"no_encode_order", [](Options&) {}},
        {"enable_hooks", [](Options& o) { o.decodeHooks = true; }},
        {"disable_hooks", [](Options& o) { o.decodeHooks = false; }},
        {"enable_enchooks", [](Options& o) { o.encodeHooks = true; }},
        {"disable_enchooks", [](Options& o) { o.encodeHooks = false; }},
    };
    const std::string_view name = Convert<std::string_view>::read(L, 1);
    for (const auto& [knownName, set] : known) {
        if (knownName != name) continue;
        set(module(L).options);
        return 0;
    }
    throw ArgumentError("there is no option '{}'", name);
}

int toHexadecimal(lua_State* L) {
    std::string text;
    for (const char byte : Convert<std::string_view>::read(L, 1)) {
        if (!text.empty()) text += ' ';
        text += fmt::format("{:02X}", static_cast<unsigned char>(byte));
    }
    stack::pushText(L, text);
    return 1;
}

int pushType(lua_State* L, const Type& type) {
    stack::pushText(L, type.name);
    stack::pushText(L, type.shortName());
    lua_pushstring(L, type.isEnumeration ? "enum" : type.isMap ? "map" : "message");
    return 3;
}

int type(lua_State* L) {
    const Type* found = module(L).schema.find(Convert<std::string_view>::read(L, 1));
    return found ? pushType(L, *found) : 0;
}

int pushField(lua_State* L, Library& pb, const Field& field) {
    stack::pushText(L, field.name);
    lua_pushnumber(L, field.number);
    stack::pushText(L, field.typeName.empty() ? nameOf(field.kind) : field.typeName);
    if (field.defaultText)
        Decoder(L, pb).pushDefault(field);
    else
        lua_pushnil(L);
    lua_pushstring(L, !field.isList ? "optional" : field.isPacked ? "packed" : "repeated");
    if (!field.oneofIndex) return 5;
    stack::pushText(L, field.oneof);
    lua_pushnumber(L, field.oneofIndex);
    return 7;
}

int field(lua_State* L) {
    Library& pb = module(L);
    const Type& type = typeNamed(L, 1, pb);
    const Field* found = lua_type(L, 2) == LUA_TNUMBER ? type.field(Convert<std::int32_t>::read(L, 2))
                                                       : type.field(Convert<std::string_view>::read(L, 2));
    return found ? pushField(L, pb, *found) : 0;
}

// Both loops keep the name or number that comes next, and ask again: types may come and go meanwhile.

int nextType(lua_State* L) {
    const auto& types = module(L).schema.all();
    const auto next =
        lua_isnil(L, 2) ? types.begin() : types.upper_bound(Convert<std::string_view>::read(L, 2));
    return next == types.end() ? 0 : pushType(L, *next->second);
}

int nextField(lua_State* L) {
    Library& pb = module(L);
    const Type& type = typeNamed(L, 1, pb);
    std::size_t next = 0;
    if (!lua_isnil(L, 2)) {
        const Field* last = type.field(Convert<std::string_view>::read(L, 2));
        next = last ? static_cast<std::size_t>(last - type.fields.data()) + 1 : type.fields.size();
    }
    return next == type.fields.size() ? 0 : pushField(L, pb, type.fields[next]);
}

template <NativeFunction next>
int loop(lua_State* L) {
    lua_settop(L, 1);
    lua_pushvalue(L, lua_upvalueindex(1));
    lua_pushcclosure(L, &detail::guard<next>, 1);
    lua_insert(L, 1);
    lua_pushnil(L);
    return 3;
}

int defaults(lua_State* L) {
    Library& pb = module(L);
    const std::string_view name = Convert<std::string_view>::read(L, 1);
    const bool isSetting = lua_gettop(L) > 1;
    if (name == "*array" || name == "*map") {
        Table& metatable = name == "*array" ? pb.schema.listMetatable : pb.schema.mapMetatable;
        const Table before = metatable;
        if (isSetting) metatable = Convert<Table>::read(L, 2);
        before.push(L);
        return 1;
    }
    const Type& type = typeNamed(L, 1, pb);
    if (!type.defaults) {
        Decoder(L, pb).defaultsOf(type);
        type.defaults = Convert<Table>::read(L, -1);
    }
    type.defaults.push(L);
    if (isSetting) {
        type.defaults = Convert<Table>::read(L, 2);
        type.defaultsMetatable = Table();
    }
    return 1;
}

template <Function Type::*hook>
int hookOf(lua_State* L) {
    Type& type = typeNamed(L, 1, module(L));
    const Function before = type.*hook;
    if (lua_gettop(L) > 1) type.*hook = Convert<Function>::read(L, 2);
    before.push(L);
    return 1;
}

int clear(lua_State* L) {
    Schema& schema = module(L).schema;
    lua_isnoneornil(L, 1) ? schema.clear() : schema.clear(Convert<std::string_view>::read(L, 1));
    return 0;
}

int state(lua_State* L) {
    auto* present = static_cast<Present*>(lua_touserdata(L, lua_upvalueindex(1)));
    const auto before = present->module;
    if (lua_gettop(L) > 0) {
        const auto next = Convert<std::shared_ptr<Library>>::read(L, 1);
        present->module = next ? next : make<Library>();
    }
    objects::push(L, before.get());
    return 1;
}

int collectPresent(lua_State* L) {
    static_cast<Present*>(lua_touserdata(L, 1))->~Present();
    return 0;
}

}  // namespace
}  // namespace engine::script::pb

int engine::script::detail::openPb(lua_State* L) {
    using namespace engine::script::pb;
    static constexpr luaL_Reg functions[]{
        {"load", &guard<&load>},
        {"encode", &guard<&encode>},
        {"decode", &guard<&decode>},
        {"enum", &guard<&enumeration>},
        {"option", &guard<&option>},
        {"tohex", &guard<&toHexadecimal>},
        {"type", &guard<&type>},
        {"types", &guard<&loop<&nextType>>},
        {"field", &guard<&field>},
        {"fields", &guard<&loop<&nextField>>},
        {"defaults", &guard<&defaults>},
        {"hook", &guard<&hookOf<&Type::decodeHook>>},
        {"encode_hook", &guard<&hookOf<&Type::encodeHook>>},
        {"clear", &guard<&clear>},
        {"state", &guard<&state>},
    };
    lua_newtable(L);
    new (lua_newuserdata(L, sizeof(Present))) Present{make<Library>()};
    lua_newtable(L);
    lua_pushcfunction(L, &guard<&collectPresent>);
    lua_setfield(L, -2, "__gc");
    lua_setmetatable(L, -2);
    for (const auto& [name, function] : functions) {
        lua_pushvalue(L, -1);
        lua_pushcclosure(L, function, 1);
        lua_setfield(L, -3, name);
    }
    lua_pop(L, 1);
    return 1;
}
