#include "client/world/HookControl.h"

#include "client/lua/LuaManager.h"

#include <string>

namespace client {

HookControl& HookControl::getInstance() {
    static HookControl instance;
    return instance;
}

void HookControl::start(std::int32_t dailytask) const {
    LuaManager::getInstance().getFuntion("c_start").call(dailytask);
}

void HookControl::stop(bool val) const {
    LuaManager::getInstance().getFuntion("c_stop").call(val);
}

void HookControl::resetControlTime(float controlTime) const {
    LuaManager::getInstance().getFuntion("c_resetControlTime").call(controlTime);
}

void HookControl::setMonsterTarget(std::int32_t targetId) const {
    LuaManager::getInstance().getFuntion("c_hookSetMonsterTarget").call(std::to_string(targetId));
}

}  // namespace client
