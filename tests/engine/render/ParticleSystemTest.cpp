#include "engine/app/Clock.h"
#include "engine/render/Camera.h"
#include "engine/render/DrawList.h"
#include "engine/render/ParticleSystem.h"
#include "engine/scene/Frame.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Scenes.h"

#include <glm/geometric.hpp>
#include <gtest/gtest.h>

#include <cmath>

namespace engine {
namespace {

class ParticleSystemTest : public testing::Test {
protected:
    ParticleSystemTest() {
        Clock::getInstance().hold();
        // Without this frame, the next one would include the time since the start of the process.
        Frame::getInstance().run();
        object.shown(false);
        object.shown(true);
        sparks.rate = 10;
        sparks.life = {1, 1};
    }
    ~ParticleSystemTest() override {
        Clock::getInstance().timeScale(1);
        Scenes::getInstance().dispose();
    }

    static void pass(float seconds) {
        for (int i = 0; i < static_cast<int>(seconds * 10 + 0.5f); ++i) {
            Clock::getInstance().advance(0.1);
            Frame::getInstance().run();
        }
    }

    SceneObject& object = SceneObject::make("sparks");
    ParticleSystem& sparks = object.add<ParticleSystem>();
};

TEST_F(ParticleSystemTest, particleSystemCanPlayPauseAndStop) {
    pass(0.5f);
    EXPECT_EQ(sparks.count(), 5);
    pass(2);
    EXPECT_NEAR(sparks.count(), 10, 1) << "as many die as come";
    sparks.largestCount = 3;
    pass(1.5f);
    EXPECT_EQ(sparks.count(), 3);

    sparks.pause();
    const Bounds before = sparks.bounds();
    pass(3);
    EXPECT_EQ(sparks.bounds(), before);
    sparks.play();
    pass(0.1f);
    EXPECT_NE(sparks.bounds(), before);

    sparks.stop();
    EXPECT_FALSE(sparks.isPlaying());
    EXPECT_EQ(sparks.count(), 3) << "those that fly live on";
    pass(1.2f);
    EXPECT_EQ(sparks.count(), 0);
}

TEST_F(ParticleSystemTest, particleBurstIsNotRepeatedAfterAPause) {
    sparks.isLooping = false;
    sparks.duration = 0.1f;
    sparks.burst = 20;
    sparks.rate = 0;
    object.shown(false);
    object.shown(true);
    const auto pauseAndResume = [this] {
        sparks.pause();
        pass(3);
        sparks.play();
        pass(0.1f);
    };
    pass(0.5f);
    pauseAndResume();
    EXPECT_EQ(sparks.count(), 20) << "while they fly";
    pass(1);
    EXPECT_EQ(sparks.count(), 0);
    pauseAndResume();
    EXPECT_EQ(sparks.count(), 0) << "after its end";
    sparks.play();
    EXPECT_EQ(sparks.count(), 20);
}

TEST_F(ParticleSystemTest, particleSystemPausedWhileHiddenStartsWhenItIsShown) {
    object.shown(false);
    sparks.pause();
    object.shown(true);
    pass(0.5f);
    EXPECT_EQ(sparks.count(), 5);
}

TEST_F(ParticleSystemTest, particleSystemFollowsItsSpeedAndCanIgnoreTheTimeScale) {
    Clock::getInstance().timeScale(0);
    pass(0.5f);
    EXPECT_EQ(sparks.count(), 0);
    sparks.ignoresTimeScale = true;
    sparks.speed = 2;
    pass(0.4f);
    EXPECT_EQ(sparks.count(), 8);
}

TEST_F(ParticleSystemTest, particleSystemRunsItsStopActionAfterTheLastParticle) {
    int calls = 0;
    sparks.isLooping = false;
    sparks.duration = 0.5f;
    sparks.stopped = [&calls] { ++calls; };

    sparks.stopAction = ParticleSystem::StopAction::callback;
    pass(1.3f);
    EXPECT_EQ(calls, 0);
    pass(0.4f);
    EXPECT_EQ(calls, 1);

    sparks.stopAction = ParticleSystem::StopAction::hide;
    sparks.play();
    pass(2);
    EXPECT_FALSE(object.shown());
    EXPECT_EQ(calls, 1);

    // When the object is shown again, the particle system starts without a call of play().
    sparks.stopAction = ParticleSystem::StopAction::destroy;
    object.shown(true);
    const Handle<SceneObject> remembered = object;
    pass(1);
    EXPECT_TRUE(remembered);
    pass(1);
    EXPECT_FALSE(remembered);
}

TEST_F(ParticleSystemTest, particlesScaleWithAllParentsOrOnlyWithTheirOwnObject) {
    SceneObject& parent = SceneObject::make("window");
    parent.transform().localScale({10, 10, 10});
    object.parent(parent, Keep::localTransform);
    object.transform().localScale({2, 2, 2});
    sparks.burst = 1;
    sparks.rate = 0;
    sparks.startSpeed = {0, 0};
    sparks.startSize = {1, 1};
    sparks.stop();
    pass(0.1f);
    sparks.play();
    EXPECT_EQ(sparks.bounds().size(), Vector3(20));
    sparks.scaling = ParticleSystem::Scaling::local;
    EXPECT_EQ(sparks.bounds().size(), Vector3(2));
}

TEST_F(ParticleSystemTest, particlesFaceEveryCameraThatDrawsThem) {
    sparks.sharedMaterials({Material::make("Model/Glow")});
    pass(0.2f);
    const auto addCameraAt = [](const Vector3& place) -> Camera& {
        Camera& camera = SceneObject::make("camera").add<Camera>();
        camera.transform().position(place);
        camera.transform().lookAt({0, 0, 0});
        return camera;
    };
    const DrawList before(addCameraAt({0, 0, -5})), beside(addCameraAt({-5, 0, 0}));
    ASSERT_EQ(before.items().size(), 1u);
    const auto corners = before.items()[0]->mesh->shape().vertices;
    ASSERT_GE(corners.size(), 4u);
    EXPECT_NEAR(corners[0].position.z, corners[2].position.z, 1e-5) << "across the view";
    EXPECT_GT(std::abs(corners[0].position.x - corners[2].position.x), 0.01f);
}

TEST_F(ParticleSystemTest, particlesCanLieFlatOrStretchAlongTheirPath) {
    sparks.sharedMaterials({Material::make("Model/Glow")});
    sparks.spread = 0;  // all particles fly forward
    sparks.startSpeed = {2, 2};
    sparks.startSize = {1, 1};
    pass(0.2f);
    const auto particleSizeSeenFrom = [](const Vector3& place) {
        Camera& camera = SceneObject::make("camera").add<Camera>();
        camera.transform().position(place);
        camera.transform().lookAt({0, 0, 0});
        const auto corners = DrawList(camera).items().at(0)->mesh->shape().vertices;
        Bounds box = Bounds::around(corners.at(0).position, {});
        for (std::size_t i = 1; i < 4; ++i) box.grow(Bounds::around(corners[i].position, {}));
        return box.size();
    };
    const auto expect = [](const Vector3& size, const Vector3& expected) {
        EXPECT_NEAR(glm::length(size - expected), 0, 1e-4) << size.x << " " << size.y << " " << size.z;
    };
    sparks.trail = 0.5f;
    expect(particleSizeSeenFrom({-5, 0, 0}), {0, 1, 2});
    expect(particleSizeSeenFrom({0, 0, -5}), {1, 1, 0});  // the particle flies straight away from the camera
    sparks.liesFlat = true;
    expect(particleSizeSeenFrom({-5, 0, 0}), {1, 1, 0});
}

TEST_F(ParticleSystemTest, particlesCanStayBehindWhenTheirObjectMoves) {
    sparks.startSpeed = {0, 0};
    sparks.staysBehind = true;
    pass(0.2f);
    object.transform().position({100, 0, 0});
    EXPECT_NEAR(sparks.bounds().min.x, -0.05f, 1e-4);
    sparks.staysBehind = false;
    EXPECT_NEAR(sparks.bounds().min.x, 99.95f, 1e-4);
}

}  // namespace
}  // namespace engine
