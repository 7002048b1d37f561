#pragma once

#include "engine/core/Callback.h"
#include "engine/core/Error.h"
#include "engine/core/Number.h"
#include "engine/core/Value.h"
#include "engine/math/Bounds.h"
#include "engine/math/Colour.h"
#include "engine/math/Rect.h"
#include "engine/math/Rotation.h"
#include "engine/math/Vector.h"
#include "engine/script/Object.h"
#include "engine/script/Reference.h"

#include <concepts>
#include <cstdint>
#include <limits>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <unordered_map>
#include <utility>
#include <vector>

struct lua_State;

namespace engine::script {

/// How well a Lua value fits a C++ parameter. Of several overloads, the one that fits best is called.
enum class ArgumentFit { none, converted, exact };

/// Converts values of type T between Lua and C++: arguments, results, properties, fields and callbacks.
///   read(L, index)  returns the C++ value, or throws an ArgumentError if the Lua value doesn't fit
///   push(L, value)  pushes the value onto the Lua stack
///   fit(L, index)   returns how well the Lua value fits a parameter of type T
template <class T>
struct Convert;

/// Conversions of basic types. As plain functions and not templates, they are compiled only once.
namespace stack {

bool readBoolean(lua_State* L, int index);
/// Reads an integer from a number, an int64 or a text. Fractions are rounded to the nearest integer, and
/// halves to the even one: 2.5 becomes 2, and 3.5 becomes 4.
std::int64_t readInteger(lua_State* L, int index, std::int64_t lowest, std::int64_t highest);
double readNumber(lua_State* L, int index);
/// The result is valid as long as the Lua value exists. Nil gives an empty text. A number or an int64 is
/// replaced by its text on the stack, so never pass a key that next() still needs.
std::string_view readText(lua_State* L, int index);
Value readValue(lua_State* L, int index);
/// Reads the fields with these names from a table. If one is missing, its number stays as it is.
void readFields(lua_State* L, int index, const char* const* names, float* numbers, int count);
Bounds readBounds(lua_State* L, int index);

void pushNil(lua_State* L);
void pushBoolean(lua_State* L, bool value);
void pushNumber(lua_State* L, double value);
void pushInt64(lua_State* L, std::int64_t value);
void pushText(lua_State* L, std::string_view value);
void pushValue(lua_State* L, const Value& value);
/// Pushes a table with these number fields, and with the metatable of the type `typeName`, like "Vector3".
void pushTableWithFields(lua_State* L, const char* typeName, const char* const* names, const float* numbers,
                         int count);
void pushBounds(lua_State* L, const Bounds& value);

bool isNil(lua_State* L, int index);
bool isTable(lua_State* L, int index);
ArgumentFit fitForBooleanParameter(lua_State* L, int index);
ArgumentFit fitForNumberParameter(lua_State* L, int index, bool parameterIsInteger);
ArgumentFit fitForInt64Parameter(lua_State* L, int index);
ArgumentFit fitForTextParameter(lua_State* L, int index);
ArgumentFit fitForTableParameter(lua_State* L, int index);
ArgumentFit fitForFunctionParameter(lua_State* L, int index);

int count(lua_State* L);
void pop(lua_State* L, int count);
void pushCopy(lua_State* L, int index);
int absoluteIndex(lua_State* L, int index);
void newTable(lua_State* L);
/// These three functions use a table as a list, whose positions count from 1.
std::size_t length(lua_State* L, int index);
void getEntry(lua_State* L, int tableIndex, std::size_t position);
void setEntry(lua_State* L, int tableIndex, std::size_t position);
/// getRawField() and setRawField() ignore metatables.
void getRawField(lua_State* L, int tableIndex, const char* name);
void setRawField(lua_State* L, int tableIndex, const char* name);
/// get() and set() work like `tableIndex[key]` in scripts, with metatables. get() replaces the key at the top
/// of the stack by its value. set() pops the key and the value. If a function of the metatable fails, they
/// throw a ScriptError.
void get(lua_State* L, int tableIndex);
void set(lua_State* L, int tableIndex);
/// Steps through a table: replaces the key at the top of the stack by the next key and its value. At the end
/// of the table, pops the key and returns false.
bool next(lua_State* L, int tableIndex);

/// Name of the field that a script is assigning to, for the error message if the new value doesn't fit.
inline const char* assignedFieldName = nullptr;

/// Throws an ArgumentError like "bad argument #2 to 'move' (number expected, got table)".
[[noreturn]] void throwBadArgument(lua_State* L, int index, std::string_view expected);

}  // namespace stack

/// An argument for a Lua function. Its value is on the Lua stack already.
struct StackValue {
    int index;  ///< position on the stack; 1 is the lowest value
};
template <>
struct Convert<StackValue> {
    static void push(lua_State* L, StackValue value) { stack::pushCopy(L, value.index); }
};

template <>
struct Convert<bool> {
    static bool read(lua_State* L, int index) { return stack::readBoolean(L, index); }
    static void push(lua_State* L, bool value) { stack::pushBoolean(L, value); }
    static ArgumentFit fit(lua_State* L, int index) { return stack::fitForBooleanParameter(L, index); }
};

/// Integers of up to 32 bits, which are plain numbers in Lua.
template <class T>
concept IntegerUpTo32Bits = std::integral<T> && !std::same_as<T, bool> && sizeof(T) <= 4;

template <IntegerUpTo32Bits T>
struct Convert<T> {
    static T read(lua_State* L, int index) {
        return static_cast<T>(
            stack::readInteger(L, index, std::numeric_limits<T>::min(), std::numeric_limits<T>::max()));
    }
    static void push(lua_State* L, T value) { stack::pushNumber(L, value); }
    static ArgumentFit fit(lua_State* L, int index) { return stack::fitForNumberParameter(L, index, true); }
};

/// Integers of 64 bits, which are values of a type of their own in Lua, see int64At().
template <class T>
concept Integer64Bits = std::integral<T> && sizeof(T) == 8;

template <Integer64Bits T>
struct Convert<T> {
    static T read(lua_State* L, int index) {
        return static_cast<T>(stack::readInteger(L, index, INT64_MIN, INT64_MAX));
    }
    static void push(lua_State* L, T value) { stack::pushInt64(L, static_cast<std::int64_t>(value)); }
    static ArgumentFit fit(lua_State* L, int index) { return stack::fitForInt64Parameter(L, index); }
};

template <std::floating_point T>
struct Convert<T> {
    static T read(lua_State* L, int index) { return static_cast<T>(stack::readNumber(L, index)); }
    static void push(lua_State* L, T value) { stack::pushNumber(L, value); }
    static ArgumentFit fit(lua_State* L, int index) { return stack::fitForNumberParameter(L, index, false); }
};

template <class T>
requires std::is_enum_v<T>
struct Convert<T> {
    using Integer = std::underlying_type_t<T>;
    static T read(lua_State* L, int index) { return static_cast<T>(Convert<Integer>::read(L, index)); }
    static void push(lua_State* L, T value) { Convert<Integer>::push(L, static_cast<Integer>(value)); }
    static ArgumentFit fit(lua_State* L, int index) { return Convert<Integer>::fit(L, index); }
};

template <>
struct Convert<std::string> {
    static std::string read(lua_State* L, int index) { return std::string(stack::readText(L, index)); }
    static void push(lua_State* L, const std::string& value) { stack::pushText(L, value); }
    static ArgumentFit fit(lua_State* L, int index) { return stack::fitForTextParameter(L, index); }
};

template <>
struct Convert<std::string_view> {
    static std::string_view read(lua_State* L, int index) { return stack::readText(L, index); }
    static void push(lua_State* L, std::string_view value) { stack::pushText(L, value); }
    static ArgumentFit fit(lua_State* L, int index) { return stack::fitForTextParameter(L, index); }
};

template <>
struct Convert<const char*> {
    static void push(lua_State* L, const char* value) {
        value ? stack::pushText(L, value) : stack::pushNil(L);
    }
};

template <>
struct Convert<Bytes> {
    static Bytes read(lua_State* L, int index) { return {std::string(stack::readText(L, index))}; }
    static void push(lua_State* L, const Bytes& value) { stack::pushText(L, value.data); }
    static ArgumentFit fit(lua_State* L, int index) { return stack::fitForTextParameter(L, index); }
};

/// A parameter of type Value accepts any Lua value, but an overload for the exact type is preferred.
template <>
struct Convert<Value> {
    static Value read(lua_State* L, int index) { return stack::readValue(L, index); }
    static void push(lua_State* L, const Value& value) { stack::pushValue(L, value); }
    static ArgumentFit fit(lua_State*, int) { return ArgumentFit::converted; }
};

/// An empty std::optional is nil in Lua.
template <class T>
struct Convert<std::optional<T>> {
    static std::optional<T> read(lua_State* L, int index) {
        if (stack::isNil(L, index)) return std::nullopt;
        return Convert<T>::read(L, index);
    }
    static void push(lua_State* L, const std::optional<T>& value) {
        value ? Convert<T>::push(L, *value) : stack::pushNil(L);
    }
    static ArgumentFit fit(lua_State* L, int index) {
        return stack::isNil(L, index) ? ArgumentFit::converted : Convert<T>::fit(L, index);
    }
};

/// The names of the Lua fields of vectors, colours, rectangles and rotations. Such values are copied between
/// Lua and C++, and scripts may pass any table with the same fields.
template <class T>
struct FieldNames;
template <>
struct FieldNames<Vector2> {
    static constexpr const char* typeName = "Vector2";
    static constexpr const char* names[]{"x", "y"};
};
template <>
struct FieldNames<Vector3> {
    static constexpr const char* typeName = "Vector3";
    static constexpr const char* names[]{"x", "y", "z"};
};
template <>
struct FieldNames<Vector4> {
    static constexpr const char* typeName = "Vector4";
    static constexpr const char* names[]{"x", "y", "z", "w"};
};
template <>
struct FieldNames<Rotation> {
    static constexpr const char* typeName = "Rotation";
    static constexpr const char* names[]{"x", "y", "z", "w"};
};
template <>
struct FieldNames<Colour> {
    static constexpr const char* typeName = "Colour";
    static constexpr const char* names[]{"r", "g", "b", "a"};
};
template <>
struct FieldNames<Rect> {
    static constexpr const char* typeName = "Rect";
    static constexpr const char* names[]{"x", "y", "width", "height"};
};

template <class T>
requires requires {
    FieldNames<T>::typeName;
}
struct Convert<T> {
    static constexpr int count = std::size(FieldNames<T>::names);
    static_assert(sizeof(T) == count * sizeof(float));

