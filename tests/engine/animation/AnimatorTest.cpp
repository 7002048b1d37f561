#include "engine/animation/AnimationClasses.h"
#include "engine/animation/Animator.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/app/Clock.h"
#include "engine/core/Class.h"
#include "engine/core/Error.h"
#include "engine/scene/Frame.h"
#include "engine/scene/Scenes.h"
#include "tests/engine/animation/TestAssets.h"

#include <gmock/gmock.h>

#include <functional>
#include <map>
#include <utility>

namespace engine {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

/// Animation events call OnAttack() and OnExitAnimation(). Each call is recorded in `recordedCalls`, and then
/// runs the function that the test has stored for it in `reactions`.
class Listener : public Component {
public:
    void OnAttack() { recordCall("OnAttack"); }
    void OnExitAnimation() { recordCall("OnExitAnimation"); }

    std::vector<std::string> recordedCalls;
    std::map<std::string, std::function<void()>> reactions;

private:
    void recordCall(const std::string& methodName) {
        recordedCalls.push_back(methodName);
        if (reactions[methodName]) reactions[methodName]();
    }
};

class AnimatorTest : public testing::Test {
protected:
    AnimatorTest() {
        static const bool areClassesRegistered = [] {
            registerAnimationClasses();
            describe<Listener, Component>("Listener")
                .method<&Listener::OnAttack>("OnAttack")
                .method<&Listener::OnExitAnimation>("OnExitAnimation");
            return true;
        }();
        (void)areClassesRegistered;
        Clock::getInstance().freeze();
        assets.add<AnimationClip>("stand",
                                  R"({"length": 2, "objects": {"arm": {"position": [[0, [0, 0, 0]]]}}})");
        assets.add<AnimationClip>("walk",
                                  R"({"length": 1, "objects": {"arm": {"position": [[0, [10, 0, 0]]]}},
            "events": [[1, "OnExitAnimation"]]})");
        assets.add<AnimationClip>("strike", R"({"length": 1, "objects": {"arm": {"position":
            [[0, [0, 0, 0]], [1, [0, 8, 0]]]}}, "events": [[1, "OnExitAnimation"], [0.5, "OnAttack"]]})");
        animator.controller(assets.add<AnimatorController>("hero", R"({
            "parameters": ["action", "other"], "triggers": ["hit"],
            "layers": [{"name": "Base", "default": "stand",
                "states": {"stand": {"clip": "stand", "loops": true}, "walk": {"clip": "walk", "loops": true},
                           "strike": {"clip": "strike"}, "show": {"clip": "strike"}},
                "ways": [{"to": "stand", "if": {"action": 0}}, {"to": "walk", "if": {"action": 1}, "blend": 0.5},
                         {"to": "strike", "if": {"action": 2}}, {"to": "strike", "trigger": "hit"},
                         {"to": "show", "if": {"action": 3}}, {"from": "show", "to": "stand", "atEnd": true}]}]})"));
    }
    ~AnimatorTest() override {
        Clock::getInstance().timeScale(1);
        Scenes::getInstance().dispose();
    }

    static void runFrame(float seconds) {
        Clock::getInstance().advance(seconds);
        Frame::getInstance().run();
    }
    Handle<AnimationClip> clip(std::string_view name) const {
        return dynamic_cast<AnimationClip*>(assets.find(
            name, [](Tracked& candidate) { return dynamic_cast<AnimationClip*>(&candidate) != nullptr; }));
    }
    Vector3 armPosition() const { return arm.transform().localPosition(); }
    std::vector<std::string> takeRecordedCalls() { return std::exchange(listener.recordedCalls, {}); }

    TestAssets assets;
    SceneObject& hero = SceneObject::make("hero");
    SceneObject& arm = SceneObject::make("arm", hero);
    Listener& listener = hero.add<Listener>();
    Animator& animator = hero.add<Animator>();
};

