#include "client/camera/CameraControl.h"
#include "client/data/AnConst.h"
#include "client/fight/FightRecordPlayer.h"
#include "tests/client/fight/FightsTest.h"

#include <cmath>
#include <limits>

namespace client {
namespace {

using engine::Vector3;
using testing::ElementsAre;

using FightPlayManagerTest = FightsTest;

TEST_F(FightPlayManagerTest, aPauseStopsAllSkillsOfTheFight) {
    startWithSkills("{skillPlayTime = 60}");
    const auto olderSkill = makeSkill(1);
    fightManager.playAction(olderSkill);
    runFramesFor(0.3);
    const auto newerSkill = engine::make<AttackVO>();
    newerSkill->sceneId = 1;
    newerSkill->attackerId(3);
    newerSkill->skillId(1);
    fightManager.playAction(newerSkill);
    fightManager.updateGamePause(true);
    fightManager.updateGamePause(true);
    const auto lateSkill = engine::make<AttackVO>();
    lateSkill->sceneId = 1;
    lateSkill->attackerId(4);
    lateSkill->skillId(1);
    fightManager.playAction(lateSkill);
    runFramesFor(5);
    EXPECT_EQ(lostHealth(2), 0);
    fightManager.updateGamePause(false);
    EXPECT_NEAR(measureSecondsUntil([&] { return lostHealth(2) > 0; }), 0.4, 0.05);
    EXPECT_LT(measureSecondsUntil([&] {
                  return olderSkill->isDisposed() && newerSkill->isDisposed() && lateSkill->isDisposed();
              }),
              3);

    const auto heroSkill = makeSkill(1);
    const auto monsterSkill = makeSkill(1, {{1, 0, 1}});
    monsterSkill->attackPlayer(unit(3));
    for (const auto& skill : {heroSkill, monsterSkill}) fightManager.playAction(skill);
    fightManager.updateGamePause(true);
    fightManager.exitFight();
    EXPECT_TRUE(heroSkill->isDisposed() && monsterSkill->isDisposed());
    EXPECT_EQ(clock.timeScale(), 1) << "leaving the fight must end the pause";
    EXPECT_FALSE(fightManager.curAttackVo());
}

TEST_F(FightPlayManagerTest, actorsUseTheFightSpeedAndInvalidSpeedsAreIgnored) {
    startWithSkills("{}");
    fightManager.setFightPlaySpeed(2);
    EXPECT_EQ(unitData(1).aniSpeed, 2);
    for (const float speed : {0.0f, -1.0f, std::numeric_limits<float>::quiet_NaN()}) {
        fightManager.setFightPlaySpeed(speed);
        EXPECT_EQ(fightManager.curShowFightPlaySpeed(), 2);
    }
}

TEST_F(FightPlayManagerTest, hiddenActorsReappearUnlessTheyDiedMeanwhile) {
    startWithSkills("{}");
    const auto isShown = [&](std::int64_t id) { return unit(id)->root()->shown(); };
    const auto targetHurt = engine::make<FightHurtVo>();
    targetHurt->Target = 2;
    const FightPlayManager::HurtListPointer hurts =
        std::make_shared<FightHurtListVo::HurtList>(1, targetHurt);

    fightManager.hideAllUnitExceptSelf(unit(1), hurts);
    EXPECT_TRUE(isShown(1) && isShown(2) && !isShown(3) && !isShown(4));
    fightManager.hideAllUnitExceptSelf(unit(1), nullptr);
    EXPECT_TRUE(isShown(1) && !isShown(2) && !isShown(3) && !isShown(4));
    unitData(2).hp = unitData(3).hp = 0;
    fightManager.hideOtherTargetUnits(unit(1), hurts);
    EXPECT_TRUE(isShown(1) && isShown(2) && !isShown(3) && !isShown(4))
        << "a target must stay visible when it dies";
    fightManager.revertHideUnit();
    EXPECT_TRUE(isShown(2) && !isShown(3) && isShown(4));
    unitData(3).hp = 10;
    unit(3)->relive();
    EXPECT_TRUE(isShown(3));
}

TEST_F(FightPlayManagerTest, scriptsCanHurtAndHealActorsAndPlayTheirEntrance) {
    startWithSkills("{}", R"(
        local fights = setmetatable({}, {__index = function(_, name)
            return function(_, ...) return FightPlayManager.instance[name](FightPlayManager.instance, ...) end
        end})
        function hurt(value)
            local hit = FightHurtVo()
            hit.Target, hit.HurtValue, hit.HPChange = 2, value, value
            fights:playHurtVo(hit)
            hit.Target = 99
            fights:playHurtVo(hit)
        end
        function heal(id, value) return fights:playAction(id, 1003, value, 0, -1) end
        function enter(id)
            fights:playEnterAction(id, "mark", {name = "gate"}, function(self) entered = self.name end)
            fights:playEnterAction(99, nil, {}, nil)
        end
        function whoEntered()
            local name = entered
            entered = nil
            return name
        end
        function playSkill(skill) return fights:playAction(skill) and FightPlayManager.instance.curAttackVo == skill end
        function pause(on) fights:updateGamePause(on) end
    )");
    call("hurt", 300);
    EXPECT_EQ(lostHealth(2), 300);
    EXPECT_TRUE(call<bool>("heal", 2, 100));
    EXPECT_FALSE(call<bool>("heal", 99, 100));
    EXPECT_EQ(lostHealth(2), 200);
    EXPECT_TRUE(call<bool>("playSkill", makeSkill(1)));
    EXPECT_FALSE(call<bool>("playSkill", std::shared_ptr<AttackVO>()));
    call("enter", 3);
    EXPECT_EQ(unit(3)->curAction(), AnConst::DEBUT);
    EXPECT_EQ(call<std::string>("whoEntered"), "");
    unit(3)->actionEnd();
    EXPECT_EQ(call<std::string>("whoEntered"), "gate");
    call("enter", 3);
    unit(3)->forceUpdate(AnConst::HIT, true, 1);
    runFramesFor(0.05);
    EXPECT_EQ(call<std::string>("whoEntered"), "gate") << "a hit must end the entrance";
    addActor(makeRecord(5));
    call("enter", 5);
    EXPECT_EQ(call<std::string>("whoEntered"), "gate")
        << "the entrance must end at once while the model is still loading";
    runFramesFor(0.5);
    call("enter", 4);
    EXPECT_EQ(call<std::string>("whoEntered"), "gate")
        << "the entrance must end at once if the model has no such action";
}

TEST_F(FightPlayManagerTest, leavingTheGameEndsTheFight) {
    startWithSkills("{is_ultra = 1}");
    fightManager.isInFight = true;
    fightManager.setIsCartoon(true);
    fightManager.setFightViewType(1, 1);
    const auto skill = makeSkill(1);
    fightManager.playAction(skill);
    runFramesFor(0.6);
    fightManager.updateGamePause(true);
    fightManager.resetAtLogout();
    EXPECT_TRUE(skill->isDisposed());
    EXPECT_FALSE(fightManager.isInFight || fightManager.isCartoon() || GlobalVar::isMovingCam);
    EXPECT_EQ(fightManager.fightViewType(), 0);
    EXPECT_EQ(clock.timeScale(), 1);
}

TEST_F(FightPlayManagerTest, leavingTheGameDisablesTheRotationOfTheCamera) {
    startWithSkills("{}");
    const auto isCameraResetIconShown = std::make_shared<bool>();
    MsgUtil::addEventListener("MsgUtil_showResetCamIcon",
                              [isCameraResetIconShown](const engine::Value& isShown) {
                                  *isCameraResetIconShown = isShown == engine::Value(true);
                              });
    CameraControl& rig = *CameraControl::Instance();
    const auto angleAfterDrag = [&] {
        camRoot.transform().localEuler({});
        rig.SetRotation(-100, 0);
        return std::lround(camRoot.transform().localEuler().y);
    };
    rig.SetCanRotation(true);
    rig.setCamRotLimitType(2);
    EXPECT_EQ(angleAfterDrag(), 10);
    EXPECT_TRUE(*isCameraResetIconShown);
    fightManager.resetAtLogout();
    EXPECT_FALSE(*isCameraResetIconShown) << "leaving the game must hide the icon that resets the camera";
    EXPECT_EQ(angleAfterDrag(), 0) << "drags must not turn the camera after the player has left the game";
    rig.SetCanRotation(true);
    rig.setCustomCamRotLimit(1, -5, 5);
    EXPECT_EQ(angleAfterDrag(), 10) << "leaving the game must restore the default rotation limits";
}

class FightRecordPlayerTest : public FightsTest {
protected:
    FightRecordPlayerTest() {
        for (const char* event : {"FIGHTPLAY_PLAY_SCENELOADED", "FIGHTPLAY_PLAY_COMPLETE"})
            MsgUtil::addEventListener(
                event, [this, event](const engine::Value&) { events += event + std::string(" "); });
    }
    ~FightRecordPlayerTest() override { Scene3DManager::instance().destoryAllScene(); }

