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
    start();
    const auto hero = addLoadedActor(record(1));
    const auto behind = add(record(2, {0, 0, -3000}));
    EXPECT_EQ(behind->loadState, ThingPlayer::none);
    hero->forceUpdate(AnConst::WALK);

    camera.transform().euler({0, 180, 0});
    waitFor([&] { return behind->loadState == ThingPlayer::ready; });
    EXPECT_FALSE(hero->avatar());
    EXPECT_EQ(hero->root()->childCount(), 0u);

    camera.transform().euler({0, 0, 0});
    waitFor([&] { return hero->loadState == ThingPlayer::ready; });
    EXPECT_EQ(animatorActionOf(*hero), AnConst::WALK);
    EXPECT_FALSE(behind->avatar());
    EXPECT_EQ(LightingMapManager::modelOfActor(1), hero->avatar()) << "whose baked light it keeps";

    for (const auto& actor : {hero, behind}) things.removeThing(actor, 1);
    loader.disposeAsset(true);
    EXPECT_FALSE(loader.hasResource("/model/hero.ab")) << "somebody still holds the bundle";
}

TEST_F(ActorsTest, anActorThatIsPartlyInViewHasAModel) {
    struct TallActorRecord : AnData {
        float nameHight() const override { return 2; }
    };
    start();
    const auto height = [&](float y) { return camera.worldToScreen({0, y, 0}).y; };
    ASSERT_TRUE(height(-5) < 0 && height(-3) > 0 && height(-6) < 0);
    const auto seen = add(record<TallActorRecord>(1, {0, -500, 0})),
               below = add(record<TallActorRecord>(2, {0, -800, 0}));
    play(0.1);
    EXPECT_NE(seen->loadState, ThingPlayer::none) << "his feet are below the edge";
    EXPECT_EQ(below->loadState, ThingPlayer::none);
}

TEST_F(ActorsTest, anActorThatReturnsIntoViewDoesntRepeatFinishedActions) {
    start("tables.tb_buff[8] = {show_action = 9}");
    const auto look = [&](float angle) { camera.transform().euler({0, angle, 0}); };
    const auto data = record(1);
    data->spd = 100;
    const auto walker = addLoadedActor(data), frozen = addLoadedActor(record(2));
    walker->ac->setActionState(ActionControl::STATE_MOVE, {});
    walker->walkingPath.emplace_back(100, 0, 0);
    FightPlayManager::updateBuff(2, 8, 0, 80);
    play(0.2);
    EXPECT_EQ(animatorActionOf(*walker), AnConst::WALK);
    EXPECT_EQ(animatorActionOf(*frozen), AnConst::HIT2);

    look(180);
    waitFor([&] { return !walker->avatar() && !frozen->avatar(); });
    play(2);
    FightPlayManager::updateBuff(2, 8, 1, 80);
    look(0);
    waitFor([&] { return walker->avatar() && frozen->avatar(); });
    EXPECT_EQ(walker->currentPoint(), Vector3(100, 0, 0));
    EXPECT_EQ(animatorActionOf(*walker), AnConst::STAND) << "not on the spot";
    EXPECT_EQ(animatorActionOf(*frozen), AnConst::STAND);
}

TEST_F(ActorsTest, aMissingModelIsRequestedOnlyOnce) {
    start();
    const auto nobody = record(1);
    nobody->model = "nobody";
    store("/model/nobody.ab", makeTestBundle({{"somebody", "template", R"({"name": "somebody"})"}}));
    add(nobody);
    waitFor([&] { return logged.find("no nobody") != logged.npos; });
    logged.clear();
    play(2);
    EXPECT_EQ(logged.find("nobody"), logged.npos) << logged;
}