TEST_F(AnimatorTest, settingAParameterBlendsIntoAnotherState) {
    runFrame(0.1f);
    EXPECT_EQ(armPosition(), Vector3(0, 0, 0));
    animator.integerParameter("action", 1);
    animator.advance(0);
    runFrame(0.25f);
    EXPECT_NEAR(armPosition().x, 5, 0.01f) << "the arm isn't halfway between standing and walking";
    runFrame(0.25f);
    EXPECT_EQ(armPosition().x, 10);
    animator.integerParameter("action", 1);
    runFrame(0.25f);
    EXPECT_NEAR(animator.progress().normalizedTime, 0.75f, 0.001f)
        << "setting a parameter to the same value restarted the state";
    runFrame(1);
    EXPECT_NEAR(animator.progress().normalizedTime, 1.75f, 0.001f);
    animator.integerParameter("action", 9);
    EXPECT_NEAR(animator.progress().normalizedTime, 1.75f, 0.001f)
        << "a value without a transition changed the state";
}

TEST_F(AnimatorTest, aLongFrameCallsEachClipEventOncePerLoop) {
    runFrame(0.01f);
    animator.integerParameter("action", 2);
    runFrame(0.5f);
    EXPECT_THAT(takeRecordedCalls(), IsEmpty());
    runFrame(3);
    EXPECT_THAT(takeRecordedCalls(), ElementsAre("OnAttack", "OnExitAnimation"));
    runFrame(3);
    EXPECT_THAT(takeRecordedCalls(), IsEmpty()) << "a clip without a loop sent events after its end";
    EXPECT_EQ(armPosition().y, 8);
    EXPECT_EQ(animator.progress().normalizedTime, 1);

    animator.integerParameter("action", 1);
    runFrame(2.5f);
    EXPECT_THAT(takeRecordedCalls(), ElementsAre("OnExitAnimation", "OnExitAnimation"))
        << "the event must be sent once per loop";

    animator.integerParameter("action", 3);
    runFrame(1.5f);
    EXPECT_THAT(takeRecordedCalls(), ElementsAre("OnAttack", "OnExitAnimation"));
    animator.advance(0);
    EXPECT_NEAR(animator.progress().normalizedTime, 0.25f, 0.001f)
        << "the next state must start with the rest of the long frame";
    EXPECT_EQ(animator.integerParameter("action"), 3);
    runFrame(0.1f);
    EXPECT_EQ(armPosition().y, 0) << "the unchanged parameter started the state a second time";
}

TEST_F(AnimatorTest, aStateCallsNoMoreEventsAfterItIsLeft) {
    listener.reactions["OnAttack"] = [this] { animator.integerParameter("action", 1); };
    animator.integerParameter("action", 2);
    runFrame(5);
    EXPECT_THAT(takeRecordedCalls(), ElementsAre("OnAttack"));
    runFrame(0.01f);
    EXPECT_NE(animator.progress().normalizedTime, 1);

    listener.reactions["OnExitAnimation"] = [this] { animator.integerParameter("action", 0); };
    runFrame(5);
    EXPECT_THAT(takeRecordedCalls(), ElementsAre("OnExitAnimation"))
        << "the state sent the events of later loops after it was left";
}

TEST_F(AnimatorTest, dueEventsAreCalledEvenIfACallbackDisablesTheAnimator) {
    SceneObject& secondHero = hero.copy();
    Animator& secondAnimator = *secondHero.get<Animator>();
    const std::pair<const char*, std::function<void(Animator&)>> cases[] = {
        {"the animator is advanced by 0 seconds", [](Animator& target) { target.advance(0); }},
        {"the animator is disabled", [](Animator& target) { target.enabled(false); }},
        {"the object is hidden", [](Animator& target) { target.object().shown(false); }},
    };
    for (const auto& [caseName, changeAnimator] : cases) {
        for (Animator* target : {&animator, &secondAnimator}) {
            target->restart();
            target->keepsState = true;
            target->integerParameter("action", 3);
        }
        // When the first animator reports "OnAttack", the test calls changeAnimator() for both animators.
        // Both still have events to report then.
        listener.reactions["OnAttack"] = [&] {
            changeAnimator(secondAnimator);
            changeAnimator(animator);
        };
        runFrame(2);
        listener.reactions.clear();
        for (Animator* target : {&animator, &secondAnimator}) {
            target->object().shown(true);
            target->enabled(true);
        }
        runFrame(0.1f);
        runFrame(2);
        EXPECT_THAT(takeRecordedCalls(), ElementsAre("OnAttack", "OnExitAnimation")) << caseName;
        EXPECT_THAT(std::exchange(secondHero.get<Listener>()->recordedCalls, {}),
                    ElementsAre("OnAttack", "OnExitAnimation"))
            << caseName;
    }
}

