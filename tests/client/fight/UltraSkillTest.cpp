#include "client/camera/CameraControl.h"
#include "tests/client/fight/FightsTest.h"

#include <glm/geometric.hpp>

#include <cmath>

namespace client {
namespace {

using engine::Vector3;
using testing::ElementsAre;
using testing::HasSubstr;

/// Skill 1 of the hero is an ultra skill, which has its own stage and camera. The camera stands 3 units in
/// front of him.
class UltraSkillTest : public FightsTest {
protected:
    UltraSkillTest() {
        storeResource(cameraAnimationPath, cameraAnimationBundle());
        storeResource("/effects/" + UrlManager::fixFileSuffix("mark"),
                      makeTestBundle({{"mark", "template", R"({"name": "mark"})"}}));
        storeResource("/effects/scsEffects/" + UrlManager::fixFileSuffix("void"),
                      makeTestBundle({{"void", "template", R"({"name": "void"})"}}));
    }

    static std::string cameraAnimationBundle() {
        return makeTestBundle(
            {{"lens", "controller",
              R"({"parameters": [], "layers": [{"name": "Base", "default": "still",
                               "states": {"still": {"clip": "clip"}}}]})"},
             {"clip", "animation", R"({"length": 9, "objects": {"": {"position": [[0, [0, 0, 3]]]}}})"}});
    }
    void startWithUltraSkill(const std::string& columns) {
        // Actors with `mustShow` have a model even if the camera doesn't see them.
        for (const auto& data : units) data->mustShow = true;
        MsgUtil::addEventListener("ON_PLAY_ULTRA_SKILL_SHOW_HIDE_WINDOW", [this](const engine::Value& isOn) {
            windowEvents += isOn == engine::Value(true) ? "hidden " : "shown ";
        });
        startWithSkills("{" + columns + "}, {}", R"(
            for _, row in ipairs(tables.tb_skill) do row.is_ultra, row.first_hurt_time = 1, 15 end
            tables.tb_skill[#tables.tb_skill] = {actions = {2}, pos_type = {2}, skillPlayTime = 15}
            tables.tb_effect.gone = {floder = "effects", path = "gone", time = 30, limit_num = -1}
            tables.tb_effect.marks = {floder = "effects", path = "mark", time = 30, limit_num = -1, num = 3,
                                      delayTime = 3, effectIntervals = {3, 6}}
            tables.tb_fight_const = {aoyikongjian = {strvalue = "void"}}
            tables.tb_scene[1].orthographicSize = 40
            tables.tb_scene[1].default_distance = 10
        )");
    }
    std::vector<std::int64_t> visibleUnitIds() const {
        std::vector<std::int64_t> visibleIds;
        for (const std::int64_t id : {1, 2, 3, 4})
            if (unit(id) && unit(id)->root()->shown()) visibleIds.push_back(id);
        return visibleIds;
    }
    bool isSkillStageShown() const { return things.getThingById(70001, 1) != nullptr; }
    bool isNoSkillMovingCamera() const {
        return !GlobalVar::isMovingCam && !camera.object().get<engine::Animator>();
    }
    /// True if the file is in use. All unused files are unloaded first.
    bool isLoaded(const std::string& path) {
        loader.onCheckDispose(true);
        return loader.hasResource(path);
    }

    std::string windowEvents;
    const std::string cameraAnimationPath = "/effects/ultracam/" + UrlManager::fixFileSuffix("lens");
    CameraControl& rig = *CameraControl::Instance();
};

