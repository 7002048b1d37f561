#include "client/actor/ArriveActions.h"
#include "client/actor/RolePlayer.h"
#include "client/core/EventsDefine.h"
#include "client/core/MsgUtil.h"
#include "client/data/AnConst.h"
#include "client/data/AnKind.h"
#include "client/data/FightActionRecords.h"
#include "client/data/UsData.h"
#include "client/effect/TextTweenDelay.h"
#include "client/fight/AttackVO.h"
#include "client/fight/FightPlayManager.h"
#include "client/scene/WorldMapUtil.h"
#include "tests/client/actor/ActorsTest.h"

#include <fmt/format.h>
#include <glm/geometric.hpp>

#include <vector>

namespace client {
namespace {

using engine::make;
using engine::Vector3;
using testing::ElementsAre;
using testing::IsEmpty;

/// Records the actor's position at each arrival.
struct ArrivalRecorder : ArriveActionVo {
    std::vector<Vector3> positions;
    using ArriveActionVo::exce;
    void exce(AnimalPlayer& actor) override { positions.push_back(actor.currentPoint()); }
};

class FightersTest : public ActorsTest {
protected:
    /// The damage numbers of all hits since the last call, each as "NUMBER:TYPE".
    static std::vector<std::string> damageNumbersSinceLastCall() {
        std::vector<std::string> numbers;
        TextTweenDelay& textTweenDelay = TextTweenDelay::getInstance();
        for (const TextTweenData& number : textTweenDelay.waitingTexts())
            numbers.push_back(fmt::format("{}:{}", number.num, number.type));
        textTweenDelay.clear();
        return numbers;
    }
};

TEST_F(FightersTest, aStraightWalkContinuesUntilItsTargetOrANewWalk) {
    startActorScripts();
    const auto hero = addLoadedActor(makeRecord(1));
    const auto firstArrivals = make<ArrivalRecorder>(), secondArrivals = make<ArrivalRecorder>();
    hero->walking({{100, 0, 0}, {900, 0, 0}}, firstArrivals, AnConst::WALK, 0.5f);
    runFramesFor(0.2);
    EXPECT_EQ(hero->currentPoint(), Vector3(0)) << "the hero's position should change only when he arrives";
    hero->stopMove(true);
    runFramesFor(0.5);
    EXPECT_THAT(firstArrivals->positions, ElementsAre(Vector3(100, 0, 0)))
        << "stopMove() shouldn't end a straight walk";

    hero->walking({{200, 0, 0}}, firstArrivals, AnConst::WALK, 0.5f);
    runFramesFor(0.2);
    hero->walking({{300, 0, 0}}, secondArrivals, AnConst::WALK, 0.5f);
    runFramesFor(0.4);
    EXPECT_THAT(secondArrivals->positions, IsEmpty());
    runFramesFor(0.2);
    EXPECT_THAT(secondArrivals->positions, ElementsAre(Vector3(300, 0, 0)));
    EXPECT_EQ(firstArrivals->positions.size(), 1u);
    EXPECT_FALSE(hero->ac->isDoingAction(ActionControl::STATE_MOVE));

    hero->walking({{400, 0, 0}}, secondArrivals, AnConst::WALK, 0.5f);
    runFramesFor(0.2);
    hero->data(makeRecord(1));
    runFramesFor(0.5);
    EXPECT_EQ(secondArrivals->positions.size(), 2u) << "a new record with the same id shouldn't end the walk";

    hero->walking({{500, 0, 0}}, secondArrivals, AnConst::WALK, 0.5f);
    runFramesFor(0.2);
    hero->data(makeRecord(2, {50, 0, 0}));
    runFramesFor(0.5);
    EXPECT_EQ(hero->currentPoint(), Vector3(50, 0, 0))
        << "a record with another id should move the hero to its position";
    EXPECT_EQ(hero->curAction(), AnConst::STAND);

    hero->walking({}, secondArrivals, AnConst::WALK, 0.5f);
    hero->walking({{400, 0, 0}}, secondArrivals, AnConst::WALK, 0.5f);
    hero->dispose();
    runFramesFor(1);
    EXPECT_EQ(secondArrivals->positions.size(), 2u);
}

TEST_F(FightersTest, anActorFollowsItsPathAtItsOwnSpeed) {
    startActorScripts();
    const auto data = makeRecord(1);
    data->spd = 1000;
    const auto hero = addLoadedActor(data);
    const auto arrivals = make<ArrivalRecorder>();
    const auto startWalk = [&](float range) {
        hero->setPosPoint(0, 0, 0);
        arrivals->range = range;
        hero->walking({{0, 0, 0}}, arrivals, AnConst::STAND, 0.001f);
        runFramesFor(0.05);
        arrivals->positions.clear();
        hero->ac->setActionState(ActionControl::STATE_MOVE, {});
        hero->walkingPath = {{500, 0, 0}, {500, 30, 500}};
    };
    startWalk(0);
    runFramesFor(0.25);
    EXPECT_NEAR(hero->currentPoint().x, 250, 60);
    runFramesFor(1);
    EXPECT_EQ(hero->currentPoint(), Vector3(500, 30, 500));
    EXPECT_FALSE(hero->ac->isDoingAction(ActionControl::STATE_MOVE));

    startWalk(0);
    runFramesFor(0.1);
    hero->walking({{0, 0, 100}}, arrivals, AnConst::WALK, 0.2f);
    runFramesFor(0.5);
    EXPECT_THAT(arrivals->positions, ElementsAre(Vector3(0, 0, 100)))
        << "a new walk should replace the hero's old path";

    hero->walking({{0, 0, 0}}, nullptr, AnConst::WALK, 0.2f);
    hero->ac->setActionState(ActionControl::STATE_MOVE, {});
    hero->walkingPath = {{0, 0, 200}};
    hero->arriveTarget();
    runFramesFor(0.5);
    EXPECT_EQ(hero->currentPoint(), Vector3(0, 0, 200))
        << "the hero should follow a path that he gets as he arrives";

    startWalk(0);
    runFramesFor(0.1);
    EXPECT_EQ(hero->curAction(), AnConst::WALK);
    hero->stopMove(true);
    EXPECT_EQ(hero->curAction(), AnConst::WALK)
        << "the walk animation should continue for a moment after stopMove()";
    runFramesFor(0.05);
    EXPECT_EQ(hero->curAction(), AnConst::STAND) << "a stopped hero shouldn't walk on the spot";

    startWalk(0);
    runFramesFor(0.1);
    hero->loadBodyComplete();
    EXPECT_EQ(hero->curAction(), AnConst::WALK) << "a newly loaded model should continue the walk animation";
    hero->stopMove(true);
    runFramesFor(0.05);
    EXPECT_EQ(hero->curAction(), AnConst::STAND);
}

TEST_F(FightersTest, anActorMovedByScriptsDuringAWalkStillArrives) {
    startActorScripts();
    const auto data = makeRecord(5);
    data->spd = 1000;
    const auto hero = addLoadedActor(data);
    const auto arrivals = make<ArrivalRecorder>();
    const Vector3 target{900, 0, 0};
    hero->walking({target}, arrivals, AnConst::WALK, 0.5f);
    for (int i = 0; i < 60; ++i, runFramesFor(0.01)) hero->setPosPoint(hero->currentPoint().x, 5, 0);
    EXPECT_THAT(arrivals->positions, ElementsAre(target))
        << "a script that sets the hero's height shouldn't stop his walk";

    hero->ac->setActionState(ActionControl::STATE_MOVE, {});
    hero->walkingPath = {{500, 0, 0}};
    runFramesFor(0.2);
    hero->setPosPoint(100, 0, 0);
    runFramesFor(0.2);
    EXPECT_NEAR(hero->currentPoint().x, 300, 60)
        << "the hero should continue his path from where the script has put him";
    runFramesFor(1);
    EXPECT_EQ(hero->currentPoint().x, 500);
    EXPECT_EQ(hero->curAction(), AnConst::STAND);
}

TEST_F(FightersTest, thePositionOfThePlayersCharacterIsReportedToScripts) {
    startActorScripts(R"(
        local told = {}
        function setMyPos(x) told[#told + 1] = x end
        function takeTold() local all = table.concat(told, " ") told = {} return all end
    )");
    const auto role = make<RolePlayer>();
    const auto data = makeRecord<UsData>(5);
    data->spd = 1000;
    role->data(data);
    things.add(1, role);
    runFramesFor(1);
    EXPECT_EQ(call<std::string>("takeTold"), "0");
    role->walking({{300, 0, 0}}, nullptr, AnConst::WALK, 0.5f);
    runFramesFor(2);
    EXPECT_EQ(call<std::string>("takeTold"), "300");
    role->ac->setActionState(ActionControl::STATE_MOVE, {});
    role->walkingPath = {{500, 0, 0}};
    runFramesFor(2);
    EXPECT_THAT(call<std::string>("takeTold"), testing::EndsWith(" 500"));
    role->setPosPoint(600, 0, 0);
    role->setPosPoint(700, 0, 0);
    EXPECT_EQ(call<std::string>("takeTold"), "600")
        << "the position should be reported at most twice a second";
    runFramesFor(2);
    EXPECT_EQ(call<std::string>("takeTold"), "700");
    MsgUtil::callFunc(EventNames::RECONNECT_SUCCESS);
    runFramesFor(1);
    EXPECT_EQ(call<std::string>("takeTold"), "700")
        << "the position should be reported again after a reconnect";
    MsgUtil::removeAllEventListener();
}

TEST_F(FightersTest, aWalkingActorDoesntMoveWhileTheGameIsPaused) {
    startActorScripts();
    const auto data = makeRecord(1);
    data->spd = 100;
    const auto hero = addLoadedActor(data);
    hero->ac->setActionState(ActionControl::STATE_MOVE, {});
    hero->walkingPath = {{5000, 0, 0}};
    runFramesFor(0.2);
    const float xBeforePause = hero->currentPoint().x;
    clock.timeScale(0);
    runFramesFor(10);
    clock.timeScale(1);
    runFramesFor(0.1);
    EXPECT_NEAR(hero->currentPoint().x, xBeforePause, 30);
}

TEST_F(FightersTest, anActorThatIsThrownIntoTheAirLandsAgain) {
    startActorScripts();
    const auto hero = addLoadedActor(makeRecord(1));
    std::vector<int> playedActions;
    const auto height = [&] { return hero->avatar()->transform().localPosition().y; };
    const auto recordActions = [&](double seconds) {
        for (double passed = 0; passed < seconds; passed += 0.05) {
            runFrame(0.05);
            const int action = hero->curAction();
            // STAND is left out: the hero stands for a moment when an animation is shorter than his flight.
            if (action != AnConst::STAND && (playedActions.empty() || playedActions.back() != action))
                playedActions.push_back(action);
        }
    };
    hero->doDiaup(0.5f, 0.5f, 9, 9, 2, true);
    recordActions(0.4);
    EXPECT_GT(height(), 1.5f);
    recordActions(0.3);
    EXPECT_EQ(hero->diaupState(), ThingPlayer::falling);
    hero->doDiaup(0.5f, 0.5f, 9, 9, 2, true);
    EXPECT_EQ(hero->diaupState(), ThingPlayer::rising);
    recordActions(1.2);
    EXPECT_EQ(height(), 0);
    EXPECT_EQ(hero->diaupState(), ThingPlayer::standing);
    EXPECT_THAT(playedActions, ElementsAre(21, 22, 21, 22, 23));

    hero->doDiaup();
    hero->clearRes();
    EXPECT_EQ(hero->diaupState(), ThingPlayer::standing)
        << "a hero without a model shouldn't stay in the air";
    hero->doDiaup();
    EXPECT_EQ(hero->diaupState(), ThingPlayer::standing);
}

TEST_F(FightersTest, damageReducesTheShieldBeforeTheHealth) {
    startActorScripts();
    const auto data = makeRecord(1);
    const auto hero = addActor(data);
    struct Case {
        std::int32_t type;
        std::int64_t value, changeHp, shieldBefore, hpAfter, shieldAfter;
        std::vector<std::string> damageNumbers;
    };
    for (const Case& hit : std::initializer_list<Case>{
             {1004, 500, -1, 200, 700, 0, {"200:7", "300:0"}},
             {1004, 100, -1, 100, 1000, 0, {"100:7"}},
             {1004, 5000, -1, 0, 0, 0, {"5000:0"}},
             {1006, 0, 300, 0, 1000, 300, {}},
             {1026, 0, 50, 20, 1000, 70, {}},
             {1003, 10, -1, 0, 1000, 0, {"10:3"}},
         }) {
        data->hp = 1000;
        data->shieldHp = hit.shieldBefore;
        hero->fightUpdate(hit.type, hit.value, 0, hit.changeHp);
        EXPECT_EQ(data->hp, hit.hpAfter) << hit.type;
        EXPECT_EQ(data->shieldHp, hit.shieldAfter) << hit.type;
        EXPECT_EQ(damageNumbersSinceLastCall(), hit.damageNumbers) << hit.type;
    }
    const auto criticalHit = make<FightHurtVo>();
    criticalHit->Type = 1;
    criticalHit->HurtValue = criticalHit->HPChange = 100;
    data->hp = 1000;
    EXPECT_EQ(hero->fightUpdate(*criticalHit), 0);
    EXPECT_EQ(hero->fightUpdate(*criticalHit), 0.2f)
        << "the second damage number should appear later than the first";
    EXPECT_THAT(damageNumbersSinceLastCall(), ElementsAre("100:1", "100:1"));
    EXPECT_EQ(data->hp, 800);
}

TEST_F(FightersTest, deadActorsVanishAfterAWhileUnlessTheyAreRevived) {
    startActorScripts("tables.tb_buff[8] = {show_action = 9}");
    FightPlayManager::instance().isInFight = true;
    const auto data = makeRecord(1);
    data->aniSpeed = 2;
    data->isFightData = true;
    data->isShowHpBar(true);
    const auto hero = addLoadedActor(data);
    const engine::Handle<engine::SceneObject> head = engine::SceneObject::make("head");
    for (const char* part : {"headRoot", "headContainer"}) hero->playerLuaTable().set(part, head);
    const auto kill = [&] { hero->fightUpdate(1004, 1000, 0, -1); };
    kill();
    EXPECT_EQ(hero->curAction(), AnConst::DEATH);
    EXPECT_FLOAT_EQ(hero->removeDeadActTime(), 1.5f);
    hero->setAniSpeed(3);
    EXPECT_FLOAT_EQ(hero->removeDeadActTime(), 1);
    hero->forceUpdate(AnConst::WALK);
    hero->showInjuryAction();
    const auto poseBuff = make<BuffVo>(1);
    poseBuff->buffId(8);
    hero->playOneBuff(poseBuff);
    EXPECT_EQ(hero->curAction(), AnConst::DEATH) << "the dead neither walk nor flinch";
    hero->removeOneBuff(8, 1);
    runFramesFor(0.9);
    EXPECT_TRUE(hero->root()->shown());
    runFramesFor(0.2);
    EXPECT_FALSE(hero->root()->shown());
    EXPECT_EQ(hero->removeDeadActTime(), 0);
    things.showScenePlayer(1);
    EXPECT_FALSE(hero->root()->shown())
        << "a vanished dead hero should stay hidden when his scene is shown again";

    hero->fightUpdate(1005, 400, 0, -1);
    EXPECT_TRUE(hero->root()->shown());
    EXPECT_EQ(hero->curAction(), AnConst::STAND);
    kill();
    runFramesFor(0.5);
    hero->fightUpdate(1005, 400, 0, -1);
    hero->playOneBuff(poseBuff);
    EXPECT_EQ(hero->curAction(), AnConst::DEATH)
        << "a revived hero should finish his fall before he takes another pose";
    runFramesFor(0.7);
    EXPECT_EQ(animatorActionOf(*hero), 9) << "the revived hero should take the pose of his buff";
    EXPECT_TRUE(hero->root()->shown());
    EXPECT_TRUE(head->shown());
    runFramesFor(1.1);
    EXPECT_FALSE(head->shown()) << "during a fight, the health bar should disappear after a second";

    Scene3DManager::instance().curShowSceneId(2);
    hero->relive();
    runFramesFor(1.1);
    EXPECT_TRUE(head->shown()) << "the health bar of a hero outside the fight's scene should stay visible";
}

TEST_F(FightersTest, aDeadActorThatGetsANewRecordIsAliveAgain) {
    startActorScripts();
    const auto wolf = addLoadedActor(makeRecord(1));
    for (const double secondsSinceDeath : {1, 4}) {
        wolf->fightUpdate(1004, 1000, 0, -1);
        runFramesFor(secondsSinceDeath);
        const auto nextRecord = makeRecord(wolf->data()->roleId + 1, {300, 0, 0});
        nextRecord->isFightData = true;
        nextRecord->orginPos({500, 0, 0});
        nextRecord->defaultAction = 9;
        wolf->data(nextRecord);
        runFramesFor(3);
        EXPECT_TRUE(wolf->root()->shown());
        EXPECT_EQ(wolf->currentPoint(), Vector3(300, 0, 0))
            << "the wolf should stand where its new record says";
        EXPECT_EQ(wolf->curAction(), 9);
    }
    wolf->fightUpdate(1004, 1000, 0, -1);
    runFramesFor(4);
    const auto deadRecord = makeRecord(wolf->data()->roleId + 1);
    deadRecord->hp = 0;
    wolf->data(deadRecord);
    EXPECT_TRUE(wolf->root()->shown())
        << "an actor whose new record is dead should be visible while it falls";
}

TEST_F(FightersTest, thePlayersCharacterIsVisibleAgainAfterItsRevival) {
    startActorScripts("function hasAnimator(thing) return thing.animationControl ~= nil end");
    GlobalVar::roleId = 5;
    const auto data = makeRecord<UsData>(5);
    const auto role = make<RolePlayer>();
    role->data(data);
    things.add(1, role);
    waitFor([&] { return role->loadState == ThingPlayer::ready; });
    role->fightUpdate(1004, 1000, 0, -1);
    runFramesFor(4);
    EXPECT_FALSE(role->root()->shown());
    data->hp = 1000;
    role->revive();
    waitFor([&] { return role->loadState == ThingPlayer::ready; });
    EXPECT_TRUE(role->root()->shown());
    EXPECT_TRUE(call<bool>("hasAnimator", role));
    EXPECT_EQ(role->curAction(), AnConst::STAND);
    MsgUtil::removeAllEventListener();
}

TEST_F(FightersTest, aSecondHitRestartsTheHitAnimation) {
    startActorScripts();
    const auto hero = addLoadedActor(makeRecord(1));
    hero->showInjuryAction();
    EXPECT_EQ(hero->curAction(), AnConst::HIT);
    hero->showInjuryAction();
    EXPECT_EQ(hero->curAction(), AnConst::STAND);
    runFramesFor(0.15);
    EXPECT_EQ(hero->curAction(), AnConst::HIT);
    runFramesFor(0.6);
    EXPECT_EQ(hero->curAction(), AnConst::STAND);

    hero->showInjuryAction();
    hero->showInjuryAction();
    hero->anData()->hp = 0;
    hero->checkDead(false);
    runFramesFor(0.15);
    EXPECT_EQ(hero->curAction(), AnConst::DEATH)
        << "a dead hero should play the death animation, not the hit animation";
}

TEST_F(FightersTest, anActorBlownIntoTheAirCanMoveAgainAfterLanding) {
    startActorScripts();
    const auto hero = addLoadedActor(makeRecord(1));
    hero->blowFly(0.3f, -1, 1);
    EXPECT_TRUE(hero->ac->getCanDoAction(ActionState::CAN_MOVE))
        << "such a short flight shouldn't forbid movement";
    hero->blowFly(1, -1, 1);
    EXPECT_FALSE(hero->ac->getCanDoAction(ActionState::CAN_MOVE));
    runFramesFor(0.5);
    hero->blowFly(1, -1, 1);
    runFramesFor(0.8);
    EXPECT_GT(hero->avatar()->transform().localPosition().y, 0.5f);
    runFramesFor(0.4);
    EXPECT_EQ(hero->avatar()->transform().localPosition().y, 0);
    EXPECT_TRUE(hero->ac->getCanDoAction(ActionState::CAN_MOVE));
}

TEST_F(FightersTest, anActorsStateCanForbidMovementForALimitedTime) {
    startActorScripts();
    const auto data = makeRecord(1);
    const auto hero = addActor(data);
    hero->ac->setActionState(ActionControl::STATE_RUSH, {.canMove = false}, 0.5f);
    EXPECT_FALSE(hero->ac->getCanDoAction(ActionState::CAN_MOVE));
    EXPECT_TRUE(hero->ac->getCanDoAction(ActionState::CAN_FIGHT));
    runFramesFor(0.6);
    EXPECT_TRUE(hero->ac->getCanDoAction(ActionState::CAN_MOVE));
    EXPECT_TRUE(hero->ac->isDoingAction(ActionControl::STATE_RUSH));
    for (const std::int32_t slot : {-1, 16}) EXPECT_THROW(hero->ac->disableActionState(slot), engine::Error);
    data->hp = 0;
    EXPECT_FALSE(hero->ac->getCanDoAction(ActionState::CAN_MOVE));
}

TEST_F(FightersTest, scriptsSendThePlayersCharacterToTalkToAnNpc) {
    startActorScripts(R"(
        DataCenter = {moveTest = true}
        did = ""
        function addLuaWindow()
            MsgUtil.addEventListener(EventsDefine.PLAYER_TEST_MOVE, DataCenter, function(_, move)
                did = did .. "to " .. move.pointArr[0].x .. " "
            end)
            MsgUtil.addEventListener("SHOW_NPC_TALK", DataCenter, function(_, who) did = did .. "talk " .. who .. " " end)
        end
        function c_clearExcutingTaskId() end
        function begin(role)
            me = role
            assert(role.data.sceneCreater and not role.animationControl)
            local npc = AnData()
            npc.roleId, npc.hp, npc.maxHp, npc.kind, npc.px = int64 "1001", int64(1), int64(1), 7, 10
            friend = ThingUtil.instance:addNpc(1, npc)
        end
        function go()
            local talk = WorldMapUtil.genArriveActionVo {type = 7, npcId = 1001, next = {type = 1, npcId = "1001"}}
            talk:exce(me)
            return did
        end
        function fail(action) return pcall(WorldMapUtil.genArriveActionVo, action) end
        endless = {type = 6}
        endless.next = endless
        function checkActions()
            assert(WorldMapUtil.genArriveActionVo {type = 2} == nil)
            for _, bad in ipairs {{type = 1}, {type = "a"}, {}, {type = 6, next = 5}, endless} do assert(not fail(bad)) end
        end
    )");
    call("checkActions");
    Scene3DManager::instance().OpenSceneBySceneId(
        1, [](std::int32_t) {}, false, 0);
    GlobalVar::roleId = 5;
    const auto data = makeRecord<UsData>(5);
    const auto role = make<RolePlayer>();
    role->data(data);
    things.add(1, role);
    call("begin", role);
    EXPECT_EQ(call<std::string>("go"), "to 10 ");

    // During a fight the role can't move. It sets off as soon as the fight is over.
    role->ac->setActionState(ActionControl::STATE_FIGHT, {.canMove = false});
    EXPECT_EQ(call<std::string>("go"), "to 10 ");
    role->ac->disableActionState(ActionControl::STATE_FIGHT);
    runFramesFor(0.1);
    // If moveTest is false, the client's C++ code moves the role, and not the scripts. The role is near
    // enough to the NPC to talk at once.
    luaManager.getTable("DataCenter").set("moveTest", false);
    EXPECT_EQ(call<std::string>("go"), "to 10 to 10 talk 1001 ");
    MsgUtil::removeAllEventListener();
}

TEST_F(FightersTest, thePlayersCharacterWalksToItsLatestTarget) {
    startActorScripts("DataCenter = {moveTest = true}");
    Scene3DManager::instance().OpenSceneBySceneId(
        1, [](std::int32_t) {}, false, 0);
    std::vector<float> requestedTargets;
    MsgUtil::addEventListener(EventsDefine::PLAYER_TEST_MOVE, [&](const engine::Value& move) {
        requestedTargets.push_back(move.asShared<BlockPlayerMove>()->pointArr[0].x);
    });
    const auto role = make<RolePlayer>();
    role->data(makeRecord<UsData>(5));
    things.add(1, role);
    role->ac->setActionState(ActionControl::STATE_FIGHT, {.canMove = false});
    role->moveTo(Vector3(100, 0, 0), nullptr);
    role->ac->disableActionState(ActionControl::STATE_FIGHT);
    role->moveTo(Vector3(200, 0, 0), nullptr);
    runFramesFor(0.1);
    EXPECT_THAT(requestedTargets, ElementsAre(200));
    role->ac->setActionState(ActionControl::STATE_FIGHT, {.canMove = false});
    role->moveTo(Vector3(300, 0, 0), nullptr);
    role->stopMove(true);
    role->ac->disableActionState(ActionControl::STATE_FIGHT);
    runFramesFor(0.1);
    EXPECT_THAT(requestedTargets, ElementsAre(200)) << "a stopped role shouldn't walk to its waiting target";
    role->ac->setActionState(ActionControl::STATE_MOVE, {});
    role->walkingPath = {{20, 0, 0}};
    role->ac->setActionState(ActionControl::STATE_FIGHT, {.canMove = false});
    role->moveTo(Vector3(300, 0, 0), nullptr);
    runFramesFor(1);
    role->ac->disableActionState(ActionControl::STATE_FIGHT);
    runFramesFor(0.1);
    EXPECT_THAT(requestedTargets, ElementsAre(200, 300))
        << "the role should walk to its waiting target after the fight";

    role->ac->setActionState(ActionControl::STATE_MOVE, {});
    role->walkingPath = {{2000, 0, 0}};
    runFramesFor(0.2);
    role->walking({{-500, 0, 0}}, nullptr, AnConst::WALK, 0.5f);
    MsgUtil::callFunc(EventNames::PLAYER_STOP_WALK);
    runFramesFor(1);
    EXPECT_EQ(role->currentPoint().x, -500) << "the role shouldn't return to its old path";
    MsgUtil::removeAllEventListener();
}

}  // namespace
}  // namespace client
