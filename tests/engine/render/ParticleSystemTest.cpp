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
        Clock::getInstance().freeze();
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

    static void runFor(float seconds) {
        for (int i = 0; i < static_cast<int>(seconds * 10 + 0.5f); ++i) {
            Clock::getInstance().advance(0.1);
            Frame::getInstance().run();
        }
    }

    SceneObject& object = SceneObject::make("sparks");
    ParticleSystem& sparks = object.add<ParticleSystem>();
};

TEST_F(ParticleSystemTest, particleSystemCanPlayPauseAndStop) {
    runFor(0.5f);
    EXPECT_EQ(sparks.particleCount(), 5);
    runFor(2);
    EXPECT_NEAR(sparks.particleCount(), 10, 1) << "as many particles must end as begin";
    sparks.maxParticleCount = 3;
    runFor(1.5f);
    EXPECT_EQ(sparks.particleCount(), 3);

    sparks.pause();
    const Bounds pausedBounds = sparks.bounds();
    runFor(3);
    EXPECT_EQ(sparks.bounds(), pausedBounds);
    sparks.play();
    runFor(0.1f);
    EXPECT_NE(sparks.bounds(), pausedBounds);

    sparks.stop();
    EXPECT_FALSE(sparks.isPlaying());
    EXPECT_EQ(sparks.particleCount(), 3) << "existing particles must stay after stop()";
    runFor(1.2f);
    EXPECT_EQ(sparks.particleCount(), 0);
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
        runFor(3);
        sparks.play();
        runFor(0.1f);
    };
    runFor(0.5f);
    pauseAndResume();
    EXPECT_EQ(sparks.particleCount(), 20) << "a pause must not repeat the burst while its particles fly";
    runFor(1);
    EXPECT_EQ(sparks.particleCount(), 0);
    pauseAndResume();
    EXPECT_EQ(sparks.particleCount(), 0) << "a pause must not repeat a burst that has ended";
    sparks.play();
    EXPECT_EQ(sparks.particleCount(), 20);
}

TEST_F(ParticleSystemTest, particleSystemPausedWhileHiddenStartsWhenItIsShown) {
    object.shown(false);
    sparks.pause();
    object.shown(true);
    runFor(0.5f);
    EXPECT_EQ(sparks.particleCount(), 5);
}

TEST_F(ParticleSystemTest, particleSystemFollowsItsSpeedAndCanIgnoreTheTimeScale) {
    Clock::getInstance().timeScale(0);
    runFor(0.5f);
    EXPECT_EQ(sparks.particleCount(), 0);
    sparks.ignoresTimeScale = true;
    sparks.speed = 2;
    runFor(0.4f);
    EXPECT_EQ(sparks.particleCount(), 8);
}

TEST_F(ParticleSystemTest, particleSystemRunsItsStopActionAfterTheLastParticle) {
    int stopCallbackCount = 0;
    sparks.isLooping = false;
    sparks.duration = 0.5f;
    sparks.stoppedCallback = [&stopCallbackCount] { ++stopCallbackCount; };

    sparks.stopAction = ParticleSystem::StopAction::callback;
    runFor(1.3f);
    EXPECT_EQ(stopCallbackCount, 0);
    runFor(0.4f);
    EXPECT_EQ(stopCallbackCount, 1);

    sparks.stopAction = ParticleSystem::StopAction::hide;
    sparks.play();
    runFor(2);
    EXPECT_FALSE(object.shown());
    EXPECT_EQ(stopCallbackCount, 1);

    // When the object is shown again, the particle system starts without a call of play().
    sparks.stopAction = ParticleSystem::StopAction::destroy;
    object.shown(true);
    const Handle<SceneObject> objectHandle = object;
    runFor(1);
    EXPECT_TRUE(objectHandle);
    runFor(1);
    EXPECT_FALSE(objectHandle);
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
    runFor(0.1f);
    sparks.play();
    EXPECT_EQ(sparks.bounds().size(), Vector3(20));
    sparks.scaling = ParticleSystem::Scaling::local;
    EXPECT_EQ(sparks.bounds().size(), Vector3(2));
}

TEST_F(ParticleSystemTest, particlesFaceEveryCameraThatDrawsThem) {
    sparks.sharedMaterials({Material::make("Model/Glow")});
    runFor(0.2f);
    const auto addCameraAt = [](const Vector3& position) -> Camera& {
        Camera& camera = SceneObject::make("camera").add<Camera>();
        camera.transform().position(position);
        camera.transform().lookAt({0, 0, 0});
        return camera;
    };
    const DrawList frontDrawList(addCameraAt({0, 0, -5})), sideDrawList(addCameraAt({-5, 0, 0}));
    ASSERT_EQ(frontDrawList.items().size(), 1u);
    const auto corners = frontDrawList.items()[0]->mesh->shape().vertices;
    ASSERT_GE(corners.size(), 4u);
    EXPECT_NEAR(corners[0].position.z, corners[2].position.z, 1e-5) << "the particle must face the camera";
    EXPECT_GT(std::abs(corners[0].position.x - corners[2].position.x), 0.01f);
}

TEST_F(ParticleSystemTest, particlesCanLieFlatOrStretchAlongTheirPath) {
    sparks.sharedMaterials({Material::make("Model/Glow")});
    sparks.spread = 0;  // all particles fly forward
    sparks.startSpeed = {2, 2};
    sparks.startSize = {1, 1};
    runFor(0.2f);
    const auto particleSizeSeenFrom = [](const Vector3& position) {
        Camera& camera = SceneObject::make("camera").add<Camera>();
        camera.transform().position(position);
        camera.transform().lookAt({0, 0, 0});
        const auto corners = DrawList(camera).items().at(0)->mesh->shape().vertices;
        Bounds bounds = Bounds::around(corners.at(0).position, {});
        for (std::size_t i = 1; i < 4; ++i) bounds.grow(Bounds::around(corners[i].position, {}));
        return bounds.size();
    };
    const auto expectSize = [](const Vector3& size, const Vector3& expected) {
        EXPECT_NEAR(glm::length(size - expected), 0, 1e-4) << size.x << " " << size.y << " " << size.z;
    };
    sparks.trail = 0.5f;
    expectSize(particleSizeSeenFrom({-5, 0, 0}), {0, 1, 2});
    expectSize(particleSizeSeenFrom({0, 0, -5}),
               {1, 1, 0});  // the particle flies straight away from the camera
    sparks.liesFlat = true;
    expectSize(particleSizeSeenFrom({-5, 0, 0}), {1, 1, 0});
}

TEST_F(ParticleSystemTest, particlesCanStayBehindWhenTheirObjectMoves) {
    sparks.startSpeed = {0, 0};
    sparks.usesWorldSpace = true;
    runFor(0.2f);
    object.transform().position({100, 0, 0});
    EXPECT_NEAR(sparks.bounds().min.x, -0.05f, 1e-4);
    sparks.usesWorldSpace = false;
    EXPECT_NEAR(sparks.bounds().min.x, 99.95f, 1e-4);
}

}  // namespace
}  // namespace engine
