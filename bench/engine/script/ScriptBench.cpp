#include "engine/core/Callback.h"
#include "engine/script/BoundClass.h"
#include "engine/script/CallbackConvert.h"
#include "engine/script/State.h"

#include <benchmark/benchmark.h>
#include <lua.hpp>

// Measures calls between scripts and C++. For comparison, each call is also written by hand with LuaJIT's C
// interface.

namespace engine::script {
namespace {

class Lamp : public Shared {
public:
    double add(double a, double b) { return a + b + brightness; }
    double brightness = 1;
};

constexpr char handwrittenClassName[] = "hand.Lamp";

std::shared_ptr<Lamp>& lampArgument(lua_State* L) {
    return *static_cast<std::shared_ptr<Lamp>*>(luaL_checkudata(L, 1, handwrittenClassName));
}
int handwrittenAdd(lua_State* L) {
    lua_pushnumber(L, lampArgument(L)->add(luaL_checknumber(L, 2), luaL_checknumber(L, 3)));
    return 1;
}
int handwrittenIndexMetamethod(lua_State* L) {
    const Lamp& lamp = *lampArgument(L);
    lua_pushvalue(L, 2);
    lua_rawget(L, lua_upvalueindex(1));
    if (!lua_isnil(L, -1)) return 1;
    const char* name = luaL_checkstring(L, 2);
    if (std::string_view(name) != "brightness") return luaL_error(L, "no member '%s'", name);
    lua_pushnumber(L, lamp.brightness);
    return 1;
}

struct Scripts {
    State state{[](const std::string&) -> std::optional<std::string> { return std::nullopt; }};
    std::shared_ptr<Lamp> lamp = make<Lamp>();
    lua_State* L = state.lua();

    Scripts() {
        {
            const Module root(L);
            root.bindClass<Lamp>("Lamp").method<&Lamp::add>("add").field<&Lamp::brightness>("brightness");
        }
        state.findTable("_G").set("ours", lamp);

        luaL_newmetatable(L, handwrittenClassName);
        lua_newtable(L);
        lua_pushcfunction(L, &handwrittenAdd);
        lua_setfield(L, -2, "add");
        lua_pushcclosure(L, &handwrittenIndexMetamethod, 1);
        lua_setfield(L, -2, "__index");
        lua_pop(L, 1);
        pushHandwrittenLamp();
        lua_setglobal(L, "hand");
        lua_newtable(L);
        lua_pushlightuserdata(L, lamp.get());
        lua_getglobal(L, "hand");
        lua_rawset(L, -3);
        lua_setfield(L, LUA_REGISTRYINDEX, "hand.objects");

        state.runCode(R"(
            function method(lamp, n) for i = 1, n do lamp:add(i, 2) end end
            function property(lamp, n) local sum = 0; for i = 1, n do sum = sum + lamp.brightness end end
            function take(lamp) end
            function twice(x) return 2 * x end
        )",
                      "bench");
    }
    void pushHandwrittenLamp() {
        new (lua_newuserdata(L, sizeof(lamp))) std::shared_ptr<Lamp>(lamp);
        luaL_getmetatable(L, handwrittenClassName);
        lua_setmetatable(L, -2);
    }

    void measureScriptFunction(benchmark::State& benchmarkState, const char* functionName,
                               const char* lampName) {
        constexpr int callsPerIteration = 1000;
        for (auto _ : benchmarkState) {
            lua_getglobal(L, functionName);
            lua_getglobal(L, lampName);
            lua_pushnumber(L, callsPerIteration);
            lua_call(L, 2, 0);
        }
        benchmarkState.SetItemsProcessed(benchmarkState.iterations() * callsPerIteration);
    }
};

void callMethod(benchmark::State& benchmarkState) {
    Scripts().measureScriptFunction(benchmarkState, "method", "ours");
}
void callMethodWithLuaApi(benchmark::State& benchmarkState) {
    Scripts().measureScriptFunction(benchmarkState, "method", "hand");
}
void readProperty(benchmark::State& benchmarkState) {
    Scripts().measureScriptFunction(benchmarkState, "property", "ours");
}
void readPropertyWithLuaApi(benchmark::State& benchmarkState) {
    Scripts().measureScriptFunction(benchmarkState, "property", "hand");
}

void pushSameObject(benchmark::State& benchmarkState) {
    Scripts scripts;
    for (auto _ : benchmarkState) {
        objects::push(scripts.L, scripts.lamp.get());
        lua_pop(scripts.L, 1);
    }
}
void pushSameObjectWithLuaApi(benchmark::State& benchmarkState) {
    Scripts scripts;
    for (auto _ : benchmarkState) {
        lua_getfield(scripts.L, LUA_REGISTRYINDEX, "hand.objects");
        lua_pushlightuserdata(scripts.L, scripts.lamp.get());
        lua_rawget(scripts.L, -2);
        benchmark::DoNotOptimize(luaL_checkudata(scripts.L, -1, handwrittenClassName));
        lua_pop(scripts.L, 2);
    }
}

void callScriptThroughCallback(benchmark::State& benchmarkState) {
    Scripts scripts;
    const auto callback = scripts.state.findTable("_G").get<Callback<double(double)>>("twice");
    for (auto _ : benchmarkState) benchmark::DoNotOptimize(callback(3));
}
void callScriptFunction(benchmark::State& benchmarkState) {
    Scripts scripts;
    const Function function = scripts.state.function("twice");
    for (auto _ : benchmarkState) benchmark::DoNotOptimize(function.call<double>(3.0));
}
void callScriptFunctionWithLuaApi(benchmark::State& benchmarkState) {
    Scripts scripts;
    lua_State* L = scripts.L;
    lua_getglobal(L, "debug");
    lua_getfield(L, -1, "traceback");
    lua_getglobal(L, "twice");
    const int functionReference = luaL_ref(L, LUA_REGISTRYINDEX);
    const int errorHandlerIndex = lua_gettop(L);
    for (auto _ : benchmarkState) {
        lua_rawgeti(L, LUA_REGISTRYINDEX, functionReference);
        lua_pushnumber(L, 3);
        if (lua_pcall(L, 1, 1, errorHandlerIndex) != 0) std::abort();
        benchmark::DoNotOptimize(luaL_checknumber(L, -1));
        lua_pop(L, 1);
    }
}

BENCHMARK(callMethod);
BENCHMARK(callMethodWithLuaApi);
BENCHMARK(readProperty);
BENCHMARK(readPropertyWithLuaApi);
BENCHMARK(pushSameObject);
BENCHMARK(pushSameObjectWithLuaApi);
BENCHMARK(callScriptThroughCallback);
BENCHMARK(callScriptFunction);
BENCHMARK(callScriptFunctionWithLuaApi);

}  // namespace
}  // namespace engine::script
