#include "client/data/AnConst.h"
#include "client/fight/VornCallLua_AttackVo.h"
#include "tests/client/fight/FightsTest.h"

#include <fmt/format.h>
#include <glm/geometric.hpp>

#include <functional>
#include <initializer_list>
#include <vector>

namespace client {
namespace {

using engine::make;
using engine::Vector3;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

using AttackVOTest = FightsTest;

TEST_F(AttackVOTest, theAttackerWalksToHisTargetStrikesAndReturns) {
    startWithSkills("{}");
    std::string reportedEvents;
    for (const char* event : {"UPDATE_TOTAL_HURT", "FIGHTPLAY_RECORD_UPDATE_INFO"})
        MsgUtil::addEventListener(event,
                                  [&](const engine::Value& text) { reportedEvents += *text.asText() + " "; });
    const auto skill = makeSkill(1, {{2, 0, 100}, {3, 0, 30}});
    fightManager.playAction(skill);
    EXPECT_EQ(unitData(1).attacking, skill);
    const double walkSeconds = measureSecondsUntil([&] { return unit(1)->curAction() == 2; });
    EXPECT_NEAR(walkSeconds, 0.5, 0.03)
        << "the end of the walking clip must not count as the end of the walk";
    EXPECT_EQ(unit(1)->currentPoint(), Vector3(350, 0, 200));
    EXPECT_NEAR(measureSecondsUntil([&] { return lostHealth(2) > 0; }), 0.2, 0.03);
    EXPECT_NEAR(measureSecondsUntil([&] { return skill->isDisposed(); }), 0.2 + 0.5, 0.05);
    EXPECT_EQ(unit(1)->currentPoint(), unitData(1).orginPos());
    EXPECT_EQ(unitData(1).attacking, nullptr);
    EXPECT_EQ(recordedScriptCalls(), "completeFightAct ");
    EXPECT_EQ(reportedEvents, "1_0_130 1技能结束 ");
    EXPECT_EQ(lostHealth(2), 100);
    EXPECT_EQ(lostHealth(3), 30);
}

TEST_F(AttackVOTest, scriptsCreateASkillAndAreNotifiedOfItsEnd) {
    startWithSkills("{}", R"(
        function playSkill()
            local skill = AttackVO()
            skill.sceneId, skill.attackerId, skill.skillId, skill.targets = 1, 1, 1, {int64(2)}
            local hit = FightHurtVo()
            hit.Target, hit.HurtValue, hit.HPChange = 2, 100, 100
            skill.hurtListVo:parseHurtList(hit)
            skill.energyVoList = library.collections.FightEnergyVoList {FightEnergyVo()}
            assert(skill.attackPlayer and skill.targetPlayer.data.roleId == int64(2) and skill.targetPoint.x == 350)
            assert(skill.camMoveToPoint.x == 3.5 and skill:getDeltaTime(5, 3) == 2 and not skill.guardTargetPlayer)
            skill:tweenCamToPos(Vector3())
            assert(FightPlayManager.instance:playAction(skill))
            assert(skill.attackPlayer.data.attacking == skill)
        end
    )");
    call("playSkill");
    EXPECT_LT(measureSecondsUntil([&] { return recordedScriptCalls() == "completeFightAct "; }), 2);
    EXPECT_EQ(lostHealth(2), 100);
}

TEST_F(AttackVOTest, aSkillsPositionTypeDecidesWhereTheAttackerGoes) {
    startWithSkills(R"(
        {pos_type = {0}}, {pos_type = {1}}, {pos_type = {2}}, {pos_type = {3}, distance_fromtarget = 3},
        {pos_type = {4}}, {pos_type = {5}, distance_fromtarget = 3}, {pos_type = {6}}, {pos_type = {7}}
    )");
    const std::vector<std::pair<Vector3, Vector3>> targetPoints{
        {{-500, 0, 100}, {500, 0, 200}}, {{0, 0, 0}, {0, 0, 0}},          {{350, 0, 200}, {-350, 0, 100}},
        {{200, 0, 200}, {-200, 0, 100}}, {{-100, 0, 200}, {100, 0, 100}}, {{-296.25f, 0, 0}, {296.25f, 0, 0}},
        {{0, 0, -250}, {0, 0, -250}},    {{50, 0, 200}, {-50, 0, 100}}};
    for (std::size_t type = 0; type < targetPoints.size(); ++type) {
        const auto skillFromLeft = makeSkill(static_cast<std::int32_t>(type) + 1);
        EXPECT_EQ(skillFromLeft->targetPoint(), targetPoints[type].first) << type;
        const auto skillFromRight = makeSkill(static_cast<std::int32_t>(type) + 1, {{1, 0, 1}});
        skillFromRight->attackPlayer(unit(2));
        EXPECT_EQ(skillFromRight->attackerId(), 2);
        EXPECT_EQ(skillFromRight->targetPoint(), targetPoints[type].second) << type;
        EXPECT_EQ(skillFromRight->getTargetPoint(nullptr), unit(2)->currentPoint()) << type;
    }
}

TEST_F(AttackVOTest, buffsAreAppliedBeforeTheSkillAndAfterItsHits) {
    startWithSkills("{cam_shakes = {{0, 9, 0, 1, 0, 10}}}");
    std::string buffUpdates;
    const auto originalUpdateBuff = std::exchange(
        FightPlayManager::updateBuff,
        [&](std::int64_t id, std::int32_t buffId, std::int32_t state, std::int32_t uid) {
            buffUpdates += fmt::format("{} {} {} {} after {}, ", id, buffId, state, uid, lostHealth(2));
        });
    const auto makeBuff = [](std::int64_t target, std::int32_t id) {
        const auto newBuff = make<FightBuffVo>();
        newBuff->Target = target, newBuff->BuffId = id, newBuff->Flag = 2, newBuff->buffUid = 9;
        return newBuff;
    };
    const auto skill = makeSkill(1);
    skill->beforeTriggerBuffVoList = {makeBuff(1, 5), makeBuff(77, 5)};
    skill->triggerBuffVoList = {makeBuff(2, 6)};
    fightManager.playAction(skill);
    float largestShakeHeight = 0;
    measureSecondsUntil([&] {
        largestShakeHeight =
            std::max(largestShakeHeight, camRoot.find("camRoot2")->transform().localPosition().y);
        return skill->isDisposed();
    });
    FightPlayManager::updateBuff = originalUpdateBuff;
    EXPECT_EQ(buffUpdates, "1 5 2 9 after 0, 2 6 2 9 after 100, ");
    EXPECT_GT(largestShakeHeight, 0.1f) << "the skill must shake the camera";
    EXPECT_EQ(camRoot.find("camRoot2")->transform().localPosition(), Vector3(0));
}

TEST_F(AttackVOTest, actorsInFrontOfTheTargetBecomeTransparent) {
    startWithSkills("{}");
    unit(3)->setPosPoint(292, 0, -300);
    runFrame(0.01);
    const auto skill = makeSkill(1);
    fightManager.playAction(skill);
    skill->castRayToHideBlockUnit();
    EXPECT_TRUE(unit(3)->isFightCastRayStealth());
    EXPECT_FALSE(unit(2)->isFightCastRayStealth());
    measureSecondsUntil([&] { return skill->isDisposed(); });
    EXPECT_FALSE(unit(3)->isFightCastRayStealth());
}

TEST_F(AttackVOTest, aSkillContinuesIfItsActionNeverReportsItsEnd) {
    startWithSkills(
        R"({actions = {3}}, {actions = {4}}, {actions = {77}}, {actions = {0, 2}}, {actions = {}})");
    // Skill 1: the action has no clip. Skill 2: the clip has no event at its end. Skill 3: the model has no
    // such action. Skill 4: the hero stands still before he strikes. Skill 5: there is no action at all.
    for (const std::int32_t skillId : {1, 2, 3, 4, 5}) {
        unitData(2).hp = 1000;
        EXPECT_LT(playToEnd(makeSkill(skillId)), 2) << skillId;
        EXPECT_EQ(lostHealth(2), 100) << skillId;
        EXPECT_EQ(unit(1)->currentPoint(), unitData(1).orginPos()) << skillId;
    }

    struct Case {
        const char* description;
        std::function<void()> interrupt;
    };
    for (const Case& interruption : std::initializer_list<Case>{
             {"the attacker is made to stand", [&] { unit(1)->resetToStandAction(); }},
             {"the attacker is hit", [&] { unit(1)->showInjuryAction(); }},
             {"the attacker's model is removed", [&] { unit(1)->clearRes(); }},
             {"the attacker gets another model", [&] { unit(1)->resetBodyUrl(), unit(1)->loadBody(); }},
             {"the attacker dies", [&] { killHero(); }},
             {"the attacker is removed", [&] { things.removeThing(1); }},
         })
        for (const double interruptionTime : {0.2, 0.6}) {  // while the attacker walks, and while he strikes
            if (!unit(1)) addLoadedActor(units[0]);
            unitData(1).hp = unitData(2).hp = 1000;
            unit(1)->resetToStandAction();
            if (!unit(1)->avatar()) {
                unit(1)->resetBodyUrl();
                unit(1)->loadBody();
                waitFor([&] { return unit(1)->avatar(); });
            }
            const auto skill = makeSkill(4);
            skill->skillId(2);
            const std::size_t earlierCallsLength = recordedScriptCalls().size();
            fightManager.playAction(skill);
            runFramesFor(interruptionTime);
            interruption.interrupt();
            EXPECT_LT(measureSecondsUntil([&] { return skill->isDisposed(); }), 2)
                << interruption.description << " at " << interruptionTime;
            EXPECT_EQ(lostHealth(2), 100) << interruption.description << " at " << interruptionTime;
            EXPECT_THAT(recordedScriptCalls().substr(earlierCallsLength), HasSubstr("completeFightAct"))
                << interruption.description << " at " << interruptionTime;
        }
}

TEST_F(AttackVOTest, aDeadAttackerStaysWhereHeDied) {
    startWithSkills(R"({}, {actions = {2, 2}, pos_type = {0, 0}},
                 {first_hurt_time = 2, actTimePoint = {17}, pos_type = {0}},
                 {actTimePoint = {17}, pos_type = {0}})");
    const auto skill = makeSkill(1);
    fightManager.playAction(skill);
    runFramesFor(0.6);
    const Vector3 deathPosition = unit(1)->currentPoint();
    killHero();
    measureSecondsUntil([&] { return skill->isDisposed(); });
    EXPECT_EQ(unit(1)->currentPoint(), deathPosition);
    reviveHero();
    runFramesFor(4);
    EXPECT_EQ(unit(1)->currentPoint(), unitData(1).orginPos())
        << "a revived attacker must stand at his start position";
    playToEnd(makeSkill(1));
    EXPECT_EQ(lostHealth(2), 200);
    for (const std::int32_t selfKillingSkill : {2, 3}) {
        playToEnd(makeSkill(selfKillingSkill, {{1, 0, 1000}}));
        EXPECT_EQ(unit(1)->curAction(), AnConst::DEATH)
            << "an attacker killed by his own skill must stay dead";
        reviveHero();
        runFramesFor(4);
    }
    fightManager.playAction(makeSkill(4));
    runFramesFor(0.1);
    killHero();
    runFramesFor(1);
    EXPECT_EQ(unit(1)->curAction(), AnConst::DEATH) << "an attacker killed before his strike must stay dead";
}

TEST_F(AttackVOTest, anAttackerRevivedAndKilledDuringHisSkillStaysDead) {
    startWithSkills("{actions = {2, 2}, actTimePoint = {0, 30}, pos_type = {0, 0}, skillPlayTime = 60}");
    killHero();
    runFramesFor(3.5);
    fightManager.playAction(makeSkill(1));
    runFramesFor(0.1);
    reviveHero();
    runFramesFor(0.2);
    killHero();
    runFramesFor(1.2);
    EXPECT_EQ(unit(1)->curAction(), AnConst::DEATH);
}

TEST_F(AttackVOTest, aRevivedAttackerReturnsToHisStartPosition) {
    startWithSkills("{}");
    const auto skill = makeSkill(1);
    fightManager.playAction(skill);
    runFramesFor(0.6);
    killHero();
    runFramesFor(0.1);
    ASSERT_FALSE(skill->isDisposed());
    reviveHero();
    runFramesFor(4);
    EXPECT_EQ(unit(1)->currentPoint(), unitData(1).orginPos());
}

TEST_F(AttackVOTest, anActorRevivedWhileWalkingReturnsToHisStartPosition) {
    startWithSkills("{}");
    unit(1)->walking({{0, 0, 0}}, nullptr, AnConst::WALK, 1);
    runFramesFor(0.3);
    reviveHero();
    runFramesFor(2);
    EXPECT_EQ(unit(1)->currentPoint(), unitData(1).orginPos());
}

TEST_F(AttackVOTest, aSkillContinuesIfItsProjectileIsRemoved) {
    startWithSkills("{flyEff = \"bolt\"}");
    const auto skill = makeSkill(1);
    skill->targets = {4};
    fightManager.playAction(skill);
    measureSecondsUntil([] { return !EffectManager::getInstance().showingEffects().empty(); });
    EffectManager::getInstance().disposeAllEffect();
    EXPECT_LT(measureSecondsUntil([&] { return skill->isDisposed(); }), 2);
    EXPECT_EQ(lostHealth(2), 100);
}

TEST_F(AttackVOTest, hitsAreAppliedEvenIfTheAttackerIsMissing) {
    startWithSkills("{}, {flyEff = \"nowhere\"}, {flyEff = \"mark\"}");
    const auto attackerlessSkill = makeSkill(1);
    attackerlessSkill->attackPlayer(nullptr);
    playToEnd(attackerlessSkill);
    EXPECT_EQ(lostHealth(2), 100) << "a skill without an attacker must still hurt its target";
    EXPECT_EQ(recordedScriptCalls(), "");
    playToEnd(makeSkill(999));
    EXPECT_EQ(lostHealth(2), 200) << "an unknown skill must still hurt its target";
    playToEnd(makeSkill(1, {{77, 0, 1}, {3, 0, 5}}));
    EXPECT_EQ(lostHealth(3), 5) << "the other target must be hurt although the main target is missing";
    for (const std::int32_t skillId : {2, 3}) playToEnd(makeSkill(skillId));
    EXPECT_EQ(lostHealth(2), 400)
        << "skills must hurt their target even if their effect is missing or doesn't fly";
    playToEnd(makeSkill(1, {{4, 0, 1000}}));
    EXPECT_EQ(recordedScriptCalls(),
              "completeFightAct completeFightAct completeFightAct completeFightAct dead completeFightAct ");

    // A target that dies has to fall even if the skill has no attacker.
    const auto skillWithoutAttacker = makeSkill(1, {{3, 0, 2000}});
    skillWithoutAttacker->attackPlayer(nullptr);
    playToEnd(skillWithoutAttacker);
    EXPECT_EQ(unit(3)->curAction(), AnConst::DEATH);
}

TEST_F(AttackVOTest, eachHitOfASkillIsAppliedAtItsTime) {
    startWithSkills(
        R"(
        {multi_hurt_time = {6, 9}, skillPlayTime = 60},
        {multi_hurt_time = {6}, skillPlayTime = 60, flyEff = "bolts"},
        {multi_hurt_time = {6}, first_hurt_time = 3, show_hurt_wait_time = {9, 3}, skillPlayTime = 60},
        {multi_hurt_time = {90, 9}, skillPlayTime = 1},
    )",
        R"(tables.tb_effect.bolts = {floder = "effects", path = "bolt", time = 30, limit_num = -1, moveSpeed = 2000,
                                           num = 3, delayTime = 3, effectIntervals = {6, 12}})");
    EffectManager& effects = EffectManager::getInstance();
    effects.playActionEffect(unit(1), "bolt", {}, unit(2));
    runFramesUntil(
        [&] { return !effects.showingEffects().empty() && effects.showingEffects().back()->avatar(); });
    effects.disposeAllEffect();  // the effect's file stays loaded, so all flights take the same time

