#pragma once

#include <cstdint>

struct lua_State;

namespace engine::script {

/// Returns the 64-bit integer at this index of the Lua stack, or null if the value there is of another type.
///
/// In Lua, 64-bit integers like ids are values of a type of their own, and equal integers are the same value.
/// LuaJIT's own 64-bit numbers aren't used, because they print as "5LL", can't be joined to a text, and equal
/// ones are different keys of a table.
const std::int64_t* int64At(lua_State* L, int index);

}  // namespace engine::script
