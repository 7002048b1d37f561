#include "client/effect/LuaEffect.h"

#include "client/actor/ThingPlayer.h"
#include "engine/core/Error.h"
#include "engine/scene/SceneObject.h"
#include "engine/script/BoundClass.h"

namespace client {
namespace {

engine::script::Function requiredFunction(const engine::script::Table& table, const char* name) {
    const auto function = table.function(name);
    if (!function) throw engine::Error("its table has no function " + std::string(name));
    return function;
}

}  // namespace

void LuaEffect::setLuaTable(const engine::script::Table& table) {
    luaTable = table;
    requiredFunction(luaTable, "setEid").call(luaTable, eId);
}

void LuaEffect::initEffectPos(const Thing& self, const Thing& targetPlayer, const SharedVecData& pos,
                              const SharedVecData& rot, const SharedVecData& scale) {
    BaseEffect::initEffectPos(self, targetPlayer, pos, rot, scale);
    avatar()->shown(false);  // otherwise its first particles would appear at the old position
    if (isDisposed()) return;
    requiredFunction(luaTable, "setAvatar").call(luaTable, avatar());
    if (isDisposed()) return;
    requiredFunction(luaTable, "initEffectPos").call(luaTable, self, targetPlayer, pos, rot, scale);
    if (avatar()) avatar()->shown(true);
}

void LuaEffect::onEnterFrame(float deltaTime) {
    BaseEffect::onEnterFrame(deltaTime);
    if (!avatar() && !isModelMissing()) return;  // the script needs the model, which isn't loaded yet
    if (!enterFun) enterFun = requiredFunction(luaTable, "onEnterFrame");
    // A copy, because the function may dispose this effect, which clears enterFun.
    const auto function = enterFun;
    function.call(luaTable);
}

void LuaEffect::disposeObject() {
    BaseEffect::disposeObject();
    luaTable = {};
    enterFun = {};
}

}  // namespace client
