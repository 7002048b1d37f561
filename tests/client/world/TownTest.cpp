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
            storeResource("/maps/" + id + "/" + id + ".ab",
                          makeTestBundle({{"scene " + id, "scene", R"({"objects": [{"name": "scene"}]})"}}));
        storeResource("/model/constructions/hall.ab",
                      makeTestBundle({{"hall", "template", R"({"name": "hall", "children": [
                {"name": "door", "components": [{"class": "MeshRenderer", "materials": ["oak"]}],
                 "children": [{"name": "lamp", "components": [{"class": "Light"}]}]}]})"},
                                      {"oak", "material", R"({"shader": "Model/Lit",
                "values": {"_Color": [0.5, 0.25, 0, 1], "_EmissionColor": [0, 0, 1, 1]}})"}}));
        startActorScripts(R"(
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

    void showTown(std::int64_t ownerId, std::int32_t sceneId, const std::shared_ptr<ConstructionData>& data) {
        const std::size_t previousTownCount = ownersOfShownTowns.size();
        town.showTownSceneAndInfo(ownerId, sceneId, data);
        // The clock runs slowly, because the town waits only 5 seconds for files that load in real time.
        while (ownersOfShownTowns.size() == previousTownCount) {
            runFrame(0.001);
            std::this_thread::sleep_for(std::chrono::microseconds(500));
        }
    }
    std::vector<std::int64_t> shownBuildingIds(std::int32_t sceneId) const {
        std::vector<std::int64_t> ids;
        for (const auto& thing : things.getAllSceneThings(sceneId)) ids.push_back(thing->data()->roleId);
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
        const auto structure = make<ConstructionVo>(id);
        structure->buildState = 1;
        structure->level = 3;
        data->structures[id] = structure;
    }
    showTown(7, 2, data);
    EXPECT_THAT(ownersOfShownTowns, ElementsAre(7));
    EXPECT_TRUE(building()->avatar()) << "the town was reported as loaded before its building had a model";
    EXPECT_THAT(shownBuildingIds(2), ElementsAre(101, 103))
        << "building 104 has no row in the table, so it must not be shown";
    const auto unbuiltHall = building(101), builtHall = building(103);
    EXPECT_EQ(unbuiltHall->currentPoint().x, 101);
    EXPECT_EQ(builtHall->sData()->level, 3);

    const auto previousRecord = builtHall->data();
    data->structures[103]->level = 4;
    town.updateConstructions();
    EXPECT_EQ(building(103), builtHall) << "the building was replaced instead of getting a new record";
    EXPECT_NE(builtHall->data(), previousRecord);
    EXPECT_EQ(builtHall->sData()->level, 4);
    data->structures[103]->buildState = 0;
    town.updateConstructions();
    EXPECT_TRUE(builtHall->isDisposed());

    town.showTownSceneAndInfo(8, 4, nullptr);  // the next call replaces this town before it is loaded
    showTown(8, 3, nullptr);
    EXPECT_TRUE(unbuiltHall->isDisposed());
    EXPECT_THAT(shownBuildingIds(2), ElementsAre());
    EXPECT_THAT(shownBuildingIds(3), ElementsAre())
        << "buildings are shown although the owner's buildings are unknown";
    PlayerData::getInstance().data().roleId = 9;
    showTown(9, 0, nullptr);
    EXPECT_THAT(shownBuildingIds(3), ElementsAre(101)) << "the player's own town doesn't show its building";
}

TEST_F(TownTest, unlockingAFeatureOfTheGameShowsItsBuildings) {
    PlayerData& player = PlayerData::getInstance();
    player.data().roleId = 9;
    const auto sendFeatureFlag = [&](int flag) {
        ProtoList<ProtoFunctionOpen> functions;
        functions.emplace_back().function_id = 9;
        functions[0].function_flag = flag;
        player.funcOpenData.updateFuncOpenList(functions);
    };
    showTown(9, 2, nullptr);
    const auto buildingRecord = building(101)->data();
    sendFeatureFlag(1);
    EXPECT_THAT(shownBuildingIds(2), ElementsAre(101, 102, 103));
    EXPECT_EQ(building(101)->data(), buildingRecord)
        << "unlocking a feature has changed a building that was already shown";
    sendFeatureFlag(0);
    EXPECT_THAT(shownBuildingIds(2), ElementsAre(101));
}

TEST_F(TownTest, theGameContinuesIfTheFilesOfATownAreMissing) {
    town.showTownSceneAndInfo(5, 2, nullptr);  // the next call replaces this town before it is loaded
    showTown(6, 4, nullptr);
    runFramesFor(1);
    EXPECT_THAT(ownersOfShownTowns, ElementsAre(6));
    EXPECT_THAT(loggedText, HasSubstr("111500"));
}