    struct Case {
        const char* description;
        std::int32_t skillId;
        std::vector<std::int64_t> damagePerStep;
        std::vector<std::int64_t> expectedLosses;  ///< the target's total loss of health, after each change
    };
    const std::vector<std::int64_t> fourHits{1, 10, 100, 200};
    for (const Case& testCase : std::initializer_list<Case>{
             {"one hit at the strike, two hits later", 1, {1, 10, 100}, {1, 11, 111}},
             {"more hits than steps", 1, fourHits, {1, 11, 311}},
             {"three projectiles, one hit later", 2, fourHits, {1, 11, 111, 311}},
             {"the second hit comes before the first has counted", 3, {1, 10}, {1, 11}},
             {"the skill ends before its later hits", 4, {1, 10, 100}, {1, 111}},
         }) {
        unitData(2).hp = 1000;
        const auto skill = makeSkill(testCase.skillId, {});
        skill->targets = {2};
        for (std::size_t step = 0; step < testCase.damagePerStep.size(); ++step) {
            const auto hurt = make<FightHurtVo>();
            hurt->Target = 2;
            hurt->Idx = static_cast<std::int32_t>(step);
            hurt->HPChange = testCase.damagePerStep[step];
            skill->hurtListVo->parseHurtList(hurt);
        }
        std::vector<std::int64_t> observedLosses;
        fightManager.playAction(skill);
        measureSecondsUntil([&] {
            if (lostHealth(2) != (observedLosses.empty() ? 0 : observedLosses.back()))
                observedLosses.push_back(lostHealth(2));
            return skill->isDisposed();
        });
        EXPECT_EQ(observedLosses, testCase.expectedLosses) << testCase.description;
    }
}

