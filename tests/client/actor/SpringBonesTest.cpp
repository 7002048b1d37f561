#include "client/GameClasses.h"
#include "client/actor/DynamicManager.h"
#include "engine/EngineClasses.h"
#include "engine/app/Clock.h"
#include "engine/assets/Bundle.h"
#include "engine/scene/Frame.h"
#include "engine/scene/SceneObject.h"
#include "tests/client/resource/MakeTestBundle.h"

#include <glm/geometric.hpp>
#include <gmock/gmock.h>

#include <cmath>
#include <functional>
#include <limits>
#include <string>
#include <utility>
#include <vector>

namespace client {
namespace {

using engine::Clock;
using engine::SceneObject;
using engine::Transform;
using engine::Vector3;

/// The model has a chain of four bones, like a plait of hair. Each bone is 1 unit below the previous one.
class SpringBonesTest : public testing::Test {
protected:
    SpringBonesTest() {
        Clock::getInstance().freeze();
        for (int i = 0; i < 4; ++i) {
            SceneObject& bone = SceneObject::make("bone", i ? Handle(chainBones.back()) : Handle(model));
            bone.transform().localPosition({0, i ? -1 : 5, 0});
            chainBones.push_back(&bone.transform().object());
        }
        chain.m_Root = chainBones[0]->transform();
    }

    using Handle = engine::Handle<SceneObject>;

    void startSimulation() {
        manager.bones = {chain};
        runFrames(1);
    }
    static void runFrames(int frames, double seconds = 1 / 60.0) {
        for (int i = 0; i < frames; ++i) {
            Clock::getInstance().advance(seconds);
            engine::Frame::getInstance().run();
        }
    }
    Vector3 bonePosition(int bone) const { return chainBones[bone]->transform().position(); }
    /// The distance between the last bone and its position at rest, in units of the model.
    float swingDistance() const {
        return glm::distance(bonePosition(3), model.transform().pointToWorld({0, 2, 0})) /
               model.transform().scale().y;
    }

