#include "client/GameClasses.h"
#include "client/core/GlobalVar.h"
#include "client/world/ClickToMove.h"
#include "client/world/Joystick.h"
#include "engine/EngineClasses.h"
#include "engine/animation/Animator.h"
#include "engine/input/Input.h"
#include "engine/navigation/WalkableMesh.h"
#include "engine/physics/BoxCollider.h"
#include "engine/scene/Scenes.h"
#include "tests/client/config/TableScripts.h"
#include "tests/client/resource/MakeTestBundle.h"
#include "tests/client/ui/windows/WindowsTest.h"

#include <gmock/gmock.h>

#include <string>

namespace client {
namespace {

using engine::SceneObject;
using engine::TouchPhase;
using engine::Vector2;
using engine::Vector3;

/// A walker in the lower left corner of an L-shaped ground, whose arms are 2 wide and 6 long.
class TestWalk : public WindowsTest {
protected:
    TestWalk() {
        engine::registerEngineClasses();
        registerGameClasses();
        LoadRequest::TIME_OUT = 1e9f;  // no time limit: the test's clock runs faster than the files load
        storeResource("/model/hero/walker.ab",
                      makeTestBundle({{"walker", "template", R"({"name": "walker", "components": [
                            {"class": "Animator", "controller": "control"}]})"},
                                      {"control", "controller", R"({"parameters": ["action"], "layers": [
                            {"name": "Base", "default": "0", "states": {"0": {"clip": "clip"}}, "ways": []}]})"},
                                      {"clip", "animation", R"({"length": 1})"}}));
        startScripts(std::string(tableReadingScript) + R"(
            tables.tb_hero_clothes = {[1025] = {lihui_model = "walker", lihui_model_prefab = "walker"}}
            Lua_ThingTableGen = {genPlayerTable = function()
                return setmetatable({}, {__index = function(_, name) return not name:find "^head" and print or nil end})
            end}
        )");
        ground.transform().localPosition({-2.4f, 0.14f, 7.8f});
        ground.add<engine::WalkableMesh>().shape(
            {{{0, 0, 0}, {0, 0, 2}, {0, 0, 6}, {2, 0, 6}, {2, 0, 2}, {6, 0, 2}, {6, 0, 0}},
             {0, 1, 4, 1, 2, 4, 2, 3, 4, 0, 4, 5, 0, 5, 6}});
        ground.add<engine::BoxCollider>().size({100, 0, 100});

        setUpTestWalk();
        walker = engine::Scenes::getInstance().find("ModelPlayer");
        while (!walker->collect<engine::Animator>(engine::SearchScope::liveAndHidden)[0]) {
            runFrame(0.01);
            std::this_thread::yield();
        }
        runFramesFor(0.2);
    }
    ~TestWalk() override { walker->destroyNow(); }

    /// The walker's position relative to the lower left corner of the ground.
    Vector3 walkerPosition() const { return ground.transform().pointToLocal(walker->transform().position()); }
    int walkerAction() const {
        return walker->collect<engine::Animator>(engine::SearchScope::liveAndHidden)[0]->integerParameter(
            "action");
    }
    void reportTouch(TouchPhase phase, const Vector2& pixel) {
        engine::Input::getInstance().reportTouch(engine::Input::mouseFinger, phase, pixel);
        runFrame(0);
    }

    SceneObject& ground = SceneObject::make("ground");
    engine::Handle<SceneObject> walker;
};

TEST_F(TestWalk, aWalkerFollowsTheJoystickToTheEdgeOfTheGround) {
    EXPECT_LT(glm::distance(walkerPosition(), Vector3(1, 0, 1)), 1e-3f);
    EXPECT_EQ(walkerAction(), 0);
    const Vector2 joystickCentre(200, 200);
    reportTouch(TouchPhase::began, joystickCentre + Vector2(10, 10));
    EXPECT_FALSE(Joystick::isLocation);
    reportTouch(TouchPhase::moved, joystickCentre + Vector2(10, 400));
    EXPECT_TRUE(Joystick::isLocation);
    EXPECT_EQ(Joystick::position, Vector2(0, 1));
    const Vector3 startPosition = walkerPosition();
    runFramesFor(1);
    EXPECT_NEAR(walkerPosition().z - startPosition.z, 1.5f, 0.01f);
    EXPECT_NEAR(walkerPosition().x, 1, 1e-3f);
    EXPECT_GT(walker->transform().forward().z, 0.9999f);
    EXPECT_EQ(walkerAction(), 1);
    const auto cameraRoot = engine::Scenes::getInstance().find("camRoot2");
    EXPECT_NEAR(cameraRoot->transform().localPosition().z, walker->transform().localPosition().z, 0.1f);

    runFramesFor(5);
    EXPECT_NEAR(walkerPosition().z, 6, 0.2f) << "the walker isn't at the end of the ground";
    reportTouch(TouchPhase::moved, joystickCentre + Vector2(10, -400));
    runFramesFor(0.5);
    EXPECT_LT(walkerPosition().z, 5.5f);

    reportTouch(TouchPhase::ended, joystickCentre);
    EXPECT_FALSE(Joystick::isLocation);
    const Vector3 endPosition = walkerPosition();
    runFramesFor(0.5);
    EXPECT_EQ(walkerPosition(), endPosition);
    EXPECT_EQ(walkerAction(), 0);
}

TEST_F(TestWalk, repeatedSetupCreatesNoSecondWalker) {
    setUpTestWalk();
    runFramesFor(0.1);
    EXPECT_EQ(engine::Scenes::getInstance().find("ModelPlayer"), walker);
    EXPECT_FALSE(engine::Scenes::getInstance().find("ModelPlayer0"));
    const auto joystick = Joystick::instance;
    joystick->object().destroyNow();
    EXPECT_FALSE(engine::Scenes::getInstance().find("joy"));
}

TEST_F(TestWalk, aWalkerGoesAroundACornerToTheClickedPoint) {
    auto& clickToMove = *ClickToMove::instance;
    clickToMove.moveTo(ground.transform().pointToWorld({1, 0, 5.5f}));
    runFramesFor(4);
    EXPECT_LT(glm::distance(walkerPosition(), Vector3(1, 0, 5.5f)), 0.01f);
    EXPECT_EQ(walkerAction(), 0);

    clickToMove.moveTo(ground.transform().pointToWorld({5.5f, 0, 1.5f}));
    runFramesFor(1);
    EXPECT_EQ(walkerAction(), 1);
    EXPECT_LT(walker->transform().forward().z, -0.9f);
    runFramesFor(5);
    EXPECT_LT(glm::distance(walkerPosition(), Vector3(5.5f, 0, 1.5f)), 0.01f);

    clickToMove.moveTo(ground.transform().pointToWorld({5, 0, 5}));
    runFramesFor(0.1);
    EXPECT_EQ(walkerAction(), 0) << "the walker walks on the spot, because no path leads to the point";
}

}  // namespace
}  // namespace client
