#pragma once

#include <cstdint>

struct lua_State;

namespace engine::script {

/// Ids of 64 bits cross into Lua as values of their own: they keep all bits, calculate, compare and print as
/// plain digits, and the same number is the same Lua value, so that it finds its row in a table. LuaJIT's own
/// 64-bit numbers print "5LL", can't be joined to text and are never the same key twice. Null when the value
/// is none.
const std::int64_t* int64At(lua_State* L, int index);

}  // namespace engine::script
