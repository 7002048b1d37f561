#include "client/camera/CameraGyroController.h"
#include "client/camera/CameraViewHandle2.h"
#include "engine/input/Input.h"
#include "engine/render/Camera.h"
#include "engine/scene/SceneObject.h"
#include "tests/client/lua/ScriptsTest.h"

#include <glm/geometric.hpp>
#include <glm/trigonometric.hpp>

#include <cmath>

namespace client {
namespace {

using engine::SceneObject;
using engine::TouchPhase;
using engine::Vector2;
using engine::Vector3;

float angleBetween(const engine::Rotation& one, const engine::Rotation& other) {
    return glm::degrees(
        std::acos(std::min(1.0f, glm::dot(one * engine::axis::forward, other * engine::axis::forward))));
}

class GyroscopeTest : public ScriptsTest {
protected:
    GyroscopeTest() {
        gyroscope.isPresent = gyroscope.isOn = true;
        gyroCamera.initLocation = gyroCamera.transform().localPosition();
        gyroCamera.initEuler = {0, 350, 0};
        gyroCamera.transform().localEuler(gyroCamera.initEuler);
        gyroCamera.follower = followerObject.transform();
    }

    engine::Gyroscope& gyroscope = engine::Input::getInstance().gyroscope;
    CameraGyroController& gyroCamera = SceneObject::make("eye").add<CameraGyroController>();
    SceneObject& followerObject = SceneObject::make("lamp");
};

TEST_F(GyroscopeTest, theCameraSwingsWithThePhoneAndThenComesToRest) {
    const engine::Rotation rest = engine::Rotation::fromEuler(gyroCamera.initEuler);
    gyroscope.rotationRate = {0, 50, 0};  // faster than anybody turns a phone
    gyroCamera.restoreRate = 0;
    runFrame(0.02);
    EXPECT_NEAR(angleBetween(gyroCamera.transform().localRotation(), rest), 1, 0.01f)
        << "no more in one frame";

    gyroCamera.restoreRate = 0.1f;
    gyroscope.rotationRate = {};
    for (int i = 0; i < 100; ++i) runFrame(i == 50 ? 2 : 0.02);
    EXPECT_LT(angleBetween(gyroCamera.transform().localRotation(), rest), 0.05f);
    EXPECT_LT(glm::distance(gyroCamera.transform().localPosition(), gyroCamera.initLocation), 0.01f);
    EXPECT_LT(angleBetween(followerObject.transform().localRotation(), rest), 0.05f);

    // While the camera looks far away from its rest direction, turning the phone doesn't swing it.
    gyroCamera.transform().localEuler({0, 90, 0});
    gyroscope.rotationRate = {3, 3, 0};
    const Vector3 before = followerObject.transform().localPosition();
    runFrame(0.02);
    EXPECT_LT(angleBetween(gyroCamera.transform().localRotation(), rest), 99);
    EXPECT_LT(glm::distance(before, followerObject.transform().localPosition()), 0.001f);
}

TEST_F(GyroscopeTest, theCameraStaysSteadyWhileThePhoneKeepsTurning) {
    for (const float rate : {1.0f, 3.0f, -50.0f}) {
        gyroscope.rotationRate = {0, rate, 0};
        for (int i = 0; i < 100; ++i) runFrame(0.02);
        for (int i = 0; i < 10; ++i) {
            const engine::Rotation before = gyroCamera.transform().localRotation();
            runFrame(0.02);
            EXPECT_LT(angleBetween(gyroCamera.transform().localRotation(), before), 0.05f) << rate;
        }
        EXPECT_GT(angleBetween(gyroCamera.transform().localRotation(),
                               engine::Rotation::fromEuler(gyroCamera.initEuler)),
                  1);
    }
}

TEST_F(GyroscopeTest, theCameraDoesntSwingWithoutGyroscopeOrFollowerObject) {
    const engine::Rotation before = gyroCamera.transform().localRotation();
    const auto expectNoMovement = [&] {
        gyroscope.rotationRate = {1, 1, 1};
        runFrame(0.02);
        EXPECT_EQ(gyroCamera.transform().localRotation(), before);
    };
    gyroscope.isOn = false;
    expectNoMovement();
    gyroscope.isOn = true;
    followerObject.destroy();
    expectNoMovement();
}

/// The tests have a model, and a camera that looks at it.
class OrbitCameraTest : public ScriptsTest {
protected:
    OrbitCameraTest() {
        model.transform().localPosition({3, 0, 1});
        runFrame(step);
    }