    static T read(lua_State* L, int index) {
        T value;
        stack::readFields(L, index, FieldNames<T>::names, reinterpret_cast<float*>(&value), count);
        return value;
    }
    static void push(lua_State* L, const T& value) {
        stack::pushTableWithFields(L, FieldNames<T>::typeName, FieldNames<T>::names,
                                   reinterpret_cast<const float*>(&value), count);
    }
    static ArgumentFit fit(lua_State* L, int index) { return stack::fitForTableParameter(L, index); }
};

template <>
struct Convert<Bounds> {
    static Bounds read(lua_State* L, int index) { return stack::readBounds(L, index); }
    static void push(lua_State* L, const Bounds& value) { stack::pushBounds(L, value); }
    static ArgumentFit fit(lua_State* L, int index) { return stack::fitForTableParameter(L, index); }
};

/// In Lua, a pair is a table with the fields "key" and "value".
template <class Key, class Content>
struct Convert<std::pair<Key, Content>> {
    static std::pair<Key, Content> read(lua_State* L, int index) {
        index = stack::absoluteIndex(L, index);
        if (!stack::isTable(L, index)) stack::throwBadArgument(L, index, "table with key and value");
        stack::getRawField(L, index, "key");
        stack::getRawField(L, index, "value");
        std::pair<Key, Content> pair{Convert<Key>::read(L, -2), Convert<Content>::read(L, -1)};
        stack::pop(L, 2);
        return pair;
    }
    static void push(lua_State* L, const std::pair<Key, Content>& pair) {
        stack::newTable(L);
        const int tableIndex = stack::absoluteIndex(L, -1);
        Convert<std::remove_const_t<Key>>::push(L, pair.first);
        stack::setRawField(L, tableIndex, "key");
        Convert<Content>::push(L, pair.second);
        stack::setRawField(L, tableIndex, "value");
    }
    static ArgumentFit fit(lua_State* L, int index) { return stack::fitForTableParameter(L, index); }
};

/// Each object has only one Lua value, so scripts can compare objects and use them as keys. Null is nil.
template <BindableObject T>
struct Convert<T*> {
    static T* read(lua_State* L, int index) {
        if (stack::isNil(L, index)) return nullptr;
        return objects::read<T>(L, index);
    }
    static void push(lua_State* L, T* object) { objects::push(L, object); }
    static ArgumentFit fit(lua_State* L, int index) {
        const objects::Box* box = objects::objectBoxAt(L, index);
        if (box ? box->isObjectDestroyed() : stack::isNil(L, index)) return ArgumentFit::converted;
        return box && objects::unbox<T>(*box) ? ArgumentFit::exact : ArgumentFit::none;
    }
};

template <std::derived_from<Tracked> T>
struct Convert<Handle<T>> : Convert<T*> {
    /// For a destroyed object, returns a handle whose isObjectDestroyed() is true, not an empty handle.
    static Handle<T> read(lua_State* L, int index) {
        if (T* object = Convert<T*>::read(L, index)) return object;
        const objects::Box* box = objects::objectBoxAt(L, index);
        return box ? box->trackedObject.as<T>() : nullptr;
    }
    static void push(lua_State* L, const Handle<T>& object) { objects::push(L, object.get()); }
};

template <std::derived_from<Shared> T>
struct Convert<std::shared_ptr<T>> : Convert<T*> {
    static std::shared_ptr<T> read(lua_State* L, int index) {
        T* object = Convert<T*>::read(L, index);
        return object ? std::static_pointer_cast<T>(object->shared_from_this()) : nullptr;
    }
    static void push(lua_State* L, const std::shared_ptr<T>& object) { objects::push(L, object.get()); }
};

template <>
struct Convert<Function> {
    static Function read(lua_State* L, int index);
    static void push(lua_State* L, const Function& function) { function.push(L); }
    static ArgumentFit fit(lua_State* L, int index) { return stack::fitForFunctionParameter(L, index); }
};
template <>
struct Convert<Table> {
    static Table read(lua_State* L, int index);
    static void push(lua_State* L, const Table& table) { table.push(L); }
    static ArgumentFit fit(lua_State* L, int index) {
        return stack::isNil(L, index) ? ArgumentFit::converted : stack::fitForTableParameter(L, index);
    }
};

template <class Result>
Result Function::readResult(lua_State* L) {
    return stack::isNil(L, -1) ? Result() : Convert<Result>::read(L, -1);
}

template <class T>
T Table::get(std::string_view key) const {
    lua_State* L = detail::currentLuaStack();
    if (!L || !isAlive()) return T();
    const detail::StackGuard guard(L);
    pushField(L, key);
    return stack::isNil(L, -1) ? T() : Convert<T>::read(L, -1);
}

template <class T>
T Table::parse(std::string_view key) const {
    if constexpr (std::same_as<T, std::string>)
        return fieldText(key);
    else
        return readNumber<T>(fieldText(key));
}

template <class T>
std::optional<T> Table::getExact(std::string_view key) const {
    lua_State* L = detail::currentLuaStack();
    if (!L || !isAlive()) return std::nullopt;
    const detail::StackGuard guard(L);
    pushField(L, key);
    if (Convert<T>::fit(L, -1) != ArgumentFit::exact) return std::nullopt;
    return Convert<T>::read(L, -1);
}

template <class T>
void Table::set(std::string_view key, const T& value) const {
    lua_State* L = detail::currentLuaStack();
    if (!L || !isAlive()) return;
    const detail::StackGuard guard(L);
    Convert<std::decay_t<const T&>>::push(L, value);
    storeField(L, key);
}

template <class T>
T Table::at(std::size_t position) const {
    lua_State* L = detail::currentLuaStack();
    if (!L || !isAlive()) return T();
    const detail::StackGuard guard(L);
    pushEntry(L, position);
    return stack::isNil(L, -1) ? T() : Convert<T>::read(L, -1);
}

template <class T>
void Table::setAt(std::size_t position, const T& value) const {
    lua_State* L = detail::currentLuaStack();
    if (!L || !isAlive()) return;
    const detail::StackGuard guard(L);
    Convert<std::decay_t<const T&>>::push(L, value);
    storeEntry(L, position);
}

}  // namespace engine::script