TEST_F(TownTest, thePlayerCanRetryLoadingATown) {
    std::shared_ptr<TipsData> messageBox;
    MsgUtil::addEventListener(EventsDefine::WIN_SHOW_HIDE, [&](const engine::Value& param) {
        if (const auto tips = param.asShared<WinParam>()->data.asShared<TipsData>()) messageBox = tips;
    });
    showTown(6, 4, nullptr);
    ASSERT_TRUE(messageBox);
    storeResource("/maps/4/4.ab",
                  makeTestBundle({{"scene 4", "scene", R"({"objects": [{"name": "scene"}]})"}}));
    messageBox->onSubClick(messageBox);
    waitFor([&] { return ownersOfShownTowns.size() == 2; });
    EXPECT_TRUE(town.townScene()->isShown());
}

TEST_F(TownTest, scriptsThatDrawABuildingsLabelReceiveItsClicks) {
    std::vector<std::int64_t> openedBuildings;
    MsgUtil::addEventListener(
        "HALL_OPENS", [&](const engine::Value& id) { openedBuildings.push_back(id.asInt64().value_or(-1)); });
    const auto data = make<ConstructionData>(7);
    data->structures[102] = make<ConstructionVo>(102);
    data->structures[102]->buildState = 1;
    showTown(7, 2, data);
    building(102)->showClickInfo("102");
    EXPECT_THAT(openedBuildings, ElementsAre()) << "a building that can't be clicked reacted to a click";
    building()->showClickInfo("101");
    EXPECT_THAT(openedBuildings, ElementsAre(101));

    PlayerData::getInstance().uiShowState = 1;
    const auto runScript = [this](const char* text) { luaManager.lua()->runCode(text, "test"); };
    runScript(R"(
        hall = ThingUtil.instance:getThingById(int64(101))
        hall.playerLuaTable.headRoot = UICreate.createHolon(hall.root)
        hall.playerLuaTable.headContainer = hall.playerLuaTable.headRoot
        function hear(name, argument) heard = heard .. name .. ":" .. tostring(argument) .. " " end
    )");
    runFramesFor(0.1);
    runScript(R"(
        heard = ""
        hall:showClickInfo("eventSpr")
        hall:refreshHeadShowInfo()
        hall:fightUpdate()
        hall:showEventInfo()
        assert(heard == "showStructureClickInfo:eventSpr refreshHeadShowInfo: refreshHeadShowInfo: showEventInfo: ",
               heard)
        hear = nil
    )");
    EXPECT_EQ(openedBuildings.size(), 1u);
}

TEST_F(TownTest, aLockedBuildingIsGreyUntilItIsUnlocked) {
    showTown(7, 2, make<ConstructionData>(7));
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
    luaManager.lua()->runCode(
        R"(ThingUtil.instance:getThingById(int64(101)):setColorByName("door", nil, 255, 0, 51, 0))", "test");
    building()->setIsLock(true);  // scripts may lock a building that is locked already
    building()->setIsLock(false);
    EXPECT_EQ(colour("_Color"), Vector4(1, 0, 0.2f, 1))
        << "the colour set on a locked building was lost, or isn't opaque";
}

TEST_F(TownTest, fireworksEndWhenTheirBuildingIsRemoved) {
    luaManager.lua()->runCode("fireworks = 0 function playerFireworkUIEffect() fireworks = fireworks + 1 end",
                              "test");
    showTown(7, 2, make<ConstructionData>(7));
    building()->playFirework();
    runFramesFor(8.5);
    luaManager.lua()->runCode("assert(fireworks == 2, fireworks)", "test");
    const auto removedBuilding = building();
    things.removeThing(removedBuilding, 2);
    removedBuilding->playFirework();
    runFramesFor(8.5);
    luaManager.lua()->runCode("assert(fireworks == 2, fireworks)", "test");
}

TEST_F(TownTest, changingTheModelOfABuildingRemovesItsEffects) {
    showTown(7, 2, make<ConstructionData>(7));
    const auto hall = building();
    waitFor([&] { return hall->loadState == ThingPlayer::ready; });
    hall->addHangerEffect(PlayerEffect::BUFF_EFFECT, "ring");
    hall->selected(true);
    EXPECT_FALSE(hall->hasHangerEffect(PlayerEffect::SELECTED_EFFECT, ""))
        << "a building has a ring, which only fighters should have";
    const auto sameModelRecord = make<StructureData>();
    sameModelRecord->roleId = sameModelRecord->objId = 101;
    sameModelRecord->kind = AnKind::CONSTRUCTION;
    hall->data(sameModelRecord);
    EXPECT_TRUE(hall->avatar());
    EXPECT_TRUE(hall->hasHangerEffect(PlayerEffect::BUFF_EFFECT, "ring"));
    const auto otherModelRecord = make<StructureData>();
    otherModelRecord->roleId = 101;
    otherModelRecord->objId = 999;
    hall->data(otherModelRecord);
    EXPECT_FALSE(hall->avatar());
    EXPECT_FALSE(hall->hasHangerEffect(PlayerEffect::BUFF_EFFECT, ""));
}

}  // namespace
}  // namespace client
