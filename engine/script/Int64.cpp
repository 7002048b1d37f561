#include "engine/script/Int64.h"

#include "engine/script/BoundClass.h"
#include "engine/script/Internal.h"

#include <new>

namespace engine::script {
namespace {

/// Each Int64Box contains the address of this constant, which distinguishes the box from the Lua values of
/// other libraries.
constexpr char int64TypeMark = 0;

struct Int64Box {
    const void* mark;
    std::int64_t number;
};

std::int64_t operand(lua_State* L, int index) {
    return Convert<std::int64_t>::read(L, index);
}

template <bool (*calculate)(std::int64_t, std::int64_t, std::int64_t*)>
int binaryOperator(lua_State* L) {
    std::int64_t result = 0;
    if (calculate(operand(L, 1), operand(L, 2), &result))
        throw ArgumentError("the result doesn't fit into 64 bits");
    stack::pushInt64(L, result);
    return 1;
}

bool add(std::int64_t a, std::int64_t b, std::int64_t* result) {
    return __builtin_add_overflow(a, b, result);
}
bool subtract(std::int64_t a, std::int64_t b, std::int64_t* result) {
    return __builtin_sub_overflow(a, b, result);
}
bool multiply(std::int64_t a, std::int64_t b, std::int64_t* result) {
    return __builtin_mul_overflow(a, b, result);
}
bool divide(std::int64_t a, std::int64_t b, std::int64_t* result) {
    if (b == 0) throw ArgumentError("division by zero");
    if (a == INT64_MIN && b == -1) return true;
    *result = a / b;
    return false;
}
bool remainder(std::int64_t a, std::int64_t b, std::int64_t* result) {
    if (b == 0) throw ArgumentError("division by zero");
    *result = b == -1 ? 0 : a % b;
    if (*result != 0 && (*result < 0) != (b < 0))
        *result += b;  // the result has the divisor's sign, as with Lua's own numbers
    return false;
}

int negate(lua_State* L) {
    const std::int64_t number = operand(L, 1);
    if (number == INT64_MIN) throw ArgumentError("the result doesn't fit into 64 bits");
    stack::pushInt64(L, -number);
    return 1;
}
int isLess(lua_State* L) {
    lua_pushboolean(L, operand(L, 1) < operand(L, 2));
    return 1;
}
int isLessOrEqual(lua_State* L) {
    lua_pushboolean(L, operand(L, 1) <= operand(L, 2));
    return 1;
}
int toText(lua_State* L) {
    stack::pushText(L, std::to_string(operand(L, 1)));
    return 1;
}
int join(lua_State* L) {
    const std::string text = Convert<std::string>::read(L, 1) + Convert<std::string>::read(L, 2);
    stack::pushText(L, text);
    return 1;
}
int makeInt64(lua_State* L) {
    stack::pushInt64(L, operand(L, 1));
    return 1;
}

}  // namespace

const std::int64_t* int64At(lua_State* L, int index) {
    if (lua_type(L, index) != LUA_TUSERDATA || lua_objlen(L, index) != sizeof(Int64Box)) return nullptr;
    const auto* box = static_cast<const Int64Box*>(lua_touserdata(L, index));
    return box->mark == &int64TypeMark ? &box->number : nullptr;
}

void stack::pushInt64(lua_State* L, std::int64_t value) {
    lua_rawgeti(L, LUA_REGISTRYINDEX, detail::int64ValuesKey);
    lua_pushlstring(L, reinterpret_cast<const char*>(&value), sizeof(value));
    lua_pushvalue(L, -1);
    lua_rawget(L, -3);
    if (lua_isnil(L, -1)) {
        lua_pop(L, 1);
        new (lua_newuserdata(L, sizeof(Int64Box))) Int64Box{&int64TypeMark, value};
        lua_rawgeti(L, LUA_REGISTRYINDEX, detail::int64MetatableKey);
        lua_setmetatable(L, -2);
        lua_pushvalue(L, -2);
        lua_pushvalue(L, -2);
        lua_rawset(L, -5);
    }
    lua_replace(L, -3);
    lua_pop(L, 1);
}

void detail::registerInt64(lua_State* L) {
    static constexpr luaL_Reg operators[]{
        {"__add", &guard<&binaryOperator<&add>>},
        {"__sub", &guard<&binaryOperator<&subtract>>},
        {"__mul", &guard<&binaryOperator<&multiply>>},
        {"__div", &guard<&binaryOperator<&divide>>},
        {"__mod", &guard<&binaryOperator<&remainder>>},
        {"__unm", &guard<&negate>},
        {"__lt", &guard<&isLess>},
        {"__le", &guard<&isLessOrEqual>},
        {"__tostring", &guard<&toText>},
        {"__concat", &guard<&join>},
        {nullptr, nullptr},
    };
    lua_newtable(L);
    luaL_register(L, nullptr, operators);
    lua_rawseti(L, LUA_REGISTRYINDEX, int64MetatableKey);
    lua_pushcfunction(L, &guard<&makeInt64>);
    lua_setglobal(L, "int64");
}

}  // namespace engine::script
