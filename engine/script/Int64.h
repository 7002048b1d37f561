#pragma once

#include <cstdint>

struct lua_State;

namespace engine::script {

/// Whole numbers of 64 bits, like ids, are values of their own kind in Lua. They keep all bits, calculate,
/// compare and print as plain digits, and equal ones are the same Lua value, so that they work as keys.
/// LuaJIT's own 64-bit numbers print "5LL", can't be joined to text and are never the same key twice.
/// Returns null when the value is none.
const std::int64_t* int64At(lua_State* L, int index);

}  // namespace engine::script
