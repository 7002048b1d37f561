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
        store(cameraAnimationPath, cameraAnimationBundle());
        store("/effects/" + UrlManager::fixFileSuffix("mark"),
              makeTestBundle({{"mark", "template", R"({"name": "mark"})"}}));
        store("/effects/scsEffects/" + UrlManager::fixFileSuffix("void"),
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
            windows += isOn == engine::Value(true) ? "hidden " : "shown ";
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
        std::vector<std::int64_t> shown;
        for (const std::int64_t id : {1, 2, 3, 4})
            if (unit(id) && unit(id)->root()->shown()) shown.push_back(id);
        return shown;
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

    std::string windows;
    const std::string cameraAnimationPath = "/effects/ultracam/" + UrlManager::fixFileSuffix("lens");
    CameraControl& rig = *CameraControl::Instance();
};

TEST_F(UltraSkillTest, anUltraSkillHasItsOwnStageAndCamera) {
    startWithUltraSkill(R"(ultra_anim_controller = "lens", originalEffect = "mark", ultra_showunit_time = 12,
                  exit_ultracam_time = 24, exit_ultraspace_time = 30, skillPlayTime = 60)");
    rig.SetFollowTarget({0, 0, 0});
    const auto skill = attack(1, {{2, 0, 100}});
    fights.playAction(skill);
    measureSecondsUntil([&] { return GlobalVar::isMovingCam; });
    EXPECT_THAT(visibleUnitIds(), ElementsAre(1, 2)) << "he and his target, while the camera loads";
    waitFor([&] { return isSkillStageShown(); });
    EXPECT_THAT(visibleUnitIds(), ElementsAre(1));
    runFrame(0.01);
    EXPECT_LT(
        glm::distance(camera.transform().position(), unit(1)->avatar()->transform().pointToWorld({0, 0, 3})),
        0.1f);
    fights.updateGamePause(true);
    EXPECT_EQ(camera.object().get<engine::Animator>()->speed, 0);
    fights.updateGamePause(false);
    fights.setFightPlaySpeed(2);
    EXPECT_EQ(camera.object().get<engine::Animator>()->speed, 2);
    fights.setFightPlaySpeed(1);

    EXPECT_NEAR(measureSecondsUntil([&] { return visibleUnitIds().size() == 2; }), 0.4, 0.03);
    EXPECT_NEAR(measureSecondsUntil([&] { return lost(2) == 100; }), 0.1, 0.03);
    EXPECT_NEAR(measureSecondsUntil([&] { return isNoSkillMovingCamera(); }), 0.3, 0.03);
    EXPECT_EQ(camera.fieldOfView, 40);
    EXPECT_NEAR(glm::length(camera.transform().localPosition()), 10, 0.01f);
    EXPECT_TRUE(isSkillStageShown());
    EXPECT_EQ(windows, "hidden ");
    EXPECT_NEAR(measureSecondsUntil([&] { return !isSkillStageShown(); }), 0.2, 0.03);
    EXPECT_EQ(windows, "hidden shown ");
    EXPECT_THAT(visibleUnitIds(), ElementsAre(1, 2, 3, 4));
    measureSecondsUntil([&] { return skill->isDisposed(); });
    EXPECT_EQ(heard(), "completeFightAct ");
    EXPECT_FALSE(isLoaded(cameraAnimationPath));
}