TEST_F(ActorsTest, anActorKeepsItsOldModelUntilTheNewOneIsLoaded) {
    start("tables.tb_bodily = {wolf = {box_size = {2, 1, 2}}}");
    const auto data = record(1);
    const auto hero = addLoadedActor(data);
    hero->addHangerEffect(PlayerEffect::BUFF_EFFECT, "ring");
    waitFor([&] { return hero->root()->find("mark"); });
    const auto before = hero->avatar();
    store("/model/wolf.ab", makeTestBundle({{"wolf", "template", R"({"name": "wolf"})"}}));
    data->model = "wolf";
    hero->startBianXing(nullptr);
    EXPECT_EQ(hero->avatar(), before) << "until the new one is there";
    waitFor([&] { return hero->avatar()->name() == "wolf"; });
    EXPECT_FALSE(before);
    EXPECT_EQ(hero->root()->childCount(), 2u);
    EXPECT_EQ(hero->root()->get<engine::BoxCollider>()->size(), Vector3(2, 1, 2)) << "what can be clicked";
    EXPECT_EQ(hero->root()->find("mark")->transform().localScale(), Vector3(0.5f))
        << "half as tall as a hero";

    const auto nextRecord = record(1);
    nextRecord->model = "wolf";
    nextRecord->displayLayer = 9;
    hero->data(nextRecord);
    EXPECT_EQ(hero->avatar()->layer(), 9) << "the same model serves his new record";
    nextRecord->model = "hero";
    nextRecord->defaultAction = AnConst::HIT2;
    hero->data(nextRecord);
    hero->loadBody();
    waitFor([&] { return hero->avatar()->name() == "hero"; });
    EXPECT_EQ(animatorActionOf(*hero), AnConst::HIT2) << "what his new record wants";
}

TEST_F(ActorsTest, aNewRecordReplacesTheActorsModel) {
    struct ElderWolfRecord : ActorRecord<> {
        const std::string name = "elder";
        const std::string& modelName() const override { return name; }
    };
    start();
    store("/model/wolf.ab", makeTestBundle({{"wolf", "template", R"({"name": "wolf"})"},
                                            {"elder", "template", R"({"name": "elder"})"}}));
    const auto wolfRecord = record(1);
    wolfRecord->model = "wolf";
    const auto wolf = addLoadedActor(wolfRecord);
    const auto old = engine::make<ElderWolfRecord>();
    old->model = "wolf";
    old->hp = 1;
    wolf->data(old);
    EXPECT_EQ(wolf->avatar()->name(), "elder");
    wolf->data(wolf->data());
    EXPECT_EQ(wolf->data(), old) << "also when he gets his own one again";

    wolf->data(record(1));
    EXPECT_EQ(wolf->avatar()->name(), "elder") << "until the other file is there";
    waitFor([&] { return wolf->avatar()->name() == "hero"; });
}

TEST_F(ActorsTest, buffEffectsDisappearWhenTheActorsNewRecordLacksTheBuff) {
    start("tables.tb_buff[8] = {type = 203, show_state = 1, hangerId = 'target_1', show_action = 9}");
    const auto hero = addLoadedActor(record(1));
    for (const std::int32_t buff : {7, 8}) FightPlayManager::updateBuff(1, buff, 0, buff);
    EXPECT_EQ(animatorActionOf(*hero), 9);
    const auto next = record(1);
    next->addBuffData(7, 70);
    hero->data(next);
    EXPECT_TRUE(hero->hasHangerEffect(PlayerEffect::BUFF_EFFECT, "ring"));
    EXPECT_FALSE(hero->hasHangerEffect(PlayerEffect::BUFF_EFFECT, "target_1"));
    EXPECT_EQ(animatorActionOf(*hero), AnConst::STAND);
    hero->data(record(1));
    EXPECT_FALSE(hero->isBuffStealth);

    hero->anData()->isFightData = true;
    FightPlayManager::updateBuff(1, 8, 0, 80);
    hero->showInjuryAction();
    play(0.6);
    EXPECT_EQ(animatorActionOf(*hero), 9) << "a fighter who is hit keeps his pose";
    hero->data(record(1));
    EXPECT_EQ(animatorActionOf(*hero), AnConst::STAND);

    FightPlayManager::updateBuff(1, 7, 0, 71);
    hero->anData()->hp = 0;
    hero->checkDead(false);
    hero->clearRes();
    waitFor([&] { return hero->loadState == ThingPlayer::ready; });
    hero->anData()->hp = 1;
    hero->relive();
    EXPECT_TRUE(hero->hasHangerEffect(PlayerEffect::BUFF_EFFECT, "ring")) << "he still has the buff";
}

