#pragma once

#include "engine/core/Callback.h"
#include "engine/script/Reference.h"
#include "engine/script/Stack.h"

#include <memory>
#include <utility>

namespace engine::script {

namespace detail {

/// What a Callback stores to call a Lua function. Two callbacks are equal if they call the same function.
template <class Result, class... Args>
struct LuaFunctionTarget {
    Function function;

    bool operator==(const LuaFunctionTarget&) const = default;
    std::size_t hash() const { return function.hash(); }
    bool isTargetDestroyed() const { return !function.isAlive(); }

    Result operator()(Args... args) const { return function.template call<Result>(args...); }
};

/// Like LuaFunctionTarget, but calls the function with a table as its first argument.
template <class... Args>
struct LuaMethodTarget {
    Table table;
    Function function;

    bool operator==(const LuaMethodTarget&) const = default;
    std::size_t hash() const { return function.hash(); }
    bool isTargetDestroyed() const { return !function.isAlive(); }

    void operator()(Args... args) const { function.call(table, args...); }
};

/// Pushes a Lua function that passes the C++ callback `nativeCallback` to `call`. The Lua function keeps the
/// callback alive.
void pushNativeCallback(lua_State* L, std::shared_ptr<void> nativeCallback,
                        int (*call)(lua_State*, void* callback));

}  // namespace detail

/// Makes a callback from a Lua table and a Lua function, which is called with the table as its first
/// argument. Two such callbacks are equal if they have the same table and the same function.
template <class... Args>
Callback<void(Args...)> makeMethodCallback(const Table& table, const Function& function) {
    if (!function) return {};
    return detail::LuaMethodTarget<Args...>{table, function};
}

template <class Result, class... Args>
struct Convert<Callback<Result(Args...)>> {
    using NativeCallback = Callback<Result(Args...)>;
    using Target = detail::LuaFunctionTarget<Result, Args...>;

    static NativeCallback read(lua_State* L, int index) {
        if (stack::isNil(L, index)) return {};
        return Target{Convert<Function>::read(L, index)};
    }
    static void push(lua_State* L, const NativeCallback& callback) {
        if (!callback) return stack::pushNil(L);
        if (const Target* target = callback.template target<Target>()) return target->function.push(L);
        detail::pushNativeCallback(L, std::make_shared<NativeCallback>(callback), &call);
    }
    static ArgumentFit fit(lua_State* L, int index) { return stack::fitForFunctionParameter(L, index); }

private:
    template <std::size_t... I>
    static decltype(auto) callWithLuaArguments([[maybe_unused]] lua_State* L, const NativeCallback& callback,
                                               std::index_sequence<I...>) {
        return callback(Convert<std::remove_cvref_t<Args>>::read(L, static_cast<int>(I) + 1)...);
    }
    static int call(lua_State* L, void* callback) {
        const NativeCallback& nativeCallback = *static_cast<const NativeCallback*>(callback);
        if constexpr (std::is_void_v<Result>) {
            callWithLuaArguments(L, nativeCallback, std::index_sequence_for<Args...>());
            return 0;
        } else {
            Convert<std::remove_cvref_t<Result>>::push(
                L, callWithLuaArguments(L, nativeCallback, std::index_sequence_for<Args...>()));
            return 1;
        }
    }
};

}  // namespace engine::script
