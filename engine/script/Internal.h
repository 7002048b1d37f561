#pragma once

// Include this header only from engine/script.

#include <lua.hpp>

#include <memory>

namespace engine::script::detail {

// The engine's own values have the first keys of the Lua registry, and luaL_ref() assigns the next ones.
// Small keys are in the array part of the registry, which is the fastest.
enum RegistryKey : int {
    objectsKey = 1,  ///< weak table: address of an object or list -> its Lua value
    errorHandlerKey,
    int64ValuesKey,  ///< weak table: the eight bytes of an integer -> its Lua value
    int64MetatableKey,
    listMetatableKey,
    callbackMetatableKey,
    mathMetatablesKey,     ///< table: name of a type, like "Vector3" -> its metatable
    pendingFinalisersKey,  ///< waiting finalisers: function, object, function, object, ...
    lastFixedKey = pendingFinalisersKey,
    classTablesKey = -16,  ///< the tables of the classes have keys below this one
};

/// Index of the error handler at the bottom of the main Lua stack. While a script runs, the class Call has to
/// push the handler again, because this index then belongs to another value.
inline constexpr int errorHandlerIndex = 1;

/// Makes a new Lua state the current one, and keeps `scriptReader` alive until that state is closed.
/// `scriptReader` is the State::Reader, with which the Lua state loads scripts.
void registerState(lua_State* newState, std::shared_ptr<const void> scriptReader);
/// See State::dispose().
void closeState();

void registerInt64(lua_State* L);
void registerLists(lua_State* L);
void registerNativeCallbacks(lua_State* L);
void registerMathTypes(lua_State* L);

int openStructModule(lua_State* L);
int openPbModule(lua_State* L);

/// Pops a module from the Lua stack. From now on `require` returns it for this name.
void registerModule(lua_State* L, const char* name);

/// The error handler for Lua.
int addTraceback(lua_State* L);
/// Called by Lua with a finaliser. Returns a function that doesn't run the finaliser at once, but queues it
/// until no script runs.
int makeQueuedFinaliser(lua_State* L);

}  // namespace engine::script::detail