TEST_F(UltraSkillTest, anUltraSkillHasItsOwnStageAndCamera) {
    startWithUltraSkill(R"(ultra_anim_controller = "lens", originalEffect = "mark", ultra_showunit_time = 12,
                  exit_ultracam_time = 24, exit_ultraspace_time = 30, skillPlayTime = 60)");
    rig.SetFollowTarget({0, 0, 0});
    const auto skill = makeSkill(1, {{2, 0, 100}});
    fightManager.playAction(skill);
    measureSecondsUntil([&] { return GlobalVar::isMovingCam; });
    EXPECT_THAT(visibleUnitIds(), ElementsAre(1, 2))
        << "only the hero and his target are visible while the camera loads";
    waitFor([&] { return isSkillStageShown(); });
    EXPECT_THAT(visibleUnitIds(), ElementsAre(1));
    runFrame(0.01);
    EXPECT_LT(
        glm::distance(camera.transform().position(), unit(1)->avatar()->transform().pointToWorld({0, 0, 3})),
        0.1f);
    fightManager.updateGamePause(true);
    EXPECT_EQ(camera.object().get<engine::Animator>()->speed, 0);
    fightManager.updateGamePause(false);
    fightManager.setFightPlaySpeed(2);
    EXPECT_EQ(camera.object().get<engine::Animator>()->speed, 2);
    fightManager.setFightPlaySpeed(1);

    EXPECT_NEAR(measureSecondsUntil([&] { return visibleUnitIds().size() == 2; }), 0.4, 0.03);
    EXPECT_NEAR(measureSecondsUntil([&] { return lostHealth(2) == 100; }), 0.1, 0.03);
    EXPECT_NEAR(measureSecondsUntil([&] { return isNoSkillMovingCamera(); }), 0.3, 0.03);
    EXPECT_EQ(camera.fieldOfView, 40);
    EXPECT_NEAR(glm::length(camera.transform().localPosition()), 10, 0.01f);
    EXPECT_TRUE(isSkillStageShown());
    EXPECT_EQ(windowEvents, "hidden ");
    EXPECT_NEAR(measureSecondsUntil([&] { return !isSkillStageShown(); }), 0.2, 0.03);
    EXPECT_EQ(windowEvents, "hidden shown ");
    EXPECT_THAT(visibleUnitIds(), ElementsAre(1, 2, 3, 4));
    measureSecondsUntil([&] { return skill->isDisposed(); });
    EXPECT_EQ(recordedScriptCalls(), "completeFightAct ");
    EXPECT_FALSE(isLoaded(cameraAnimationPath));
}

