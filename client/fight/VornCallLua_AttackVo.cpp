#include "client/fight/VornCallLua_AttackVo.h"

#include "client/actor/AnimalPlayer.h"
#include "client/config/views/SkillConfigData.h"
#include "engine/core/Error.h"
#include "engine/core/Log.h"

#include <utility>

namespace client {

void VornCallLua_AttackVo::callLuaFunc(const char* funcName, const engine::Value& param) const {
    // This copies the table, because the called function may call dispose(), which clears the member.
    engine::runGuarded("a skill of the scripts",
                       [&, table = Lua_AttackVoVN] { table.call(funcName, param); });
}

std::int64_t VornCallLua_AttackVo::attackerId() const {
    return Lua_AttackVoVN ? Lua_AttackVoVN.get<std::int64_t>("attackerId") : -1;
}

std::int32_t VornCallLua_AttackVo::skillId() const {
    return Lua_AttackVoVN ? Lua_AttackVoVN.get<std::int32_t>("skillId") : -1;
}

AttackVO::Unit VornCallLua_AttackVo::attackPlayer() const {
    return Lua_AttackVoVN.get<Unit>("attackPlayer");
}

std::shared_ptr<SkillConfigData> VornCallLua_AttackVo::skillConfigData() const {
    const auto skill = Lua_AttackVoVN.get<std::shared_ptr<SkillConfigData>>("skillConfigData");
    if (!skill) throw engine::ArgumentError("the table of a skill has no skillConfigData");
    return skill;
}

std::shared_ptr<FightHurtListVo::HurtList> VornCallLua_AttackVo::currentStepHits() const {
    const auto scriptHurtList = Lua_AttackVoVN.get<std::shared_ptr<FightHurtListVo>>("hurtListVo");
    if (!scriptHurtList) throw engine::ArgumentError("the table of a skill has no hurtListVo");
    return scriptHurtList->getHurtListByStep(Lua_AttackVoVN.get<std::int32_t>("_skillShowHurtStep") - 1);
}

void VornCallLua_AttackVo::playUltraSkill() {
    if (Lua_AttackVoVN) AttackVO::playUltraSkill();
}

void VornCallLua_AttackVo::exitUltraCam() {
    AttackVO::exitUltraCam();  // called first, so that the script can still move the camera afterwards
    callLuaFunc("exitUltraCam");
}

void VornCallLua_AttackVo::dispose() {
    // The Lua function "dispose", which is called below, may call this C++ function again.
    if (isDisposed() || std::exchange(isDisposing, true)) return;
    res.giveBack();
    // AttackVO::dispose() must remove this skill from its attacker. The script's "dispose" may clear
    // "attackPlayer", so the attacker is stored before that.
    engine::runGuarded("the attacker of a skill", [this] { AttackVO::attackPlayer(attackPlayer()); });
    callLuaFunc("dispose");
    AttackVO::dispose();  // also removes the 3D stage, if the script hasn't done so
    Lua_AttackVoVN = {};
}

}  // namespace client