TEST_F(AttackVOTest, theServerMaySendMoreOrFewerHitsThanTheSkillHas) {
    startWithSkills("{multi_hurt_time = {6}, skillPlayTime = 60}");
    std::string reportedDamage;
    MsgUtil::addEventListener("UPDATE_TOTAL_HURT",
                              [&](const engine::Value& text) { reportedDamage += *text.asText() + " "; });
    playToEnd(makeSkill(1, {{2, 0, 1}, {2, 1, 10}, {2, 2, 100}}));
    EXPECT_EQ(reportedDamage, "1_0_1 1_1_10 1_2_100 ");
    EXPECT_EQ(lostHealth(2), 111);
    playToEnd(makeSkill(1, {{3, 0, 1000}}));
    EXPECT_EQ(recordedScriptCalls(), "completeFightAct dead completeFightAct ");
}

TEST_F(AttackVOTest, aSkillStopsWhenAScriptEndsTheFight) {
    startWithSkills("{}, {actions = {4}}", R"(
        local usual = hear
        function hear(name)
            usual(name)
            if name == leaveAt then FightPlayManager.instance:exitFight() end
            if name == "updateBuff" or name == "handleBuckleEnergy" then heard = heard .. name end
        end
        function leaveWith(name) leaveAt = name end
    )");
    MsgUtil::addEventListener("UPDATE_TOTAL_HURT", [&](const engine::Value&) { call("hear", "total"); });
    struct Case {
        std::int32_t skillId;
        const char* moment;
        std::int64_t damageToUnit3;
    };
    constexpr std::int32_t skillWithEndEvent = 1, skillWithoutEndEvent = 2;
    for (const auto& [skillId, moment, damageToUnit3] : {Case{skillWithEndEvent, "handleBuckleBlood", 0},
                                                         {skillWithoutEndEvent, "handleBuckleBlood", 0},
                                                         {skillWithEndEvent, "total", 30}}) {
        call("leaveWith", moment);
        unitData(2).hp = 1000;
        const auto skill = makeSkill(skillId, {{2, 0, 1000}, {3, 0, 30}});
        const auto buff = make<FightBuffVo>();
        const auto energy = make<FightEnergyVo>();
        buff->Target = energy->Target = 3;
        skill->triggerBuffVoList = {buff};
        skill->energyVoList = {energy};
        playToEnd(skill);
        EXPECT_EQ(lostHealth(2), 1000) << moment;
        EXPECT_EQ(lostHealth(3), damageToUnit3) << moment;
        EXPECT_EQ(recordedScriptCalls(), "") << moment;
    }
}

