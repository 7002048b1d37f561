#include "engine/app/Files.h"
#include "engine/script/BoundClass.h"
#include "engine/script/Internal.h"
#include "engine/script/PbModules.h"

#include <charconv>

// The Lua module "pb" encodes Lua tables as protobuf messages, and decodes them again. It needs compiled
// schemas.

namespace engine::script::pb {
namespace {

using State = std::shared_ptr<TypeLibrary>;

/// The state that all functions of the module use. pb.state() replaces it.
struct CurrentState {
    State state;
};

/// Returns the current state. Assigning to the result replaces it.
State& currentState(lua_State* L) {
    auto* current = objectAt<CurrentState>(L, lua_upvalueindex(1));
    if (!current) throw MissingObjectError("the module has been collected");
    return current->state;
}

Type& typeByNameAt(lua_State* L, int index) {
    const std::string_view name = Convert<std::string_view>::read(L, index);
    Type* type = library(L).schema.find(name);
    if (!type) throw ArgumentError("type '{}' does not exist", name);
    return *type;
}

int loadFile(lua_State* L) {
    const std::string compiledSchema = files::read(Convert<std::string>::read(L, 1));
    lua_settop(L, 0);
    stack::pushText(L, compiledSchema);
    return load(L);
}

// Functions that encode or decode whole messages. Each has a local variable of type StatePin, which keeps the
// state and its types alive: a script's hook may replace or clear them meanwhile.

struct StatePin {
    explicit StatePin(lua_State* L) : state(currentState(L)), typePin(state->schema) {}

