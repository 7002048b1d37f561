#include "engine/script/Stack.h"

#include "engine/script/Int64.h"
#include "engine/script/Internal.h"
#include "engine/script/List.h"

#include <fmt/format.h>

#include <charconv>
#include <cmath>

namespace engine::script::stack {
namespace {

/// The text may begin with "#", as large integers from the Lua module "pb" do.
std::optional<std::int64_t> integerFromText(std::string_view text) {
    if (text.starts_with('#')) text.remove_prefix(1);
    const bool isHexadecimal = text.starts_with("0x") || text.starts_with("0X");
    if (isHexadecimal) text.remove_prefix(2);
    if (isHexadecimal) {
        std::uint64_t bits = 0;
        const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), bits, 16);
        if (error != std::errc() || end != text.data() + text.size()) return std::nullopt;
        return static_cast<std::int64_t>(bits);
    }
    std::int64_t integer = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), integer);
    if (error != std::errc() || end != text.data() + text.size()) return std::nullopt;
    return integer;
}

std::int64_t roundedInteger(lua_State* L, int index, double number) {
    const double rounded = std::nearbyint(number);
    if (!(rounded >= -0x1p63 && rounded < 0x1p63)) throwBadArgument(L, index, "number in range");
    return static_cast<std::int64_t>(rounded);
}

void pushMathMetatable(lua_State* L, const char* typeName) {
    lua_rawgeti(L, LUA_REGISTRYINDEX, detail::mathMetatablesKey);
    lua_getfield(L, -1, typeName);
    lua_remove(L, -2);
}

bool hasMathMetatable(lua_State* L, int index, const char* typeName) {
    if (!lua_getmetatable(L, index)) return false;
    pushMathMetatable(L, typeName);
    const bool isEqual = lua_rawequal(L, -1, -2);
    lua_pop(L, 2);
    return isEqual;
}

/// Calls a C function that may raise Lua errors. Its arguments are the table and the given number of values
/// from the top of the stack, which are replaced by the results.
void callProtected(lua_State* L, lua_CFunction function, int tableIndex, int argumentCount) {
    const int firstArgument = lua_gettop(L) - argumentCount + 1;
    detail::pushErrorHandler(L);
    lua_insert(L, firstArgument);
    lua_pushcfunction(L, function);
    lua_insert(L, firstArgument + 1);
    lua_pushvalue(L, tableIndex);
    lua_insert(L, firstArgument + 2);
    detail::call(L, argumentCount + 1, LUA_MULTRET);
    lua_remove(L, firstArgument);
}

}  // namespace

void throwBadArgument(lua_State* L, int index, std::string_view expected) {
    const int type = lua_type(L, index);
    std::string actualType = type == LUA_TNONE ? "no value" : lua_typename(L, type);
    if (const objects::Box* box = objects::objectBoxAt(L, index)) actualType = objects::classNameOf(*box);
    const std::string problem = fmt::format("{} expected, got {}", expected, actualType);

    lua_Debug calledFunction{};
    // A negative index means that the value is a result or a field, not an argument.
    if (index < 0 || !lua_getstack(L, 0, &calledFunction)) throw ArgumentError(problem);
    lua_getinfo(L, "n", &calledFunction);
    const std::string_view name = calledFunction.name ? calledFunction.name : "?";
    if (name == "__newindex" && index == lua_gettop(L))
        throw ArgumentError("'{}': {}", assignedFieldName, problem);
    if (objects::isClass(L, 1) && std::string_view(calledFunction.namewhat) == "method")
        throw ArgumentError("'{}' is called with '.', not with ':'", name);
    if (calledFunction.namewhat && std::string_view(calledFunction.namewhat) == "method" && --index == 0)
        throw ArgumentError("calling '{}' on a bad object ({})", calledFunction.name, problem);
    throw ArgumentError("bad argument #{} to '{}' ({})", index,
                        calledFunction.name ? calledFunction.name : "?", problem);
}

bool readBoolean(lua_State* L, int index) {
    if (!lua_isboolean(L, index)) throwBadArgument(L, index, "boolean");
    return lua_toboolean(L, index);
}

std::int64_t readInteger(lua_State* L, int index, std::int64_t lowest, std::int64_t highest) {
    std::int64_t integer = 0;
    if (lua_type(L, index) == LUA_TNUMBER) {
        integer = roundedInteger(L, index, lua_tonumber(L, index));
    } else if (const std::int64_t* int64 = int64At(L, index)) {
        integer = *int64;
    } else if (lua_type(L, index) == LUA_TSTRING) {
        if (const auto exact = integerFromText(readText(L, index)))
            integer = *exact;
        else if (lua_isnumber(L, index))
            integer = roundedInteger(L, index, lua_tonumber(L, index));
        else
            throwBadArgument(L, index, "number");
    } else {
        throwBadArgument(L, index, "number");
    }
    if (integer < lowest || integer > highest)
        throwBadArgument(L, index, fmt::format("number from {} to {}", lowest, highest));
    return integer;
}

