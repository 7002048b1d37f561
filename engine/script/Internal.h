#pragma once

// For the files of this folder only: what lies where in the Lua registry.

#include <lua.hpp>

#include <memory>

namespace engine::script::detail {

// The first keys are ours, and luaL_ref() gives out the next ones: small keys lie in the array part of the
// registry, which is the fastest.
enum RegistryKey : int {
    objectsKey = 1,  ///< address -> its Lua value, weak
    tracebackKey,    ///< the error handler, which adds the traceback
    int64Key,        ///< the eight bytes of a number -> its Lua value, weak
    int64MetatableKey,
    listMetatableKey,
    nativeMetatableKey,
    kindsKey,       ///< "Vector3" -> metatable
    finalisersKey,  ///< those that wait to run: function, object, function, object, ...
    lastFixedKey = finalisersKey,
    firstClassKey = -16,  ///< the tables of each class follow, downwards
};

/// Where the error handler always lies on the main stack, so that calls needn't push it when no script runs.
inline constexpr int idleHandler = 1;

/// Registers a new state. `used` lives as long as it does.
void beginLife(lua_State* main, std::shared_ptr<const void> used);
/// Closes the state: at once, or when the scripts that are running have returned.
void endLife();

void openInt64(lua_State* L);
void openLists(lua_State* L);
void openNatives(lua_State* L);
void openKinds(lua_State* L);

// The modules "struct" and "pb".
int openStruct(lua_State* L);
int openPb(lua_State* L);

/// Takes the module from the top: `require` gives it from now on.
void registerModule(lua_State* L, const char* name);

int traceback(lua_State* L);
/// A function for Lua. Turns a finaliser into one that waits until no script runs.
int finaliser(lua_State* L);

}  // namespace engine::script::detail