TEST_F(AttackVOTest, aGuardProtectsTheTargetAndAMissingGuardIsIgnored) {
    startWithSkills("{}");
    for (const auto& [guardId, guardedId] :
         {std::pair<std::int64_t, std::int64_t>(3, 2), {77, 2}, {3, 77}, {77, 78}}) {
        const auto skill = makeSkill(1);
        skill->setGuardData(guardId, guardedId, 0);
        fightManager.playAction(skill);
        measureSecondsUntil([&] { return unit(1)->curAction() == 2; });
        if (guardId == 3 && guardedId == 2) {
            EXPECT_EQ(unit(1)->currentPoint(), Vector3(350, 0, 200));
            EXPECT_EQ(unit(3)->currentPoint(), Vector3(500, 0, 200));
            EXPECT_EQ(unit(2)->currentPoint(), Vector3(625, 0, 200));
        }
        EXPECT_LT(measureSecondsUntil([&] { return skill->isDisposed(); }), 2)
            << guardId << " for " << guardedId;
        for (const std::int64_t id : {1, 2, 3})
            EXPECT_EQ(unit(id)->currentPoint(), unitData(id).orginPos()) << id;
    }
    EXPECT_EQ(lostHealth(2), 400);

    const auto skill = makeSkill(1);
    skill->setGuardData(3, 2, 0);
    fightManager.playAction(skill);
    measureSecondsUntil([&] { return unit(1)->curAction() == 2; });
    things.removeThing(1);
    measureSecondsUntil([&] { return skill->isDisposed(); });
    for (const std::int64_t id : {2, 3}) EXPECT_EQ(unit(id)->currentPoint(), unitData(id).orginPos()) << id;
}