double readNumber(lua_State* L, int index) {
    if (lua_type(L, index) == LUA_TNUMBER) [[likely]]
        return lua_tonumber(L, index);
    if (const std::int64_t* int64 = int64At(L, index)) return static_cast<double>(*int64);
    if (!lua_isnumber(L, index)) throwBadArgument(L, index, "number");
    return lua_tonumber(L, index);
}

std::string_view readText(lua_State* L, int index) {
    if (lua_isnoneornil(L, index)) return {};
    if (lua_type(L, index) == LUA_TNUMBER) {
        // Replaces the number on the stack by its text, since the result refers to this text. Lua itself
        // would shorten large integers to 14 digits.
        const double number = lua_tonumber(L, index);
        if (number == std::trunc(number) && std::abs(number) < 0x1p63) {
            index = absoluteIndex(L, index);
            pushText(L, fmt::format("{}", static_cast<std::int64_t>(number)));
            lua_replace(L, index);
        }
    } else if (const std::int64_t* int64 = int64At(L, index)) {
        index = absoluteIndex(L, index);
        pushText(L, fmt::format("{}", *int64));
        lua_replace(L, index);
    } else if (lua_type(L, index) != LUA_TSTRING) {
        throwBadArgument(L, index, "string");
    }
    std::size_t length = 0;
    const char* text = lua_tolstring(L, index, &length);
    return {text, length};
}

Value readValue(lua_State* L, int index) {
    switch (lua_type(L, index)) {
        case LUA_TBOOLEAN: return static_cast<bool>(lua_toboolean(L, index));
        case LUA_TNUMBER: {
            const Value number = lua_tonumber(L, index);
            const auto integer = number.asInt32();
            return integer ? Value(*integer) : number;
        }
        case LUA_TSTRING: return readText(L, index);
        case LUA_TTABLE:
            if (hasMathMetatable(L, index, "Vector3")) return Convert<Vector3>::read(L, index);
            [[fallthrough]];
        case LUA_TFUNCTION:
            lua_pushvalue(L, index);
            return std::shared_ptr<ScriptValue>(std::make_shared<detail::Reference>(L));
        case LUA_TUSERDATA: {
            if (const std::int64_t* int64 = int64At(L, index)) return *int64;
            if (const auto list = lists::valueListAt(L, index)) return Value(list);
            const objects::Box* box = objects::objectBoxAt(L, index);
            if (!box) return {};
            if (box->permanentObject)
                return PermanentObject{box->permanentObject, box->info->type, box->info};
            return box->sharedObject ? Value(box->sharedObject) : Value(box->trackedObject);
        }
        default: return {};
    }
}

void readFields(lua_State* L, int index, const char* const* names, float* numbers, int count) {
    if (!lua_istable(L, index)) throwBadArgument(L, index, "table");
    const int tableIndex = absoluteIndex(L, index);
    bool foundNoField = true;
    for (int i = 0; i < count; ++i) {
        lua_pushstring(L, names[i]);
        lua_rawget(L, tableIndex);
        if (!lua_isnil(L, -1)) {
            numbers[i] = static_cast<float>(readNumber(L, -1));
            foundNoField = false;
        }
        lua_pop(L, 1);
    }
    if (!foundNoField) return;
    lua_pushnil(L);
    if (lua_next(L, tableIndex)) {  // the table has entries, but none of these fields, like {5, 6} or {X = 5}
        lua_pop(L, 2);
        throwBadArgument(L, index, fmt::format("table with {}", fmt::join(names, names + count, ", ")));
    }
}

Bounds readBounds(lua_State* L, int index) {
    if (!lua_istable(L, index)) throwBadArgument(L, index, "table with center and size");
    index = absoluteIndex(L, index);
    getRawField(L, index, "center");
    getRawField(L, index, "size");
    const Bounds bounds = Bounds::around(Convert<Vector3>::read(L, -2), Convert<Vector3>::read(L, -1));
    lua_pop(L, 2);
    return bounds;
}

void pushNil(lua_State* L) {
    lua_pushnil(L);
}
void pushBoolean(lua_State* L, bool value) {
    lua_pushboolean(L, value);
}
void pushNumber(lua_State* L, double value) {
    lua_pushnumber(L, value);
}
void pushText(lua_State* L, std::string_view value) {
    lua_pushlstring(L, value.data(), value.size());
}

void pushValue(lua_State* L, const Value& value) {
    switch (value.kind()) {
        case Value::Kind::none: return lua_pushnil(L);
        case Value::Kind::boolean: return lua_pushboolean(L, *value.asBoolean());
        case Value::Kind::int32:
        case Value::Kind::decimal: return lua_pushnumber(L, *value.asDouble());
        case Value::Kind::int64: return pushInt64(L, *value.asInt64());
        case Value::Kind::text: return pushText(L, *value.asText());
        case Value::Kind::vector: return Convert<Vector3>::push(L, *value.asVector());
        case Value::Kind::list: return Convert<std::shared_ptr<ValueList>>::push(L, value.asList());
        case Value::Kind::table:
        case Value::Kind::function: return ScriptReference(value.asScriptValue()).push(L);
        case Value::Kind::object: break;
    }
    if (const PermanentObject* permanentObject = value.asPermanentObject())
        objects::pushPermanentObject(L, permanentObject->object, *permanentObject->classInfo);
    else if (Tracked* object = value.as<Tracked>())
        objects::push(L, object);
    else
        objects::push(L, value.asShared<Shared>().get());
}

