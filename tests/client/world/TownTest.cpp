#include "client/actor/ConstructionPlayer.h"
#include "client/actor/PlayerEffect.h"
#include "client/core/EventsDefine.h"
#include "client/core/MsgUtil.h"
#include "client/data/AnKind.h"
#include "client/data/PlayerData.h"
#include "client/data/RoleData.h"
#include "client/data/StructureData.h"
#include "client/proto/messages/ProtoFunctionOpen.h"
#include "client/ui/windows/TipsData.h"
#include "client/ui/windows/WinParam.h"
#include "client/world/TownSceneManager.h"
#include "engine/render/MeshRenderer.h"
#include "engine/render/light/Light.h"
#include "tests/client/actor/ActorsTest.h"

#include <chrono>
#include <string>
#include <thread>
#include <vector>

namespace client {
namespace {

using engine::make;
using engine::Vector4;
using testing::ElementsAre;
using testing::HasSubstr;

/// Scenes 2 and 3 are towns. Scene 4 is a town whose files are missing. Building 101 is shown even if it
/// isn't built, but 102 and 103 only if they are built or the player has unlocked feature 9 of the game.
/// Building 104 has no row in the table "tb_structure".
class TownTest : public ActorsTest {
protected:
    TownTest() {
        Scene3DCreater::MIN_TIME = 0;
        UrlManager::serverResourcesPath = "http://127.0.0.1:1";  // no server answers there
        for (const std::string id : {"2", "3"})
            store("/maps/" + id + "/" + id + ".ab",
                  makeTestBundle({{"scene " + id, "scene", R"({"objects": [{"name": "scene"}]})"}}));
        store("/model/constructions/hall.ab",
              makeTestBundle({{"hall", "template", R"({"name": "hall", "children": [
                {"name": "door", "components": [{"class": "MeshRenderer", "materials": ["oak"]}],
                 "children": [{"name": "lamp", "components": [{"class": "Light"}]}]}]})"},
                              {"oak", "material", R"({"shader": "Model/Lit",
                "values": {"_Color": [0.5, 0.25, 0, 1], "_EmissionColor": [0, 0, 1, 1]}})"}}));
        start(R"(
            for id = 2, 4 do tables.tb_scene[id] = {scene = "scene " .. id, structureIds = {101, 102, 103, 104}} end
            tables.tb_structure = {}
            for id = 101, 103 do
                tables.tb_structure[id] = {name = "Hall", jid = "hall", unOpenShow = id == 101 and 1 or 0,
                    openFunId = 9, showPos = {id, 0, 0}, canClick = 1, clickType = 2, param = "HALL_OPENS"}
            end
            tables.tb_structure[102].canClick = 0
        )");
        MsgUtil::addEventListener(EventsDefine::SCENE_MAIN_LOADCOMPLETE, [this](const engine::Value& owner) {
            ownersOfShownTowns.push_back(owner.asInt64().value_or(-1));
        });
    }
    ~TownTest() override { Scene3DManager::instance().destoryAllScene(); }

    void show(std::int64_t owner, std::int32_t scene, const std::shared_ptr<ConstructionData>& data) {
        const std::size_t before = ownersOfShownTowns.size();
        town.showTownSceneAndInfo(owner, scene, data);
        // The clock runs slowly, because the town waits only 5 seconds for files that load in real time.
        while (ownersOfShownTowns.size() == before) {
            runFrame(0.001);
            std::this_thread::sleep_for(std::chrono::microseconds(500));
        }
    }
    std::vector<std::int64_t> buildings(std::int32_t scene) const {
        std::vector<std::int64_t> ids;
        for (const auto& thing : things.getAllSceneThings(scene)) ids.push_back(thing->data()->roleId);
        return ids;
    }
    std::shared_ptr<ConstructionPlayer> building(std::int64_t id = 101) const {
        return std::dynamic_pointer_cast<ConstructionPlayer>(things.getThingById(id, town.townSceneId()));
    }