TEST_F(AttackVOTest, anUltraSkillPlaysAllItsActions) {
    startWithSkills("{is_ultra = 1, actions = {2, 2, 2}, actTimePoint = {0, 6, 0}}");
    const auto skill = makeSkill(1);
    fightManager.playAction(skill);
    int strikeCount = 0;
    std::int32_t previousAction = 0;
    measureSecondsUntil([&] {
        const std::int32_t currentAction = unit(1)->curAction();
        strikeCount += currentAction == 2 && previousAction != 2;
        previousAction = currentAction;
        return skill->isDisposed();
    });
    EXPECT_GE(strikeCount, 2);
    EXPECT_EQ(lostHealth(2), 100);
    EXPECT_FALSE(GlobalVar::isMovingCam);
    for (const std::int64_t id : {2, 3, 4}) EXPECT_TRUE(unit(id)->root()->shown()) << id;
}

TEST_F(AttackVOTest, endingASkillDoesNotStopTheNextOne) {
    startWithSkills("{skillPlayTime = 60}, {}");
    const auto olderSkill = makeSkill(1);
    fightManager.playAction(olderSkill);
    measureSecondsUntil(
        [&] { return lostHealth(2) > 0 && unit(1)->currentPoint() == unitData(1).orginPos(); });
    const auto newerSkill = makeSkill(2, {{3, 0, 7}});
    fightManager.playAction(newerSkill);
    measureSecondsUntil([&] { return olderSkill->isDisposed(); });
    EXPECT_EQ(recordedScriptCalls(), "completeFightAct ");
    EXPECT_EQ(unitData(1).attacking, newerSkill);
    measureSecondsUntil([&] { return newerSkill->isDisposed(); });
    EXPECT_EQ(recordedScriptCalls(), "completeFightAct completeFightAct ");
    EXPECT_EQ(lostHealth(2) + lostHealth(3), 107);
    EXPECT_EQ(unit(1)->currentPoint(), unitData(1).orginPos());

    const auto droppedSkill = makeSkill(2);
    fightManager.playAction(droppedSkill);
    unit(1)->completeFightAct();
    EXPECT_TRUE(droppedSkill->isDisposed()) << "completeFightAct() must end the current skill";
    EXPECT_EQ(recordedScriptCalls(), "completeFightAct completeFightAct completeFightAct ");
}

