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

float angleBetween(const engine::Rotation& from, const engine::Rotation& to) {
    return glm::degrees(
        std::acos(std::min(1.0f, glm::dot(from * engine::axis::forward, to * engine::axis::forward))));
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
    const engine::Rotation restRotation = engine::Rotation::fromEuler(gyroCamera.initEuler);
    gyroscope.rotationRate = {0, 50, 0};  // faster than anybody turns a phone
    gyroCamera.restoreRate = 0;
    runFrame(0.02);
    EXPECT_NEAR(angleBetween(gyroCamera.transform().localRotation(), restRotation), 1, 0.01f)
        << "the camera may only turn by one degree in each frame";

    gyroCamera.restoreRate = 0.1f;
    gyroscope.rotationRate = {};
    for (int i = 0; i < 100; ++i) runFrame(i == 50 ? 2 : 0.02);
    EXPECT_LT(angleBetween(gyroCamera.transform().localRotation(), restRotation), 0.05f);
    EXPECT_LT(glm::distance(gyroCamera.transform().localPosition(), gyroCamera.initLocation), 0.01f);
    EXPECT_LT(angleBetween(followerObject.transform().localRotation(), restRotation), 0.05f);

    // While the camera looks far away from its rest direction, turning the phone doesn't swing it.
    gyroCamera.transform().localEuler({0, 90, 0});
    gyroscope.rotationRate = {3, 3, 0};
    const Vector3 initialFollowerPosition = followerObject.transform().localPosition();
    runFrame(0.02);
    EXPECT_LT(angleBetween(gyroCamera.transform().localRotation(), restRotation), 99);
    EXPECT_LT(glm::distance(initialFollowerPosition, followerObject.transform().localPosition()), 0.001f);
}

TEST_F(GyroscopeTest, theCameraStaysSteadyWhileThePhoneKeepsTurning) {
    for (const float rate : {1.0f, 3.0f, -50.0f}) {
        gyroscope.rotationRate = {0, rate, 0};
        for (int i = 0; i < 100; ++i) runFrame(0.02);
        for (int i = 0; i < 10; ++i) {
            const engine::Rotation previousRotation = gyroCamera.transform().localRotation();
            runFrame(0.02);
            EXPECT_LT(angleBetween(gyroCamera.transform().localRotation(), previousRotation), 0.05f) << rate;
        }
        EXPECT_GT(angleBetween(gyroCamera.transform().localRotation(),
                               engine::Rotation::fromEuler(gyroCamera.initEuler)),
                  1);
    }
}

TEST_F(GyroscopeTest, theCameraDoesntSwingWithoutGyroscopeOrFollowerObject) {
    const engine::Rotation initialRotation = gyroCamera.transform().localRotation();
    const auto expectNoMovement = [&] {
        gyroscope.rotationRate = {1, 1, 1};
        runFrame(0.02);
        EXPECT_EQ(gyroCamera.transform().localRotation(), initialRotation);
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
        runFrame(fixedStepSeconds);
    }

    // The length of a fixed step. The camera reads the touches once in each fixed step.
    static constexpr double fixedStepSeconds = 0.02;
    void touch(int finger, TouchPhase phase, Vector2 position) {
        engine::Input::getInstance().reportTouch(finger, phase, position);
    }
    void drag(Vector2 newPosition) {
        touch(1, TouchPhase::moved, newPosition);
        runFrame(fixedStepSeconds);
    }
    void runFixedSteps(double seconds) {
        for (double passed = 0; passed < seconds; passed += fixedStepSeconds) runFrame(fixedStepSeconds);
    }
    Vector2 cameraAngles() const { return viewer.transform().localEuler(); }
    float cameraDistance() const { return glm::length(viewer.transform().localPosition()); }

    SceneObject& model = SceneObject::make("ModelPlayer");
    SceneObject& cameraObject = SceneObject::make("eye", SceneObject::make("stand"));
    engine::Camera& camera = cameraObject.add<engine::Camera>();
    CameraViewHandle2& viewer = cameraObject.add<CameraViewHandle2>();
};

