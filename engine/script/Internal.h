#pragma once

// For the files of this folder only: what lies where in the Lua registry.

#include <lua.hpp>

#include <memory>

namespace engine::script::detail {

// The first keys are ours, before luaL_ref gives out the next ones: the registry's array part answers
// quickest.
enum RegistryKey : int {
    objectsKey = 1,  ///< address -> its Lua value, weak
    tracebackKey,    ///< what adds the traceback to an error
    int64Key,        ///< the eight bytes of a number -> its Lua value, weak
    int64MetatableKey,
    listMetatableKey,
    nativeMetatableKey,
    kindsKey,       ///< "Vector3" -> metatable
    finalisersKey,  ///< those that wait: function, object, function, object, ...
    lastFixedKey = finalisersKey,
    firstClassKey = -16,  ///< the tables of each class follow, downwards
};

/// Where the idle main stack has what adds the traceback, so that calls needn't push it.
inline constexpr int idleHandler = 1;

/// `used` lives as long as the state does.
void beginLife(lua_State* main, std::shared_ptr<const void> used);
/// Waits until the scripts that are running have returned.
void endLife();

void openInt64(lua_State* L);
void openLists(lua_State* L);
void openNatives(lua_State* L);
void openKinds(lua_State* L);

// The modules "struct" and "pb".
int openStruct(lua_State* L);
int openPb(lua_State* L);

/// Takes the module from the top: `require` gives it from now on.
void storeLoaded(lua_State* L, const char* name);

int traceback(lua_State* L);
/// Gives a finaliser that runs this function, but not before the core can bear it.
int finaliser(lua_State* L);

}  // namespace engine::script::detail
