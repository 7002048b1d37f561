#pragma once

#include <cstdint>
#include <deque>
#include <initializer_list>
#include <string>
#include <vector>

struct lua_State;

namespace engine::script {
class Module;
}

namespace client {

/// A function that registers one class in the given Lua module.
using LuaBindDelegate = void (*)(const engine::script::Module& module);
/// A C function that scripts can call.
using LuaNativeFunction = int (*)(lua_State*);

/// Registers one class or one function in its Lua module.
class LuaBindFun {
public:
    LuaBindFun(LuaBindDelegate registerClass, std::vector<std::string> modulePath)
        : _lbd(registerClass), mList(std::move(modulePath)) {}
    LuaBindFun(std::string functionName, LuaNativeFunction luaFunc, std::vector<std::string> modulePath)
        : _str(std::move(functionName)), _luaFunc(luaFunc), mList(std::move(modulePath)) {}

    void exec(lua_State* luaState) const;

private:
    LuaBindDelegate _lbd = nullptr;
    std::string _str;
    LuaNativeFunction _luaFunc = nullptr;
    std::vector<std::string> mList;  // names of the enclosing modules, the outermost first
};

/// Registers the client's C++ classes in Lua, a few in each frame, so that the game doesn't stop meanwhile.
/// LuaBindings.cpp lists them. Main thread only.
class LuaBinder {
public:
    /// Puts all steps into the queue. Steps that an earlier call has left there are dropped.
    static void Bind();
    /// Runs steps from the queue for 5 ms, but at least one. Returns true once the queue is empty.
    static bool firstBind(lua_State* L);
    /// Prepares the engine classes that are registered only when a script requires them, for example with
    /// `require "engine.BoxCollider"`.
    static void sencondBind(lua_State* L);

private:
    static inline std::deque<LuaBindFun> list;
};

/// One entry of the list in LuaBindings.cpp: a class to register, or a function that makes callbacks.
struct BindingStep {
    enum Kind { boundClass, callbackFactory };

    Kind kind;
    std::vector<std::string> modulePath;
    const char* name;
    LuaBindDelegate bind = nullptr;  ///< registers the class; null if the kind is callbackFactory
};
const std::vector<BindingStep>& bindingSteps();
const std::vector<BindingStep>& lazyBindingSteps();

}  // namespace client
