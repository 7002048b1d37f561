#include "client/actor/NpcPlayer.h"
#include "client/actor/PlayerEffect.h"
#include "client/actor/RolePlayer.h"
#include "client/actor/SceneEffect.h"
#include "client/actor/UserPlayer.h"
#include "client/data/AnConst.h"
#include "client/data/AnKind.h"
#include "client/data/PlayerData.h"
#include "client/data/UsData.h"
#include "client/effect/TextTweenDelay.h"
#include "client/fight/FightPlayManager.h"
#include "client/scene/light/LightingMapManager.h"
#include "client/sdk/DeviceQuality.h"
#include "engine/physics/BoxCollider.h"
#include "tests/client/actor/ActorsTest.h"

#include <fmt/format.h>

#include <random>
#include <vector>

namespace client {
namespace {

using engine::make;
using engine::Vector3;
using testing::ElementsAre;

TEST_F(ActorsTest, actorsHaveAModelOnlyWhileTheyAreInView) {
    startActorScripts();
    const auto hero = addLoadedActor(makeRecord(1));
    const auto actorBehindCamera = addActor(makeRecord(2, {0, 0, -3000}));
    EXPECT_EQ(actorBehindCamera->loadState, ThingPlayer::none);
    hero->forceUpdate(AnConst::WALK);

    camera.transform().euler({0, 180, 0});
    waitFor([&] { return actorBehindCamera->loadState == ThingPlayer::ready; });
    EXPECT_FALSE(hero->avatar());
    EXPECT_EQ(hero->root()->childCount(), 0u);

    camera.transform().euler({0, 0, 0});
    waitFor([&] { return hero->loadState == ThingPlayer::ready; });
    EXPECT_EQ(animatorActionOf(*hero), AnConst::WALK);
    EXPECT_FALSE(actorBehindCamera->avatar());
    EXPECT_EQ(LightingMapManager::modelOfActor(1), hero->avatar())
        << "the baked light should apply to the new model of the actor";

    for (const auto& actor : {hero, actorBehindCamera}) things.removeThing(actor, 1);
    loader.disposeAsset(true);
    EXPECT_FALSE(loader.hasResource("/model/hero.ab"))
        << "something still holds the bundle of the removed actors";
}

TEST_F(ActorsTest, anActorThatIsPartlyInViewHasAModel) {
    struct TallActorRecord : AnData {
        float nameHight() const override { return 2; }
    };
    startActorScripts();
    const auto screenHeightOf = [&](float y) { return camera.worldToScreen({0, y, 0}).y; };
    ASSERT_TRUE(screenHeightOf(-5) < 0 && screenHeightOf(-3) > 0 && screenHeightOf(-6) < 0);
    const auto partlyVisibleActor = addActor(makeRecord<TallActorRecord>(1, {0, -500, 0})),
               actorBelowView = addActor(makeRecord<TallActorRecord>(2, {0, -800, 0}));
    runFramesFor(0.1);
    EXPECT_NE(partlyVisibleActor->loadState, ThingPlayer::none)
        << "an actor with only his feet below the screen should have a model";
    EXPECT_EQ(actorBelowView->loadState, ThingPlayer::none);
}

TEST_F(ActorsTest, anActorThatReturnsIntoViewDoesntRepeatFinishedActions) {
    startActorScripts("tables.tb_buff[8] = {show_action = 9}");
    const auto turnCamera = [&](float angle) { camera.transform().euler({0, angle, 0}); };
    const auto data = makeRecord(1);
    data->spd = 100;
    const auto walker = addLoadedActor(data), frozenActor = addLoadedActor(makeRecord(2));
    walker->ac->setActionState(ActionControl::STATE_MOVE, {});
    walker->walkingPath.emplace_back(100, 0, 0);
    FightPlayManager::updateBuff(2, 8, 0, 80);
    runFramesFor(0.2);
    EXPECT_EQ(animatorActionOf(*walker), AnConst::WALK);
    EXPECT_EQ(animatorActionOf(*frozenActor), AnConst::HIT2);

    turnCamera(180);
    waitFor([&] { return !walker->avatar() && !frozenActor->avatar(); });
    runFramesFor(2);
    FightPlayManager::updateBuff(2, 8, 1, 80);
    turnCamera(0);
    waitFor([&] { return walker->avatar() && frozenActor->avatar(); });
    EXPECT_EQ(walker->currentPoint(), Vector3(100, 0, 0));
    EXPECT_EQ(animatorActionOf(*walker), AnConst::STAND)
        << "an actor who arrived out of view shouldn't walk on the spot";
    EXPECT_EQ(animatorActionOf(*frozenActor), AnConst::STAND);
}

TEST_F(ActorsTest, aMissingModelIsRequestedOnlyOnce) {
    startActorScripts();
    const auto recordOfMissingModel = makeRecord(1);
    recordOfMissingModel->model = "nobody";
    storeResource("/model/nobody.ab", makeTestBundle({{"somebody", "template", R"({"name": "somebody"})"}}));
    addActor(recordOfMissingModel);
    waitFor([&] { return loggedText.find("no nobody") != loggedText.npos; });
    loggedText.clear();
    runFramesFor(2);
    EXPECT_EQ(loggedText.find("nobody"), loggedText.npos) << loggedText;
}

TEST_F(ActorsTest, anActorKeepsItsOldModelUntilTheNewOneIsLoaded) {
    startActorScripts("tables.tb_bodily = {wolf = {box_size = {2, 1, 2}}}");
    const auto data = makeRecord(1);
    const auto hero = addLoadedActor(data);
    hero->addHangerEffect(PlayerEffect::BUFF_EFFECT, "ring");
    waitFor([&] { return hero->root()->find("mark"); });
    const auto previousModel = hero->avatar();
    storeResource("/model/wolf.ab", makeTestBundle({{"wolf", "template", R"({"name": "wolf"})"}}));
    data->model = "wolf";
    hero->startBianXing(nullptr);
    EXPECT_EQ(hero->avatar(), previousModel) << "the old model should stay until the new one is loaded";
    waitFor([&] { return hero->avatar()->name() == "wolf"; });
    EXPECT_FALSE(previousModel);
    EXPECT_EQ(hero->root()->childCount(), 2u);
    EXPECT_EQ(hero->root()->get<engine::BoxCollider>()->size(), Vector3(2, 1, 2))
        << "the clickable box should fit the new model";
    EXPECT_EQ(hero->root()->find("mark")->transform().localScale(), Vector3(0.5f))
        << "the effect should shrink, because a wolf is half as tall as a hero";

    const auto nextRecord = makeRecord(1);
    nextRecord->model = "wolf";
    nextRecord->displayLayer = 9;
    hero->data(nextRecord);
    EXPECT_EQ(hero->avatar()->layer(), 9) << "the loaded model should get the layer of the new record";
    nextRecord->model = "hero";
    nextRecord->defaultAction = AnConst::HIT2;
    hero->data(nextRecord);
    hero->loadBody();
    waitFor([&] { return hero->avatar()->name() == "hero"; });
    EXPECT_EQ(animatorActionOf(*hero), AnConst::HIT2)
        << "the new model should play the default action of the new record";
}

TEST_F(ActorsTest, aNewRecordReplacesTheActorsModel) {
    struct ElderWolfRecord : ActorRecord<> {
        const std::string name = "elder";
        const std::string& modelName() const override { return name; }
    };
    startActorScripts();
    storeResource("/model/wolf.ab", makeTestBundle({{"wolf", "template", R"({"name": "wolf"})"},
                                                    {"elder", "template", R"({"name": "elder"})"}}));
    const auto wolfRecord = makeRecord(1);
    wolfRecord->model = "wolf";
    const auto wolf = addLoadedActor(wolfRecord);
    const auto elderRecord = engine::make<ElderWolfRecord>();
    elderRecord->model = "wolf";
    elderRecord->hp = 1;
    wolf->data(elderRecord);
    EXPECT_EQ(wolf->avatar()->name(), "elder");
    wolf->data(wolf->data());
    EXPECT_EQ(wolf->data(), elderRecord) << "an actor that gets its own record again should keep it";

    wolf->data(makeRecord(1));
    EXPECT_EQ(wolf->avatar()->name(), "elder")
        << "the old model should stay until the file of the new one is loaded";
    waitFor([&] { return wolf->avatar()->name() == "hero"; });
}

TEST_F(ActorsTest, buffEffectsDisappearWhenTheActorsNewRecordLacksTheBuff) {
    startActorScripts(
        "tables.tb_buff[8] = {type = 203, show_state = 1, hangerId = 'target_1', show_action = 9}");
    const auto hero = addLoadedActor(makeRecord(1));
    for (const std::int32_t buff : {7, 8}) FightPlayManager::updateBuff(1, buff, 0, buff);
    EXPECT_EQ(animatorActionOf(*hero), 9);
    const auto nextRecord = makeRecord(1);
    nextRecord->addBuffData(7, 70);
    hero->data(nextRecord);
    EXPECT_TRUE(hero->hasHangerEffect(PlayerEffect::BUFF_EFFECT, "ring"));
    EXPECT_FALSE(hero->hasHangerEffect(PlayerEffect::BUFF_EFFECT, "target_1"));
    EXPECT_EQ(animatorActionOf(*hero), AnConst::STAND);
    hero->data(makeRecord(1));
    EXPECT_FALSE(hero->isBuffStealth);

    hero->anData()->isFightData = true;
    FightPlayManager::updateBuff(1, 8, 0, 80);
    hero->showInjuryAction();
    runFramesFor(0.6);
    EXPECT_EQ(animatorActionOf(*hero), 9) << "a fighter who is hit keeps his pose";
    hero->data(makeRecord(1));
    EXPECT_EQ(animatorActionOf(*hero), AnConst::STAND);

    FightPlayManager::updateBuff(1, 7, 0, 71);
    hero->anData()->hp = 0;
    hero->checkDead(false);
    hero->clearRes();
    waitFor([&] { return hero->loadState == ThingPlayer::ready; });
    hero->anData()->hp = 1;
    hero->relive();
    EXPECT_TRUE(hero->hasHangerEffect(PlayerEffect::BUFF_EFFECT, "ring"))
        << "the revived hero should still show the effect of his buff";
}

TEST_F(ActorsTest, actorsTurnTheShorterWayToTheirTarget) {
    startActorScripts();
    const auto hero = addActor(makeRecord(1));
    for (const auto& [assignedAngle, keptAngle] :
         {std::pair(190.0f, -170.0f), {540, 180}, {-540, -180}, {180, 180}}) {
        hero->direction(assignedAngle);
        EXPECT_EQ(hero->direction(), keptAngle);
    }
    struct Turn {
        float startAngle;
        Vector3 targetPosition;
        float end;
    };
    for (const auto& [startAngle, targetPosition, end] :
         {Turn{0, {0, 0, 100}, 90}, {179, {-1000, 0, -17}, -179}, {-170, {-100, 0, 0}, 180}}) {
        hero->direction(startAngle);
        hero->faceTarget(targetPosition, true);
        std::vector<float> passedAngles;
        for (int i = 0; i < 20; ++i) {
            hero->frameScript(0.01f);
            passedAngles.push_back(hero->direction());
        }
        EXPECT_EQ(std::abs(hero->direction()), std::abs(end)) << startAngle;
        if (startAngle == 0) {
            EXPECT_THAT(std::vector(passedAngles.begin(), passedAngles.begin() + 5),
                        ElementsAre(24, 48, 72, 96, 90));
        }
    }
    hero->direction(0);
    hero->faceTarget(Vector3(0, 0, 4));
    EXPECT_EQ(hero->direction(), 0) << "a hero shouldn't turn toward a target that is too near";
}

TEST_F(ActorsTest, aNewActorReplacesTheOneWithTheSameId) {
    startActorScripts(R"(
        function takeAlong(id)
            function hear(name)
                if name ~= "dispose" then return end
                hear = nil
                ThingUtil.instance:removeThing(int64(id))
            end
        end
    )");
    const auto firstActor = addActor(makeRecord(7));
    const auto otherActor = addActor(makeRecord(8));
    things.add(1, firstActor);
    EXPECT_FALSE(firstActor->isDisposed()) << "adding an actor a second time shouldn't dispose of it";
    EXPECT_THAT(things.getAllSceneThings(1), ElementsAre(otherActor, firstActor));

    const auto replacementActor = addActor(makeRecord(7));
    EXPECT_TRUE(firstActor->isDisposed());
    things.removeThing(firstActor, 1);
    EXPECT_EQ(things.getThingById(7, 1), replacementActor)
        << "removing a replaced actor shouldn't remove its successor";
    EXPECT_EQ(things.getThingById(7, 2), nullptr);

    // While one thing is being removed, the scripts may remove another one.
    call("takeAlong", 8);
    things.removeThing(7);
    EXPECT_TRUE(replacementActor->isDisposed());
    EXPECT_TRUE(things.getThingById(7, 1) == nullptr);
    things.removeAll(0, 1);
    EXPECT_TRUE(things.getAllSceneThings(1).empty());
}

TEST_F(ActorsTest, hiddenPlayersStayHiddenWhenTheirSceneIsShownAgain) {
    startActorScripts();
    const auto hiddenActor = addActor(makeRecord(12));
    const auto shownActor = addActor(makeRecord(34));
    things.hidePlayer(12);
    things.hidePlayer(99);
    EXPECT_EQ(things.hideListStr(), "12,99,");
    things.hideScenePlayer(1);
    EXPECT_FALSE(shownActor->root()->shown());
    EXPECT_FALSE(addActor(makeRecord(56))->root()->shown())
        << "an actor added to a hidden scene should be hidden";
    EXPECT_FALSE(things.addAnimal(2, makeRecord(57), nullptr)->root()->shown())
        << "an actor added to another scene should be hidden";
    things.showScenePlayer(1);
    EXPECT_TRUE(shownActor->root()->shown());
    EXPECT_FALSE(hiddenActor->root()->shown());
    EXPECT_FALSE(addActor(makeRecord(99))->root()->shown())
        << "an actor on the hide list should be hidden when it is added";
    things.showPlayer(12);
    EXPECT_TRUE(hiddenActor->root()->shown());
}

TEST_F(ActorsTest, destroyingAnotherSceneDoesntHideTheCurrentActors) {
    startActorScripts("for id = 2, 3 do tables.tb_scene[id] = {scene = 'scene ' .. id} end");
    for (const int id : {2, 3})
        storeResource(
            fmt::format("/maps/{0}/{0}.ab", id),
            makeTestBundle({{fmt::format("scene {}", id), "scene", R"({"objects": [{"name": "scene"}]})"}}));
    Scene3DManager& scenes = Scene3DManager::instance();
    for (const int id : {3, 2}) {
        scenes.OpenSceneBySceneId(id, {}, false, 0);
        waitFor([&] { return scenes.curShowScene()->isShown(); });
    }
    const auto actorInScene2 = things.addAnimal(2, makeRecord(7), nullptr);
    scenes.checkSceneShowOrHide(3, true);  // scene 2 stays the current one
    waitFor([&] { return scenes.getSceneBySceneId(3)->isShown(); });
    scenes.destorySceneBySceneId(3);
    EXPECT_TRUE(actorInScene2->root()->shown());
    scenes.destoryAllScene();
}

TEST_F(ActorsTest, effectsOfBuffsCanBeHiddenAndShownAgain) {
    startActorScripts();
    const auto data = makeRecord(1);
    const auto hero = addLoadedActor(data);
    FightPlayManager::updateBuff(1, 7, 0, 70);
    EXPECT_TRUE(hero->hasHangerEffect(PlayerEffect::BUFF_EFFECT, "ring"));
    EXPECT_TRUE(hero->isBuffStealth);
    const auto findMark = [&] { return hero->root()->find("mark"); };
    waitFor([&] { return findMark(); });
    runFramesFor(0.1);
    EXPECT_TRUE(findMark()->shown());
    hero->showHideEffect(PlayerEffect::BUFF_EFFECT, "", false);
    runFramesFor(0.1);
    EXPECT_FALSE(findMark()->shown());
    hero->showHideEffect(PlayerEffect::BUFF_EFFECT, "", true);
    hero->isFightCastRayStealth(true);
    runFramesFor(0.1);
    EXPECT_FALSE(findMark()->shown());

    // The buff continues when the hero leaves the screen, and its effect reappears together with him.
    camera.transform().euler({0, 180, 0});
    waitFor([&] { return !hero->avatar(); });
    EXPECT_FALSE(findMark());
    EXPECT_EQ(data->buffDataList.size(), 1u);
    hero->isFightCastRayStealth(false);
    camera.transform().euler({0, 0, 0});
    waitFor([&] { return findMark(); });
    FightPlayManager::updateBuff(1, 7, 1, 70);
    EXPECT_FALSE(hero->hasHangerEffect(PlayerEffect::BUFF_EFFECT, ""));
    EXPECT_FALSE(hero->isBuffStealth);
}

TEST_F(ActorsTest, theSelectedActorHasARingAtItsFeet) {
    startActorScripts();
    const auto wolfRecord = makeRecord(1), bearRecord = makeRecord(2);
    wolfRecord->kind = bearRecord->kind = AnKind::MONSTER;
    const auto firstActor = addActor(wolfRecord), secondActor = addActor(bearRecord);
    PlayerData& playerData = PlayerData::getInstance();
    const auto hasSelectionRing = [](const auto& thing) {
        return thing->selected() && thing->hasHangerEffect(PlayerEffect::SELECTED_EFFECT, "target_1");
    };
    playerData.selectedId(1);
    EXPECT_TRUE(hasSelectionRing(firstActor) && !hasSelectionRing(secondActor));
    playerData.selectedId(2);
    EXPECT_TRUE(!firstActor->selected() && hasSelectionRing(secondActor));
    const auto replacementActor = addActor(bearRecord);  // another actor with the same id
    playerData.selectedId(2);
    EXPECT_TRUE(hasSelectionRing(replacementActor));
    playerData.selectedId(0);
    EXPECT_FALSE(firstActor->selected() || replacementActor->selected());
}

TEST_F(ActorsTest, anNpcShowsOnlyOneTaskSignOverItsHead) {
    startActorScripts();
    const auto npc = things.addNpc(1, makeRecord(1));
    for (const std::int32_t sign : {1, 2}) npc->taskEffect(sign);
    EXPECT_TRUE(npc->hasHangerEffect(PlayerEffect::NPC_TASK_HEAD_EFFECT, "npc_task_doing"));
    EXPECT_FALSE(npc->hasHangerEffect(PlayerEffect::NPC_TASK_HEAD_EFFECT, "npc_task_accept"));
    npc->taskEffect(0);
    EXPECT_FALSE(npc->hasHangerEffect(PlayerEffect::NPC_TASK_HEAD_EFFECT, ""));
}

TEST_F(ActorsTest, playersCanBeClickedWhileASettingHidesTheirModels) {
    startActorScripts("function c_isTargetSuit(id, isAuto) return id == '2' end");
    PlayerData& playerData = PlayerData::getInstance();
    playerData.setSettingValue(SettingDefine::SHIELD_FRIEND, 1);
    const auto data = makeRecord<UsData>(1);
    data->kind = AnKind::PLAYER;
    const auto friendlyPlayer = things.addUser(1, data);
    runFramesFor(0.1);
    EXPECT_EQ(friendlyPlayer->loadState, ThingPlayer::none);
    EXPECT_EQ(things.onMouseDown(camera.worldToScreen({0, 1, 0})), friendlyPlayer);
    FightPlayManager::updateBuff(1, 7, 0, 70);
    EXPECT_FALSE(friendlyPlayer->hasHangerEffect(PlayerEffect::BUFF_EFFECT, ""))
        << "an actor without a model shouldn't have buff effects";
    camera.rendersShadows = false;
    const auto hasShadow = [&] {
        runFramesFor(0.05);
        const auto shadow = friendlyPlayer->root()->find("shadowSp");
        return shadow && shadow->isLive();
    };
    EXPECT_FALSE(hasShadow());
    const auto enemy = makeRecord(2, {300, 0, 0});
    enemy->kind = AnKind::MONSTER;
    addLoadedActor(enemy);
    playerData.setSettingValue(SettingDefine::SHIELD_FRIEND, 0);
    waitFor([&] { return friendlyPlayer->loadState == ThingPlayer::ready; });
    EXPECT_TRUE(friendlyPlayer->hasHangerEffect(PlayerEffect::BUFF_EFFECT, "ring"));
    EXPECT_TRUE(hasShadow());
    playerData.setSettingValue(SettingDefine::SHIELD_FRIEND, 1);
    things.updateShieldState(1);
    EXPECT_FALSE(friendlyPlayer->avatar());
    EXPECT_FALSE(hasShadow());
}

TEST_F(ActorsTest, actorsHaveBlobShadowsWhileRealShadowsAreOff) {
    startActorScripts();
    const auto role = make<RolePlayer>();
    role->data(makeRecord<UsData>(1));
    things.add(1, role);
    const auto monster = addLoadedActor(makeRecord(2));
    waitFor([&] { return role->loadState == ThingPlayer::ready; });
    const auto whichActorsHaveBlobShadows = [&] {
        runFramesFor(0.05);
        std::vector<bool> hasShadow;
        for (const ThingPlayer* thing :
             {static_cast<ThingPlayer*>(role.get()), static_cast<ThingPlayer*>(monster.get())}) {
            const auto shadow = thing->root()->find("shadowSp");
            hasShadow.push_back(shadow && shadow->shown());
        }
        return hasShadow;
    };
    EXPECT_THAT(whichActorsHaveBlobShadows(), ElementsAre(false, false));
    DeviceQuality::setLightShadow(false);
    EXPECT_THAT(whichActorsHaveBlobShadows(), ElementsAre(true, true));
    monster->setPosPoint(0, 0, -2000);
    EXPECT_THAT(whichActorsHaveBlobShadows(), ElementsAre(true, false))
        << "a monster out of view shouldn't have a shadow";
    monster->setPosPoint(0, 0, 0);
    waitFor([&] { return monster->loadState == ThingPlayer::ready; });
    EXPECT_THAT(whichActorsHaveBlobShadows(), ElementsAre(true, true));
    DeviceQuality::setLightShadow(true);
    role->loadBodyComplete();
    role->setShadowState(true);
    EXPECT_THAT(whichActorsHaveBlobShadows(), ElementsAre(false, false));
}

TEST_F(ActorsTest, hiddenOrUnclickablePetsIgnoreClicks) {
    startActorScripts();
    const auto data = makeRecord(1);
    data->kind = AnKind::PET;
    const auto pet = addLoadedActor(data);
    const auto clickedThing = [&] { return things.onMouseDown(camera.worldToScreen({0, 1, 0})); };
    EXPECT_EQ(clickedThing(), pet);
    PlayerData& playerData = PlayerData::getInstance();
    playerData.setSettingValue(SettingDefine::SHIELD_OTHER_PET, 1);
    runFramesFor(0.1);
    EXPECT_FALSE(clickedThing());
    playerData.setSettingValue(SettingDefine::SHIELD_OTHER_PET, 0);
    waitFor([&] { return pet->loadState == ThingPlayer::ready; });
    EXPECT_EQ(clickedThing(), pet);
    const auto nextRecord = makeRecord(1);
    nextRecord->canBeClick(false);
    pet->data(nextRecord);
    EXPECT_FALSE(clickedThing());
}

TEST_F(ActorsTest, hiddenPetsGetNoNameWhenNamesAreSwitchedOn) {
    startActorScripts(R"(
        local named = 0
        function hear(name) if name == "loadBodyComplete" then named = named + 1 end end
        function takeNamed() local count = named named = 0 return count end
    )");
    PlayerData& playerData = PlayerData::getInstance();
    playerData.setSettingValue(SettingDefine::SHIELD_OTHER_PET, 1);
    const auto petRecord = makeRecord(1);
    petRecord->kind = AnKind::PET;
    addActor(petRecord);
    const auto otherActor = addLoadedActor(makeRecord(2));
    call("takeNamed");
    playerData.uiShowState = 1;
    things.updateNameState(1);
    EXPECT_EQ(call<int>("takeNamed"), 1);
    otherActor->data(makeRecord(2));
    EXPECT_EQ(call<int>("takeNamed"), 1) << "a new record should update the actor's name";
}

TEST_F(ActorsTest, scriptsCanRemoveAnActorInAnyOfItsCallbacks) {
    startActorScripts(R"(
        function leaveOn(event)
            function hear(name) if name == event then hear = nil ThingUtil.instance:removeThing(int64(1)) end end
        end
    )");
    for (const char* event : {"initData", "hideName", "loadBodyComplete", "clearRes", "dispose"}) {
        SCOPED_TRACE(event);
        call("leaveOn", event);
        const auto hero = addActor(makeRecord(1));
        waitFor([&] { return hero->isDisposed() || hero->loadState == ThingPlayer::ready; });
        hero->resetBodyUrl();
        hero->loadBody();  // loads the model once more
        runFramesFor(0.5);
        things.removeThing(1);
        EXPECT_TRUE(hero->isDisposed());
        runFramesFor(0.1);
        EXPECT_EQ(thingContainer.childCount(), 0u);
    }
    // An actor is removed when his parent object is destroyed.
    engine::SceneObject& stage = engine::SceneObject::make("stage");
    const auto actorOnStage = things.addAnimal(1, makeRecord(2), stage);
    waitFor([&] { return actorOnStage->loadState == ThingPlayer::ready; });
    stage.destroy();
    runFramesFor(0.1);
    EXPECT_EQ(things.getThingById(2, 1), nullptr);
    loader.disposeAsset(true);
    EXPECT_FALSE(loader.hasResource("/model/hero.ab"));
}

TEST_F(ActorsTest, aModelReleasedByAScriptIsLoadedAgain) {
    startActorScripts("function release(hero) hero:clearRes() return hero:getBodyUrl() end");
    const auto hero = addActor(makeRecord(1));
    waitFor([&] { return hero->loadState == ThingPlayer::ready; });
    EXPECT_EQ(call<std::string>("release", hero), "/model/hero.ab");
    EXPECT_FALSE(hero->avatar());
    waitFor([&] { return hero->loadState == ThingPlayer::ready; });
}

TEST_F(ActorsTest, aModelStillLoadsAfterAResetOfItsPath) {
    startActorScripts();
    const auto hero = addActor(makeRecord(1));
    waitFor([&] { return hero->loadState == ThingPlayer::requested; });
    hero->resetBodyUrl();
    waitFor([&] { return hero->loadState == ThingPlayer::ready; });
}

/// During random events, callbacks of the scripts remove some of the actors.
TEST_F(ActorsTest, actorsAndFilesAreReleasedAfterRandomEvents) {
    startActorScripts(R"(
        function hear(name, argument)
            if math.random(40) == 1 then ThingUtil.instance:removeThing(int64(math.random(1, 60))) end
        end
    )");
    std::mt19937 dice(7);
    const auto roll = [&](int sides) { return static_cast<int>(dice() % static_cast<unsigned>(sides)); };
    for (int eventNumber = 0; eventNumber < 3000; ++eventNumber) {
        const auto id = roll(60) + 1;
        const auto thing = std::dynamic_pointer_cast<AnimalPlayer>(things.getThingById(id, 1));
        if (!thing) {
            addActor(makeRecord(id, {roll(1000) - 500, 0, roll(2000) - 1500}));
            continue;
        }
        switch (roll(16)) {
            case 0: things.removeThing(thing, 1); break;
            case 1: thing->walking({{roll(500), 0, roll(500)}}, nullptr, AnConst::WALK, 0.2f); break;
            case 2: thing->stopMove(true); break;
            case 3: thing->doDiaup(0.1f, 0.1f, 9, 9, 2, true); break;
            case 4: thing->blowFly(0.5f, AnConst::HIT, 1); break;
            case 5: thing->fightUpdate(1004, 700, 0, -1); break;
            case 6: thing->fightUpdate(1005, 900, 0, -1); break;
            case 7: FightPlayManager::updateBuff(id, 7, roll(2), roll(3)); break;
            case 8: thing->selected(roll(2) == 0); break;
            case 9: thing->clearRes(); break;
            case 10:
                thing->resetBodyUrl();
                thing->loadBody();
                break;
            case 11: camera.transform().euler({0, roll(4) * 90, 0}); break;
            case 12: thing->showGhost(roll(2) == 0); break;
            case 13: thing->loadBodyComplete(); break;
            case 14: things.add(1, thing); break;
            default: runFrame(0.02); break;
        }
    }
    things.removeAll(0, 1);
    TextTweenDelay::getInstance().clear();
    runFramesFor(2);  // until the last damage number has disappeared
    EXPECT_EQ(thingContainer.childCount(), 0u);
    loader.disposeAsset(true);
    EXPECT_FALSE(loader.hasResource("/model/hero.ab"));
    EXPECT_FALSE(loader.hasResource("/hangers/mark.ab"));
}

}  // namespace
}  // namespace client