TEST_F(ActorsTest, actorsTurnTheShorterWayToTheirTarget) {
    start();
    const auto hero = add(record(1));
    for (const auto& [set, kept] : {std::pair(190.0f, -170.0f), {540, 180}, {-540, -180}, {180, 180}}) {
        hero->direction(set);
        EXPECT_EQ(hero->direction(), kept);
    }
    struct Turn {
        float from;
        Vector3 to;
        float end;
    };
    for (const auto& [from, to, end] :
         {Turn{0, {0, 0, 100}, 90}, {179, {-1000, 0, -17}, -179}, {-170, {-100, 0, 0}, 180}}) {
        hero->direction(from);
        hero->faceTarget(to, true);
        std::vector<float> passed;
        for (int i = 0; i < 20; ++i) {
            hero->frameScript(0.01f);
            passed.push_back(hero->direction());
        }
        EXPECT_EQ(std::abs(hero->direction()), std::abs(end)) << from;
        if (from == 0) {
            EXPECT_THAT(std::vector(passed.begin(), passed.begin() + 5), ElementsAre(24, 48, 72, 96, 90));
        }
    }
    hero->direction(0);
    hero->faceTarget(Vector3(0, 0, 4));
    EXPECT_EQ(hero->direction(), 0) << "too near";
}

TEST_F(ActorsTest, aNewActorReplacesTheOneWithTheSameId) {
    start(R"(
        function takeAlong(id)
            function hear(name)
                if name ~= "dispose" then return end
                hear = nil
                ThingUtil.instance:removeThing(int64(id))
            end
        end
    )");
    const auto first = add(record(7));
    const auto other = add(record(8));
    things.add(1, first);
    EXPECT_FALSE(first->isDisposed()) << "the same one stays";
    EXPECT_THAT(things.getAllSceneThings(1), ElementsAre(other, first));

    const auto replacementActor = add(record(7));
    EXPECT_TRUE(first->isDisposed());
    things.removeThing(first, 1);
    EXPECT_EQ(things.getThingById(7, 1), replacementActor) << "its successor stays, too";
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
    start();
    const auto hidden = add(record(12));
    const auto shown = add(record(34));
    things.hidePlayer(12);
    things.hidePlayer(99);
    EXPECT_EQ(things.hideListStr(), "12,99,");
    things.hideScenePlayer(1);
    EXPECT_FALSE(shown->root()->shown());
    EXPECT_FALSE(add(record(56))->root()->shown()) << "who comes meanwhile";
    EXPECT_FALSE(things.addAnimal(2, record(57), nullptr)->root()->shown()) << "who waits in another scene";
    things.showScenePlayer(1);
    EXPECT_TRUE(shown->root()->shown());
    EXPECT_FALSE(hidden->root()->shown());
    EXPECT_FALSE(add(record(99))->root()->shown()) << "also who comes later";
    things.showPlayer(12);
    EXPECT_TRUE(hidden->root()->shown());
}

TEST_F(ActorsTest, destroyingAnotherSceneDoesntHideTheCurrentActors) {
    start("for id = 2, 3 do tables.tb_scene[id] = {scene = 'scene ' .. id} end");
    for (const int id : {2, 3})
        store(
            fmt::format("/maps/{0}/{0}.ab", id),
            makeTestBundle({{fmt::format("scene {}", id), "scene", R"({"objects": [{"name": "scene"}]})"}}));
    Scene3DManager& scenes = Scene3DManager::instance();
    for (const int id : {3, 2}) {
        scenes.OpenSceneBySceneId(id, {}, false, 0);
        waitFor([&] { return scenes.curShowScene()->isShown(); });
    }
    const auto somebody = things.addAnimal(2, record(7), nullptr);
    scenes.checkSceneShowOrHide(3, true);  // scene 2 stays the current one
    waitFor([&] { return scenes.getSceneBySceneId(3)->isShown(); });
    scenes.destorySceneBySceneId(3);
    EXPECT_TRUE(somebody->root()->shown());
    scenes.destoryAllScene();
}

