#pragma once

#include "client/fight/AttackVO.h"
#include "engine/script/Reference.h"

namespace client {

/// A use of a skill that a table of the scripts plays. Each call goes to the table's function of the same
/// name, if it has one. Only the stage and the camera of a large skill are the core's. For these it reads
/// "attackPlayer", "hurtListVo", "skillConfigData", "_skillShowHurtStep" and "_isPause" from the table.
///
/// The table is released by dispose().
class VornCallLua_AttackVo final : public AttackVO {
public:
    void setLuaTable(const engine::script::Table& table) { Lua_AttackVoVN = table; }

    // Without a table -1.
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
    std::shared_ptr<FightHurtListVo::HurtList> nextHurts() const override;
    bool isPause() const override { return Lua_AttackVoVN.get<bool>("_isPause"); }
    void beginOnUltraStage() override { callLuaFunc("OriginalLoadedCallback"); }

private:
    /// Calls a function of the table. An error is only logged, or it would keep a fight from ending.
    void callLuaFunc(const char* funcName, const engine::Value& param = {}) const;

    engine::script::Table Lua_AttackVoVN;
    bool isEnding = false;
};

}  // namespace client