TEST_F(AttackVOTest, anAttackerReturnsAfterTwoSimultaneousSkills) {
    startWithSkills("{}, {pos_type = {0}}");
    const auto walkingSkill = makeSkill(1), standingSkill = makeSkill(2);
    for (const auto& skill : {walkingSkill, standingSkill}) fightManager.playAction(skill);
    measureSecondsUntil([&] { return walkingSkill->isDisposed() && standingSkill->isDisposed(); });
    runFramesFor(1);
    EXPECT_EQ(unit(1)->currentPoint(), unitData(1).orginPos());
    EXPECT_EQ(lostHealth(2), 200);
}

TEST_F(AttackVOTest, endingASkillDoesNotStopTheNextCameraShake) {
    startWithSkills(
        "{cam_shakes = {{0, 60, 0, 1, 0, 10}}}, {cam_shakes = {{0, 90, 0, 1, 0, 10}}, skillPlayTime = 90}");
    const auto olderSkill = makeSkill(1);
    fightManager.playAction(olderSkill);
    runFramesFor(0.8);
    const auto newerSkill = makeSkill(2, {{1, 0, 1}});
    newerSkill->attackPlayer(unit(3));
    fightManager.playAction(newerSkill);
    measureSecondsUntil([&] { return olderSkill->isDisposed(); });
    EXPECT_FALSE(newerSkill->isDisposed());
    float largestShake = 0;
    for (int frame = 0; frame < 30; ++frame) {
        runFrame(0.01);
        largestShake =
            std::max(largestShake, glm::length(camRoot.find("camRoot2")->transform().localPosition()));
    }
    EXPECT_GT(largestShake, 0.001f);
}

TEST_F(AttackVOTest, getDeltaTimeSubtractsThePausesSinceTheStartTime) {
    startWithSkills("{}");
    const auto skill = makeSkill(1);
    fightManager.playAction(skill);
    const double begin = clock.realSeconds();
    runFramesFor(0.1);
    skill->updateGamePause(true);
    runFramesFor(0.3);
    skill->updateGamePause(false);
    runFramesFor(0.1);
    const double now = clock.realSeconds();
    EXPECT_NEAR(skill->getDeltaTime(now, begin), 0.2, 1e-6) << "start time before the pause";
    EXPECT_NEAR(skill->getDeltaTime(now, begin + 0.2), 0.1, 1e-6) << "start time during the pause";
    EXPECT_NEAR(skill->getDeltaTime(now, begin + 0.45), 0.05, 1e-6) << "start time after the pause";
}

TEST_F(AttackVOTest, pausesAndSpeedAffectOnlyTheDurationOfASkill) {
    startWithSkills(
        R"({first_hurt_time = 6, multi_hurt_time = {6}, finish_hold_time = 6, actTimePoint = {3}})");
    const auto hits = {Hit{2, 0, 100}, {2, 1, 20}};
    const double fullDuration = playToEnd(makeSkill(1, hits));
    for (double pauseTime = 0.05; pauseTime < fullDuration; pauseTime += 0.2) {
        unitData(2).hp = 1000;
        const auto skill = makeSkill(1, hits);
        fightManager.playAction(skill);
        double playedSeconds = 0;
        for (; playedSeconds < pauseTime; playedSeconds += 0.01) runFrame(0.01);
        fightManager.updateGamePause(true);
        const std::int64_t lostHealthBeforePause = lostHealth(2);
        runFramesFor(3);
        EXPECT_EQ(lostHealth(2), lostHealthBeforePause) << pauseTime;
        fightManager.updateGamePause(false);
        EXPECT_NEAR(playedSeconds + measureSecondsUntil([&] { return skill->isDisposed(); }), fullDuration,
                    0.1)
            << pauseTime;
        EXPECT_EQ(lostHealth(2), 120) << pauseTime;
    }
    fightManager.setFightPlaySpeed(2);
    EXPECT_NEAR(playToEnd(makeSkill(1, hits)), fullDuration / 2, 0.1);
    EXPECT_EQ(lostHealth(2), 240);
}

TEST_F(AttackVOTest, everyHitIsAppliedAtEightTimesTheNormalSpeed) {
    startWithSkills("{}, {multi_hurt_time = {3, 3}}, {flyEff = \"bolt\"}");
    fightManager.setFightPlaySpeed(8);
    unitData(2).hp = unitData(2).maxHp = 1'000'000;
    std::int64_t totalDamage = 0;
    for (int skillIndex = 0; skillIndex < 1000; ++skillIndex) {
        const auto skill = makeSkill(1 + skillIndex % 3, {{2, 0, 100}, {2, 1, 10}, {2, 2, 1}});
        fightManager.playAction(skill);
        for (int frame = 0; frame < 100 && !skill->isDisposed(); ++frame) runFrame(0.05);
        ASSERT_TRUE(skill->isDisposed()) << skillIndex;
        totalDamage += 111;
    }
    EXPECT_EQ(unitData(2).hp, 1'000'000 - totalDamage);
}