TEST_F(ActorsTest, effectsOfBuffsCanBeHiddenAndShownAgain) {
    start();
    const auto data = record(1);
    const auto hero = addLoadedActor(data);
    FightPlayManager::updateBuff(1, 7, 0, 70);
    EXPECT_TRUE(hero->hasHangerEffect(PlayerEffect::BUFF_EFFECT, "ring"));
    EXPECT_TRUE(hero->isBuffStealth);
    const auto mark = [&] { return hero->root()->find("mark"); };
    waitFor([&] { return mark(); });
    play(0.1);
    EXPECT_TRUE(mark()->shown());
    hero->showHideEffect(PlayerEffect::BUFF_EFFECT, "", false);
    play(0.1);
    EXPECT_FALSE(mark()->shown());
    hero->showHideEffect(PlayerEffect::BUFF_EFFECT, "", true);
    hero->isFightCastRayStealth(true);
    play(0.1);
    EXPECT_FALSE(mark()->shown());

    // The buff continues when the hero leaves the screen, and its effect reappears together with him.
    camera.transform().euler({0, 180, 0});
    waitFor([&] { return !hero->avatar(); });
    EXPECT_FALSE(mark());
    EXPECT_EQ(data->buffDataList.size(), 1u);
    hero->isFightCastRayStealth(false);
    camera.transform().euler({0, 0, 0});
    waitFor([&] { return mark(); });
    FightPlayManager::updateBuff(1, 7, 1, 70);
    EXPECT_FALSE(hero->hasHangerEffect(PlayerEffect::BUFF_EFFECT, ""));
    EXPECT_FALSE(hero->isBuffStealth);
}

TEST_F(ActorsTest, theSelectedActorHasARingAtItsFeet) {
    start();
    const auto wolf = record(1), bear = record(2);
    wolf->kind = bear->kind = AnKind::MONSTER;
    const auto first = add(wolf), second = add(bear);
    PlayerData& player = PlayerData::getInstance();
    const auto hasSelectionRing = [](const auto& thing) {
        return thing->selected() && thing->hasHangerEffect(PlayerEffect::SELECTED_EFFECT, "target_1");
    };
    player.selectedId(1);
    EXPECT_TRUE(hasSelectionRing(first) && !hasSelectionRing(second));
    player.selectedId(2);
    EXPECT_TRUE(!first->selected() && hasSelectionRing(second));
    const auto next = add(bear);  // another actor with the same id
    player.selectedId(2);
    EXPECT_TRUE(hasSelectionRing(next));
    player.selectedId(0);
    EXPECT_FALSE(first->selected() || next->selected());
}

TEST_F(ActorsTest, anNpcShowsOnlyOneTaskSignOverItsHead) {
    start();
    const auto npc = things.addNpc(1, record(1));
    for (const std::int32_t sign : {1, 2}) npc->taskEffect(sign);
    EXPECT_TRUE(npc->hasHangerEffect(PlayerEffect::NPC_TASK_HEAD_EFFECT, "npc_task_doing"));
    EXPECT_FALSE(npc->hasHangerEffect(PlayerEffect::NPC_TASK_HEAD_EFFECT, "npc_task_accept"));
    npc->taskEffect(0);
    EXPECT_FALSE(npc->hasHangerEffect(PlayerEffect::NPC_TASK_HEAD_EFFECT, ""));
}