    SceneObject& model = SceneObject::make("model");
    std::vector<SceneObject*> chainBones;
    Flexil chain;
    DynamicManager& manager = model.add<DynamicManager>();
};

TEST_F(SpringBonesTest, hairLagsBehindAMovingModelAndThenComesToRest) {
    chain.m_Stiffness = 0;
    chain.m_Elasticity = 0.02f;
    startSimulation();
    EXPECT_NEAR(swingDistance(), 0, 1e-5f);
    for (int i = 0; i < 10; ++i) {
        model.transform().localPosition({0.1f * static_cast<float>(i), 0, 0});
        runFrames(1);
        for (int bone = 1; bone < 4; ++bone)
            ASSERT_NEAR(glm::distance(bonePosition(bone), bonePosition(bone - 1)), 1, 1e-4f);
    }
    EXPECT_LT(bonePosition(3).x, bonePosition(0).x - 0.5f);
    EXPECT_LT(bonePosition(3).x, bonePosition(2).x)
        << "each bone should lag further behind than the bone above it";
    const Vector3 directionToNextBone = chainBones[1]->transform().directionToWorld({0, -1, 0});
    EXPECT_GT(glm::dot(directionToNextBone, bonePosition(2) - bonePosition(1)), 0.9999f)
        << "each bone should point toward the next one";

    float furthestSwing = 0;
    for (int i = 0; i < 60; ++i) {
        runFrames(1);
        furthestSwing = std::max(furthestSwing, bonePosition(3).x - bonePosition(0).x);
    }
    EXPECT_GT(furthestSwing, 0.05f) << "the hair should swing beyond its resting position";
    runFrames(300);
    EXPECT_NEAR(swingDistance(), 0, 1e-3f);
}

TEST_F(SpringBonesTest, hairComesToRestAfterAnyChangeOfTheModel) {
    chain.m_Gravity = {0, -0.01f, 0};
    startSimulation();
    Transform& modelTransform = model.transform();
    const float notANumber = std::numeric_limits<float>::quiet_NaN();
    const std::pair<const char*, std::function<void()>> modelChanges[]{
        {"the model jumps",
         [&] {
             modelTransform.localPosition({200, -300, 70});
             runFrames(1);
             EXPECT_NEAR(swingDistance(), 0, 1e-3f) << "the hair should jump together with the model";
         }},
        {"the model grows",
         [&] {
             modelTransform.localScale({100, 100, 100});
         }},
        {"the model shrinks",
         [&] {
             modelTransform.localScale({0.1f, 0.1f, 0.1f});
         }},
        {"the model is mirrored",
         [&] {
             modelTransform.localScale({-1, 1, 1});
         }},
        {"the model is mirrored, turned and stretched",
         [&] {
             modelTransform.localScale({-2, 1, 3});
             modelTransform.localEuler({0, 50, 0});
         }},
        {"the model was shrunk to nothing",
         [&] {
             modelTransform.localScale({0, 0, 0});
             runFrames(5);
             modelTransform.localScale({1, 1, 1});
         }},
        {"the model's position was not a number",
         [&] {
             modelTransform.localPosition({notANumber, notANumber, notANumber});
             runFrames(5);
             modelTransform.localPosition({});
         }},
        {"one frame lasts two seconds",
         [&] {
             modelTransform.localPosition({3, 0, 0});
             runFrames(1, 2);
         }},
        {"the model stands still for an hour", [&] { runFrames(36'000, 0.1); }},
        {"the model moves while time stands still",
         [&] {
             Clock::getInstance().timeScale(0);
             modelTransform.localPosition({7, 0, 0});
             runFrames(100);
             EXPECT_NEAR(swingDistance(), 0, 0.3f)
                 << "the hair should move together with the model while time stands still";
             Clock::getInstance().timeScale(1);
         }},
        {"time passes eight times as fast",
         [&] {
             Clock::getInstance().timeScale(8);
             modelTransform.localPosition({0, 0, 9});
             runFrames(100);
             Clock::getInstance().timeScale(1);
         }},
        {"the model was hidden",
         [&] {
             model.shown(false);
             runFrames(10);
             EXPECT_EQ(chainBones[2]->transform().localRotation(), engine::Rotation());
             modelTransform.localPosition({});
             model.shown(true);
         }},
    };
    for (const auto& [changeName, applyChange] : modelChanges) {
        SCOPED_TRACE(changeName);
        applyChange();
        runFrames(2);
        modelTransform.localPosition(modelTransform.localPosition() + modelTransform.localScale() * 0.3f);
        runFrames(2);
        for (int bone = 1; bone < 4; ++bone) {
            const float verticalScale = std::abs(modelTransform.localScale().y);
            const float length = glm::distance(this->bonePosition(bone), this->bonePosition(bone - 1));
            ASSERT_GT(length, verticalScale * 0.99f);
            ASSERT_LT(length, verticalScale * 3.01f);
        }
        runFrames(400);
        EXPECT_NEAR(swingDistance(), 0, 5e-3f);
    }
}

TEST_F(SpringBonesTest, aLongFrameSimulatesAtMostThreeSteps) {
    chain.m_Force = {0.02f, 0, 0};
    const auto displacementAfter = [&](float updateRate, std::vector<double> frameTimes) {
        manager.enabled(false);
        chain.m_UpdateRate = updateRate;
        manager.bones = {chain};
        manager.bones[0].baseTran = model.transform();
        manager.bones[0].Init();
        manager.enabled(true);
        for (const double seconds : frameTimes) runFrames(1, seconds);
        return bonePosition(3).x;
    };
    runFrames(1);
    const float afterOneStep = displacementAfter(60, {1 / 60.0}),
                afterThreeSteps = displacementAfter(60, {1 / 60.0, 1 / 60.0, 1 / 60.0});
    EXPECT_GT(afterThreeSteps, afterOneStep * 2);
    EXPECT_FLOAT_EQ(displacementAfter(60, {0.05}), afterThreeSteps);
    EXPECT_FLOAT_EQ(displacementAfter(60, {0.1}), afterThreeSteps);
    EXPECT_FLOAT_EQ(displacementAfter(60, {0.1, 0.016}), afterThreeSteps)
        << "the time left over from a long frame should be dropped";
    EXPECT_FLOAT_EQ(displacementAfter(60, {0.01}), 0);
    EXPECT_FLOAT_EQ(displacementAfter(0, {0.001}), afterOneStep);
    EXPECT_FLOAT_EQ(displacementAfter(0, {0.25}), afterOneStep);
}

TEST_F(SpringBonesTest, aBoneChainKeepsSwingingAfterItsLastBoneIsDestroyed) {
    startSimulation();
    SceneObject& lastBone = *chainBones[3];
    chainBones.pop_back();
    model.transform().localPosition({1, 0, 0});
    runFrames(2);
    lastBone.destroy();
    runFrames(1);
    model.transform().localPosition({2, 0, 0});
    runFrames(2);
    EXPECT_LT(bonePosition(2).x, 1.99f);
    runFrames(300);
    EXPECT_NEAR(bonePosition(2).x, 2, 1e-3f);

    chainBones[0]->destroy();
    runFrames(3);
    EXPECT_EQ(model.childCount(), 0);
}

TEST_F(SpringBonesTest, aBoneChainWithWeightZeroDoesntSwing) {
    chain.m_Stiffness = 0;
    startSimulation();
    Flexil& swingingChain = manager.bones[0];
    model.transform().localPosition({1, 0, 0});
    runFrames(1);
    ASSERT_GT(swingDistance(), 0.1f);
    swingingChain.SetWeight(0);
    EXPECT_NEAR(swingDistance(), 0, 1e-5f);
    model.transform().localPosition({2, 0, 0});
    runFrames(1);
    EXPECT_NEAR(swingDistance(), 0, 1e-5f);
    swingingChain.SetWeight(0.5f);
    runFrames(1);
    EXPECT_NEAR(swingDistance(), 0, 1e-5f) << "a chain whose weight was zero should have no speed left";
}

TEST_F(SpringBonesTest, boneChainsFarFromTheCameraDontSwing) {
    chain.m_DistantDisable = true;
    chain.m_Force = {0.02f, 0, 0};
    SceneObject& cameraObject = SceneObject::make("eye");
    chain.m_ReferenceObject = cameraObject.transform();
    startSimulation();
    for (const auto& [distance, swings] : {std::pair(19.0f, true), {21.0f, false}, {19.0f, true}}) {
        cameraObject.transform().localPosition({0, 0, distance});
        runFrames(5);
        EXPECT_EQ(swingDistance() > 0.01f, swings) << distance;
    }
}

TEST_F(SpringBonesTest, aBoneWithSeveralChildrenDoesntTurn) {
    SceneObject& ribbon = SceneObject::make("ribbon", *chainBones[1]);
    ribbon.transform().localPosition({0, -1, 1});
    chain.m_Exclusions = {ribbon.transform()};
    chain.m_Force = {0.02f, 0, 0};
    startSimulation();
    runFrames(5);
    EXPECT_NE(chainBones[0]->transform().localRotation(), engine::Rotation());
    EXPECT_EQ(chainBones[1]->transform().localRotation(), engine::Rotation());
    EXPECT_GT(std::abs(chainBones[2]->transform().localPosition().x), 0.01f)
        << "the bone below a bone that doesn't turn should still swing";
    EXPECT_EQ(ribbon.transform().localPosition(), Vector3(0, -1, 1));
    EXPECT_EQ(chainBones[3]->transform().localRotation(), engine::Rotation());

    chain.m_EndLength = 1;
    manager.enabled(false);
    manager.bones = {chain};
    manager.bones[0].baseTran = model.transform();
    manager.bones[0].Init();
    manager.enabled(true);
    runFrames(5);
    EXPECT_NE(chainBones[3]->transform().localRotation(), engine::Rotation());
}

TEST_F(SpringBonesTest, collidersKeepBonesOutsideOrInside) {
    SceneObject& body = SceneObject::make("body");
    body.transform().localPosition({10, 0, 0});
    body.transform().localScale({2, 2, 2});
    auto& roundCollider = body.add<FlexilCollider>();
    auto& planeCollider = body.add<FlexilPlaneCollider>();
    roundCollider.m_Radius = 0.5f;
    struct Case {
        float height;
        FlexilColliderBase::Bound bound;
        float radius;
        Vector3 from, to;
    };
    const auto outside = FlexilColliderBase::Outside, inside = FlexilColliderBase::Inside;
    for (const Case& testCase : {
             Case{0, outside, 0, {10.5f, 0, 0}, {11, 0, 0}},
             {0, outside, 0.25f, {10, 0, -1}, {10, 0, -1.25f}},
             {0, outside, 0, {10, 2, 0}, {10, 2, 0}},
             {0, outside, 0, {10, 0, 0}, {10, 0, 0}},  // a point in the centre of the collider stays there
             {0, inside, 0.25f, {10, 3, 0}, {10, 0.75f, 0}},
             {0, inside, 2, {10, 3, 0}, {10, 0, 0}},
             {3, outside, 0, {10.5f, 1.5f, 0}, {11, 1.5f, 0}},
             {3, outside, 0, {10, 2.5f, 0}, {10, 3, 0}},
             {3, outside, 0, {10, -2.5f, 0}, {10, -3, 0}},
             {3, inside, 0, {14, -1, 0}, {11, -1, 0}},
         }) {
        roundCollider.m_Height = testCase.height;
        roundCollider.m_Bound = testCase.bound;
        Vector3 point = testCase.from;
        roundCollider.Collide(point, testCase.radius);
        EXPECT_LT(glm::distance(point, testCase.to), 1e-5f) << point.x << ' ' << point.y << ' ' << point.z;
    }
    planeCollider.m_Direction = FlexilColliderBase::X;
    planeCollider.m_Center = {1, 0, 0};
    Vector3 point(11, 5, 6);
    planeCollider.Collide(point, 3);
    EXPECT_EQ(point, Vector3(12, 5, 6));
    planeCollider.m_Bound = inside;
    point.x = 20;
    planeCollider.Collide(point, 3);
    EXPECT_EQ(point, Vector3(12, 5, 6));

    // Wind blows the bones against a round collider.
    body.transform().localPosition({1.5f, 3, 0});
    roundCollider.m_Height = 0;
    roundCollider.m_Bound = outside;
    chain.m_Force = {0.05f, 0, 0};
    chain.m_Colliders = {roundCollider, nullptr};
    chain.m_Radius = 0.1f;
    startSimulation();
    runFrames(100);
    for (int bone = 1; bone < 4; ++bone)
        EXPECT_GT(glm::distance(bonePosition(bone), body.transform().position()), 1.05f) << bone;
    roundCollider.enabled(false);
    runFrames(100);
    EXPECT_LT(glm::distance(bonePosition(2), body.transform().position()), 1);
}

TEST_F(SpringBonesTest, theModelsFileDefinesItsSpringBones) {
    engine::registerEngineClasses();
    registerGameClasses();
    const auto bundle = engine::Bundle::open(makeTestBundle({{"hero", "template", R"({"name": "hero",
        "components": [{"class": "DynamicManager", "bones": [
            {"name": "Bone:tail", "m_Root": "hero/tail", "m_Stiffness": 0, "m_Force": [0.1, 0, 0],
             "m_StiffnessDistrib": [[0, 1, 0, 0], [1, 1, 0, 0]], "m_Colliders": ["hero/back"]},
            {"name": "Bone:"}]}],
        "children": [
            {"name": "tail", "children": [{"name": "tip", "position": [0, -1, 0]}]},
            {"name": "back", "components": [{"class": "FlexilPlaneCollider", "m_Direction": 0, "m_Bound": 1}]}]})"}}));
    ASSERT_TRUE(bundle);
    SceneObject& hero = bundle->find<engine::Template>("hero")->object().copy();
    const Transform& tip = hero.find("tail/tip")->transform();
    runFrames(50);
    EXPECT_NEAR(tip.position().x, 0, 1e-3f)
        << "the model's copy should use its own collider, not the template's";
    hero.find("back")->destroy();
    runFrames(50);
    EXPECT_GT(tip.position().x, 0.1f);
}

}  // namespace
}  // namespace client