TEST_F(AttackVOTest, leavingTheFightDuringASkillResetsAllActors) {
    startWithSkills(R"({}, {flyEff = "bolt"}, {is_ultra = 1})");
    for (const std::int32_t skillId : {1, 2, 3})
        for (double exitTime = 0; exitTime < 1.6; exitTime += 0.15) {
            unitData(2).hp = 1000;
            auto skill = makeSkill(skillId);
            skill->setGuardData(3, 2, 0);
            fightManager.playAction(skill);
            runFramesFor(exitTime);
            fightManager.exitFight();
            const std::int64_t lostHealthBeforeExit = lostHealth(2);
            EXPECT_EQ(unitData(1).attacking, nullptr);
            EXPECT_THAT(EffectManager::getInstance().showingEffects(), IsEmpty());
            EXPECT_FALSE(GlobalVar::isMovingCam);
            for (const std::int64_t id : {2, 3, 4}) {
                EXPECT_TRUE(unit(id)->root()->shown()) << id;
                EXPECT_EQ(unit(id)->currentPoint(), unitData(id).orginPos()) << id;
            }
            for (const auto& callback :
                 {&AttackVO::onActAttack, &AttackVO::onActEnd, &AttackVO::onActEffMoveEnd,
                  &AttackVO::playerMoveToEndCallBcak, &AttackVO::playSkillAct, &AttackVO::start,
                  &AttackVO::playUltraSkill, &AttackVO::castRayToHideBlockUnit})
                ((*skill).*callback)();
            runFramesFor(1);
            EXPECT_EQ(lostHealth(2), lostHealthBeforeExit) << skillId << " at " << exitTime;
            EXPECT_FALSE(GlobalVar::isMovingCam);
            const std::weak_ptr<AttackVO> weakSkill = skill;
            skill = nullptr;
            EXPECT_TRUE(weakSkill.expired()) << skillId << " at " << exitTime;
        }
}

TEST_F(AttackVOTest, anAttackerWhoCannotPlayHisActionStrikesImmediately) {
    startWithSkills("{pos_type = {0}}, {pos_type = {0}, actions = {99}}",
                    "tables.tb_buff = {[2] = {type = 102, sort = 2, show_state = 1, show_action = 1}}");
    const auto strikesImmediately = [&](std::int32_t id) {
        runFramesFor(1);
        unitData(2).hp = 1000;
        const auto skill = makeSkill(id);
        fightManager.playAction(skill);
        const double seconds = measureSecondsUntil([&] { return lostHealth(2) > 0; });
        measureSecondsUntil([&] { return skill->isDisposed(); });
        return seconds < 0.1;
    };
    EXPECT_TRUE(strikesImmediately(2)) << "an attacker whose model lacks the action must strike at once";
    fightManager.updateBuff(1, 2, 0, 7);
    EXPECT_TRUE(strikesImmediately(1)) << "an attacker held in a pose by a buff must strike at once";
}

TEST_F(AttackVOTest, aLuaTableCanControlASkill) {
    startWithSkills("{is_ultra = 1}", R"(
        kept = setmetatable({}, {__mode = "v"})
        function makeSkill(attacker)
            local skill = {skillId = 1, attackerId = 1, attackPlayer = attacker, hurtListVo = FightHurtListVo(),
                           skillConfigData = SkillConfigData.getBaseSkill(1), told = ""}
            for _, name in ipairs {"start", "updateGamePause", "OriginalLoadedCallback", "onActEnd", "exitUltraSpace"} do
                skill[name] = function(self, value) note(name, value) end
            end
            local vo = VornCallLua_AttackVo()
            function skill:dispose()
                note "dispose"
                vo:dispose()
                error "it fails"
            end
            vo:setLuaTable(skill)
            attacker.data.attacking = vo
            kept[1] = skill
            return vo
        end
        told = ""
        function note(name, value) told = told .. name .. (value == nil and "" or " " .. tostring(value)) .. ", " end
        function whatWasTold() return told end
        function isKept()
            collectgarbage()
            return kept[1] ~= nil
        end
    )");
    auto skill = call<std::shared_ptr<AttackVO>>("makeSkill", unit(1));
    EXPECT_EQ(skill->skillId(), 1);
    EXPECT_EQ(skill->attackerId(), 1);
    fightManager.playAction(skill);
    skill->playUltraSkill();
    EXPECT_TRUE(GlobalVar::isMovingCam);
    EXPECT_FALSE(unit(3)->root()->shown());
    unit(1)->walking({{0, 0, 0}}, nullptr, AnConst::WALK, 1);
    runFramesFor(0.5);  // the end of a walking clip doesn't count as the end of the skill's action
    unit(1)->showInjuryAction();
    runFramesFor(0.45);  // the end of the reaction to a hit doesn't count, either
    unit(1)->setAction(2, "", 1);
    runFramesFor(0.45);
    EXPECT_EQ(call<std::string>("whatWasTold"),
              "updateGamePause false, start, OriginalLoadedCallback, onActEnd, ");

    fightManager.exitFight();
    EXPECT_FALSE(GlobalVar::isMovingCam);
    EXPECT_TRUE(unit(3)->root()->shown());
    EXPECT_EQ(unitData(1).attacking, nullptr);
    EXPECT_EQ(skill->skillId(), -1);
    EXPECT_EQ(skill->attackerId(), -1);
    skill->start();
    EXPECT_THAT(call<std::string>("whatWasTold"), testing::EndsWith("exitUltraSpace, dispose, "));
    EXPECT_FALSE(call<bool>("isKept"));
}

