#pragma once

#include "client/fight/AttackVO.h"
#include "engine/script/Reference.h"

namespace client {

/// A skill that is played by a Lua table. The calls of FightPlayManager, actors and effects are passed on to
/// the table's functions of the same names, if there are any. The client's C++ code only controls the 3D
/// stage and the camera of an ultra skill. For that, it reads "attackPlayer", "hurtListVo",
/// "skillConfigData", "_skillShowHurtStep" and "_isPause" from the table. When the ultra skill's files are
/// loaded, or have failed to load, it calls the table's function "OriginalLoadedCallback".
class VornCallLua_AttackVo final : public AttackVO {
public:
    void setLuaTable(const engine::script::Table& table) { Lua_AttackVoVN = table; }

    // The ids are -1 if there is no table.
    using AttackVO::attackerId;
    std::int64_t attackerId() const override;
    using AttackVO::skillId;
    std::int32_t skillId() const override;

    using AttackVO::attackPlayer;
    Unit attackPlayer() const override;
    std::shared_ptr<SkillConfigData> skillConfigData() const override;

    void start() override { callLuaFunc("start"); }
    void updateGamePause(bool isPause) override { callLuaFunc("updateGamePause", isPause); }
    void onActAttack() override { callLuaFunc("onActAttack"); }
    void onActEnd() override { callLuaFunc("onActEnd"); }
    void onActEffMoveEnd() override { callLuaFunc("onActEffMoveEnd"); }
    void playUltraSkill() override;
    void exitUltraCam() override;
    void exitUltraSpace() override { callLuaFunc("exitUltraSpace"); }
    void dispose() override;

protected:
    std::shared_ptr<FightHurtListVo::HurtList> currentStepHits() const override;
    bool isPause() const override { return Lua_AttackVoVN.get<bool>("_isPause"); }
    void onUltraStageReady() override { callLuaFunc("OriginalLoadedCallback"); }

private:
    /// Calls a function of the table. If the function throws an error, the error is only logged, because the
    /// fight must be able to end.
    void callLuaFunc(const char* funcName, const engine::Value& param = {}) const;

    engine::script::Table Lua_AttackVoVN;
    bool isDisposing = false;
};

}  // namespace client
