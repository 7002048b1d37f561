#include "client/data/BuffVo.h"
#include "client/data/FightActionRecords.h"
#include "client/data/FightConst.h"
#include "client/lua/LuaBinder.h"
#include "tests/client/config/TablesTest.h"

namespace client {
namespace {

using testing::ElementsAre;

class FightRecordsTest : public TablesTest {
protected:
    /// Starts scripts that can use all C++ classes that the client offers to scripts.
    void startScriptsWithBindings() {
        startScripts("");
        while (!LuaBinder::firstBind(luaManager.lua()->lua())) continue;
    }
};

TEST_F(FightRecordsTest, scriptsCanListTheHitsOfAFightAction) {
    startScriptsWithBindings();
    runScript(R"(
        hurts = FightHurtListVo()
        local hits = library.collections.FightHurtVoList()
        for i, hit in ipairs {{0, 1}, {0, 1}, {2, 0}} do
            local hurt = FightHurtVo()
            hurt.Idx, hurt.Type, hurt.Target = hit[1], hit[2], "9007199254740993"
            hurt:setGuardData(7, 8, 9)
            hits:add(hurt)
            hurts:parseHurtList(hurt)
        end
        assert(hits.count == 3 and hits[2].guardTargetId == int64(8))
        assert(hits[0].Target == int64 "9007199254740993")
        assert(hurts.HurtStepLen == 2 and #hurts:getHurtListByStep(0) == 2 and hurts:getHurtListByStep(1) == nil)
        assert(#hurts.hurtTypeList == 2 and hurts.hurtTypeList[0] == 1)
        hurts:getHurtListByStep(0):removeAt(0)
        assert(#hurts:getHurtListByStep(0) == 1)
        assert(not pcall(hurts.parseHurtList, hurts, nil))
        hurts:dispose()
        assert(hurts.HurtStepLen == 0 and hurts:getHurtListByStep(0) == nil)

        local pause = PauseTimeRecording(2.5)
        assert(pause.pauseTime == 0)
        pause:setEndTime(4)
        assert(pause.pauseTime == 1.5)
    )");
}

TEST_F(FightRecordsTest, aFormationHasSixPositionsThatScriptsCanChange) {
    startScriptsWithBindings();
    for (const std::int32_t positionIndex : {-1, 0, 7, 1'000'000}) {
        EXPECT_EQ(FightConst::getFightPosX(0, positionIndex, 1), 0);
        EXPECT_EQ(FightConst::getFightPosZ(0, positionIndex, 1), 0);
    }
    runScript(
        "assert(FightConst.getFightPosX(0, 3, 1) == 500 and FightConst.getFightPosZ(9, 3, 0) == -400)"
        " FightConst.FIGHTPLAY_POSX_ARR[2] = 510");
    EXPECT_EQ(FightConst::getFightPosX(0, 3, 1), 510);
    runScript("assert(FightConst.FIGHTPLAY_STAGE_CENTER.x == 0)");  // there is no scene yet
}

TEST_F(FightRecordsTest, theFightTableDefinesTheEffectsOfHits) {
    startScripts(R"(
        tables.tb_fight_const = {
            diaup_params = {jsonvalue = {6, 0.25}},
            hurt_effect_type = {jsonvalue = {{type = "hit", value = {0, 1}}, {type = "heal", value = {3, 1}}}},
        }
    )");
    EXPECT_EQ(FightConst::getDiaupParams(FightConst::DIAUP_PARAMS_IDX_UP_TIME), 0.25f);
    EXPECT_EQ(*FightConst::getHurtTypeEffectKey(1), "hit");
    EXPECT_EQ(*FightConst::getHurtTypeEffectKey(3), "heal");
    EXPECT_EQ(FightConst::getHurtTypeEffectKey(2), nullptr);
}

TEST_F(FightRecordsTest, theBuffTableDefinesTheOrderOfBuffs) {
    startScripts("tables.tb_buff = {[5] = {sort = 3}, [7] = {sort = 1, type = 203}, [9] = {sort = 1}}");
    std::vector<std::shared_ptr<BuffVo>> buffs;
    for (const std::int32_t id : {5, 9, 7}) buffs.emplace_back(engine::make<BuffVo>(id))->buffId(id);
    std::vector<std::int32_t> ids;
    for (const auto& buff : BuffVo::sort(buffs)) ids.push_back(buff->buffId());
    EXPECT_THAT(ids, ElementsAre(7, 9, 5));
    EXPECT_TRUE(buffs[0]->isStealth());
}

}  // namespace
}  // namespace client
