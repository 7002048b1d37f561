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

/// Animation events call OnAttack() and OnExitAnimation(). Each call is recorded in `heard`, and then runs
/// the function that the test has stored for it in `then`.
class Listener : public Component {
public:
    void OnAttack() { hear("OnAttack"); }
    void OnExitAnimation() { hear("OnExitAnimation"); }

    std::vector<std::string> heard;
    std::map<std::string, std::function<void()>> then;

private:
    void hear(const std::string& what) {
        heard.push_back(what);
        if (then[what]) then[what]();
    }
};

class AnimatorTest : public testing::Test {
protected:
    AnimatorTest() {
        static const bool described = [] {
            registerAnimationClasses();
            describe<Listener, Component>("Listener")
                .method<&Listener::OnAttack>("OnAttack")
                .method<&Listener::OnExitAnimation>("OnExitAnimation");
            return true;
        }();
        (void)described;
        Clock::getInstance().hold();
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

    static void pass(float seconds) {
        Clock::getInstance().advance(seconds);
        Frame::getInstance().run();
    }
    Handle<AnimationClip> clip(std::string_view name) const {
        return dynamic_cast<AnimationClip*>(assets.find(
            name, [](Tracked& found) { return dynamic_cast<AnimationClip*>(&found) != nullptr; }));
    }
    Vector3 armPosition() const { return arm.transform().localPosition(); }
    std::vector<std::string> heard() { return std::exchange(listener.heard, {}); }

    TestAssets assets;
    SceneObject& hero = SceneObject::make("hero");
    SceneObject& arm = SceneObject::make("arm", hero);
    Listener& listener = hero.add<Listener>();
    Animator& animator = hero.add<Animator>();
};

TEST_F(AnimatorTest, settingAParameterBlendsIntoAnotherState) {
    pass(0.1f);
    EXPECT_EQ(armPosition(), Vector3(0, 0, 0));
    animator.integer("action", 1);
    animator.advance(0);
    pass(0.25f);
    EXPECT_NEAR(armPosition().x, 5, 0.01f) << "half the way into the walk";
    pass(0.25f);
    EXPECT_EQ(armPosition().x, 10);
    animator.integer("action", 1);
    pass(0.25f);
    EXPECT_NEAR(animator.progress().time, 0.75f, 0.001f) << "the same number starts nothing anew";
    pass(1);
    EXPECT_NEAR(animator.progress().time, 1.75f, 0.001f);
    animator.integer("action", 9);
    EXPECT_NEAR(animator.progress().time, 1.75f, 0.001f) << "no way leads there";
}

TEST_F(AnimatorTest, aLongFrameCallsEachClipEventOncePerLoop) {
    pass(0.01f);
    animator.integer("action", 2);
    pass(0.5f);
    EXPECT_THAT(heard(), IsEmpty());
    pass(3);
    EXPECT_THAT(heard(), ElementsAre("OnAttack", "OnExitAnimation"));
    pass(3);
    EXPECT_THAT(heard(), IsEmpty()) << "it stays at its end";
    EXPECT_EQ(armPosition().y, 8);
    EXPECT_EQ(animator.progress().time, 1);

    animator.integer("action", 1);
    pass(2.5f);
    EXPECT_THAT(heard(), ElementsAre("OnExitAnimation", "OnExitAnimation")) << "once a round";

    animator.integer("action", 3);
    pass(1.5f);
    EXPECT_THAT(heard(), ElementsAre("OnAttack", "OnExitAnimation"));
    animator.advance(0);
    EXPECT_NEAR(animator.progress().time, 0.25f, 0.001f) << "the end led on, with the rest of the frame";
    EXPECT_EQ(animator.integer("action"), 3);
    pass(0.1f);
    EXPECT_EQ(armPosition().y, 0) << "the old number leads nowhere a second time";
}

TEST_F(AnimatorTest, aStateCallsNoMoreEventsAfterItIsLeft) {
    listener.then["OnAttack"] = [this] { animator.integer("action", 1); };
    animator.integer("action", 2);
    pass(5);
    EXPECT_THAT(heard(), ElementsAre("OnAttack"));
    pass(0.01f);
    EXPECT_NE(animator.progress().time, 1);

    listener.then["OnExitAnimation"] = [this] { animator.integer("action", 0); };
    pass(5);
    EXPECT_THAT(heard(), ElementsAre("OnExitAnimation")) << "not the rounds that would have followed";
}

TEST_F(AnimatorTest, dueEventsAreCalledEvenIfACallbackDisablesTheAnimator) {
    SceneObject& second = hero.copy();
    Animator& other = *second.get<Animator>();
    const std::pair<const char*, std::function<void(Animator&)>> cases[] = {
        {"what was written is to count now", [](Animator& told) { told.advance(0); }},
        {"switched off", [](Animator& told) { told.enabled(false); }},
        {"hidden", [](Animator& told) { told.object().shown(false); }},
    };
    for (const auto& [what, act] : cases) {
        for (Animator* each : {&animator, &other}) {
            each->restart();
            each->keepsState = true;
            each->integer("action", 3);
        }
        // When the first animator reports "OnAttack", the test calls act() for both animators. Both still
        // have events to report then.
        listener.then["OnAttack"] = [&] {
            act(other);
            act(animator);
        };
        pass(2);
        listener.then.clear();
        for (Animator* each : {&animator, &other}) {
            each->object().shown(true);
            each->enabled(true);
        }
        pass(0.1f);
        pass(2);
        EXPECT_THAT(heard(), ElementsAre("OnAttack", "OnExitAnimation")) << what;
        EXPECT_THAT(std::exchange(second.get<Listener>()->heard, {}),
                    ElementsAre("OnAttack", "OnExitAnimation"))
            << what;
    }
}

TEST_F(AnimatorTest, settingAParameterDoesNotRestartTheCurrentState) {
    const auto expectEventsOnlyOnce = [this](const char* what) {
        for (int i = 0; i < 3; ++i) pass(1.5f);
        EXPECT_THAT(heard(), ElementsAre("OnAttack", "OnExitAnimation")) << what;
    };
    pass(0.01f);
    animator.integer("action", 3);
    pass(0.2f);
    animator.integer("action", 0);
    animator.integer("action", 3);
    expectEventsOnlyOnce("written while it counts already");
    animator.integer("other", 1);
    pass(1.5f);
    EXPECT_THAT(heard(), IsEmpty()) << "another number has nothing to do with it";

    animator.integer("action", 0);
    animator.play("show");
    pass(0.2f);
    animator.integer("action", 3);
    expectEventsOnlyOnce("written after a jump there");
}

TEST_F(AnimatorTest, aStateRequestedInACallbackStartsAtTimeZero) {
    pass(0.01f);
    animator.integer("action", 3);
    listener.then["OnExitAnimation"] = [this] {
        animator.integer("action", 2);
        EXPECT_EQ(animator.progress().time, 0);
    };
    pass(1.9f);
    heard();
    pass(0.01f);
    EXPECT_NEAR(animator.progress().time, 0.01f, 0.001f) << "the rest of the long frame isn't its own";
    EXPECT_THAT(heard(), IsEmpty());
}

TEST_F(AnimatorTest, objectsWithoutAnimationReturnToTheirOriginalPosition) {
    assets.add<AnimationClip>("still", R"({"length": 2})");
    const Handle<AnimatorController> controller = assets.add<AnimatorController>("bare", R"({
        "parameters": ["action"], "layers": [{"states": {"still": {"clip": "still"}, "strike": {"clip": "strike"}},
        "ways": [{"to": "strike", "if": {"action": 2}}]}]})");
    animator.controller(controller);
    for (const float other : {0.0f, 5.0f}) {
        animator.integer("action", 2);
        pass(0.9f);
        EXPECT_GT(armPosition().y, 5);
        SceneObject& twin = hero.copy();
        animator.controller(nullptr);
        pass(0.1f);
        EXPECT_GT(armPosition().y, 5) << "it stays as it last stood";
        EXPECT_EQ(twin.find("arm")->transform().localPosition().y, 0) << "a copy has its own beginning";
        if (other > 0) arm.transform().localPosition({0, other, 0});
        animator.controller(controller);
        pass(0.1f);
        EXPECT_EQ(armPosition().y, other) << "unless somebody has put it elsewhere";
    }
}