TEST_F(UltraSkillTest, anUltraSkillContinuesIfItsFilesAreMissing) {
    UrlManager::serverResourcesPath = "http://127.0.0.1:1";  // no server answers there
    startWithUltraSkill(R"(}, {ultra_anim_controller = "nowhere"}, {originalEffect = "nothing"},
                  {ultra_anim_controller = "nowhere", originalEffect = "bolt")");
    for (const std::int32_t skillId : {1, 2, 3, 4}) {
        SCOPED_TRACE(skillId);
        unitData(2).hp = 1000;
        // After three failures LoadManager refuses a file without calling back.
        for (int attempt = 0; attempt < 5; ++attempt) {
            const auto skill = makeSkill(skillId);
            fightManager.playAction(skill);
            waitFor([&] { return skill->isDisposed(); });
            EXPECT_TRUE(isNoSkillMovingCamera());
            EXPECT_FALSE(isSkillStageShown());
            EXPECT_THAT(visibleUnitIds(), ElementsAre(1, 2, 3, 4));
        }
        EXPECT_EQ(lostHealth(2), 500);
    }
    EXPECT_THAT(loggedText, HasSubstr("animaControllerLoadError skillId 2"));
    EXPECT_TRUE(loader.comparedErrorMap("/effects/ultracam/" + UrlManager::fixFileSuffix("nowhere")))
        << "the next skill would wait for the missing file again";
}

TEST_F(UltraSkillTest, anUltraSkillIgnoresACameraAnimationThatLoadsTooLate) {
    UrlManager::serverResourcesPath = "file://" + folder / "server";
    startWithUltraSkill(R"(ultra_anim_controller = "late", skillPlayTime = 900)");
    fightManager.playAction(makeSkill(1));
    waitFor([&] { return isSkillStageShown(); });
    const std::string path = "/effects/ultracam/" + UrlManager::fixFileSuffix("late");
    engine::files::write(folder / "server" + path, cameraAnimationBundle());
    MsgUtil::callFunc("CONNECT_SUCCESS");  // makes the loader try failed files again
    waitFor([&] { return loader.hasResource(path); });
    runFramesFor(0.1);
    EXPECT_TRUE(isSkillStageShown());
    EXPECT_FALSE(camera.object().get<engine::Animator>());
}

TEST_F(UltraSkillTest, anUltraSkillStartsOnceEvenIfItsEffectFails) {
    UrlManager::serverResourcesPath = "http://127.0.0.1:1";  // no server answers there
    startWithUltraSkill(R"(originalEffect = "gone"}, {originalEffect = "marks"}, {originalEffect = "mark")");
    // Plays the skill, and checks that it hides the windows only once.
    const auto playAndExpectOneStart = [this](std::int32_t skillId, bool removesEffect) {
        SCOPED_TRACE(skillId);
        windowEvents.clear();
        const auto skill = makeSkill(skillId);
        fightManager.playAction(skill);
        measureSecondsUntil([&] { return GlobalVar::isMovingCam; });
        if (removesEffect) EffectManager::getInstance().disposeAllEffect();
        waitFor([&] { return skill->isDisposed(); });
        EXPECT_EQ(windowEvents, "hidden shown ");
    };
    playAndExpectOneStart(1, false);  // the file of this skill's effect is missing
    playAndExpectOneStart(3, true);
    playAndExpectOneStart(2, false);  // this skill plays its effect three times, but must start only once
    EXPECT_EQ(lostHealth(2), 300);
}

TEST_F(UltraSkillTest, stoppingAnUltraSkillRestoresTheCameraAndAllActors) {
    startWithUltraSkill(R"(ultra_anim_controller = "lens", originalEffect = "mark")");
    rig.SetCanRotation(true);
    rig.setCamRotLimitType(2);
    rig.setCustomCamRotLimit(1, -30, 30);
    fightManager.setFightViewType(1, 1);
    rig.updateFightCameraLoopMovePause(false);
    // The skill is stopped while its camera animation loads, when it is loaded, or when the stage is shown.
    enum StopMoment { cameraIsLoading, cameraIsLoaded, stageIsShown };
    for (const StopMoment stopMoment : {cameraIsLoading, cameraIsLoaded, stageIsShown})
        for (const bool exitsFight : {true, false}) {
            SCOPED_TRACE(stopMoment);
            const auto skill = makeSkill(1);
            fightManager.playAction(skill);
            measureSecondsUntil([&] { return GlobalVar::isMovingCam; });
            if (stopMoment == cameraIsLoaded)
                waitFor([&] { return loader.hasResource(cameraAnimationPath); });
            if (stopMoment == stageIsShown) waitFor([&] { return isSkillStageShown(); });
            EXPECT_FALSE(rig.isCanRotation());
            if (exitsFight)
                fightManager.exitFight();
            else
                skill->dispose();
            EXPECT_TRUE(isNoSkillMovingCamera());
            EXPECT_FALSE(isSkillStageShown());
            EXPECT_THAT(visibleUnitIds(), ElementsAre(1, 2, 3, 4));
            runFramesFor(1);
            EXPECT_TRUE(isNoSkillMovingCamera()) << "a file that loaded too late has moved the camera";
            EXPECT_FALSE(isSkillStageShown());
            EXPECT_FALSE(isLoaded(cameraAnimationPath));
            const float previousAngle = camRoot.transform().localEuler().y;
            runFramesFor(0.5);
            EXPECT_NE(camRoot.transform().localEuler().y, previousAngle)
                << "the camera doesn't circle the fight again";
        }
    fightManager.setFightViewType(0, -1);
    rig.SetRotation(-9000, 0);
    EXPECT_NEAR(camRoot.transform().localEuler().y, 30, 0.01)
        << "the player can't turn the camera as far as before";
}

TEST_F(UltraSkillTest, changingTheSceneDuringAnUltraSkillResetsTheCamera) {
    startWithUltraSkill(R"(ultra_anim_controller = "lens", skillPlayTime = 900)");
    luaManager.lua()->runCode(
        "tables.tb_scene[2] = {scene = 'town', orthographicSize = 30, default_distance = 20, "
        "defaultLookPos = {100, 600, 0}}",
        "test");
    const auto makeSceneBundle = [](const char* name) {
        return makeTestBundle({{name, "scene", R"({"objects": [{"name": "scene"}]})"}});
    };
    storeResource("/maps/1/1.ab", makeSceneBundle("nowhere"));
    storeResource("/maps/2/2.ab", makeSceneBundle("town"));
    Scene3DManager& scenes = Scene3DManager::instance();
    const auto openScene = [&](std::int32_t id) { scenes.OpenSceneBySceneId(id, {}, false, 0); };
    const auto waitForScene = [&] { waitFor([&] { return scenes.curShowScene()->isShown(); }); };
    const auto expectTownCameraView = [&] {
        runFrame(0.01);
        EXPECT_EQ(camera.fieldOfView, 30);
        EXPECT_NEAR(glm::length(camera.transform().localPosition()), 20, 0.01f);
        EXPECT_EQ(camRoot.transform().position(), Vector3(1, 6, 0));
    };
    for (const bool exitsFightFirst : {true, false}) {
        SCOPED_TRACE(exitsFightFirst);
        openScene(1);
        waitForScene();
        fightManager.setFightViewType(1, 1);
        rig.updateFightCameraLoopMovePause(false);
        fightManager.playAction(makeSkill(1));
        waitFor([&] { return isSkillStageShown(); });
        openScene(2);
        if (exitsFightFirst) {
            fightManager.exitFight();
            EXPECT_EQ(camera.fieldOfView, 40) << "the camera must not change before the town is loaded";
        }
        waitForScene();
        expectTownCameraView();
        fightManager.exitFight();
        fightManager.setFightViewType(0, -1);
        expectTownCameraView();
    }
    scenes.destoryAllScene();
}

TEST_F(UltraSkillTest, theCameraCirclesTheFightAgainAfterAnUltraSkill) {
    startWithUltraSkill("}, {");
    luaManager.lua()->runCode("tables.tb_skill[2].is_ultra = 2", "test");
    fightManager.setFightViewType(1, 1);
    rig.updateFightCameraLoopMovePause(false);
    for (const std::int32_t skillId : {1, 2}) {
        playToEnd(makeSkill(skillId));
        const float previousAngle = camRoot.transform().localEuler().y;
        runFramesFor(0.5);
        EXPECT_NE(camRoot.transform().localEuler().y, previousAngle) << skillId;
    }
}

TEST_F(UltraSkillTest, theNextUltraSkillTakesOverTheStageAndTheCamera) {
    const std::string cameraAndEffectColumns = R"(ultra_anim_controller = "lens", originalEffect = "mark", )";
    startWithUltraSkill(
        cameraAndEffectColumns +
        "ultra_showunit_time = 6, skillPlayTime = 30}, {pos_type = {0}, skillPlayTime = 300}, {" +
        cameraAndEffectColumns + "exit_ultraspace_time = 3, skillPlayTime = 30");
    // Ultra skills of kind 2 don't reset the camera.
    luaManager.lua()->runCode("tables.tb_skill[2].is_ultra = 2", "test");
    // What the first ultra skill does when the next one begins.
    enum FirstSkillState { cameraIsLoading, stageIsShown, stageIsClosed };
    for (const FirstSkillState firstSkillState : {stageIsShown, cameraIsLoading, stageIsClosed}) {
        SCOPED_TRACE(firstSkillState);
        const auto firstSkill = makeSkill(firstSkillState == stageIsClosed ? 3 : 1), nextSkill = makeSkill(2);
        fightManager.playAction(firstSkill);
        measureSecondsUntil([&] { return GlobalVar::isMovingCam; });
        if (firstSkillState != cameraIsLoading) {
            waitFor([&] { return isSkillStageShown(); });
            runFrame(0.01);
            EXPECT_NEAR(glm::length(camera.transform().localPosition()), 3, 0.01f);
        }
        if (firstSkillState == stageIsClosed) measureSecondsUntil([&] { return !isSkillStageShown(); });
        nextSkill->attackPlayer(unit(3));
        fightManager.playAction(nextSkill);
        runFrame(0.01);
        const auto hasDefaultCameraView = [&] {
            return !camera.object().get<engine::Animator>() && camRoot.transform().position() == Vector3(0) &&
                   std::abs(glm::length(camera.transform().localPosition()) - 10) < 0.01f;
        };
        EXPECT_TRUE(hasDefaultCameraView());
        waitFor([&] {
            EXPECT_THAT(visibleUnitIds(), ElementsAre(3));
            return firstSkill->isDisposed();
        });
        waitFor([&] { return nextSkill->isDisposed(); });
        EXPECT_TRUE(hasDefaultCameraView() && isNoSkillMovingCamera())
            << "a skill that loaded too late has moved the camera";
        EXPECT_FALSE(isLoaded(cameraAnimationPath));
    }
}

TEST_F(UltraSkillTest, ultraSkillsOfKind2KeepTheCameraPositionSetByScripts) {
    startWithUltraSkill("skillPlayTime = 60");
    luaManager.lua()->runCode("tables.tb_skill[1].is_ultra = 2", "test");
    rig.SetFollowTarget({0, 0, 0});
    runFrame(0.01);
    rig.SetFollowTarget(-1, -1, -1);  // the camera follows nobody
    camRoot.transform().position({5, 0, 5});
    fightManager.playAction(makeSkill(1));
    measureSecondsUntil([&] { return isSkillStageShown(); });
    const auto nextSkill = makeSkill(1);
    nextSkill->attackPlayer(unit(3));
    fightManager.playAction(nextSkill);
    measureSecondsUntil([&] { return nextSkill->isDisposed(); });
    EXPECT_EQ(camRoot.transform().position(), Vector3(5, 0, 5));
}

TEST_F(UltraSkillTest, endingAnotherSkillKeepsTheStageOfTheUltraSkill) {
    startWithUltraSkill("skillPlayTime = 90");
    const auto otherSkill = engine::make<AttackVO>();
    otherSkill->sceneId = 1;
    otherSkill->attackerId(3);
    otherSkill->skillId(2);  // skill 2 isn't an ultra skill
    fightManager.playAction(otherSkill);
    fightManager.playAction(makeSkill(1));
    measureSecondsUntil([&] { return isSkillStageShown(); });
    measureSecondsUntil([&] { return otherSkill->isDisposed(); });
    EXPECT_TRUE(isSkillStageShown());
    EXPECT_TRUE(GlobalVar::isMovingCam);
    EXPECT_FALSE(unit(4)->root()->shown());
}

}  // namespace
}  // namespace client