void pushTableWithFields(lua_State* L, const char* typeName, const char* const* names, const float* numbers,
                         int count) {
    lua_createtable(L, 0, count);
    for (int i = 0; i < count; ++i) {
        lua_pushnumber(L, numbers[i]);
        lua_setfield(L, -2, names[i]);
    }
    pushMathMetatable(L, typeName);
    lua_setmetatable(L, -2);
}

void pushBounds(lua_State* L, const Bounds& value) {
    lua_createtable(L, 0, 2);
    Convert<Vector3>::push(L, value.centre());
    lua_setfield(L, -2, "center");
    Convert<Vector3>::push(L, value.size());
    lua_setfield(L, -2, "size");
    pushMathMetatable(L, "Bounds");
    lua_setmetatable(L, -2);
}

bool isNil(lua_State* L, int index) {
    return lua_isnoneornil(L, index);
}
bool isTable(lua_State* L, int index) {
    return lua_istable(L, index);
}

ArgumentFit fitForBooleanParameter(lua_State* L, int index) {
    return lua_isboolean(L, index) ? ArgumentFit::exact : ArgumentFit::none;
}

ArgumentFit fitForNumberParameter(lua_State* L, int index, bool parameterIsInteger) {
    if (lua_type(L, index) == LUA_TNUMBER) {
        const double number = lua_tonumber(L, index);
        return !parameterIsInteger || number == std::trunc(number) ? ArgumentFit::exact
                                                                   : ArgumentFit::converted;
    }
    return lua_isnumber(L, index) || int64At(L, index) ? ArgumentFit::converted : ArgumentFit::none;
}

ArgumentFit fitForInt64Parameter(lua_State* L, int index) {
    return int64At(L, index)        ? ArgumentFit::exact
           : lua_isnumber(L, index) ? ArgumentFit::converted
                                    : ArgumentFit::none;
}

ArgumentFit fitForTextParameter(lua_State* L, int index) {
    if (lua_type(L, index) == LUA_TSTRING) return ArgumentFit::exact;
    return lua_isnoneornil(L, index) || lua_isnumber(L, index) || int64At(L, index) ? ArgumentFit::converted
                                                                                    : ArgumentFit::none;
}

ArgumentFit fitForTableParameter(lua_State* L, int index) {
    return lua_istable(L, index) ? ArgumentFit::exact : ArgumentFit::none;
}

ArgumentFit fitForFunctionParameter(lua_State* L, int index) {
    if (lua_isnoneornil(L, index)) return ArgumentFit::converted;
    return lua_isfunction(L, index) ? ArgumentFit::exact : ArgumentFit::none;
}

int count(lua_State* L) {
    return lua_gettop(L);
}
void pop(lua_State* L, int count) {
    lua_pop(L, count);
}
void pushCopy(lua_State* L, int index) {
    lua_pushvalue(L, index);
}

int absoluteIndex(lua_State* L, int index) {
    return index > 0 || index <= LUA_REGISTRYINDEX ? index : lua_gettop(L) + index + 1;
}

void newTable(lua_State* L) {
    lua_newtable(L);
}
std::size_t length(lua_State* L, int index) {
    return lua_objlen(L, index);
}
void getEntry(lua_State* L, int tableIndex, std::size_t position) {
    lua_rawgeti(L, tableIndex, static_cast<int>(position));
}
void setEntry(lua_State* L, int tableIndex, std::size_t position) {
    lua_rawseti(L, tableIndex, static_cast<int>(position));
}
void getRawField(lua_State* L, int tableIndex, const char* name) {
    tableIndex = absoluteIndex(L, tableIndex);
    lua_pushstring(L, name);
    lua_rawget(L, tableIndex);
}
void setRawField(lua_State* L, int tableIndex, const char* name) {
    tableIndex = absoluteIndex(L, tableIndex);
    lua_pushstring(L, name);
    lua_insert(L, -2);
    lua_rawset(L, tableIndex);
}

void get(lua_State* L, int tableIndex) {
    tableIndex = absoluteIndex(L, tableIndex);
    lua_pushvalue(L, -1);
    lua_rawget(L, tableIndex);
    if (lua_isnil(L, -1) && lua_getmetatable(L, tableIndex)) {
        lua_pop(L, 2);
        callProtected(
            L, [](lua_State* inner) { return lua_gettable(inner, 1), 1; }, tableIndex, 1);
    } else {
        lua_replace(L, -2);
    }
}
void set(lua_State* L, int tableIndex) {
    tableIndex = absoluteIndex(L, tableIndex);
    if (lua_getmetatable(L, tableIndex)) {
        lua_pop(L, 1);
        callProtected(
            L, [](lua_State* inner) { return lua_settable(inner, 1), 0; }, tableIndex, 2);
    } else {
        lua_rawset(L, tableIndex);
    }
}
bool next(lua_State* L, int tableIndex) {
    return lua_next(L, tableIndex);
}

}  // namespace engine::script::stack