TEST_F(AnimatorTest, theUpperAnimatorLayerBlendsInAndOut) {
    animator.controller(assets.add<AnimatorController>("waving", R"({"parameters": ["wave"], "layers": [
        {"states": {"stand": {"clip": "stand", "loops": true}}},
        {"states": {"none": {}, "walk": {"clip": "walk", "loops": true}}, "ways": [
            {"to": "walk", "if": {"wave": 1}, "blend": 0.5}, {"to": "none", "if": {"wave": 0}, "blend": 0.5}]}]})"));
    pass(0.1f);
    for (const int wave : {1, 0}) {
        animator.integer("wave", wave);
        pass(0.25f);
        EXPECT_NEAR(armPosition().x, 5, 0.01f);
        pass(0.5f);
        EXPECT_EQ(armPosition().x, wave * 10);
    }
}

TEST_F(AnimatorTest, aCallbackMayRemoveTheControllerOrDestroyTheObject) {
    SceneObject& second = hero.copy();
    second.get<Animator>()->integer("action", 2);
    animator.integer("action", 2);
    listener.then["OnAttack"] = [this] { animator.controller(nullptr); };
    pass(2);
    EXPECT_THAT(heard(), ElementsAre("OnAttack"));
    EXPECT_EQ(animator.parameterCount(), 0);
    EXPECT_EQ(animator.progress().path, 0);

    second.get<Animator>()->integer("action", 0);
    pass(0.1f);
    second.get<Animator>()->integer("action", 2);
    second.get<Listener>()->then["OnAttack"] = [&second] { second.destroy(); };
    pass(2);
    EXPECT_EQ(Scenes::getInstance().find("hero"), &hero);
}

