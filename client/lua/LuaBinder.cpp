#include "client/lua/LuaBinder.h"

#include "engine/app/Clock.h"
#include "engine/script/BoundClass.h"

namespace client {
namespace {

using engine::script::Convert;
using engine::script::Function;
using engine::script::Module;

/// Scripts call this to make a callback of a certain type: `MsgUtil.funcDelegate(f)`. The client accepts
/// plain Lua functions as callbacks, so this only checks the function and returns it.
Function requireCallback(Function function) {
    if (!function) throw engine::ArgumentError("a callback needs a function");
    return function;
}

}  // namespace

void LuaBindFun::exec(lua_State* luaState) const {
    std::deque<Module> openModules;
    openModules.emplace_back(luaState);
    try {
        for (const std::string& name : mList) openModules.emplace_back(openModules.back(), name.c_str());
        if (_lbd) _lbd(openModules.back());
        if (_luaFunc) openModules.back().add(_str.c_str(), _luaFunc);
    } catch (...) {
        // A module's destructor removes the top table of the Lua stack, so the innermost module must be
        // destroyed first.
        while (!openModules.empty()) openModules.pop_back();
        throw;
    }
    while (!openModules.empty()) openModules.pop_back();
}

void LuaBinder::Bind() {
    list.clear();
    for (const BindingStep& step : bindingSteps()) {
        if (step.kind == BindingStep::boundClass)
            list.emplace_back(step.bind, step.modulePath);
        else
            list.emplace_back(step.name,
                              &engine::script::detail::guard<
                                  &engine::script::detail::callMatchingFunction<&requireCallback>>,
                              step.modulePath);
    }
}

bool LuaBinder::firstBind(lua_State* L) {
    constexpr double maxSeconds = 0.005;
    const double start = engine::Clock::getInstance().realSeconds();
    while (engine::Clock::getInstance().realSeconds() - start < maxSeconds) {
        if (list.empty()) return true;
        const LuaBindFun step = std::move(list.front());
        list.pop_front();
        step.exec(L);
    }
    return false;
}

void LuaBinder::sencondBind(lua_State* L) {
    for (const BindingStep& step : lazyBindingSteps())
        Module::addLazyClass(L, step.modulePath.front().c_str(), step.name, step.bind);
}

}  // namespace client
