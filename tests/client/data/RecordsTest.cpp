#include "client/config/views/BuffConfigData.h"
#include "client/core/EventsDefine.h"
#include "client/core/GlobalVar.h"
#include "client/core/MsgUtil.h"
#include "client/data/AnKind.h"
#include "client/data/AnUtil.h"
#include "client/data/ConstructionData.h"
#include "client/data/MoreUtil.h"
#include "client/data/PetData.h"
#include "client/data/PlayerData.h"
#include "client/data/RoleData.h"
#include "client/data/StarData.h"
#include "client/data/StructureData.h"
#include "client/data/VipData.h"
#include "client/fight/FightPlayManager.h"
#include "client/lua/LuaBinder.h"
#include "client/proto/messages/Proto80101001.h"
#include "engine/app/StoredSettings.h"
#include "engine/core/Error.h"
#include "tests/client/config/TablesTest.h"

#include <fmt/ranges.h>

#include <limits>

namespace client {
namespace {

using engine::make;
using engine::Vector3;
using testing::ElementsAre;
using testing::IsEmpty;

using RecordsTest = TablesTest;

std::string describeModel(const ThingData& data) {
    return fmt::format("{}{} {} {} x{}", data.modelFolder(), data.srcCid(), data.modelSrc(), data.modelName(),
                       data.scale().x);
}

TEST_F(RecordsTest, aMonstersValuesComeFromItsTableRow) {
    startScripts(R"(
        tables.tb_monster = {
            [1] = {name = "Ogre", default_model = "ogre", model_prefab = "ogre_b", model_folder = "giants",
                   scale = 2, nameHight = 3, boss = 2, repelled = 1, career = 5, camp = 4, volume = 7, sky_hit = 2,
                   monster_type = 6, spd = 300, show_flash = 1, flashColor = {255, 0, 51, 511}, flashWidth = 0},
            [42] = {scale = -2, career = 4},
        }
        tables.tb_bodily = {ogre = {avatar_position = {1, 2, 3}, master_model_die = "growl"}}
    )");
    const auto ogre = make<MonsterData>();
    ogre->objId = 1;
    ogre->aniSpeed = 1.5f;
    EXPECT_EQ(describeModel(*ogre), "giants/ogre ogre ogre_b x2");
    EXPECT_EQ(ogre->position(), Vector3(2, 4, 6));
    EXPECT_EQ(ogre->nickname(), "Ogre");
    EXPECT_EQ(ogre->nameHight(), 3);
    EXPECT_TRUE(ogre->isBoss() && !ogre->repelled() && ogre->showFlash());
    EXPECT_EQ(ogre->attrType() + ogre->volume() + ogre->sky_hit() + ogre->monsterType(), 4 + 7 + 2 + 6);
    EXPECT_EQ(ogre->flyHurtType(), 8);
    EXPECT_EQ(ogre->flashColor(), (engine::Colour{1, 0, 0.2f, 1}));
    EXPECT_EQ(ogre->flashWidth(), 0);
    EXPECT_EQ(ogre->actSpeed(), 1350) << "the record's own speed must replace the speed in the table";
    ogre->spd = 0;
    EXPECT_EQ(ogre->actSpeed(), 450);
    EXPECT_EQ(ogre->deadSound() + ogre->strikeSound(), "growl");

    const auto defaultMonster = make<MonsterData>();
    defaultMonster->objId = 42;
    EXPECT_EQ(describeModel(*defaultMonster), "monster/42 42  x1");
    EXPECT_EQ(defaultMonster->position(), Vector3());
    EXPECT_EQ(defaultMonster->nameHight(), 1.7f);
    EXPECT_TRUE(!defaultMonster->isBoss() && defaultMonster->repelled() && !defaultMonster->showFlash());
    EXPECT_EQ(defaultMonster->flyHurtType(), 0);
    EXPECT_EQ(defaultMonster->flashColor(), engine::Colour());
    EXPECT_EQ(defaultMonster->flashWidth(), 0.5f);
}

TEST_F(RecordsTest, aRecordUsesItsNewIdOnlyAfterAReset) {
    startScripts(R"(
        tables.tb_monster = {
            {name = "Imp", default_model = "imp", model_prefab = "imp", model_folder = "small", scale = 0.5,
             nameHight = 1, career = 3},
            {name = "Ogre", default_model = "ogre", model_prefab = "ogre", model_folder = "giants", scale = 2,
             nameHight = 3, career = 1},
        }
        tables.tb_bodily = {imp = {master_model_hurt = "squeak"}, ogre = {master_model_hurt = "growl"}}
        tables.tb_hero_clothes = {[10010001] = {default_model = "alma"}, [10020001] = {default_model = "brock"}}
        tables.tb_hero = {[1001] = {nameHight = 2}, [1002] = {nameHight = 3}}
    )");
    const auto describeRecord = [](const MonsterData& data) {
        return fmt::format("{} {} {} {} {}", data.nickname(), describeModel(data), data.nameHight(),
                           data.flyHurtType(), data.strikeSound());
    };
    const std::string impDescription = "Imp small/imp imp imp x0.5 1 8 squeak";
    const auto monster = make<MonsterData>();
    monster->objId = 1;
    EXPECT_EQ(describeRecord(*monster), impDescription);
    const int earlierReadCount = tableReadCount();
    monster->objId = 2;
    EXPECT_EQ(describeRecord(*monster), impDescription);
    EXPECT_EQ(tableReadCount(), earlierReadCount);
    monster->resetDefaultSrc();
    EXPECT_EQ(describeRecord(*monster), "Ogre giants/ogre ogre ogre x2 3 0 growl");

    const auto player = make<UsData>();
    player->nickname("Zoe");
    player->objId = 10010001;
    EXPECT_EQ(describeRecord(*player), "Zoe hero/alma alma  x1 2 0 ");
    player->objId = 10020001;
    player->resetDefaultSrc();
    EXPECT_EQ(describeRecord(*player), "Zoe hero/brock brock  x1 3 0 ")
        << "a player's name must not come from a table";
}

TEST_F(RecordsTest, theIdOfTheClothesDeterminesTheHero) {
    const std::pair<std::int64_t, std::int32_t> heroIdsOfClothes[]{
        {10230001, 1023}, {100101, 1001}, {1001, 1001}, {305, 305}, {0, 0}};
    for (const auto& [clothesId, heroId] : heroIdsOfClothes) {
        const auto hero = make<FightHeroData>();
        hero->objId = clothesId;
        EXPECT_EQ(hero->heroId(), heroId);
    }

    startScripts(R"(
        tables.tb_hero_clothes = {[100101] = {default_model = "alma", model_prefab = "alma_a", scale = 2,
                                              lihui_model = "alma_big", lihui_model_prefab = "alma_b"}}
        tables.tb_hero = {[1001] = {carrer = 3}, [5] = {jid = "wren", gender = 2}}
        tables.fashion = {[305] = {modelFile = "winter", modelId = "winter_a", normalPos = {{1, 2, 3}, {4, 5, 6}}}}
    )");
    const auto hero = make<FightHeroData>();
    hero->objId = 100101;
    EXPECT_EQ(describeModel(*hero), "hero/alma alma alma_a x2");
    EXPECT_EQ(hero->flyHurtType(), 8);
    hero->resetDefaultSrc();
    hero->IsUI = true;
    EXPECT_EQ(describeModel(*hero), "hero/alma_big alma_big alma_b x1");

    const auto star = make<StarData>();
    star->objId = 5;
    EXPECT_EQ(star->srcCid(), "wren");
    EXPECT_EQ(star->gender(), 2);
    star->fashion_clothes_id(305);
    EXPECT_EQ(star->srcCid() + " " + star->modelSrc(), "winter winter_a");
    EXPECT_THAT(star->clothVo()->getNormalPos(), ElementsAre(Vector3(1, 2, 3), Vector3(4, 5, 6)));
    EXPECT_THAT(star->clothVo()->exEffectList(), IsEmpty());
    star->resetDefaultSrc();
    EXPECT_EQ(star->clothVo(), nullptr);
    EXPECT_EQ(star->srcCid(), "wren");
}

TEST_F(RecordsTest, buffsAreSortedAndStackedOnesAreCounted) {
    startScripts(R"(
        tables.tb_buff = {
            [1] = {type = 101, sort = 3, hangerId = "flames"}, [2] = {type = 203, sort = 1, show_action = 9},
            [3] = {type = 101, sort = 3, show_action = 5}, [5] = {type = 240, sort = 4},
            [51] = {type = 99999, sort = 5}, [52] = {type = 99999, sort = 5}, [53] = {type = 99999, sort = 5},
        }
    )");
    const auto fighter = make<AnData>();
    fighter->roleId = 7;
    const auto buffUids = [&] {
        std::vector<std::int32_t> list;
        for (const auto& buff : fighter->buffDataList) list.push_back(buff->buffUid());
        return list;
    };
    EXPECT_EQ(fighter->checkBuffAction(), -1);
    EXPECT_TRUE(fighter->checkRemoveBuffEffect(1));

    fighter->addBuffData(3, 30);
    fighter->addBuffData(1, 10);
    fighter->addBuffData(2, 20);
    fighter->addBuffData(5, 20);
    EXPECT_THAT(buffUids(), ElementsAre(20, 10, 30))
        << "buffs must be sorted by the column sort, then by id, without duplicates";
    EXPECT_EQ(fighter->checkBuffAction(), 9);
    EXPECT_TRUE(fighter->getBuffStealth());
    EXPECT_EQ(fighter->getBuffNumByBuffType(101), 2);
    EXPECT_FALSE(fighter->checkRemoveBuffEffect(1));
    fighter->removeBuffData(10);
    EXPECT_TRUE(fighter->checkRemoveBuffEffect(1));
    fighter->clearBuffData();

    // AnData calls updateBuff() to replace the buff that shows how many buffs are stacked. Like the real
    // function, this one changes buffDataList.
    std::string buffChanges;
    FightPlayManager::updateBuff = [&](std::int64_t roleId, std::int32_t id, std::int32_t state,
                                       std::int32_t uid) {
        EXPECT_EQ(roleId, 7);
        buffChanges += fmt::format("{}{} ", state == 0 ? '+' : '-', id);
        state == 0 ? fighter->addBuffData(id, uid) : fighter->removeBuffData(uid);
    };
    for (const std::int32_t uid : {1, 2, 3}) fighter->addBuffData(5, uid);
    EXPECT_EQ(std::exchange(buffChanges, ""), "+51 -51 +52 -52 +53 ");
    EXPECT_THAT(buffUids(), ElementsAre(1, 2, 3, -53));
    for (const std::int32_t uid : {1, 2, 3}) fighter->removeBuffData(uid);
    EXPECT_EQ(buffChanges, "-53 +52 -52 +51 -51 ");
    EXPECT_THAT(buffUids(), IsEmpty());
}

TEST_F(RecordsTest, aBuffWithAnInvalidTableRowDoesntAffectOtherBuffs) {
    startScripts("tables.tb_buff = {{sort = 1}, {sort = 'high'}, {sort = 2, hangerId = {}}}");
    const auto hero = make<AnData>();
    hero->addBuffData(1, 10);
    for (const std::int32_t id : {2, 3}) EXPECT_THROW(hero->addBuffData(id, id * 10), engine::Error);
    EXPECT_EQ(hero->buffDataList.size(), 1);
    EXPECT_EQ(hero->checkBuffAction(), -1);
}

TEST(AnData, onlyLivingMonstersAndThePlayersCharacterCanBeAttacked) {
    const auto data = make<AnData>();
    data->isSetDead = true;
    data->hp = 5;
    data->kind = AnKind::MONSTER;
    EXPECT_TRUE(!data->isDead() && !data->canBeAttacked());
    data->hp = 0;
    EXPECT_TRUE(data->isDead() && !data->isSetDead && !data->canBeAttacked());
    data->hp = 1;
    for (std::int32_t kind = 1; kind <= AnKind::UIROOM; ++kind) {
        data->kind = kind;
        EXPECT_EQ(data->canBeAttacked(), kind == AnKind::USER || kind == AnKind::MONSTER) << kind;
    }
}

TEST(AnData, theDefendingSideOfAFightIsMirrored) {
    for (const std::int32_t side : {0, 1}) {
        const auto data = make<AnData>();
        data->formationType = side;
        data->dir(30);
        data->orginPos({100, 0, 50});
        EXPECT_EQ(data->dir(), side == 0 ? 30 : -30);
        EXPECT_EQ(data->defaultFacePos, Vector3(side == 0 ? 110 : 90, 0, 50));
        EXPECT_FALSE(data->isAtOrginPos());
        data->px = 100, data->py = 8, data->pz = 50;
        EXPECT_TRUE(data->isAtOrginPos()) << "isAtOrginPos() must ignore the height";
    }
}

TEST(AnData, enemiesHaveRedNames) {
    GlobalVar::roleId = 1;
    PlayerData::getInstance().data().camp_id = 5;
    struct Case {
        std::int64_t roleId;
        std::int32_t kind, camp;
        const char* colour;
    };
    for (const Case& actor :
         {Case{2, AnKind::NPC, 6, "[FFFF00]"}, Case{2, AnKind::PLAYER, 6, "[FF0000]"},
          Case{2, AnKind::PLAYER, 5, "[FFFFFF]"}, Case{2, AnKind::PLAYER, 0, "[FFFFFF]"},
          Case{2, AnKind::MONSTER, 0, "[FF0000]"}, Case{1, AnKind::USER, 6, "[FFFFFF]"}}) {
        const auto data = make<AnData>();
        data->roleId = actor.roleId;
        data->kind = actor.kind;
        data->camp_id = actor.camp;
        EXPECT_EQ(data->nameColor(), actor.colour) << actor.kind << ' ' << actor.camp;
    }
}

TEST_F(RecordsTest, swimmingOrTransformedActorsDontShowTheirFairy) {
    startScripts(R"(
        local fairy = {fileName = "fairy", modelName = "fairy_a", hang = "head"}
        tables.tb_playerHanger = {[3001] = fairy, ["3001"] = fairy}  -- the C++ code needs both keys
        tables.cloakInfo = {[4] = {illusion = 77}}
    )");
    const auto data = make<MpData>();
    EXPECT_EQ(data->fairyData(), nullptr);
    data->fairyId(3001);
    data->longmaiId(7);
    const auto fairy = data->fairyData();
    EXPECT_EQ(fairy->getModelFile() + " " + fairy->getModelId() + " " + fairy->getFightHangPoint(2),
              "fairy fairy_a head");
    EXPECT_EQ(fairy->putOnType, MpData::FAIRY);
    EXPECT_EQ(fairy, data->fairyData());
    data->fairyId(3001);
    EXPECT_NE(fairy, data->fairyData());
    EXPECT_EQ(data->longmaiData()->getModelFile(), "1100007")
        << "without a table row, the file name must come from the shape's number";

    data->transId = 1;
    EXPECT_TRUE(!data->fairyData() && data->longmaiData());
    data->jinglingId(5);
    data->curState->setState(3, true);
    EXPECT_TRUE(!data->longmaiData() && data->jinglingId() == 0);

    data->cloakId(4);
    EXPECT_EQ(data->cloakId(), 77);
    data->cloakId(0);
    EXPECT_EQ(data->cloakId(), 0);

    const auto pet = make<PetData>(1);
    EXPECT_EQ(describeModel(*pet), "   x1");
    pet->beast_id(3001);
    EXPECT_EQ(describeModel(*pet), "fairy fairy_a fairy_a x1");
    pet->mount_shape(12);
    EXPECT_TRUE(pet->curState->getState(4) && pet->mountsData() && !pet->isFightAct());
    pet->mount_shape(0);
    EXPECT_TRUE(!pet->curState->getState(4) && !pet->mountsData());
    pet->wing_shape(3);
    EXPECT_EQ(pet->wingData()->putOnType, MpData::WING);
}

TEST_F(RecordsTest, anAttachmentWithoutATableRowHasDefaultValues) {
    startScripts(R"(
        local owl = {act_add = 0, nameOffset = 0, fileName = "owl"}
        tables.tb_playerHanger = {[1] = owl, ["1"] = owl}
    )");
    for (const std::int32_t shape : {1, 2}) {
        const auto hanger = make<ZhanQiHanger>(shape, 1);
        EXPECT_EQ(hanger->getModelFile(), shape == 1 ? "owl" : "2");
        EXPECT_EQ(hanger->actOffset(), 20000);
        EXPECT_EQ(hanger->getNameOffset(), 0.8f);
        EXPECT_EQ(hanger->hideShader(), "Custom_zuoqi_mesh_hide1");
        EXPECT_EQ(hanger->localscale(), Vector3(1));
        EXPECT_EQ(hanger->localrotion(), Direction2D::ZERO);
    }
}

TEST_F(RecordsTest, aBuildingsModelDependsOnItsTableRowAndLevel) {
    startScripts(R"(
        tables.tb_structure = {{jid = "hall", modelSrc = "hall_a", scale = 2, canClick = 1, daytimeLightMapSrc = "day"},
                               {}}
        tables.structure_upgrade = {[1003] = {modelFile = "hall_3", modelId = "hall_3a"}}
    )");
    const auto hall = make<StructureData>();
    hall->objId = 1;
    EXPECT_EQ(describeModel(*hall), "hall hall_a hall_a x2");
    EXPECT_TRUE(hall->canSelect());
    EXPECT_EQ(hall->lvDaytimeLightMapSrc(), "/model/constructions/day.ab");
    EXPECT_EQ(hall->nightLightMapSrc(), "");
    EXPECT_EQ(hall->lightMapInfoSrc(), "/model/constructions/hall_a_lightmapinfo.ab");
    EXPECT_EQ(hall->lvModelSrc(), "");
    hall->level = 3;
    EXPECT_EQ(hall->lvModelSrc() + " " + hall->lvSrcId(), "hall_3 hall_3a");
    hall->clothes_id(12);
    const auto clothes = hall->clothVo();
    hall->clothes_id(12);
    EXPECT_TRUE(clothes && hall->clothVo() == clothes);

    for (const std::int64_t id : {2, 3}) {
        const auto building = make<StructureData>();
        EXPECT_EQ(building->srcCid() + building->modelSrc(), "00")
            << "before the building's id is set, both names must be 0";
        building->objId = id;
        EXPECT_EQ(building->srcCid() + " " + building->modelSrc(), fmt::format("{0} {0}", id));
        EXPECT_EQ(building->lightMapInfoSrc(), "");
    }
}

TEST_F(RecordsTest, aBuildingThatIsAlreadyBuiltIsAlwaysShown) {
    startScripts("tables.tb_structure = {{unOpenShow = 1}, {openFunId = 9}}");
    for (const auto& [id, isShown] : {std::pair(1, true), std::pair(2, false), std::pair(3, false)}) {
        const auto building = make<ConstructionVo>(id);
        EXPECT_EQ(building->canShow(), isShown) << id;
        building->buildState = 1;
        EXPECT_TRUE(building->canShow()) << id;
    }
    EXPECT_EQ(PlayerData::getInstance().constructionData().getStructureVoById(1), nullptr);
}

TEST_F(RecordsTest, anItemsNameHasTheColourOfItsGrade) {
    startScripts(
        "tables.item = {[25] = {name = 'Lamp', color = 1}, [26] = {name "
        "= 'Sun', color = 99}}");
    const auto lamp = MoreUtil::getVoById("25");
    EXPECT_EQ(lamp->colorName(), "[18c828]Lamp[-]");
    EXPECT_EQ(lamp->counts, 1);
    EXPECT_EQ(MoreUtil::getVoById(26)->colorName(), "[f42a2a]Sun[-]");
    EXPECT_EQ(MoreUtil::getVoById(17), nullptr);
}

TEST(RoleData, theLoginReplyFillsThePlayersRecord) {
    Proto80101001 reply;
    reply.id = 9'007'199'254'740'993;
    reply.show.name = "Alma";
    reply.show.level = 7;
    reply.show.hero = 100101;
    reply.show.force = 4200;
    reply.open_days = 12;
    reply.first_recharge_money = 6.99;
    reply.acc_recharge_money = 1e300;
    PlayerData& player = PlayerData::getInstance();
    player.readFromProto80101001(reply);
    const RoleData& role = player.data();
    EXPECT_EQ(role.roleId, GlobalVar::roleId);
    EXPECT_EQ(role.kind, AnKind::USER);
    EXPECT_EQ(fmt::format("{} {} {} {}", role.nickname(), role.lvl, role.objId, role.fighting),
              "Alma 7 100101 4200");
    EXPECT_EQ(player.openServerDays, 12);
    EXPECT_EQ(role.firstRechargeAmount, 6);
    EXPECT_EQ(role.totalRechargeAmount, std::numeric_limits<std::int32_t>::max());

    player.selectedId(5);
    player.dispose();
    EXPECT_EQ(player.data().roleId, 0);
    EXPECT_EQ(player.selectedId(), 5);
}

TEST_F(RecordsTest, thePlayerLooksLikeTheHeroFromTheLatestServerReply) {
    startScripts(R"(
        tables.tb_hero_clothes = {[100101] = {default_model = "alma"}, [100201] = {default_model = "brock"}}
        tables.tb_hero = {}
    )");
    PlayerData& player = PlayerData::getInstance();
    EXPECT_EQ(player.data().srcCid(), "0") << "before the login, the player's model name must be 0";
    Proto80101001 reply;
    reply.acc_recharge_money = std::numeric_limits<double>::quiet_NaN();
    for (const auto& [hero, model] : {std::pair(100101, "alma"), {100201, "brock"}}) {
        reply.show.hero = hero;
        player.readFromProto80101001(reply);
        EXPECT_EQ(player.data().srcCid(), model);
    }
    EXPECT_EQ(player.data().totalRechargeAmount, 0);
}

TEST(RoleData, changesOfTheTownsProfitRaiseAnEvent) {
    std::vector<std::int64_t> profitChanges;
    MsgUtil::addEventListener(EventsDefine::CONSTRUCTION_UPDATE_PROFIT, [&](const engine::Value& change) {
        profitChanges.push_back(*change.asInt64());
    });
    const auto role = make<RoleData>();
    for (const std::int64_t profit : {100, 250, 250, 200}) role->structureProfit(profit);
    EXPECT_THAT(profitChanges, ElementsAre(100, 150, -50));
}

TEST(PlayerData, thePlayersSettingsHaveStoredOrDefaultValues) {
    PlayerData& player = PlayerData::getInstance();
    engine::StoredSettings::getInstance().setInt("SOUND_VOLUME", 35);
    EXPECT_EQ(player.getSettingValue(SettingDefine::SOUND_VOLUME), 35);
    EXPECT_EQ(player.getSettingValue(SettingDefine::MUSIC_VOLUME), 100);
    EXPECT_EQ(player.getSettingValue(SettingDefine::FLUENCY_TYPE), 2);
    EXPECT_EQ(player.getSettingValue(SettingDefine::SHIELD_FRIEND), 0);
    player.setSettingValue(SettingDefine::SHIELD_FRIEND, 1);
    EXPECT_EQ(player.getSettingValue(SettingDefine::SHIELD_FRIEND), 1);
    player.dispose();
    EXPECT_EQ(player.getSettingValue(SettingDefine::SHIELD_FRIEND), 0);

    MoneyData& money = *player.data().moneyData;
    money.setMoneyNum(216500001, 5);
    money.setMoneyNum(216500002, 7);
    EXPECT_EQ(money.getMoneyNum(10003), 12);
    EXPECT_EQ(money.gold(), 5);
    EXPECT_EQ(VipData::getVipLv(99) + VipData::getVipLv(100) + VipData::getVipLv(112), 0 + 1 + 13);
}

TEST(ThingData, namesAreHiddenTogetherWithHealthBars) {
    const auto monster = make<MonsterData>();
    monster->isShowHpBar(true);
    PlayerData::getInstance().uiShowState = 1;
    EXPECT_TRUE(monster->isShowName() && monster->isShowHpBar());
    PlayerData::getInstance().uiShowState = 0;
    EXPECT_TRUE(!monster->isShowName() && !monster->isShowHpBar());
}

TEST(AnUtil, theSuffixOfAResourceNameIsAnUnderscoreAndALetter) {
    for (const auto& [name, suffix] :
         {std::pair("wolf_b", "_b"), {"wolf_B", ""}, {"wolf_ab", ""}, {"_b", "_b"}, {"b", ""}, {"", ""}})
        EXPECT_EQ(AnUtil::SuffixOfRes(name), suffix) << name;
    EXPECT_EQ(AnUtil::getThingId(3, 42) + AnUtil::getDefaultCId(2, 1) + AnUtil::getDefaultModelId(3, 1),
              "3_42u230001");
}

TEST_F(RecordsTest, scriptsCanReadAndWriteRecords) {
    startScripts(R"(
        tables.tb_monster = {{name = "Imp", default_model = "imp", scale = 0.5}}
        tables.tb_buff = {{type = 203}}
        tables.tb_playerHanger = {}
    )");
    LuaBinder::Bind();
    // The clock is stopped, so firstBind() registers everything in one call.
    ASSERT_TRUE(LuaBinder::firstBind(luaManager.lua()->lua()));
    runScript(R"(
        local imp = MonsterData()
        imp.objId, imp.hp, imp.dir, imp.formationType = 1, int64 "9007199254740993", 30, 1
        assert(imp.nickname == "Imp" and imp.srcCid == "imp" and imp.scale.x == 0.5 and imp.dir == -30)
        assert(tostring(imp.hp) == "9007199254740993" and not imp.isDead and imp.sceneCreater == nil)
        imp.nickname, imp._avatarScale = "Tim", Vector3(3, 3, 3)
        assert(imp.nickname == "Tim" and imp.scale.y == 3)
        imp.nickname = nil
        assert(imp.nickname == "Imp")
        imp:addBuffData(1, 8)
        assert(#imp.buffDataList == 1 and imp.buffDataList[0].buffId == 1 and imp:getBuffStealth())
        imp.attacking = nil
        assert(not pcall(function() imp.isBoss = true end))

        local rider = MpData()
        rider.fairyId = 5
        assert(rider.fairyData and rider.fairyData == rider.fairyData and not rider.mountsData)
        rider.curState:setState(3, true)
        assert(rider.curState.value == 8 and not rider.fairyData)

        local player = PlayerData.getInstance()
        player.data.moneyData:setMoneyNum(216500001, 5)
        player.vipData.viplv = 3
        assert(player.data.moneyData.gold == int64(5) and player.vipData.viplv == 3)
        assert(player.login_token == nil and player:getSettingValue "MUSIC_VOLUME" == 100)
        assert(player.phpData and player.funcOpenData and player.constructionData)

        local sprite = JingLingAddData()
        sprite.ownerId = 5
        assert(sprite.selfId == int64(10000000005))
        assert(VecData(1, 2, 3, 4).sw == 4 and StarData().gender == 0 and StructureData().level == -1)
        assert(AnConst.INTERACT_DIC:get "interact10" == 20 and AnConst.BASE_SIZE.y == 2)
        assert(Direction2D.BACK.x == 1 and ThingUtil.instance:getBodilySize("nobody").y == 2)
    )");
}

}  // namespace
}  // namespace client