TEST_F(UltraSkillTest, anUltraSkillContinuesIfItsFilesAreMissing) {
    UrlManager::serverResourcesPath = "http://127.0.0.1:1";  // no server answers there
    startWithUltraSkill(R"(}, {ultra_anim_controller = "nowhere"}, {originalEffect = "nothing"},
                  {ultra_anim_controller = "nowhere", originalEffect = "bolt")");
    for (const std::int32_t kind : {1, 2, 3, 4}) {
        SCOPED_TRACE(kind);
        unitData(2).hp = 1000;
        // After three failures LoadManager refuses a file without calling back.
        for (int time = 0; time < 5; ++time) {
            const auto skill = attack(kind);
            fights.playAction(skill);
            waitFor([&] { return skill->isDisposed(); });
            EXPECT_TRUE(isNoSkillMovingCamera());
            EXPECT_FALSE(isSkillStageShown());
            EXPECT_THAT(visibleUnitIds(), ElementsAre(1, 2, 3, 4));
        }
        EXPECT_EQ(lost(2), 500);
    }
    EXPECT_THAT(logged, HasSubstr("animaControllerLoadError skillId 2"));
    EXPECT_TRUE(loader.comparedErrorMap("/effects/ultracam/" + UrlManager::fixFileSuffix("nowhere")))
        << "the next one won't wait for it";
}

TEST_F(UltraSkillTest, anUltraSkillIgnoresACameraAnimationThatLoadsTooLate) {
    UrlManager::serverResourcesPath = "file://" + folder / "server";
    startWithUltraSkill(R"(ultra_anim_controller = "late", skillPlayTime = 900)");
    fights.playAction(attack(1));
    waitFor([&] { return isSkillStageShown(); });
    const std::string path = "/effects/ultracam/" + UrlManager::fixFileSuffix("late");
    engine::files::write(folder / "server" + path, cameraAnimationBundle());
    MsgUtil::callFunc("CONNECT_SUCCESS");  // makes the loader try failed files again
    waitFor([&] { return loader.hasResource(path); });
    play(0.1);
    EXPECT_TRUE(isSkillStageShown());
    EXPECT_FALSE(camera.object().get<engine::Animator>());
}

TEST_F(UltraSkillTest, anUltraSkillStartsOnceEvenIfItsEffectFails) {
    UrlManager::serverResourcesPath = "http://127.0.0.1:1";  // no server answers there
    startWithUltraSkill(R"(originalEffect = "gone"}, {originalEffect = "marks"}, {originalEffect = "mark")");
    // Plays the skill, and checks that it hides the windows only once.
    const auto begins = [this](std::int32_t kind, bool removesEffect) {
        SCOPED_TRACE(kind);
        windows.clear();
        const auto skill = attack(kind);
        fights.playAction(skill);
        measureSecondsUntil([&] { return GlobalVar::isMovingCam; });
        if (removesEffect) EffectManager::getInstance().disposeAllEffect();
        waitFor([&] { return skill->isDisposed(); });
        EXPECT_EQ(windows, "hidden shown ");
    };
    begins(1, false);  // the file of this skill's effect is missing
    begins(3, true);
    begins(2, false);  // this skill plays its effect three times, but must start only once
    EXPECT_EQ(lost(2), 300);
}

TEST_F(UltraSkillTest, stoppingAnUltraSkillRestoresTheCameraAndAllActors) {
    startWithUltraSkill(R"(ultra_anim_controller = "lens", originalEffect = "mark")");
    rig.SetCanRotation(true);
    rig.setCamRotLimitType(2);
    rig.setCustomCamRotLimit(1, -30, 30);
    fights.setFightViewType(1, 1);
    rig.updateFightCameraLoopMovePause(false);
    // The skill is stopped while its camera animation loads, when it is loaded, or when the stage is shown.
    enum When { asked, loaded, whileStageIsShown };
    for (const When when : {asked, loaded, whileStageIsShown})
        for (const bool exitsFight : {true, false}) {
            SCOPED_TRACE(when);
            const auto skill = attack(1);
            fights.playAction(skill);
            measureSecondsUntil([&] { return GlobalVar::isMovingCam; });
            if (when == loaded) waitFor([&] { return loader.hasResource(cameraAnimationPath); });
            if (when == whileStageIsShown) waitFor([&] { return isSkillStageShown(); });
            EXPECT_FALSE(rig.isCanRotation());
            if (exitsFight)
                fights.exitFight();
            else
                skill->dispose();
            EXPECT_TRUE(isNoSkillMovingCamera());
            EXPECT_FALSE(isSkillStageShown());
            EXPECT_THAT(visibleUnitIds(), ElementsAre(1, 2, 3, 4));
            play(1);
            EXPECT_TRUE(isNoSkillMovingCamera()) << "an answer has come too late";
            EXPECT_FALSE(isSkillStageShown());
            EXPECT_FALSE(isLoaded(cameraAnimationPath));
            const float before = camRoot.transform().localEuler().y;
            play(0.5);
            EXPECT_NE(camRoot.transform().localEuler().y, before) << "it swings around the fight again";
        }
    fights.setFightViewType(0, -1);
    rig.SetRotation(-9000, 0);
    EXPECT_NEAR(camRoot.transform().localEuler().y, 30, 0.01) << "the player turns it as far as before";
}

TEST_F(UltraSkillTest, changingTheSceneDuringAnUltraSkillResetsTheCamera) {
    startWithUltraSkill(R"(ultra_anim_controller = "lens", skillPlayTime = 900)");
    scripts.lua()->runCode(
        "tables.tb_scene[2] = {scene = 'town', orthographicSize = 30, default_distance = 20, "
        "defaultLookPos = {100, 600, 0}}",
        "test");
    const auto scene = [](const char* name) {
        return makeTestBundle({{name, "scene", R"({"objects": [{"name": "scene"}]})"}});
    };
    store("/maps/1/1.ab", scene("nowhere"));
    store("/maps/2/2.ab", scene("town"));
    Scene3DManager& scenes = Scene3DManager::instance();
    const auto open = [&](std::int32_t id) { scenes.OpenSceneBySceneId(id, {}, false, 0); };
    const auto arrive = [&] { waitFor([&] { return scenes.curShowScene()->isShown(); }); };
    const auto expectTownCameraView = [&] {
        runFrame(0.01);
        EXPECT_EQ(camera.fieldOfView, 30);
        EXPECT_NEAR(glm::length(camera.transform().localPosition()), 20, 0.01f);
        EXPECT_EQ(camRoot.transform().position(), Vector3(1, 6, 0));
    };
    for (const bool exitsFightFirst : {true, false}) {
        SCOPED_TRACE(exitsFightFirst);
        open(1);
        arrive();
        fights.setFightViewType(1, 1);
        rig.updateFightCameraLoopMovePause(false);
        fights.playAction(attack(1));
        waitFor([&] { return isSkillStageShown(); });
        open(2);
        if (exitsFightFirst) {
            fights.exitFight();
            EXPECT_EQ(camera.fieldOfView, 40) << "the town is still on its way";
        }
        arrive();
        expectTownCameraView();
        fights.exitFight();
        fights.setFightViewType(0, -1);
        expectTownCameraView();
    }
    scenes.destoryAllScene();
}

TEST_F(UltraSkillTest, theCameraCirclesTheFightAgainAfterAnUltraSkill) {
    startWithUltraSkill("}, {");
    scripts.lua()->runCode("tables.tb_skill[2].is_ultra = 2", "test");
    fights.setFightViewType(1, 1);
    rig.updateFightCameraLoopMovePause(false);
    for (const std::int32_t kind : {1, 2}) {
        playToEnd(attack(kind));
        const float before = camRoot.transform().localEuler().y;
        play(0.5);
        EXPECT_NE(camRoot.transform().localEuler().y, before) << kind;
    }
}

TEST_F(UltraSkillTest, theNextUltraSkillTakesOverTheStageAndTheCamera) {
    const std::string cameraAndEffectColumns = R"(ultra_anim_controller = "lens", originalEffect = "mark", )";
    startWithUltraSkill(
        cameraAndEffectColumns +
        "ultra_showunit_time = 6, skillPlayTime = 30}, {pos_type = {0}, skillPlayTime = 300}, {" +
        cameraAndEffectColumns + "exit_ultraspace_time = 3, skillPlayTime = 30");
    // Ultra skills of kind 2 don't reset the camera.
    scripts.lua()->runCode("tables.tb_skill[2].is_ultra = 2", "test");
    // What the first ultra skill does when the next one begins.
    enum Before { loads, stageIsShown, stageIsClosed };
    for (const Before before : {stageIsShown, loads, stageIsClosed}) {
        SCOPED_TRACE(before);
        const auto first = attack(before == stageIsClosed ? 3 : 1), next = attack(2);
        fights.playAction(first);
        measureSecondsUntil([&] { return GlobalVar::isMovingCam; });
        if (before != loads) {
            waitFor([&] { return isSkillStageShown(); });
            runFrame(0.01);
            EXPECT_NEAR(glm::length(camera.transform().localPosition()), 3, 0.01f);
        }
        if (before == stageIsClosed) measureSecondsUntil([&] { return !isSkillStageShown(); });
        next->attackPlayer(unit(3));
        fights.playAction(next);
        runFrame(0.01);
        const auto hasDefaultCameraView = [&] {
            return !camera.object().get<engine::Animator>() && camRoot.transform().position() == Vector3(0) &&
                   std::abs(glm::length(camera.transform().localPosition()) - 10) < 0.01f;
        };
        EXPECT_TRUE(hasDefaultCameraView());
        waitFor([&] {
            EXPECT_THAT(visibleUnitIds(), ElementsAre(3));
            return first->isDisposed();
        });
        waitFor([&] { return next->isDisposed(); });
        EXPECT_TRUE(hasDefaultCameraView() && isNoSkillMovingCamera())
            << "who comes too late doesn't take it any more";
        EXPECT_FALSE(isLoaded(cameraAnimationPath));
    }
}

TEST_F(UltraSkillTest, ultraSkillsOfKind2KeepTheCameraPositionSetByScripts) {
    startWithUltraSkill("skillPlayTime = 60");
    scripts.lua()->runCode("tables.tb_skill[1].is_ultra = 2", "test");
    rig.SetFollowTarget({0, 0, 0});
    runFrame(0.01);
    rig.SetFollowTarget(-1, -1, -1);  // the camera follows nobody
    camRoot.transform().position({5, 0, 5});
    fights.playAction(attack(1));
    measureSecondsUntil([&] { return isSkillStageShown(); });
    const auto next = attack(1);
    next->attackPlayer(unit(3));
    fights.playAction(next);
    measureSecondsUntil([&] { return next->isDisposed(); });
    EXPECT_EQ(camRoot.transform().position(), Vector3(5, 0, 5));
}

TEST_F(UltraSkillTest, endingAnotherSkillKeepsTheStageOfTheUltraSkill) {
    startWithUltraSkill("skillPlayTime = 90");
    const auto other = engine::make<AttackVO>();
    other->sceneId = 1;
    other->attackerId(3);
    other->skillId(2);  // skill 2 isn't an ultra skill
    fights.playAction(other);
    fights.playAction(attack(1));
    measureSecondsUntil([&] { return isSkillStageShown(); });
    measureSecondsUntil([&] { return other->isDisposed(); });
    EXPECT_TRUE(isSkillStageShown());
    EXPECT_TRUE(GlobalVar::isMovingCam);
    EXPECT_FALSE(unit(4)->root()->shown());
}

}  // namespace
}  // namespace client