    // The length of a fixed step. The camera reads the touches once in each fixed step.
    static constexpr double step = 0.02;
    void touch(int finger, TouchPhase phase, Vector2 place) {
        engine::Input::getInstance().report(finger, phase, place);
    }
    void drag(Vector2 to) {
        touch(1, TouchPhase::moved, to);
        runFrame(step);
    }
    void pass(double seconds) {
        for (double passed = 0; passed < seconds; passed += step) runFrame(step);
    }
    Vector2 angles() const { return viewer.transform().localEuler(); }
    float away() const { return glm::length(viewer.transform().localPosition()); }

    SceneObject& model = SceneObject::make("ModelPlayer");
    SceneObject& cameraObject = SceneObject::make("eye", SceneObject::make("stand"));
    engine::Camera& camera = cameraObject.add<engine::Camera>();
    CameraViewHandle2& viewer = cameraObject.add<CameraViewHandle2>();
};

TEST_F(OrbitCameraTest, draggingWithOneFingerTurnsTheCameraAroundTheModel) {
    EXPECT_NEAR(angles().x, 12.3f, 0.1f);
    EXPECT_NEAR(angles().y, 176.1f, 0.1f);
    EXPECT_NEAR(away(), 8, 0.01f);

    touch(1, TouchPhase::began, {500, 500});
    runFrame(step);
    drag({510, 500});
    drag({580, 500});
    EXPECT_NEAR(angles().y, 176.1f, 0.1f) << "not far enough for a wish";
    drag({590, 500});
    drag({670, 460});
    EXPECT_NEAR(angles().y, 186.1f, 0.1f);
    EXPECT_NEAR(angles().x, 17.3f, 0.1f);
    drag({670, -2000});
    EXPECT_NEAR(angles().x, 75, 0.1f);
    drag({670, -1992});
    EXPECT_NEAR(angles().x, 74, 0.1f) << "the way back begins at once";
}

TEST_F(OrbitCameraTest, pinchingWithTwoFingersZoomsTheCamera) {
    touch(1, TouchPhase::began, {500, 500});
    touch(2, TouchPhase::began, {600, 500});
    runFrame(step);
    const auto pinch = [&](float each) {
        touch(1, TouchPhase::moved, {500 - each, 500});
        touch(2, TouchPhase::moved, {600 + each, 500});
        runFrame(step);
    };
    pinch(10);
    EXPECT_NEAR(away(), 7.2f, 0.01f);
    for (int i = 2; i < 20; ++i) pinch(10.0f * static_cast<float>(i));
    EXPECT_NEAR(away(), 3, 0.01f);
    for (int i = 20; i > -4; --i) pinch(10.0f * static_cast<float>(i));
    EXPECT_GT(away(), 18);
    EXPECT_LE(away(), 20);
}

TEST_F(OrbitCameraTest, theCameraGlidesToTheRequestedAnglesUnlessPaused) {
    viewer.CameraToTarget(80, 200, 5);
    pass(4);
    EXPECT_NEAR(angles().x, 75, 0.2f);
    EXPECT_NEAR(angles().y, 200, 0.2f);
    EXPECT_NEAR(away(), 5, 0.2f);
    EXPECT_FALSE(viewer.isOperCamera);

    viewer.CameraToTarget(20, -100, 12);
    runFrame(2);
    pass(4);
    EXPECT_NEAR(angles().y, 260, 0.2f) << "the same angle, and the shorter way";

    viewer.PauseCameraTo();
    viewer.CameraToTarget(30, 10, 6);
    pass(1);
    EXPECT_NEAR(angles().y, 260, 0.2f);
    touch(1, TouchPhase::began, {500, 500});
    runFrame(step);
    touch(1, TouchPhase::ended, {500, 500});
    runFrame(step);
    viewer.CameraToTarget(30, 10, 6);
    pass(5);
    EXPECT_NEAR(angles().y, 10, 0.2f);
}

TEST_F(OrbitCameraTest, theCameraDistanceCanChangeForALimitedTimeOrGradually) {
    // CameraViewHandle2 calls the camera's distance from the model "field of view" or "fov".
    viewer.cameraFieldOfView(10);
    viewer.SetFov(0, 15, 0.5f);
    EXPECT_EQ(viewer.cameraFieldOfView(), 15);
    pass(0.7);
    EXPECT_EQ(viewer.cameraFieldOfView(), 10);

    float ended = 0;
    viewer.TweenToFOV(0.1f, 1, 2, [&](float tweenStep) { ended = tweenStep; });
    pass(1);
    EXPECT_EQ(viewer.cameraFieldOfView(), 3);
    EXPECT_EQ(ended, 2);
    viewer.RestortLastSlideFieldOfView(1);
    pass(1);
    EXPECT_EQ(viewer.cameraFieldOfView(), 10);
}

}  // namespace
}  // namespace client