    State state;
    Schema::TypePin typePin;
};

/// Appends the encoded message to the buffer at the stack index `index`, and returns this buffer to the
/// script. Without a buffer there, returns the message as a text.
int pushEncodedMessage(lua_State* L, const MessageEncoder& encoder, int index) {
    const std::string_view body = encoder.bytes.bytesFrom(0);
    if (Buffer* buffer = objectAt<Buffer>(L, index)) {
        buffer->bytes.add(body);
        lua_pushvalue(L, index);
    } else {
        stack::pushText(L, body);
    }
    return 1;
}

int encode(lua_State* L) {
    const StatePin pin(L);
    const Type& type = typeByNameAt(L, 1);
    lua_settop(L, 3);
    lua_pushvalue(L, 2);
    MessageEncoder encoder(L, *pin.state);
    encoder.callEncodeHook(type);
    if (!lua_istable(L, 4)) stack::throwBadArgument(L, 2, "table");
    encoder.encodeMessage(type);
    return pushEncodedMessage(L, encoder, 3);
}

/// Encodes a message whose values are the arguments: one for each field, in the order of the field numbers.
int pack(lua_State* L) {
    const StatePin pin(L);
    const Type& type = typeByNameAt(L, 1);
    const int firstIndex = objectAt<Buffer>(L, 2) ? 3 : 2;
    const int lastIndex = lua_gettop(L);
    luaL_checkstack(L, 4, "values");
    pushFieldNames(L, type);
    lua_newtable(L);
    for (int i = 0; i < static_cast<int>(type.fields.size()) && firstIndex + i <= lastIndex; ++i) {
        lua_rawgeti(L, lastIndex + 1, i + 1);
        lua_pushvalue(L, firstIndex + i);
        lua_rawset(L, lastIndex + 2);
    }
    MessageEncoder encoder(L, *pin.state);
    encoder.encodeMessage(type);
    return pushEncodedMessage(L, encoder, 2);
}

int unpack(lua_State* L) {
    const StatePin pin(L);
    const Type& type = typeByNameAt(L, 1);
    const Data body = bytesAt(L, 2);
    lua_settop(L, 2);
    const auto count = static_cast<int>(type.fields.size());
    luaL_checkstack(L, count + 8, "values");
    MessageDecoder decoder(L, *pin.state);
    lua_newtable(L);
    decoder.decodeMessage(type, body.bytes);
    pushFieldNames(L, type);
    for (int i = 0; i < count; ++i) {
        const Field& field = type.fields[static_cast<std::size_t>(i)];
        lua_rawgeti(L, 4, i + 1);
        lua_rawget(L, 3);
        bool isMissing = lua_isnil(L, -1);
        if (field.isList && field.kind == FieldKind::message && !isMissing) {
            lua_pushnil(L);
            isMissing = !lua_next(L, -2);
            if (!isMissing) lua_pop(L, 2);
        }
        if (!isMissing) continue;
        lua_pop(L, 1);
        decoder.pushValueForMissingField(type, field);
    }
    return count;
}

// Functions that describe types and their fields to scripts. For unknown ones they return nil or nothing.

const Type& requestedType(lua_State* L) {
    static const Type none;
    const Type* type = library(L).schema.find(Convert<std::string_view>::read(L, 1));
    return type ? *type : none;
}

int convertEnumValue(lua_State* L) {
    const Type& type = requestedType(L);
    if (lua_type(L, 2) == LUA_TNUMBER) {
        const std::string* name = type.valueName(Convert<std::int32_t>::read(L, 2));
        name ? stack::pushText(L, *name) : lua_pushnil(L);
    } else {
        const auto number = type.valueNumber(Convert<std::string_view>::read(L, 2));
        number ? lua_pushnumber(L, *number) : lua_pushnil(L);
    }
    return 1;
}

int pushTypeDescription(lua_State* L, const Type& type) {
    stack::pushText(L, type.name);
    stack::pushText(L, type.shortName());
    lua_pushstring(L, type.isEnumeration ? "enum" : type.isMap ? "map" : "message");
    return 3;
}

int describeType(lua_State* L) {
    const Type* found = library(L).schema.find(Convert<std::string_view>::read(L, 1));
    if (found) return pushTypeDescription(L, *found);
    lua_pushnil(L);
    return 1;
}

int pushFieldDescription(lua_State* L, const Field& field) {
    stack::pushText(L, field.name);
    lua_pushnumber(L, field.number);
    stack::pushText(L, field.typeName.empty() ? kindName(field.kind) : field.typeName);
    MessageDecoder(L, library(L)).pushDefaultValue(field);
    lua_pushstring(L, !field.isList ? "optional" : field.isPacked ? "packed" : "repeated");
    if (!field.oneofIndex) return 5;
    stack::pushText(L, field.oneofName);
    lua_pushnumber(L, field.oneofIndex);
    return 7;
}

int pushEnumValueDescription(lua_State* L, const std::string& name, std::int32_t number) {
    stack::pushText(L, name);
    lua_pushnumber(L, number);
    return 2;
}

/// Returns one field of a message, or one value of an enumeration. The script passes its name or number.
int describeField(lua_State* L) {
    const Type& type = requestedType(L);
    if (lua_type(L, 2) == LUA_TNUMBER) {
        const auto number = Convert<std::int32_t>::read(L, 2);
        if (const std::string* name = type.valueName(number))
            return pushEnumValueDescription(L, *name, number);
        const Field* found = type.field(number);
        return found ? pushFieldDescription(L, *found) : 0;
    }
    const auto name = Convert<std::string_view>::read(L, 2);
    if (const auto number = type.valueNumber(name))
        return pushEnumValueDescription(L, std::string(name), *number);
    const Field* found = type.field(name);
    return found ? pushFieldDescription(L, *found) : 0;
}

// Lua iterators for loops over all types, and over the fields of a type. Each step finds the type again,
// since the script may load or clear types meanwhile.

int nextType(lua_State* L) {
    const auto& types = library(L).schema.allTypes();
    const auto next =
        lua_isnil(L, 2) ? types.begin() : types.upper_bound(Convert<std::string_view>::read(L, 2));
    return next == types.end() ? 0 : pushTypeDescription(L, *next->second);
}

/// Finds the next field by counting and not by the name of the last one, since an extension may have the same
/// name as another field.
int nextField(lua_State* L) {
    const Type& type = requestedType(L);
    const int counterIndex = lua_upvalueindex(2);
    const std::size_t nextIndex =
        lua_isnil(L, 2) ? 0 : static_cast<std::size_t>(lua_tointeger(L, counterIndex));
    lua_pushinteger(L, static_cast<lua_Integer>(nextIndex + 1));
    lua_replace(L, counterIndex);
    if (nextIndex < type.values.size())
        return pushEnumValueDescription(L, type.values[nextIndex].first, type.values[nextIndex].second);
    return nextIndex < type.fields.size() ? pushFieldDescription(L, type.fields[nextIndex]) : 0;
}

template <NativeFunction next>
int makeIterator(lua_State* L) {
    lua_settop(L, 1);
    lua_pushvalue(L, lua_upvalueindex(1));
    lua_pushinteger(L, 0);
    lua_pushcclosure(L, &detail::guard<next>, 2);
    lua_insert(L, 1);
    lua_pushnil(L);
    return 3;
}

/// Turns the letter of a format into the name of a type, or the name into the letter.
int convertTypeLetter(lua_State* L) {
    const auto letterOrName = Convert<std::string_view>::read(L, 1);
    std::string result = "!";
    if (letterOrName.size() == 1) {
        if (formatLetters.find(letterOrName) != formatLetters.npos)
            result = kindName(kindOfFormatLetter(letterOrName.front()));
    } else if (letterOrName.starts_with('.')) {
        const Type* foundType = library(L).schema.find(letterOrName);
        if (!foundType || !foundType->isEnumeration) result = "message";
    } else {
        for (const char letter : formatLetters)
            if (letterOrName == kindName(kindOfFormatLetter(letter))) result = letter;
        if (letterOrName == "varint") result = "v";
        if (letterOrName == "64bit") result = "q";
        if (letterOrName == "32bit") result = "d";
    }
    stack::pushText(L, result);
    return 1;
}

int fromHexadecimal(lua_State* L) {
    std::string digits(Convert<std::string_view>::read(L, 1));
    std::erase_if(digits, [](char letter) { return letter == ' ' || (letter >= '\t' && letter <= '\r'); });
    std::string bytes;
    for (std::size_t i = 0; i < digits.size(); i += 2) {
        const char* const end = digits.data() + std::min(i + 2, digits.size());
        unsigned char byte = 0;
        if (std::from_chars(digits.data() + i, end, byte, 16).ptr != digits.data() + i + 2)
            throw ArgumentError("'{}' is no byte", std::string_view(digits).substr(i, 2));
        bytes += static_cast<char>(byte);
    }
    stack::pushText(L, bytes);
    return 1;
}

// Options, default values, hooks, and the state

int setOption(lua_State* L) {
    static constexpr struct {
        std::string_view name;
        void (*apply)(CodecOptions&);
    } knownOptions[]{
        {"enum_as_name", [](CodecOptions& o) { o.decodesEnumsAsNames = true; }},
        {"enum_as_value", [](CodecOptions& o) { o.decodesEnumsAsNames = false; }},
        {"int64_as_number", [](CodecOptions& o) { o.int64Format = Int64Format::number; }},
        {"int64_as_string", [](CodecOptions& o) { o.int64Format = Int64Format::text; }},
        {"int64_as_hexstring", [](CodecOptions& o) { o.int64Format = Int64Format::hexadecimal; }},
        {"auto_default_values", [](CodecOptions& o) { o.defaults = DefaultsMode::automatic; }},
        {"use_default_values", [](CodecOptions& o) { o.defaults = DefaultsMode::always; }},
        {"no_default_values", [](CodecOptions& o) { o.defaults = DefaultsMode::never; }},
        {"use_default_metatable", [](CodecOptions& o) { o.defaults = DefaultsMode::metatable; }},
        {"decode_default_array", [](CodecOptions& o) { o.addsMissingLists = true; }},
        {"no_decode_default_array", [](CodecOptions& o) { o.addsMissingLists = false; }},
        {"decode_default_message", [](CodecOptions& o) { o.addsMissingMessages = true; }},
        {"no_decode_default_message", [](CodecOptions& o) { o.addsMissingMessages = false; }},
        {"encode_default_values", [](CodecOptions& o) { o.encodesDefaultValues = true; }},
        {"no_encode_default_values", [](CodecOptions& o) { o.encodesDefaultValues = false; }},
        // These two options change nothing: fields are always written in ascending order.
        {"encode_order", [](CodecOptions&) {}},
        {"no_encode_order", [](CodecOptions&) {}},
        {"enable_hooks", [](CodecOptions& o) { o.callsDecodeHooks = true; }},
        {"disable_hooks", [](CodecOptions& o) { o.callsDecodeHooks = false; }},
        {"enable_enchooks", [](CodecOptions& o) { o.callsEncodeHooks = true; }},
        {"disable_enchooks", [](CodecOptions& o) { o.callsEncodeHooks = false; }},
    };
    const std::string_view name = Convert<std::string_view>::read(L, 1);
    for (const auto& [knownName, apply] : knownOptions) {
        if (knownName != name) continue;
        apply(library(L).options);
        return 0;
    }
    throw ArgumentError("there is no option '{}'", name);
}

/// Stores the table at stack index 2 in `storedTable`. Returns the previous table to the script, or nil.
int replaceTable(lua_State* L, Table& storedTable) {
    const Table previousTable = std::exchange(storedTable, Convert<Table>::read(L, 2));
    previousTable.push(L);
    return 1;
}

int getOrReplaceDefaults(lua_State* L) {
    TypeLibrary& typeLibrary = library(L);
    const std::string_view name = Convert<std::string_view>::read(L, 1);
    const bool setsDefaults = lua_gettop(L) > 1;
    if (name == "*map" || name == "*array" || name == "*arr") {
        Table& metatable = name == "*map" ? typeLibrary.mapMetatable : typeLibrary.listMetatable;
        if (setsDefaults) return replaceTable(L, metatable);
        if (!metatable) metatable = Table::make();
        metatable.push(L);
        return 1;
    }
    Type& type = typeByNameAt(L, 1);
    if (!setsDefaults) {
        MessageDecoder(L, typeLibrary).pushDefaultsTable(type);
        return 1;
    }
    replaceTable(L, type.defaultValues);
    type.hasScriptDefaults = static_cast<bool>(type.defaultValues);
    if (type.hasScriptDefaults) {
        stack::getRawField(L, 2, "__index");  // the table is also used as a metatable
        if (lua_isnil(L, -1)) {
            lua_pushvalue(L, 2);
            stack::setRawField(L, 2, "__index");
        }
        lua_pop(L, 1);
    }
    return 1;
}

template <Function Type::*hook>
int getOrReplaceHook(lua_State* L) {
    Type& type = typeByNameAt(L, 1);
    const Function previousHook = type.*hook;
    if (lua_gettop(L) > 1) type.*hook = Convert<Function>::read(L, 2);
    previousHook.push(L);
    return 1;
}

int clear(lua_State* L) {
    Schema& schema = library(L).schema;
    if (lua_isnoneornil(L, 1)) {
        schema.clear();
    } else if (const auto name = Convert<std::string_view>::read(L, 1); lua_isnoneornil(L, 2)) {
        schema.clear(name);
    } else if (const Type* type = schema.find(name)) {
        lua_settop(L, 2);
        // If the script has passed a number, describeField() pushes the name that belongs to it.
        const bool isNumber = lua_type(L, 2) == LUA_TNUMBER && describeField(L) > 0;
        schema.clear(*type, Convert<std::string_view>::read(L, isNumber ? 3 : 2));
    }
    return 0;
}

/// Returns the current TypeLibrary to the script. If the script passes another one, that becomes the current
/// one. Nil stands for a new, empty one.
int getOrReplaceState(lua_State* L) {
    State& state = currentState(L);
    const State previousState = state;
    if (lua_gettop(L) > 0) {
        const State* newState = objectAt<State>(L, 1);
        if (!newState && !lua_isnil(L, 1)) stack::throwBadArgument(L, 1, "state");
        state = newState ? *newState : std::make_shared<TypeLibrary>();
    }
    pushObject(L, previousState);
    return 1;
}

constexpr luaL_Reg pbFunctions[]{
    {"load", &detail::guard<&load>},
    {"loadfile", &detail::guard<&catchFileErrors<&loadFile>>},
    {"encode", &detail::guard<&encode>},
    {"decode", &detail::guard<&decode>},
    {"pack", &detail::guard<&pack>},
    {"unpack", &detail::guard<&unpack>},
    {"enum", &detail::guard<&convertEnumValue>},
    {"type", &detail::guard<&describeType>},
    {"types", &detail::guard<&makeIterator<&nextType>>},
    {"field", &detail::guard<&describeField>},
    {"fields", &detail::guard<&makeIterator<&nextField>>},
    {"typefmt", &detail::guard<&convertTypeLetter>},
    {"tohex", &detail::guard<&toHexadecimal>},
    {"fromhex", &detail::guard<&fromHexadecimal>},
    {"option", &detail::guard<&setOption>},
    {"defaults", &detail::guard<&getOrReplaceDefaults>},
    {"hook", &detail::guard<&getOrReplaceHook<&Type::decodeHook>>},
    {"encode_hook", &detail::guard<&getOrReplaceHook<&Type::encodeHook>>},
    {"clear", &detail::guard<&clear>},
    {"state", &detail::guard<&getOrReplaceState>},
};
constexpr luaL_Reg stateFunctions[]{{"setdefault", &detail::guard<&getOrReplaceState>}};

}  // namespace

TypeLibrary& library(lua_State* L) {
    return *currentState(L);
}

int load(lua_State* L) {
    const Data compiledSchema = bytesAt(L, 1);
    const auto errorPosition = library(L).schema.load(compiledSchema.bytes);
    lua_pushboolean(L, !errorPosition);
    lua_pushnumber(L, static_cast<double>(errorPosition.value_or(compiledSchema.bytes.size()) + 1));
    return 2;
}

int decode(lua_State* L) {
    const StatePin pin(L);
    const Type& type = typeByNameAt(L, 1);
    lua_settop(L, 3);
    const Data body = bytesAt(L, 2);
    const bool isNewTable = lua_isnil(L, 3);
    if (isNewTable) {
        lua_createtable(L, 0, static_cast<int>(type.fields.size()));
        lua_replace(L, 3);
    } else if (!lua_istable(L, 3)) {
        stack::throwBadArgument(L, 3, "table");
    }
    MessageDecoder decoder(L, *pin.state);
    decoder.decodeMessage(type, body.bytes, isNewTable);
    decoder.callDecodeHook(type);
    return 1;
}

void addFunctions(lua_State* L, std::span<const luaL_Reg> functions, int upvalue) {
    for (const auto& [name, function] : functions) {
        lua_pushvalue(L, upvalue);
        lua_pushcclosure(L, function, 1);
        lua_setfield(L, -2, name);
    }
}

void makeCallable(lua_State* L) {
    lua_newtable(L);
    lua_getfield(L, -2, "new");
    lua_pushcclosure(
        L,
        [](lua_State* inner) {
            lua_pushvalue(inner, lua_upvalueindex(1));
            lua_replace(inner, 1);
            lua_call(inner, lua_gettop(inner) - 1, 1);
            return 1;
        },
        1);
    lua_setfield(L, -2, "__call");
    lua_setmetatable(L, -2);
}

}  // namespace engine::script::pb

int engine::script::detail::openPbModule(lua_State* L) {
    using namespace engine::script::pb;
    lua_newtable(L);
    registerClass<CurrentState>(L);
    lua_pop(L, 1);
    pushObject(L, CurrentState{std::make_shared<TypeLibrary>()});
    const int stateIndex = lua_gettop(L);

    static constexpr struct {
        const char* name;
        void (*open)(lua_State*, int upvalue);
    } modules[]{{"pb.buffer", &openBufferModule},
                {"pb.slice", &openSliceModule},
                {"pb.conv", &openConversionModule},
                {"pb.io", &openFileModule},
                {"pb.unsafe", &openUnsafeModule}};
    for (const auto& [name, open] : modules) {
        open(L, stateIndex);
        registerModule(L, name);
    }
    lua_newtable(L);
    addFunctions(L, stateFunctions, stateIndex);
    registerClass<pb::State>(L);
    lua_pop(L, 1);
    lua_newtable(L);
    addFunctions(L, pbFunctions, stateIndex);
    return 1;
}
