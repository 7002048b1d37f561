#include "client/Recording.h"
#include "client/config/CommonConfig.h"
#include "client/config/views/BuffConfigData.h"
#include "client/config/views/ConstructionConfigData.h"
#include "client/config/views/EffectConfigData.h"
#include "client/config/views/ItemConfigData.h"
#include "client/config/views/PlayerHangerConfig.h"
#include "client/config/views/SceneConfigData.h"
#include "client/config/views/SkillConfigData.h"
#include "client/config/views/UIRoomConfigData.h"
#include "client/core/EventsDefine.h"
#include "client/core/MsgUtil.h"
#include "client/data/PlayerData.h"
#include "client/data/SkillCamShakeData.h"
#include "client/lua/LuaBinder.h"
#include "client/lua/LuaManager.h"
#include "client/proto/messages/ProtoFunctionOpen.h"
#include "client/ui/windows/WinParam.h"
#include "engine/core/Error.h"
#include "tests/client/config/TablesTest.h"

#include <set>

namespace client {
namespace {

using engine::Vector3;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

using TableRowsTest = TablesTest;

template <class Function>
std::string errorThrownBy(Function function) {
    try {
        function();
    } catch (const engine::Error& error) {
        return error.what();
    }
    return "no error";
}

TEST_F(TableRowsTest, eachTableValueIsReadFromTheScriptsOnlyOnce) {
    startScripts(R"(
        tables.t = {[5] = {name = "five", half = 2.5, list = {7, 8}}, [-5] = {name = "minus"},
                    ["5"] = {name = "text"}, a_b = {c = "first"}, a = {b_c = "second"}}
    )");
    const std::int64_t int64Id = 5;
    for (int i = 0; i < 2; ++i) {
        EXPECT_EQ(LuaConfigUtil::getConfigString({"t", 5, "name"}), "five");
        // This is the same row as in the line above, so the value comes from the cache.
        EXPECT_EQ(LuaConfigUtil::getConfigString({"t", int64Id, "name"}), "five");
        EXPECT_EQ(LuaConfigUtil::getConfigString({"t", -5, "name"}), "minus");
        EXPECT_EQ(LuaConfigUtil::getConfigString({"t", "5", "name"}), "text");
        EXPECT_EQ(LuaConfigUtil::getConfigString({"t", "a_b", "c"}), "first");
        EXPECT_EQ(LuaConfigUtil::getConfigString({"t", "a", "b_c"}), "second");
        EXPECT_EQ(LuaConfigUtil::getConfigString({"t", 5, "nothing"}), "");
        EXPECT_EQ(LuaConfigUtil::getConfigInt({"t", 5, "half"}), 2);  // 2.5 is rounded to the even number
        EXPECT_EQ(LuaConfigUtil::getConfigFloat({"t", 5, "half"}), 2.5f);
        EXPECT_EQ(LuaConfigUtil::getConfigLong({"t", 5, "list", 2}), 8);
        EXPECT_EQ(LuaConfigUtil::getConfigLen({"t", int64Id, "list"}), 2);
        EXPECT_TRUE(LuaConfigUtil::hasConfig({"t", 5}));
        EXPECT_FALSE(LuaConfigUtil::hasConfig({"t", 6}));
        EXPECT_FALSE(LuaConfigUtil::hasConfig({"u", 5, "name"}));
        EXPECT_EQ(tableReadCount(), 13);
        runScript("tables = {}");  // in the second pass of this loop, all values come from the cache
    }
}

TEST_F(TableRowsTest, tableErrorsReportTheRowAndColumn) {
    const auto readLevel = [] { LuaConfigUtil::getConfigInt({"t", 5, "level", 1}); };
    EXPECT_EQ(errorThrownBy(readLevel), "t 5 level 1: the scripts have no 'getConfigInLuaInt'");
    startScripts("tables.t = {[5] = {}}");
    const std::pair<const char*, const char*> luaExpressions[]{
        {"nil", "t 5 level 1: number expected, got nil"},
        {"'high'", "t 5 level 1: number expected, got string"},
        {"{}", "t 5 level 1: number expected, got table"},
        {"3e9", "t 5 level 1: number from -2147483648 to 2147483647 expected, got number"},
        {"error 'no luck'", "no luck"}};
    for (const auto& [luaExpression, expectedError] : luaExpressions) {
        runScript("function getConfigInLuaInt() return " + std::string(luaExpression) + " end");
        EXPECT_THAT(errorThrownBy(readLevel), HasSubstr(expectedError));
    }
    runScript("function getConfigInLuaContain() return 1 end");
    EXPECT_THAT(errorThrownBy([] { LuaConfigUtil::hasConfig({"t", 5}); }), HasSubstr("boolean expected"));
    runScript("function getConfigInLuaInt() return '12' end");
    EXPECT_EQ(LuaConfigUtil::getConfigInt({"t", 5, "level", 1}), 12);
}

TEST_F(TableRowsTest, tableValuesReadBeforeTheScriptsStartAreNotCached) {
    const auto buff = BuffConfigData::getBuffConfig(1);
    const auto action = FightActionTypeConfigData::getActionTypeConfig(1);
    const auto readValues = [&] {
        return std::tuple(buff->hurt_type(), buff->showAction(), action->name(),
                          EffectConfigData::getEffectConfig("fire") != nullptr,
                          PlayerHangerConfig::getHangerItem("halo") != nullptr,
                          CommonConfig::getSkipRemoveWindow().size(), CommonConfig::getConnectTime());
    };
    EXPECT_EQ(readValues(), std::tuple(0, -1, "", false, false, 7u, 0));
    startScripts(R"(
        tables.tb_buff = {{hurt_type = 1, show_action = 5}}
        tables.tb_actionType = {{name = "Healed"}}
        tables.tb_effect = {fire = {}}
        tables.tb_playerHanger = {halo = {}}
        tables.common = {skip_remove_window = {arr = {"BagWindow"}}}
        tables.tb_global_const = {reconnect_time = {value = 3}}
    )");
    EXPECT_EQ(readValues(), std::tuple(8, 5, "Healed", true, true, 1u, 3));
    // The tables above don't say which windows must never be removed, so the default list is used.
    EXPECT_EQ(CommonConfig::getNeverRemoveWindow().size(), 16u);
    const int earlierReadCount = tableReadCount();
    readValues();
    EXPECT_EQ(tableReadCount(), earlierReadCount);
}

TEST_F(TableRowsTest, aTableRowWithAnErrorIsReadAgainLater) {
    startScripts(R"(
        tables.tb_skill = {{multi_hurt_time = {4, "soon", 6}, cam_shakes = {{0, 2, 0, 0, "hard", 1}}}}
        tables.tb_uiroom = {{model_pos = {1, "two", 3}}}
        tables.tb_buff = {{hurt_type = "yes"}}
    )");
    const auto skill = SkillConfigData::getBaseSkill(1);
    const auto room = UIRoomConfigData::getConfigDataBysId(1);
    const auto buff = BuffConfigData::getBuffConfig(1);
    EXPECT_EQ(errorThrownBy([&] { skill->multiHurtTime(); }),
              "tb_skill 1 multi_hurt_time 2: number expected, got string");
    EXPECT_THAT(errorThrownBy([&] { skill->getSkillCamShakeData(0, 0, 1, 30); }),
                HasSubstr("cam_shakes 1 5"));
    EXPECT_THAT(errorThrownBy([&] { room->modelPos(); }), HasSubstr("model_pos 2"));
    EXPECT_THAT(errorThrownBy([&] { buff->hurt_type(); }), HasSubstr("hurt_type"));
    runScript(R"(
        tables.tb_skill[1] = {multi_hurt_time = {4, 5, 6}, cam_shakes = {{0, 2, 0, 0, 3, 1}}}
        tables.tb_uiroom[1].model_pos[2] = 2
        tables.tb_buff[1].hurt_type = 1
    )");
    EXPECT_THAT(skill->multiHurtTime(), ElementsAre(4, 5, 6));
    EXPECT_EQ(skill->getSkillCamShakeData(0, 0, 1, 30)->strengthAndDirection, Vector3(0, 0, 3));
    EXPECT_EQ(room->modelPos(), Vector3(1, 2, 3));
    EXPECT_EQ(buff->hurt_type(), 8);
}

TEST_F(TableRowsTest, aSkillsValuesAreReadFromItsTableRow) {
    startScripts(R"(
        tables.tb_skill = {
            {name = "Spark", skillPlayTime = 0, actions = {2, 7}, sound = {"hiss"}, effAttControl = {0, 3},
             actEffect = {"fx1", "fx1", 0, 12, ""}, releaseOffset = {3, 4}, everyFlyEff = 2, blood_full = 1,
             show_hurt_wait_time = {5, 6}, show_hit_effect_step = {2, 3}, hurt_diaup_step = {3},
             one = {"a"}, three = {"a", "b", "c"}, cam_shakes = {{30, 60, 1, 2, 3, 4}}},
            {skillPlayTime = 45, move_back_time = 800, is_ultra = 1},
        }
    )");
    const auto spark = SkillConfigData::getBaseSkill(1);
    EXPECT_EQ(SkillConfigData::getBaseSkill(1), spark);
    EXPECT_EQ(spark->name(), "Spark");
    EXPECT_EQ(spark->skillPlayTime(), 30);
    EXPECT_EQ(spark->actionsCount(), 2);
    EXPECT_EQ(spark->getActionByStep(2), 7);
    EXPECT_EQ(spark->getActionByStep(3), 0);
    EXPECT_EQ(spark->getSoundByStep(1), "hiss");
    EXPECT_EQ(spark->getShakeAnimator(1), "");
    EXPECT_EQ(spark->getEffAttTimeByStep(1), 1);
    EXPECT_EQ(spark->getEffAttTimeByStep(2), 3);
    EXPECT_THAT(spark->actEffsList(), ElementsAre("fx1", "12"));
    EXPECT_EQ(spark->releaseOffsetZ(), 4);
    EXPECT_EQ(spark->releaseOffsetX(), 3);
    EXPECT_TRUE(spark->everyFlyEff() && spark->isOnlyAddBlood());
    EXPECT_EQ(spark->moveBackTime(), 0.5f);
    const std::pair<int, int> waitTimes[]{{-1, 0}, {0, 5}, {1, 6}, {2, 0}};
    for (const auto& [step, frames] : waitTimes) EXPECT_EQ(spark->getShowHurtWaitTime(step), frames) << step;
    EXPECT_FALSE(spark->getIsShowHitEffectByStep(1));
    EXPECT_TRUE(spark->getIsShowHitEffectByStep(3));
    EXPECT_TRUE(spark->checkIsDiaupByHurtStep(3));
    for (const int step : {0, 3}) EXPECT_EQ(spark->getHurtEffByStep(step, "one"), "a") << step;
    EXPECT_EQ(spark->getHurtEffByStep(2, "three"), "b");
    EXPECT_EQ(spark->getHurtEffByStep(5, "three"), "c");
    EXPECT_EQ(spark->getHurtEffByStep(1, "nothing"), "");
    EXPECT_EQ(spark->getSkillCamShakeData(10, 12, 1, 30)->vibrato, 4);
    EXPECT_EQ(spark->getSkillCamShakeData(10, 12.01f, 1, 30), nullptr);
    // At game speed 2, the shake begins after half the time.
    EXPECT_NE(spark->getSkillCamShakeData(10, 10.5f, 2, 30), nullptr);

    const auto ultraSkill = SkillConfigData::getBaseSkill(2);
    EXPECT_EQ(ultraSkill->skillPlayTime(), 45);
    EXPECT_EQ(ultraSkill->moveBackTime(), 0.8f);
    EXPECT_EQ(ultraSkill->isUltra(), 1);
    EXPECT_TRUE(ultraSkill->getIsShowHitEffectByStep(1));
    EXPECT_FALSE(ultraSkill->checkIsDiaupByHurtStep(1) || ultraSkill->isOnlyAddBlood());

    EXPECT_EQ(SkillConfigData::getBaseSkill(99), SkillConfigData::getBaseSkill(99));
    EXPECT_EQ(SkillConfigData::getBaseSkill(99)->name(), "");
    EXPECT_EQ(loggedText.find("no skill:99"), loggedText.rfind("no skill:99"));
    EXPECT_THAT(loggedText, HasSubstr("no skill:99"));
}

TEST_F(TableRowsTest, aScenesTableRowDefinesItsFilesCameraAndLight) {
    startScripts(R"(
        tables.tb_scene = {
            [1001] = {resRoot = "town", src_name = "town_main", mptSrc = "ways", daytimeLightMapSrc = "town_day",
                      defaultLookPos = {100, 250, -50}, dragSectionH = {-1500, 1500}, orthographicSize = -3,
                      render_precision = 0.5, enviroment_color = {255, 128, 0}, structureIds = {5, 0, 5, 7, -1},
                      sceneEffectIds = {3, 3}, canDrag = 1, level = {10, 20}},
        }
        tables.tb_scene_effect = {[3] = {effectFile = "smoke", pos = {1.5, 2, 3}}}
    )");
    const auto town = SceneConfigData::getConfigDataBySceneId(1001);
    EXPECT_EQ(town->resRoot(), "/maps/town/");
    EXPECT_EQ(town->res_ab(), "/maps/town/town_main");
    EXPECT_EQ(town->res_mpt(), "/maps/town/ways.mpt");
    EXPECT_EQ(town->daytimeLightMapSrc(), "/maps/town/town_day.ab");
    EXPECT_EQ(town->nightLightMapSrc(), "");
    EXPECT_EQ(town->lightMapInfoSrc(), "/maps/town/1001_lightmapinfo.ab");
    EXPECT_EQ(town->defaultLookPos(), Vector3(1, 2.5f, -0.5f));
    EXPECT_EQ(town->dragSectionH_min(), -15);
    EXPECT_EQ(town->dragSectionH_max(), 15);
    EXPECT_EQ(town->orthographicSize(), 25);
    EXPECT_EQ(town->shadow_distance(), 20);
    EXPECT_EQ(town->render_precision(), 0.5f);
    EXPECT_EQ(town->enviromentColor(), (engine::Colour{1, 128 / 255.0f, 0}));
    EXPECT_THAT(town->sceneConstructionIds(), ElementsAre(5, 7));
    ASSERT_EQ(town->sceneEffects().size(), 2u);
    EXPECT_EQ(town->sceneEffects()[1]->effectFile(), "smoke");
    EXPECT_EQ(town->sceneEffects()[1]->posX(), 1.5f);
    EXPECT_EQ(town->maxLv(), 20);
    EXPECT_TRUE(town->canDrag());

    const auto missingScene = SceneConfigData::getConfigDataBySceneId(42);
    EXPECT_EQ(missingScene->res_ab(), "/maps/42/42");
    EXPECT_EQ(missingScene->lightMapInfoSrc(), "");
    EXPECT_EQ(missingScene->render_precision(), 1);
    EXPECT_EQ(missingScene->enviromentColor().g, 202 / 255.0f);
}

TEST_F(TableRowsTest, anEffectIsFoundByNameOrNumber) {
    startScripts(R"(
        tables.tb_effect = {
            [0] = {path = "zero"}, [20001] = {path = "number", fly_holdtime = {4}, dirRangArr = {3, 0}},
            fire = {path = "name", dirRangArr = {10, 10}, rotOffset = {{0, 90, 0}, {0, 180, 0}}, delayTime = 2.4},
        }
    )");
    const std::pair<const char*, const char*> paths[]{{"0", "zero"}, {"20001", "number"}, {"fire", "name"}};
    for (const auto& [id, path] : paths) EXPECT_EQ(EffectConfigData::getEffectConfig(id)->path(), path);
    EXPECT_EQ(EffectConfigData::getEffectConfig("5"), nullptr);
    EXPECT_EQ(EffectConfigData::getEffectConfig("water"), nullptr);

    const auto fire = EffectConfigData::getEffectConfig("fire");
    EXPECT_EQ(EffectConfigData::getEffectConfig("fire"), fire);
    EXPECT_EQ(fire->randomDirNum(), 10);
    EXPECT_EQ(fire->delayTime(), 2);
    EXPECT_THAT(fire->rotOffset(), ElementsAre(Vector3(0, 90, 0), Vector3(0, 180, 0)));
    EXPECT_THAT(fire->posOffset(), IsEmpty());
    const auto numberedEffect = EffectConfigData::getEffectConfig("20001");
    EXPECT_EQ(numberedEffect->getFlyHoldTimeByStep(1), 4);
    std::set<float> directions;
    for (int i = 0; i < 200; ++i) directions.insert(numberedEffect->randomDirNum());
    EXPECT_THAT(directions, ElementsAre(0, 1, 2));
}

TEST_F(TableRowsTest, clickingABuildingOpensAWindowOrRaisesAnEvent) {
    startScripts(R"(
        tables.tb_structure = {
            [3005] = {scale = 1.5, openFunId = 105, clickType = 1, param = "BagWindow", daytimeLightMapSrc = "day"},
            [3006] = {jid = "inn", unOpenShow = 2, clickType = 2, param = "openInn"},
            [3007] = {jid = "well", modelSrc = "old_well", clickType = 3, param = "openInn"},
            [3008] = {clickType = 2},
        }
    )");
    const auto building = [](std::int64_t id) { return ConstructionConfigData::getConfigDataBysId(id); };
    EXPECT_EQ(building(1), nullptr);
    EXPECT_EQ(building(3005)->modelSrc(), "3005");
    EXPECT_EQ(building(3006)->modelSrc(), "inn");
    EXPECT_EQ(building(3007)->modelSrc(), "old_well");
    EXPECT_EQ(building(3005)->scaleVec(), Vector3(1.5f));
    EXPECT_EQ(building(3005)->daytimeLightMapSrc(), "/model/constructions/day.ab");
    EXPECT_EQ(building(3006)->daytimeLightMapSrc(), "");

    EXPECT_FALSE(building(3005)->canShow());
    EXPECT_TRUE(building(3006)->canShow());
    ProtoFunctionOpen arenaFunction;
    arenaFunction.function_id = 105;
    arenaFunction.function_flag = 1;
    ProtoList<ProtoFunctionOpen> openFunctions;
    openFunctions.push_back(arenaFunction);
    PlayerData::getInstance().funcOpenData.updateFuncOpenList(openFunctions);
    EXPECT_TRUE(building(3005)->canShow());

    std::vector<std::string> events;
    MsgUtil::addEventListener(EventsDefine::WIN_SHOW_HIDE, [&](const engine::Value& window) {
        const auto param = window.asShared<WinParam>();
        events.push_back(param->type + " " + std::to_string(param->action));
    });
    MsgUtil::addEventListener("openInn", [&](const engine::Value& id) { events.push_back(id.text()); });
    for (const std::int64_t id : {3005, 3006, 3007, 3008}) building(id)->showClickInfo();
    EXPECT_THAT(events, ElementsAre("BagWindow 1", "3006"));
}

TEST_F(TableRowsTest, missingTableColumnsGetTheirDefaultValues) {
    startScripts(R"(
        tables.tb_uiroom = {{prefab_src = "armoury", never_show = 1, cam_fov = 40}, {}}
        tables.item = {{drop_file = "flask", normalPos = {{1, 2, 3}}, normalRot = {{0, 90, 0}}, boneNameNormal = {"belt"}}}
        tables.tb_buff = {{show_state = 3, name = "Burning", flyAtlas = "fight"}, {show_state = 2, show_action = 0}}
        tables.tb_playerHanger = {[12] = {}, ["12"] = {hang = "head", effects = {"a", "b"}}}
    )");
    EXPECT_EQ(UIRoomConfigData::getConfigLength(), 2);
    EXPECT_EQ(UIRoomConfigData::getConfigDataBysId(3), nullptr);
    const auto room = UIRoomConfigData::getConfigDataBysId(1);
    EXPECT_EQ(room->modelSrc() + room->modelName(), "armourynull");
    EXPECT_TRUE(room->bNeverShow());
    EXPECT_EQ(room->room_camera_fov(), 40);

    const auto item = ItemConfigData::getItemConfig(1);
    EXPECT_EQ(item->drop_file() + " " + item->drop_model(), "flask drop_box");
    EXPECT_THAT(item->offsetNorPos(), ElementsAre(Vector3(1, 2, 3)));
    EXPECT_THAT(item->offsetNorRot(), ElementsAre(engine::Rotation::fromEuler({0, 90, 0})));
    EXPECT_THAT(item->boneNameNormals(), ElementsAre("belt"));
    EXPECT_THAT(item->offsetFightRot(), IsEmpty());

    const auto burning = BuffConfigData::getBuffConfig(1);
    EXPECT_TRUE(burning->showState());
    EXPECT_FALSE(burning->isShow());  // the buff's row has no icon
    EXPECT_EQ(burning->showAction(), -1);
    EXPECT_FALSE(BuffConfigData::getBuffConfig(2)->showState());
    EXPECT_EQ(BuffConfigData::getBuffConfig(2)->showAction(), 0);

    const auto hanger = PlayerHangerConfig::getHangerItem("12");
    EXPECT_EQ(hanger->hang(), "head");  // the row [12] has to exist, but ["12"] is read
    EXPECT_THAT(hanger->effects(), ElementsAre("a", "b"));
    EXPECT_EQ(hanger->sca(), Vector3(1));
    EXPECT_EQ(hanger->rot(), (engine::Rotation{0, 0, 0, 0}));
    EXPECT_EQ(PlayerHangerConfig::getHangerItem("13"), nullptr);
}

TEST_F(TableRowsTest, scriptsAndCppCodeReadTheSameTableValues) {
    startScripts(R"(
        tables.tb_skill = {{name = "Spark", actions = {2, 7}, actEffect = {"fire"}, cam_shakes = {{0, 30, 1, 2, 3, 4}}}}
        tables.tb_scene = {{enviroment_color = {255, 0, 0}}}
        tables.tb_effect = {fire = {path = "fire", posOffset = {{1, 2, 3}}}}
    )");
    LuaBinder::Bind();
    // firstBind() stops after 5 ms, but here the clock stands still. So one call registers everything.
    ASSERT_TRUE(LuaBinder::firstBind(luaManager.lua()->lua()));
    runScript(R"(
        local spark = SkillConfigData.getBaseSkill(1)
        assert(spark == SkillConfigData.getBaseSkill(1) and spark ~= SkillConfigData(1))
        assert(spark.name == "Spark" and spark.actionsCount == 2 and spark:getActionByStep(2) == 7)
        assert(#spark.actEffsList == 1 and spark.actEffsList[0] == "fire")
        assert(spark:getSkillCamShakeData(0, 0.5, 1, 30).strengthAndDirection.z == 3)
        assert(SkillCamShakeData("tb_skill", 1, "cam_shakes", 1).vibrato == 4)
        assert(not pcall(function() spark.name = "Flame" end))

        local scene = SceneConfigData.getConfigDataBySceneId(1)
        assert(scene.res_ab == "/maps/1/1" and scene.enviromentColor.r == 1 and not scene.canDrag)
        assert(SceneConfigData.getConfigDataByFightType(1) == nil)
        assert(scene.lightMapInfoSrc == nil and spark:getShakeAnimator(1) == nil)

        local fire = EffectConfigData.getEffectConfig "fire"
        assert(fire.path == "fire" and fire.posOffset[0].y == 2 and EffectConfigData.getEffectConfig "water" == nil)
        EffectConfigData.effectDic:clear()
        assert(EffectConfigData.getEffectConfig "fire" ~= fire)
    )");
}

TEST_F(TableRowsTest, tablesOfTheSampleGameOnlyReferToExistingRows) {
    startScripts({engine::files::read(SAMPLE_SCRIPTS "/casual.gl"),
                  engine::files::read(SAMPLE_SCRIPTS "/casualDes.gl")});
    runScript(R"(
        --- Checks that each entry in these columns of the table `name` is a row of the table `target`.
        local function check(name, columns, target)
            for id, row in pairs(require("tables." .. name)) do
                for _, column in ipairs(columns) do
                    local entries = row[column]
                    for _, entry in ipairs(type(entries) == "table" and entries or {entries}) do
                        assert(getConfigInLuaContain(target, entry),
                               ("%s %s %s: %s has no %s"):format(name, id, column, target, entry))
                    end
                end
            end
        end
        local effects = {"actEffect", "targetEffect", "everyOwnEffect", "everyOtherEffect", "flyEff", "flyEndEff",
                         "originalEffect"}
        for _, kind in ipairs(require("tables.tb_fight_const").hurt_effect_type.jsonvalue) do
            effects[#effects + 1] = kind.type
        end
        check("tb_skill", effects, "tb_effect")
        check("tb_skill", {"sound", "shout_sound", "kill_sound", "back_sound"}, "tb_music")
        check("tb_hero", {"skills"}, "tb_skill")
        check("tb_monster", {"skills"}, "tb_skill")
        check("tb_scene", {"structureIds"}, "tb_structure")
        check("tb_scene", {"sceneEffectIds"}, "tb_scene_effect")
        check("tb_scene", {"music"}, "tb_music")
        check("tb_structure", {"sceneId"}, "tb_scene")
        check("tb_structure", {"selectedSound"}, "tb_music")
        check("tb_buff", {"hangerId"}, "tb_playerHanger")
        check("tb_bodily", {"master_model_die", "master_model_hurt"}, "tb_music")
        for clothes in pairs(require "tables.tb_hero_clothes") do
            local isOfTestWalk = clothes == 1025
            assert(isOfTestWalk or getConfigInLuaContain("tb_hero", math.floor(clothes / 100)), clothes)
        end
        for id, skill in pairs(require "tables.tb_skill") do
            for _, column in ipairs {"actTimePoint", "pos_type", "sound"} do
                assert(#skill[column] == #skill.actions, ("tb_skill %d: each step has its %s"):format(id, column))
            end
        end
    )");
    Recording("0 print skill 100101 effect hit_fire room 99").play();
    EXPECT_THAT(loggedText, HasSubstr("\nskill 100101: 火花"));
    EXPECT_THAT(loggedText, HasSubstr("\nroom 99: none\n"));

    const std::int32_t townSceneId = 10104;
    const auto scene = SceneConfigData::getConfigDataBySceneId(townSceneId);
    for (const std::int64_t id : scene->sceneConstructionIds())
        EXPECT_EQ(ConstructionConfigData::getConfigDataBysId(id)->sceneId(), townSceneId) << id;
    for (std::int32_t roomId = 1; roomId <= UIRoomConfigData::getConfigLength(); ++roomId)
        EXPECT_NE(UIRoomConfigData::getConfigDataBysId(roomId)->funName(), "") << roomId;
}

}  // namespace
}  // namespace client