TEST_F(AnimatorTest, settingAParameterDoesNotRestartTheCurrentState) {
    const auto expectEventsOnlyOnce = [this](const char* caseName) {
        for (int i = 0; i < 3; ++i) runFrame(1.5f);
        EXPECT_THAT(takeRecordedCalls(), ElementsAre("OnAttack", "OnExitAnimation")) << caseName;
    };
    runFrame(0.01f);
    animator.integerParameter("action", 3);
    runFrame(0.2f);
    animator.integerParameter("action", 0);
    animator.integerParameter("action", 3);
    expectEventsOnlyOnce("the parameter gets its value again while the state is playing");
    animator.integerParameter("other", 1);
    runFrame(1.5f);
    EXPECT_THAT(takeRecordedCalls(), IsEmpty()) << "another parameter has restarted the state";

    animator.integerParameter("action", 0);
    animator.play("show");
    runFrame(0.2f);
    animator.integerParameter("action", 3);
    expectEventsOnlyOnce("the parameter gets the value of a state that play() has started");
}

TEST_F(AnimatorTest, aStateRequestedInACallbackStartsAtTimeZero) {
    runFrame(0.01f);
    animator.integerParameter("action", 3);
    listener.reactions["OnExitAnimation"] = [this] {
        animator.integerParameter("action", 2);
        EXPECT_EQ(animator.progress().normalizedTime, 0);
    };
    runFrame(1.9f);
    takeRecordedCalls();
    runFrame(0.01f);
    EXPECT_NEAR(animator.progress().normalizedTime, 0.01f, 0.001f)
        << "the new state started with the rest of the long frame";
    EXPECT_THAT(takeRecordedCalls(), IsEmpty());
}

TEST_F(AnimatorTest, objectsWithoutAnimationReturnToTheirOriginalPosition) {
    assets.add<AnimationClip>("still", R"({"length": 2})");
    const Handle<AnimatorController> controller = assets.add<AnimatorController>("bare", R"({
        "parameters": ["action"], "layers": [{"states": {"still": {"clip": "still"}, "strike": {"clip": "strike"}},
        "ways": [{"to": "strike", "if": {"action": 2}}]}]})");
    animator.controller(controller);
    for (const float armHeight : {0.0f, 5.0f}) {
        animator.integerParameter("action", 2);
        runFrame(0.9f);
        EXPECT_GT(armPosition().y, 5);
        SceneObject& copiedHero = hero.copy();
        animator.controller(nullptr);
        runFrame(0.1f);
        EXPECT_GT(armPosition().y, 5) << "the arm moved when its controller was removed";
        EXPECT_EQ(copiedHero.find("arm")->transform().localPosition().y, 0)
            << "the arm of the copy isn't at its original position";
        if (armHeight > 0) arm.transform().localPosition({0, armHeight, 0});
        animator.controller(controller);
        runFrame(0.1f);
        EXPECT_EQ(armPosition().y, armHeight)
            << "the arm isn't at its original position, or where the test has put it";
    }
}

TEST_F(AnimatorTest, theUpperAnimatorLayerBlendsInAndOut) {
    animator.controller(assets.add<AnimatorController>("waving", R"({"parameters": ["wave"], "layers": [
        {"states": {"stand": {"clip": "stand", "loops": true}}},
        {"states": {"none": {}, "walk": {"clip": "walk", "loops": true}}, "ways": [
            {"to": "walk", "if": {"wave": 1}, "blend": 0.5}, {"to": "none", "if": {"wave": 0}, "blend": 0.5}]}]})"));
    runFrame(0.1f);
    for (const int wave : {1, 0}) {
        animator.integerParameter("wave", wave);
        runFrame(0.25f);
        EXPECT_NEAR(armPosition().x, 5, 0.01f);
        runFrame(0.5f);
        EXPECT_EQ(armPosition().x, wave * 10);
    }
}