TEST_F(AttackVOTest, aLuaSkillIsNotifiedWhenAnInvisibleActorsActionEnds) {
    camera.transform().euler({0, 180, 0});
    startWithSkills("{}", R"(
        begun = 0
        function playSkill(attacker)
            local skill, vo = {attackPlayer = attacker}, VornCallLua_AttackVo()
            function skill:act()
                begun = begun + 1
                attacker:setAction(2, "", 1)
                self.waits = true
            end
            function skill:onActEnd()
                assert(self.waits)
                self.waits = false
                if begun % 3 > 0 then return self:act() end
                attacker:walking({Vector3(0, 0, 0)}, LuaFightArriveAction(self), 6, 0.5)
            end
            function skill.playerMoveToEndCallBcak() vo:dispose() end
            vo:setLuaTable(skill)
            attacker.data.attacking = vo
            skill:act()
        end
        function countActs() return begun end
    )",
                    false);
    call("playSkill", unit(1));
    measureSecondsUntil([&] { return !unitData(1).attacking; });
    EXPECT_EQ(unitData(1).attacking, nullptr);
    EXPECT_EQ(call<int>("countActs"), 3);

    camera.transform().euler({});
    waitFor([&] { return unit(1)->avatar(); });
    call("playSkill", unit(1));
    runFramesFor(0.1);
    unit(1)->resetToStandAction();  // happens at the end of another skill that has hit this actor
    runFramesFor(0.1);
    EXPECT_EQ(call<int>("countActs"), 5);
    unit(1)->clearRes();  // happens when the camera no longer sees this actor
    runFramesFor(0.1);
    EXPECT_EQ(call<int>("countActs"), 6);
    measureSecondsUntil([&] { return unit(1)->actionVo() != nullptr; });
    runFramesFor(0.1);
    unitData(1).hp = 0;
    unit(1)->checkDead(false);
    EXPECT_EQ(unitData(1).attacking, nullptr) << "the skill must end when its attacker dies on his way back";
}

TEST_F(AttackVOTest, aLuaSkillStrikesExactlyOnceDespiteInterruptions) {
    startWithSkills("{}", R"(
        told = ""
        function playSkill(attacker)
            local skill, vo = {attackPlayer = attacker}, VornCallLua_AttackVo()
            function skill.onActAttack() told = told .. "strikes, " end
            function skill.onActEnd() told = told .. "ends, " end
            vo:setLuaTable(skill)
            attacker:resetToStandAction()
            attacker.data.attacking = vo
        end
        function whatWasTold()
            local before = told
            told = ""
            return before
        end
    )");
    const struct {
        const char* description;
        std::function<void()> interrupt;
    } cases[] = {
        {"no interruption", [] {}},
        {"a window covers the attacker", [&] { things.setScenceShowHide(false); }},
        {"the attacker's model is removed", [&] { unit(1)->clearRes(); }},
        {"the attacker is hit", [&] { unit(1)->showInjuryAction(); }},
    };
    const auto takeReportedCalls = [&] { return call<std::string>("whatWasTold"); };
    for (const auto& [description, interrupt] : cases) {
        SCOPED_TRACE(description);
        // Before the skill, the actor plays an action that doesn't belong to it.
        unit(1)->forceUpdate(2, true, 1);
        runFramesFor(0.1);
        call("playSkill", unit(1));
        runFramesFor(0.1);
        EXPECT_EQ(takeReportedCalls(), "")
            << "the end of an earlier action must not be reported to the skill";
        unit(1)->setAction(2, "", 1);
        runFramesFor(0.1);
        interrupt();
        runFramesFor(1);
        EXPECT_EQ(takeReportedCalls(), "strikes, ends, ");
        unit(1)->completeFightAct();
        things.setScenceShowHide(true);
        waitFor([&] { return unit(1)->avatar(); });
    }
    unitData(1).attacking = makeSkill(1);
    unit(1)->setAction(2, "", 1);
    call("playSkill", unit(1));
    runFramesFor(0.1);
    EXPECT_EQ(takeReportedCalls(), "") << "the action of the previous skill must not be reported to this one";
    call("playSkill", unit(1));
    unit(1)->setAction(AnConst::HIT, "", 1);
    runFramesFor(1);
    EXPECT_THAT(takeReportedCalls(), testing::EndsWith("ends, "))
        << "the skill must be told when its own hit reaction ends";
}

}  // namespace
}  // namespace client
