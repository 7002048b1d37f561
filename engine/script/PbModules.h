#pragma once

// What the files of the "pb" modules share.

#include "engine/app/Files.h"
#include "engine/script/BoundClass.h"
#include "engine/script/PbCodec.h"

#include <lua.hpp>

#include <cstddef>
#include <memory>
#include <new>
#include <span>
#include <string>
#include <string_view>
#include <utility>

namespace engine::script::pb {

/// The present library. Every function has it as its upvalue.
Library& library(lua_State* L);

/// Adds the functions to the table at the top, each with the value at `upvalue`.
void addFunctions(lua_State* L, std::span<const luaL_Reg> functions, int upvalue);

// Each pushes its module. `upvalue` is the index of what its functions get as their upvalue.
void openBuffer(lua_State* L, int upvalue);
void openSlice(lua_State* L, int upvalue);
void openConversions(lua_State* L, int upvalue);
void openFiles(lua_State* L, int upvalue);
void openUnsafe(lua_State* L, int upvalue);

// Functions of one module that another one uses, too.
int load(lua_State* L);
int decode(lua_State* L);
int newSlice(lua_State* L);
int toHexadecimal(lua_State* L);

/// Runs the function. When a file fails, the script gets nil and a message instead of an error.
template <NativeFunction body>
int reported(lua_State* L) {
    std::string message;
    try {
        return body(L);
    } catch (const FileError& error) {
        message = error.what();
    }
    lua_pushnil(L);
    stack::pushText(L, message);
    return 2;
}

/// A C++ value as a Lua object. Its class is a table of functions.
template <class T>
struct Object {
    static constexpr char mark = 0;  ///< its address tells objects of this class from others

    const void* type;
    T value;
};

template <class T>
T* objectAt(lua_State* L, int index) {
    if (lua_type(L, index) != LUA_TUSERDATA || lua_objlen(L, index) != sizeof(Object<T>)) return nullptr;
    auto* object = static_cast<Object<T>*>(lua_touserdata(L, index));
    return object->type == &Object<T>::mark ? &object->value : nullptr;
}

template <class T>
void pushObject(lua_State* L, T value) {
    new (lua_newuserdata(L, sizeof(Object<T>))) Object<T>{&Object<T>::mark, std::move(value)};
    lua_pushlightuserdata(L, const_cast<char*>(&Object<T>::mark));
    lua_rawget(L, LUA_REGISTRYINDEX);
    lua_setmetatable(L, -2);
}

/// Makes the module at the top callable like its function "new".
void makeCallable(lua_State* L);

/// Makes the table at the top the class of T's objects: its functions become their methods, "__tostring" and
/// "__len" their metamethods.
template <class T>
void openClass(lua_State* L) {
    const int members = lua_gettop(L);
    lua_pushlightuserdata(L, const_cast<char*>(&Object<T>::mark));
    lua_newtable(L);
    for (const char* name : {"__tostring", "__len"}) {
        lua_getfield(L, members, name);
        lua_setfield(L, -2, name);
    }
    lua_pushcfunction(L, [](lua_State* inner) {
        auto* object = static_cast<Object<T>*>(lua_touserdata(inner, 1));
        object->~Object<T>();
        object->type = nullptr;  // or a finaliser that runs later might use it
        return 0;
    });
    lua_setfield(L, -2, "__gc");
    lua_pushboolean(L, false);  // hides the metatable: a script calling "__gc" would break an object in use
    lua_setfield(L, -2, "__metatable");
    lua_pushvalue(L, members);
    lua_setfield(L, -2, "__index");
    lua_rawset(L, LUA_REGISTRYINDEX);
}

struct Buffer {
    Output bytes;
};

/// Bytes that are read through a stack of views, each on a part of the one before.
struct Slice {
    struct View {  // offsets of the next byte to read, the first one and the end
        std::size_t place, first, end;
    };
    std::shared_ptr<const std::string> data;
    std::vector<View> views;  ///< never empty

    std::string_view rest() const {
        return std::string_view(*data).substr(views.back().place, views.back().end - views.back().place);
    }
};

/// The bytes that a script hands over: a text, a buffer or what is left of a slice. Nil is none.
struct Data {
    std::string_view bytes;
    std::shared_ptr<const std::string> owner;  ///< keeps them alive; null when they lie on the Lua stack
};
Data dataAt(lua_State* L, int index);
std::string joined(lua_State* L, int first);

/// The part from position i to j, which lie at `index` and behind it, as string.sub() takes them.
std::string_view partOf(std::string_view bytes, lua_State* L, int index);

/// What a letter stands for in formats; none for an unknown one.
Kind kindOf(char letter);
inline constexpr std::string_view kindLetters = "FfIUiXxbtgSsuvyYjJ";  ///< in the order of Kind

}  // namespace engine::script::pb