TEST_F(AnimatorTest, aCallbackMayRemoveTheControllerOrDestroyTheObject) {
    SceneObject& secondHero = hero.copy();
    secondHero.get<Animator>()->integerParameter("action", 2);
    animator.integerParameter("action", 2);
    listener.reactions["OnAttack"] = [this] { animator.controller(nullptr); };
    runFrame(2);
    EXPECT_THAT(takeRecordedCalls(), ElementsAre("OnAttack"));
    EXPECT_EQ(animator.parameterCount(), 0);
    EXPECT_EQ(animator.progress().pathHash, 0);

    secondHero.get<Animator>()->integerParameter("action", 0);
    runFrame(0.1f);
    secondHero.get<Animator>()->integerParameter("action", 2);
    secondHero.get<Listener>()->reactions["OnAttack"] = [&secondHero] { secondHero.destroy(); };
    runFrame(2);
    EXPECT_EQ(Scenes::getInstance().find("hero"), &hero);
}

TEST_F(AnimatorTest, aTriggerWorksOnlyOnceAndStatesCanStartWithoutBlending) {
    animator.trigger("hit");
    runFrame(0.25f);
    EXPECT_GT(armPosition().y, 0);
    animator.play("stand");
    runFrame(0.1f);
    EXPECT_EQ(armPosition().y, 0) << "a trigger works once";
    animator.play("strike", -1, 1);
    runFrame(0.1f);
    EXPECT_EQ(armPosition().y, 8);

    animator.controller(assets.add<AnimatorController>(
        "loop", R"({"layers": [{"states": {"strike": {"clip": "strike", "loops": true}}}]})"));
    animator.play("strike", -1, 1);
    animator.speed = 0;
    runFrame(0.1f);
    EXPECT_EQ(armPosition().y, 8) << "a looping clip doesn't show its last pose at the end of a loop";
    animator.speed = 1;
    runFrame(0.1f);
    EXPECT_NEAR(animator.progress().normalizedTime, 1.1f, 0.001f);
    EXPECT_THAT(takeRecordedCalls(), IsEmpty());
}

TEST_F(AnimatorTest, aPausedAnimatorStillAppliesItsPose) {
    animator.integerParameter("action", 2);
    runFrame(0.25f);
    const Vector3 pausedPosition = armPosition();
    for (const bool isGameTimeStopped : {true, false}) {
        Clock::getInstance().timeScale(isGameTimeStopped ? 0 : 1);
        animator.speed = isGameTimeStopped ? 1 : 0;
        arm.transform().localPosition({5, 5, 5});
        runFrame(3);
        EXPECT_EQ(armPosition(), pausedPosition);
        EXPECT_THAT(takeRecordedCalls(), IsEmpty());
    }
}

TEST_F(AnimatorTest, hidingAnObjectResetsItsAnimatorUnlessItKeepsItsState) {
    for (const bool keepsState : {false, true}) {
        animator.keepsState = keepsState;
        animator.integerParameter("action", 1);
        runFrame(0.6f);
        hero.shown(false);
        runFrame(0.1f);
        animator.speed = 2;
        hero.shown(true);
        runFrame(0.1f);
        EXPECT_EQ(animator.integerParameter("action"), keepsState ? 1 : 0);
        EXPECT_EQ(armPosition().x, keepsState ? 10 : 0);
        EXPECT_EQ(animator.speed, 2);
        animator.enabled(false);
        animator.enabled(true);
        EXPECT_EQ(animator.integerParameter("action"), keepsState ? 1 : 0)
            << "disabling and enabling the animator changed its parameter";
    }
    animator.keepsState = false;
    hero.shown(false);
    animator.integerParameter("action", 2);
    hero.shown(true);
    runFrame(0.5f);
    EXPECT_GT(armPosition().y, 0) << "the parameter set while the object was hidden was lost";
}