TEST_F(AnimatorTest, aTriggerWorksOnlyOnceAndStatesCanStartWithoutBlending) {
    animator.trigger("hit");
    pass(0.25f);
    EXPECT_GT(armPosition().y, 0);
    animator.play("stand");
    pass(0.1f);
    EXPECT_EQ(armPosition().y, 0) << "a trigger works once";
    animator.play("strike", -1, 1);
    pass(0.1f);
    EXPECT_EQ(armPosition().y, 8);

    animator.controller(assets.add<AnimatorController>(
        "loop", R"({"layers": [{"states": {"strike": {"clip": "strike", "loops": true}}}]})"));
    animator.play("strike", -1, 1);
    animator.speed = 0;
    pass(0.1f);
    EXPECT_EQ(armPosition().y, 8) << "the end of a round, too";
    animator.speed = 1;
    pass(0.1f);
    EXPECT_NEAR(animator.progress().time, 1.1f, 0.001f);
    EXPECT_THAT(heard(), IsEmpty());
}

TEST_F(AnimatorTest, aPausedAnimatorStillAppliesItsPose) {
    animator.integer("action", 2);
    pass(0.25f);
    const Vector3 before = armPosition();
    for (const bool isGameTimeStopped : {true, false}) {
        Clock::getInstance().timeScale(isGameTimeStopped ? 0 : 1);
        animator.speed = isGameTimeStopped ? 1 : 0;
        arm.transform().localPosition({5, 5, 5});
        pass(3);
        EXPECT_EQ(armPosition(), before);
        EXPECT_THAT(heard(), IsEmpty());
    }
}