TEST_F(OrbitCameraTest, draggingWithOneFingerTurnsTheCameraAroundTheModel) {
    EXPECT_NEAR(cameraAngles().x, 12.3f, 0.1f);
    EXPECT_NEAR(cameraAngles().y, 176.1f, 0.1f);
    EXPECT_NEAR(cameraDistance(), 8, 0.01f);

    touch(1, TouchPhase::began, {500, 500});
    runFrame(fixedStepSeconds);
    drag({510, 500});
    drag({580, 500});
    EXPECT_NEAR(cameraAngles().y, 176.1f, 0.1f)
        << "the camera must not turn before the finger has moved 80 pixels";
    drag({590, 500});
    drag({670, 460});
    EXPECT_NEAR(cameraAngles().y, 186.1f, 0.1f);
    EXPECT_NEAR(cameraAngles().x, 17.3f, 0.1f);
    drag({670, -2000});
    EXPECT_NEAR(cameraAngles().x, 75, 0.1f);
    drag({670, -1992});
    EXPECT_NEAR(cameraAngles().x, 74, 0.1f)
        << "at its limit, the camera must turn back as soon as the finger does";
}

TEST_F(OrbitCameraTest, pinchingWithTwoFingersZoomsTheCamera) {
    touch(1, TouchPhase::began, {500, 500});
    touch(2, TouchPhase::began, {600, 500});
    runFrame(fixedStepSeconds);
    const auto pinch = [&](float movementPerFinger) {
        touch(1, TouchPhase::moved, {500 - movementPerFinger, 500});
        touch(2, TouchPhase::moved, {600 + movementPerFinger, 500});
        runFrame(fixedStepSeconds);
    };
    pinch(10);
    EXPECT_NEAR(cameraDistance(), 7.2f, 0.01f);
    for (int i = 2; i < 20; ++i) pinch(10.0f * static_cast<float>(i));
    EXPECT_NEAR(cameraDistance(), 3, 0.01f);
    for (int i = 20; i > -4; --i) pinch(10.0f * static_cast<float>(i));
    EXPECT_GT(cameraDistance(), 18);
    EXPECT_LE(cameraDistance(), 20);
}

TEST_F(OrbitCameraTest, theCameraGlidesToTheRequestedAnglesUnlessPaused) {
    viewer.CameraToTarget(80, 200, 5);
    runFixedSteps(4);
    EXPECT_NEAR(cameraAngles().x, 75, 0.2f);
    EXPECT_NEAR(cameraAngles().y, 200, 0.2f);
    EXPECT_NEAR(cameraDistance(), 5, 0.2f);
    EXPECT_FALSE(viewer.isOperCamera);

    viewer.CameraToTarget(20, -100, 12);
    runFrame(2);
    runFixedSteps(4);
    EXPECT_NEAR(cameraAngles().y, 260, 0.2f) << "the camera must reach -100 degrees, which is 260";

    viewer.PauseCameraTo();
    viewer.CameraToTarget(30, 10, 6);
    runFixedSteps(1);
    EXPECT_NEAR(cameraAngles().y, 260, 0.2f);
    touch(1, TouchPhase::began, {500, 500});
    runFrame(fixedStepSeconds);
    touch(1, TouchPhase::ended, {500, 500});
    runFrame(fixedStepSeconds);
    viewer.CameraToTarget(30, 10, 6);
    runFixedSteps(5);
    EXPECT_NEAR(cameraAngles().y, 10, 0.2f);
}

TEST_F(OrbitCameraTest, theCameraDistanceCanChangeForALimitedTimeOrGradually) {
    // CameraViewHandle2 calls the camera's distance from the model "field of view" or "fov".
    viewer.cameraFieldOfView(10);
    viewer.SetFov(0, 15, 0.5f);
    EXPECT_EQ(viewer.cameraFieldOfView(), 15);
    runFixedSteps(0.7);
    EXPECT_EQ(viewer.cameraFieldOfView(), 10);

    float reportedTweenStep = 0;
    viewer.TweenToFOV(0.1f, 1, 2, [&](float tweenStep) { reportedTweenStep = tweenStep; });
    runFixedSteps(1);
    EXPECT_EQ(viewer.cameraFieldOfView(), 3);
    EXPECT_EQ(reportedTweenStep, 2);
    viewer.RestortLastSlideFieldOfView(1);
    runFixedSteps(1);
    EXPECT_EQ(viewer.cameraFieldOfView(), 10);
}

}  // namespace
}  // namespace client
