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

/// Registers one class in the module where it belongs.
using LuaBindDelegate = void (*)(const engine::script::Module& module);
/// A function that scripts call.
using LuaNativeFunction = int (*)(lua_State*);

/// One step of the binding: a class or a function in its module.
class LuaBindFun {
public:
    LuaBindFun(LuaBindDelegate lbd, std::vector<std::string> arr) : _lbd(lbd), mList(std::move(arr)) {}
    LuaBindFun(std::string str, LuaNativeFunction luaFunc, std::vector<std::string> arr)
        : _str(std::move(str)), _luaFunc(luaFunc), mList(std::move(arr)) {}

    void exec(lua_State* luaState) const;

private:
    LuaBindDelegate _lbd = nullptr;
    std::string _str;
    LuaNativeFunction _luaFunc = nullptr;
    std::vector<std::string> mList;  // names of the modules around it, outermost first
};

/// Makes the core's classes known to the scripts, a few in each frame, so that the game goes on smoothly
/// meanwhile. LuaBindings.cpp lists them. Main thread only.
class LuaBinder {
public:
    /// Queues all steps anew.
    static void Bind();
    /// Runs steps for 5 ms, at least one. True once there was none left to run.
    static bool firstBind(lua_State* L);
    /// Engine types that are registered only when a script requires them: `require "engine.BoxCollider"`.
    static void sencondBind(lua_State* L);

private:
    static inline std::deque<LuaBindFun> list;
};

/// One line of the list in LuaBindings.cpp.
struct BindingStep {
    enum Kind { aClass, callbackFactory };

    Kind kind;
    std::vector<std::string> path;
    const char* name;
    LuaBindDelegate bind = nullptr;  ///< null for callbackFactory, a function that makes a callback
};
const std::vector<BindingStep>& bindingSteps();
const std::vector<BindingStep>& lazyBindings();

}  // namespace client