    TownSceneManager& town = TownSceneManager::instance();
    std::vector<std::int64_t> ownersOfShownTowns;
};

TEST_F(TownTest, aTownShowsTheBuildingsOfItsOwner) {
    const auto data = make<ConstructionData>(7);
    for (const std::int64_t id : {103, 104}) {
        const auto state = make<ConstructionVo>(id);
        state->buildState = 1;
        state->level = 3;
        data->structures[id] = state;
    }
    show(7, 2, data);
    EXPECT_THAT(ownersOfShownTowns, ElementsAre(7));
    EXPECT_TRUE(building()->avatar()) << "nothing pops up once the loading window has gone";
    EXPECT_THAT(buildings(2), ElementsAre(101, 103)) << "104 has no row";
    const auto first = building(101), built = building(103);
    EXPECT_EQ(first->currentPoint().x, 101);
    EXPECT_EQ(built->sData()->level, 3);

    const auto before = built->data();
    data->structures[103]->level = 4;
    town.updateConstructions();
    EXPECT_EQ(building(103), built) << "it stays, with another record";
    EXPECT_NE(built->data(), before);
    EXPECT_EQ(built->sData()->level, 4);
    data->structures[103]->buildState = 0;
    town.updateConstructions();
    EXPECT_TRUE(built->isDisposed());

    town.showTownSceneAndInfo(8, 4, nullptr);  // the next call replaces this town before it is loaded
    show(8, 3, nullptr);
    EXPECT_TRUE(first->isDisposed());
    EXPECT_THAT(buildings(2), ElementsAre());
    EXPECT_THAT(buildings(3), ElementsAre()) << "nobody knows what he has built";
    PlayerData::getInstance().data().roleId = 9;
    show(9, 0, nullptr);
    EXPECT_THAT(buildings(3), ElementsAre(101)) << "the own town is known";
}

TEST_F(TownTest, unlockingAFeatureOfTheGameShowsItsBuildings) {
    PlayerData& player = PlayerData::getInstance();
    player.data().roleId = 9;
    const auto tell = [&](int flag) {
        ProtoList<ProtoFunctionOpen> functions;
        functions.emplace_back().function_id = 9;
        functions[0].function_flag = flag;
        player.funcOpenData.updateFuncOpenList(functions);
    };
    show(9, 2, nullptr);
    const auto record = building(101)->data();
    tell(1);
    EXPECT_THAT(buildings(2), ElementsAre(101, 102, 103));
    EXPECT_EQ(building(101)->data(), record) << "who stands there isn't disturbed";
    tell(0);
    EXPECT_THAT(buildings(2), ElementsAre(101));
}

TEST_F(TownTest, theGameContinuesIfTheFilesOfATownAreMissing) {
    town.showTownSceneAndInfo(5, 2, nullptr);  // the next call replaces this town before it is loaded
    show(6, 4, nullptr);
    play(1);
    EXPECT_THAT(ownersOfShownTowns, ElementsAre(6));
    EXPECT_THAT(logged, HasSubstr("111500"));
}

TEST_F(TownTest, thePlayerCanRetryLoadingATown) {
    std::shared_ptr<TipsData> box;
    MsgUtil::addEventListener(EventsDefine::WIN_SHOW_HIDE, [&](const engine::Value& param) {
        if (const auto tips = param.asShared<WinParam>()->data.asShared<TipsData>()) box = tips;
    });
    show(6, 4, nullptr);
    ASSERT_TRUE(box);
    store("/maps/4/4.ab", makeTestBundle({{"scene 4", "scene", R"({"objects": [{"name": "scene"}]})"}}));
    box->onSubClick(box);
    waitFor([&] { return ownersOfShownTowns.size() == 2; });
    EXPECT_TRUE(town.townScene()->isShown());
}

TEST_F(TownTest, scriptsThatDrawABuildingsLabelReceiveItsClicks) {
    std::vector<std::int64_t> opened;
    MsgUtil::addEventListener("HALL_OPENS",
                              [&](const engine::Value& id) { opened.push_back(id.asInt64().value_or(-1)); });
    const auto data = make<ConstructionData>(7);
    data->structures[102] = make<ConstructionVo>(102);
    data->structures[102]->buildState = 1;
    show(7, 2, data);
    building(102)->showClickInfo("102");
    EXPECT_THAT(opened, ElementsAre()) << "it can't be clicked";
    building()->showClickInfo("101");
    EXPECT_THAT(opened, ElementsAre(101));

    PlayerData::getInstance().uiShowState = 1;
    const auto run = [this](const char* text) { scripts.lua()->runCode(text, "test"); };
    run(R"(
        hall = ThingUtil.instance:getThingById(int64(101))
        hall.playerLuaTable.headRoot = UICreate.createHolon(hall.root)
        hall.playerLuaTable.headContainer = hall.playerLuaTable.headRoot
        function hear(name, argument) heard = heard .. name .. ":" .. tostring(argument) .. " " end
    )");
    play(0.1);
    run(R"(
        heard = ""
        hall:showClickInfo("eventSpr")
        hall:refreshHeadShowInfo()
        hall:fightUpdate()
        hall:showEventInfo()
        assert(heard == "showStructureClickInfo:eventSpr refreshHeadShowInfo: refreshHeadShowInfo: showEventInfo: ",
               heard)
        hear = nil
    )");
    EXPECT_EQ(opened.size(), 1u);
}

TEST_F(TownTest, aLockedBuildingIsGreyUntilItIsUnlocked) {
    show(7, 2, make<ConstructionData>(7));
    building()->setIsLock(true);  // its model is still loading
    waitFor([&] { return building()->loadState == ThingPlayer::ready; });
    const auto door = [&] { return building()->avatar()->find("door"); };
    const auto colour = [&](const char* property) {
        return door()->get<engine::MeshRenderer>()->material()->vector(property);
    };
    const Vector4 grey(34 / 255.0f, 34 / 255.0f, 34 / 255.0f, 1);
    building()->setIsLock(true);
    EXPECT_EQ(colour("_EmissionColor"), grey);
    EXPECT_EQ(colour("_Color"), Vector4(1));
    EXPECT_FALSE(door()->find("lamp")->isLive());

    building()->setIsLock(false);
    EXPECT_EQ(colour("_EmissionColor"), Vector4(0, 0, 1, 1));
    EXPECT_EQ(colour("_Color"), Vector4(0.5f, 0.25f, 0, 1));
    EXPECT_TRUE(door()->find("lamp")->isLive());

    building()->setIsLock(true);
    scripts.lua()->runCode(
        R"(ThingUtil.instance:getThingById(int64(101)):setColorByName("door", nil, 255, 0, 51, 0))", "test");
    building()->setIsLock(true);  // scripts may lock a building that is locked already
    building()->setIsLock(false);
    EXPECT_EQ(colour("_Color"), Vector4(1, 0, 0.2f, 1)) << "opaque in any case, and it stays";
}

TEST_F(TownTest, fireworksEndWhenTheirBuildingIsRemoved) {
    scripts.lua()->runCode("fireworks = 0 function playerFireworkUIEffect() fireworks = fireworks + 1 end",
                           "test");
    show(7, 2, make<ConstructionData>(7));
    building()->playFirework();
    play(8.5);
    scripts.lua()->runCode("assert(fireworks == 2, fireworks)", "test");
    const auto kept = building();
    things.removeThing(kept, 2);
    kept->playFirework();
    play(8.5);
    scripts.lua()->runCode("assert(fireworks == 2, fireworks)", "test");
}

TEST_F(TownTest, changingTheModelOfABuildingRemovesItsEffects) {
    show(7, 2, make<ConstructionData>(7));
    const auto hall = building();
    waitFor([&] { return hall->loadState == ThingPlayer::ready; });
    hall->addHangerEffect(PlayerEffect::BUFF_EFFECT, "ring");
    hall->selected(true);
    EXPECT_FALSE(hall->hasHangerEffect(PlayerEffect::SELECTED_EFFECT, ""))
        << "only those who fight have a ring";
    const auto same = make<StructureData>();
    same->roleId = same->objId = 101;
    same->kind = AnKind::CONSTRUCTION;
    hall->data(same);
    EXPECT_TRUE(hall->avatar());
    EXPECT_TRUE(hall->hasHangerEffect(PlayerEffect::BUFF_EFFECT, "ring"));
    const auto other = make<StructureData>();
    other->roleId = 101;
    other->objId = 999;
    hall->data(other);
    EXPECT_FALSE(hall->avatar());
    EXPECT_FALSE(hall->hasHangerEffect(PlayerEffect::BUFF_EFFECT, ""));
}

}  // namespace
}  // namespace client