TEST_F(AnimatorTest, hidingAnObjectResetsItsAnimatorUnlessItKeepsItsState) {
    for (const bool keeps : {false, true}) {
        animator.keepsState = keeps;
        animator.integer("action", 1);
        pass(0.6f);
        hero.shown(false);
        pass(0.1f);
        animator.speed = 2;
        hero.shown(true);
        pass(0.1f);
        EXPECT_EQ(animator.integer("action"), keeps ? 1 : 0);
        EXPECT_EQ(armPosition().x, keeps ? 10 : 0);
        EXPECT_EQ(animator.speed, 2);
        animator.enabled(false);
        animator.enabled(true);
        EXPECT_EQ(animator.integer("action"), keeps ? 1 : 0) << "its own switch keeps everything";
    }
    animator.keepsState = false;
    hero.shown(false);
    animator.integer("action", 2);
    hero.shown(true);
    pass(0.5f);
    EXPECT_GT(armPosition().y, 0) << "what is written while it is hidden counts";
}

TEST_F(AnimatorTest, missingObjectsAndClipsAreIgnoredButInvalidContentThrows) {
    arm.destroy();
    pass(0.1f);
    for (const Handle<Asset>& asset : Asset::all())
        if (dynamic_cast<AnimationClip*>(asset.get())) asset->destroy();
    animator.integer("action", 1);
    pass(2);
    EXPECT_THAT(heard(), IsEmpty());

    const std::pair<const char*, const char*> broken[] = {
        {"no layers", R"({"parameters": ["action"]})"},
        {"no states", R"({"layers": [{"name": "Base"}]})"},
        {"an unknown default", R"({"layers": [{"states": {"a": {}}, "default": "b"}]})"},
        {"no JSON", "{"},
    };
    for (const auto& [what, json] : broken)
        EXPECT_THROW(assets.add<AnimatorController>("broken", json), Error) << what;
    EXPECT_THROW(assets.add<AnimationClip>("broken", R"({"length": 0})"), Error);
    EXPECT_THROW(assets.add<AnimationClip>("broken", R"({"length": 1e30})"), Error);
}

TEST_F(AnimatorTest, aLoopingAnimationMovesSmoothlyAndRotatesTheShorterWay) {
    const auto& clip = assets.add<AnimationClip>("sway", R"({"length": 2, "objects": {"arm": {
        "position": [[0, [0, 0, 0]], [0.5, [1, 0, 0]], [1.5, [-1, 0, 0]], [2, [0, 0, 0]]],
        "rotation": [[0, [0, 350, 0]], [2, [0, 10, 0]]]}}})");
    const auto& part = clip.parts[0];
    const auto speedAt = [&](float time) {
        return (part.position.at(time + 0.001f).x - part.position.at(time).x) / 0.001f;
    };
    EXPECT_NEAR(speedAt(0), speedAt(1.999f), 0.05f) << "no halt where it begins anew";
    EXPECT_GT(speedAt(0), 0.5f);
    EXPECT_NEAR(speedAt(0.4995f), 0, 0.05f) << "it rests where it turns back";
    const Vector4 half = part.rotation.at(1);
    EXPECT_NEAR(std::abs(half.w) / glm::length(half), 1, 0.001f) << "through 0 degrees, not through 180";
}

TEST_F(AnimatorTest, aClipPlayerNeedsNoAnimatorController) {
    animator.controller(nullptr);
    auto& player = hero.add<ClipPlayer>();
    player.states = {{.clip = clip("strike")}};
    ASSERT_TRUE(player.play("strike"));
    EXPECT_FALSE(player.play("dance"));
    pass(0.75f);
    EXPECT_THAT(heard(), ElementsAre("OnAttack"));
    pass(0.5f);
    EXPECT_THAT(heard(), ElementsAre("OnExitAnimation"));
    player.states[0].speed = 0;
    const Vector3 before = armPosition();
    pass(1);
    EXPECT_EQ(armPosition(), before);

    player.states = {{.clip = clip("strike")}, {.clip = clip("stand")}};
    player.play("strike");
    pass(3);
    EXPECT_THAT(heard(), ElementsAre("OnAttack", "OnExitAnimation", "OnAttack", "OnExitAnimation", "OnAttack",
                                     "OnExitAnimation"))
        << "each round of a long frame";
    listener.then["OnAttack"] = [&player] { player.play("stand"); };
    pass(1.2f);
    EXPECT_THAT(heard(), ElementsAre("OnAttack")) << "and nothing more of a clip that was left";
}

}  // namespace
}  // namespace engine