TEST_F(ActorsTest, playersCanBeClickedWhileASettingHidesTheirModels) {
    start("function c_isTargetSuit(id, isAuto) return id == '2' end");
    PlayerData& player = PlayerData::getInstance();
    player.setSettingValue(SettingDefine::SHIELD_FRIEND, 1);
    const auto data = record<UsData>(1);
    data->kind = AnKind::PLAYER;
    const auto friendlyPlayer = things.addUser(1, data);
    play(0.1);
    EXPECT_EQ(friendlyPlayer->loadState, ThingPlayer::none);
    EXPECT_EQ(things.onMouseDown(camera.worldToScreen({0, 1, 0})), friendlyPlayer);
    FightPlayManager::updateBuff(1, 7, 0, 70);
    EXPECT_FALSE(friendlyPlayer->hasHangerEffect(PlayerEffect::BUFF_EFFECT, "")) << "on nobody";
    camera.rendersShadows = false;
    const auto hasShadow = [&] {
        play(0.05);
        const auto shadow = friendlyPlayer->root()->find("shadowSp");
        return shadow && shadow->isLive();
    };
    EXPECT_FALSE(hasShadow());
    const auto enemy = record(2, {300, 0, 0});
    enemy->kind = AnKind::MONSTER;
    addLoadedActor(enemy);
    player.setSettingValue(SettingDefine::SHIELD_FRIEND, 0);
    waitFor([&] { return friendlyPlayer->loadState == ThingPlayer::ready; });
    EXPECT_TRUE(friendlyPlayer->hasHangerEffect(PlayerEffect::BUFF_EFFECT, "ring"));
    EXPECT_TRUE(hasShadow());
    player.setSettingValue(SettingDefine::SHIELD_FRIEND, 1);
    things.updateShieldState(1);
    EXPECT_FALSE(friendlyPlayer->avatar());
    EXPECT_FALSE(hasShadow());
}

TEST_F(ActorsTest, actorsHaveBlobShadowsWhileRealShadowsAreOff) {
    start();
    const auto role = make<RolePlayer>();
    role->data(record<UsData>(1));
    things.add(1, role);
    const auto monster = addLoadedActor(record(2));
    waitFor([&] { return role->loadState == ThingPlayer::ready; });
    const auto whichActorsHaveBlobShadows = [&] {
        play(0.05);
        std::vector<bool> have;
        for (const ThingPlayer* thing :
             {static_cast<ThingPlayer*>(role.get()), static_cast<ThingPlayer*>(monster.get())}) {
            const auto shadow = thing->root()->find("shadowSp");
            have.push_back(shadow && shadow->shown());
        }
        return have;
    };
    EXPECT_THAT(whichActorsHaveBlobShadows(), ElementsAre(false, false));
    DeviceQuality::setLightShadow(false);
    EXPECT_THAT(whichActorsHaveBlobShadows(), ElementsAre(true, true));
    monster->setPosPoint(0, 0, -2000);
    EXPECT_THAT(whichActorsHaveBlobShadows(), ElementsAre(true, false)) << "his model has gone";
    monster->setPosPoint(0, 0, 0);
    waitFor([&] { return monster->loadState == ThingPlayer::ready; });
    EXPECT_THAT(whichActorsHaveBlobShadows(), ElementsAre(true, true));
    DeviceQuality::setLightShadow(true);
    role->loadBodyComplete();
    role->setShadowState(true);
    EXPECT_THAT(whichActorsHaveBlobShadows(), ElementsAre(false, false));
}

TEST_F(ActorsTest, hiddenOrUnclickablePetsIgnoreClicks) {
    start();
    const auto data = record(1);
    data->kind = AnKind::PET;
    const auto pet = addLoadedActor(data);
    const auto clicked = [&] { return things.onMouseDown(camera.worldToScreen({0, 1, 0})); };
    EXPECT_EQ(clicked(), pet);
    PlayerData& player = PlayerData::getInstance();
    player.setSettingValue(SettingDefine::SHIELD_OTHER_PET, 1);
    play(0.1);
    EXPECT_FALSE(clicked());
    player.setSettingValue(SettingDefine::SHIELD_OTHER_PET, 0);
    waitFor([&] { return pet->loadState == ThingPlayer::ready; });
    EXPECT_EQ(clicked(), pet);
    const auto next = record(1);
    next->canBeClick(false);
    pet->data(next);
    EXPECT_FALSE(clicked());
}