TEST_F(AnimatorTest, missingObjectsAndClipsAreIgnoredButInvalidContentThrows) {
    arm.destroy();
    runFrame(0.1f);
    for (const Handle<Asset>& asset : Asset::all())
        if (dynamic_cast<AnimationClip*>(asset.get())) asset->destroy();
    animator.integerParameter("action", 1);
    runFrame(2);
    EXPECT_THAT(takeRecordedCalls(), IsEmpty());

    const std::pair<const char*, const char*> invalidControllers[] = {
        {"no layers", R"({"parameters": ["action"]})"},
        {"no states", R"({"layers": [{"name": "Base"}]})"},
        {"an unknown default", R"({"layers": [{"states": {"a": {}}, "default": "b"}]})"},
        {"no JSON", "{"},
    };
    for (const auto& [problem, json] : invalidControllers)
        EXPECT_THROW(assets.add<AnimatorController>("broken", json), Error) << problem;
    EXPECT_THROW(assets.add<AnimationClip>("broken", R"({"length": 0})"), Error);
    EXPECT_THROW(assets.add<AnimationClip>("broken", R"({"length": 1e30})"), Error);
}

TEST_F(AnimatorTest, aLoopingAnimationMovesSmoothlyAndRotatesTheShorterWay) {
    const auto& swayClip = assets.add<AnimationClip>("sway", R"({"length": 2, "objects": {"arm": {
        "position": [[0, [0, 0, 0]], [0.5, [1, 0, 0]], [1.5, [-1, 0, 0]], [2, [0, 0, 0]]],
        "rotation": [[0, [0, 350, 0]], [2, [0, 10, 0]]]}}})");
    const auto& animatedArm = swayClip.animatedObjects[0];
    const auto speedAt = [&](float time) {
        return (animatedArm.position.valueAt(time + 0.001f).x - animatedArm.position.valueAt(time).x) /
               0.001f;
    };
    EXPECT_NEAR(speedAt(0), speedAt(1.999f), 0.05f) << "the movement stops where the loop starts again";
    EXPECT_GT(speedAt(0), 0.5f);
    EXPECT_NEAR(speedAt(0.4995f), 0, 0.05f) << "the arm doesn't rest where it turns back";
    const Vector4 halfwayRotation = animatedArm.rotation.valueAt(1);
    EXPECT_NEAR(std::abs(halfwayRotation.w) / glm::length(halfwayRotation), 1, 0.001f)
        << "the arm turned through 180 degrees instead of 0 degrees";
}

TEST_F(AnimatorTest, aClipPlayerNeedsNoAnimatorController) {
    animator.controller(nullptr);
    auto& player = hero.add<ClipPlayer>();
    player.states = {{.clip = clip("strike")}};
    ASSERT_TRUE(player.play("strike"));
    EXPECT_FALSE(player.play("dance"));
    runFrame(0.75f);
    EXPECT_THAT(takeRecordedCalls(), ElementsAre("OnAttack"));
    runFrame(0.5f);
    EXPECT_THAT(takeRecordedCalls(), ElementsAre("OnExitAnimation"));
    player.states[0].speed = 0;
    const Vector3 pausedPosition = armPosition();
    runFrame(1);
    EXPECT_EQ(armPosition(), pausedPosition);

    player.states = {{.clip = clip("strike")}, {.clip = clip("stand")}};
    player.play("strike");
    runFrame(3);
    EXPECT_THAT(takeRecordedCalls(), ElementsAre("OnAttack", "OnExitAnimation", "OnAttack", "OnExitAnimation",
                                                 "OnAttack", "OnExitAnimation"))
        << "a long frame must send the events of each loop";
    listener.reactions["OnAttack"] = [&player] { player.play("stand"); };
    runFrame(1.2f);
    EXPECT_THAT(takeRecordedCalls(), ElementsAre("OnAttack"))
        << "the clip sent more events after another clip was started";
}

}  // namespace
}  // namespace engine