    void startWithScene(bool hasScene = true) {
        if (hasScene)
            storeResource("/maps/10104/" + UrlManager::fixFileSuffix("10104"),
                          makeTestBundle({{"arena", "scene", R"({"objects": [{"name": "scene"}]})"}}));
        Scene3DCreater::MIN_TIME = 0;
        startActorScripts(R"(
            tables.tb_scene[10104] = {scene = "arena", defaultLookPos = {100, 0, 300}, default_pan_angle = 30}
            function make() player = FightRecordPlayer(nil) return player end
            function slowDown() player.playSpeed, player.playSpeed = 0.5, 0 end
        )");
    }
    std::shared_ptr<FightRecordPlayer> makeRecordPlayer() {
        return call<std::shared_ptr<FightRecordPlayer>>("make");
    }
    static constexpr const char* sceneLoadedEvent = "FIGHTPLAY_PLAY_SCENELOADED ";
    std::string events;
};

TEST_F(FightRecordPlayerTest, aRecordedFightLoadsItsSceneOnceAndCanRepeat) {
    startWithScene();
    const auto player = makeRecordPlayer();
    player->loopTime = 2;
    waitFor([&] { return !events.empty(); });
    runFramesFor(0.5);
    EXPECT_EQ(events, sceneLoadedEvent);
    EXPECT_EQ(player->root()->transform().localPosition(), Vector3(1, 0, 3));
    EXPECT_NEAR(player->root()->transform().localEuler().y, 30, 0.01f);
    player->hide();
    EXPECT_EQ(player->root()->transform().position().x, -10000);

    const auto data = makeRecord(8);
    data->scene_id = player->showSceneId();
    const auto fighter = things.addAnimal(player->showSceneId(), data, player->root());
    player->endRemoveTime = player->rotationControllTime = 4;
    player->roundControllTime = 4;
    player->playSpeed(2);
    player->playSpeed(2);
    EXPECT_EQ(player->endRemoveTime, 2);
    EXPECT_EQ(data->aniSpeed, 2);
    call("slowDown");
    EXPECT_EQ(player->endRemoveTime, 8);
    EXPECT_EQ(player->rotationControllTime, 8);
    EXPECT_EQ(player->roundControllTime, 4);
    player->playSpeed(2);
    clock.timeScale(0);
    runFramesFor(5);
    clock.timeScale(1);
    runFramesFor(1.8);
    EXPECT_NEAR(player->endRemoveTime, 0.2, 0.06) << "the remaining time must not decrease during a pause";
    runFramesFor(0.3);
    EXPECT_EQ(events, sceneLoadedEvent) << "the recorded fight must repeat before it ends";
    player->endRemoveTime = 0.1f;
    runFramesFor(0.2);
    EXPECT_EQ(events, sceneLoadedEvent + std::string("FIGHTPLAY_PLAY_COMPLETE "));
    EXPECT_TRUE(fighter->isDisposed());
    player->dispose();
    runFramesFor(0.2);
    EXPECT_EQ(events, sceneLoadedEvent + std::string("FIGHTPLAY_PLAY_COMPLETE "));
}

TEST_F(FightRecordPlayerTest, aRecordedFightEndsIfItsSceneIsMissing) {
    startWithScene(false);
    UrlManager::serverResourcesPath = "http://127.0.0.1:1";  // no server answers there
    const auto player = makeRecordPlayer();
    waitFor([&] { return !events.empty(); });
    EXPECT_EQ(events, "FIGHTPLAY_PLAY_COMPLETE ");
    EXPECT_THAT(loggedText, testing::HasSubstr("fight scene init fail,check scene resource please"));
}

TEST_F(FightRecordPlayerTest, leavingTheGameEndsARecordedFight) {
    startWithScene();
    const auto player = makeRecordPlayer();
    player->endRemoveTime = 0.1f;
    waitFor([&] { return !events.empty(); });
    MsgUtil::callFunc("RESET_ISRETURNLOGIN");
    const auto expectedEvents = sceneLoadedEvent + std::string("FIGHTPLAY_PLAY_COMPLETE ");
    EXPECT_EQ(events, expectedEvents);
    runFramesFor(0.5);
    EXPECT_EQ(events, expectedEvents);
}

TEST_F(FightRecordPlayerTest, aRecordedFightReloadsItsSceneIfItIsDestroyed) {
    startWithScene();
    const auto player = makeRecordPlayer();
    runFramesFor(0.05);
    Scene3DManager::instance().destorySceneBySceneId(player->showSceneId());
    waitFor([&] { return !events.empty(); });
    EXPECT_EQ(events, sceneLoadedEvent);
}

TEST_F(FightRecordPlayerTest, aRecordedFightDisposedWhileLoadingNeverStarts) {
    startWithScene();
    const auto player = makeRecordPlayer();
    runFramesFor(0.05);
    player->dispose();
    waitFor([&] {
        const auto scene = player->scene3DCreater();
        return scene && scene->isMapLoading() != 1;
    });
    runFramesFor(0.1);
    EXPECT_EQ(events, "FIGHTPLAY_PLAY_COMPLETE ");
}

}  // namespace
}  // namespace client