TEST_F(ActorsTest, hiddenPetsGetNoNameWhenNamesAreSwitchedOn) {
    start(R"(
        local named = 0
        function hear(name) if name == "loadBodyComplete" then named = named + 1 end end
        function takeNamed() local count = named named = 0 return count end
    )");
    PlayerData& player = PlayerData::getInstance();
    player.setSettingValue(SettingDefine::SHIELD_OTHER_PET, 1);
    const auto pet = record(1);
    pet->kind = AnKind::PET;
    add(pet);
    const auto other = addLoadedActor(record(2));
    call("takeNamed");
    player.uiShowState = 1;
    things.updateNameState(1);
    EXPECT_EQ(call<int>("takeNamed"), 1);
    other->data(record(2));
    EXPECT_EQ(call<int>("takeNamed"), 1) << "his new record may have another name, or none";
}

TEST_F(ActorsTest, scriptsCanRemoveAnActorInAnyOfItsCallbacks) {
    start(R"(
        function leaveOn(event)
            function hear(name) if name == event then hear = nil ThingUtil.instance:removeThing(int64(1)) end end
        end
    )");
    for (const char* event : {"initData", "hideName", "loadBodyComplete", "clearRes", "dispose"}) {
        SCOPED_TRACE(event);
        call("leaveOn", event);
        const auto hero = add(record(1));
        waitFor([&] { return hero->isDisposed() || hero->loadState == ThingPlayer::ready; });
        hero->resetBodyUrl();
        hero->loadBody();  // loads the model once more
        play(0.5);
        things.removeThing(1);
        EXPECT_TRUE(hero->isDisposed());
        play(0.1);
        EXPECT_EQ(container.childCount(), 0u);
    }
    // An actor is removed when his parent object is destroyed.
    engine::SceneObject& stage = engine::SceneObject::make("stage");
    const auto actorOnStage = things.addAnimal(1, record(2), stage);
    waitFor([&] { return actorOnStage->loadState == ThingPlayer::ready; });
    stage.destroy();
    play(0.1);
    EXPECT_EQ(things.getThingById(2, 1), nullptr);
    loader.disposeAsset(true);
    EXPECT_FALSE(loader.hasResource("/model/hero.ab"));
}

TEST_F(ActorsTest, aModelReleasedByAScriptIsLoadedAgain) {
    start("function release(hero) hero:clearRes() return hero:getBodyUrl() end");
    const auto hero = add(record(1));
    waitFor([&] { return hero->loadState == ThingPlayer::ready; });
    EXPECT_EQ(call<std::string>("release", hero), "/model/hero.ab");
    EXPECT_FALSE(hero->avatar());
    waitFor([&] { return hero->loadState == ThingPlayer::ready; });
}

TEST_F(ActorsTest, aModelStillLoadsAfterAResetOfItsPath) {
    start();
    const auto hero = add(record(1));
    waitFor([&] { return hero->loadState == ThingPlayer::requested; });
    hero->resetBodyUrl();
    waitFor([&] { return hero->loadState == ThingPlayer::ready; });
}

/// During random events, callbacks of the scripts remove some of the actors.
TEST_F(ActorsTest, actorsAndFilesAreReleasedAfterRandomEvents) {
    start(R"(
        function hear(name, argument)
            if math.random(40) == 1 then ThingUtil.instance:removeThing(int64(math.random(1, 60))) end
        end
    )");
    std::mt19937 dice(7);
    const auto roll = [&](int sides) { return static_cast<int>(dice() % static_cast<unsigned>(sides)); };
    for (int step = 0; step < 3000; ++step) {
        const auto id = roll(60) + 1;
        const auto thing = std::dynamic_pointer_cast<AnimalPlayer>(things.getThingById(id, 1));
        if (!thing) {
            add(record(id, {roll(1000) - 500, 0, roll(2000) - 1500}));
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
    play(2);  // until the last damage number has disappeared
    EXPECT_EQ(container.childCount(), 0u);
    loader.disposeAsset(true);
    EXPECT_FALSE(loader.hasResource("/model/hero.ab"));
    EXPECT_FALSE(loader.hasResource("/hangers/mark.ab"));
}

}  // namespace
}  // namespace client
