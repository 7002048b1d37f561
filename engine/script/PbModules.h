#pragma once

// Declarations for the files that implement the Lua module "pb" and its submodules, like "pb.buffer".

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

/// Call this only in the Lua functions of "pb" and its submodules, because it reads their upvalue.
TypeLibrary& library(lua_State* L);

/// Adds the functions to the table at the top of the stack. The value at the stack index `upvalue` becomes
/// the upvalue of each function.
void addFunctions(lua_State* L, std::span<const luaL_Reg> functions, int upvalue);

// Each of these functions pushes a Lua module. For `upvalue`, see addFunctions().
void openBufferModule(lua_State* L, int upvalue);
void openSliceModule(lua_State* L, int upvalue);
void openConversionModule(lua_State* L, int upvalue);
void openFileModule(lua_State* L, int upvalue);
void openUnsafeModule(lua_State* L, int upvalue);

// Lua functions that belong to one module, and are also used by another.
int load(lua_State* L);
int decode(lua_State* L);
int newByteSlice(lua_State* L);
int toHexadecimal(lua_State* L);

/// If `body` can't read or write a file, the script gets nil and a message instead of an error.
template <NativeFunction body>
int catchFileErrors(lua_State* L) {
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

/// A Lua object that contains a C++ value. registerClass() gives it methods.
template <class T>
struct LuaObject {
    static constexpr char typeTag = 0;  ///< its address identifies objects with this type of value

    const void* type;
    T value;
};

template <class T>
T* objectAt(lua_State* L, int index) {
    if (lua_type(L, index) != LUA_TUSERDATA || lua_objlen(L, index) != sizeof(LuaObject<T>)) return nullptr;
    auto* object = static_cast<LuaObject<T>*>(lua_touserdata(L, index));
    return object->type == &LuaObject<T>::typeTag ? &object->value : nullptr;
}

template <class T>
void pushObject(lua_State* L, T value) {
    new (lua_newuserdata(L, sizeof(LuaObject<T>))) LuaObject<T>{&LuaObject<T>::typeTag, std::move(value)};
    lua_pushlightuserdata(L, const_cast<char*>(&LuaObject<T>::typeTag));
    lua_rawget(L, LUA_REGISTRYINDEX);
    lua_setmetatable(L, -2);
}

/// Lets scripts call the module at the top of the stack like a function. Such a call runs its function "new".
void makeCallable(lua_State* L);

/// Makes the functions in the table at the top of the stack the methods of all objects that contain a T.
/// "__tostring" and "__len" become their metamethods.
template <class T>
void registerClass(lua_State* L) {
    const int methodsIndex = lua_gettop(L);
    lua_pushlightuserdata(L, const_cast<char*>(&LuaObject<T>::typeTag));
    lua_newtable(L);
    for (const char* name : {"__tostring", "__len"}) {
        lua_getfield(L, methodsIndex, name);
        lua_setfield(L, -2, name);
    }
    lua_pushcfunction(L, [](lua_State* inner) {
        auto* object = static_cast<LuaObject<T>*>(lua_touserdata(inner, 1));
        object->~LuaObject<T>();
        object->type = nullptr;  // otherwise a finaliser that runs later might use the destroyed value
        return 0;
    });
    lua_setfield(L, -2, "__gc");
    lua_pushboolean(L, false);  // hides the metatable: a script calling "__gc" would break an object in use
    lua_setfield(L, -2, "__metatable");
    lua_pushvalue(L, methodsIndex);
    lua_setfield(L, -2, "__index");
    lua_rawset(L, LUA_REGISTRYINDEX);
}

struct Buffer {
    OutputBuffer bytes;
};

/// Bytes that a script reads through a stack of views. Each view shows a part of the previous one.
struct ByteSlice {
    struct View {  // offsets in `data`: the next byte to read, the view's first byte and its end
        std::size_t readOffset, startOffset, endOffset;
    };
    std::shared_ptr<const std::string> data;
    std::vector<View> views;  ///< never empty

    std::string_view unreadBytes() const {
        return std::string_view(*data).substr(views.back().readOffset,
                                              views.back().endOffset - views.back().readOffset);
    }
};

/// Bytes that a script passes as a text, as a buffer, or as the unread part of a slice. Nil means no bytes.
struct Data {
    std::string_view bytes;
    /// Keeps the bytes alive. Null if a text on the Lua stack has them.
    std::shared_ptr<const std::string> owner;
};
Data bytesAt(lua_State* L, int index);
/// Returns the bytes of all arguments of a Lua function, from the stack index `firstIndex` on.
std::string joinedArguments(lua_State* L, int firstIndex);

/// Returns a part of the bytes. Its first and its last position are on the stack, at `index` and the index
/// after it. They work like the arguments of string.sub().
std::string_view requestedPart(std::string_view bytes, lua_State* L, int index);

/// Returns the type for which a letter stands in a format text, or FieldKind::none if the letter is unknown.
FieldKind kindOfFormatLetter(char letter);
/// The letter of each FieldKind except `none`, in the same order.
inline constexpr std::string_view formatLetters = "FfIUiXxbtgSsuvyYjJ";

}  // namespace engine::script::pb
