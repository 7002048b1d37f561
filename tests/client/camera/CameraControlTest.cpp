#include "client/camera/CameraControl.h"
#include "client/core/EventsDefine.h"
#include "client/core/GlobalVar.h"
#include "client/core/MsgUtil.h"
#include "client/core/TweenUtil.h"
#include "client/fight/FightPlayManager.h"
#include "client/scene/Scene3DManager.h"
#include "engine/device/Screen.h"
#include "engine/render/Camera.h"
#include "tests/client/config/TableScripts.h"
#include "tests/client/lua/ScriptsTest.h"

#include <glm/geometric.hpp>

namespace client {
namespace {

using engine::SceneObject;
using engine::Vector3;
using testing::ElementsAre;
using testing::IsEmpty;

TEST(HoverController, theCameraTurnsTheShorterWayAtAConstantSpeed) {
    struct Case {
        float startAngle, targetAngle;
        std::int32_t steps;
        int expectedUpdateCount;
    };
    for (const auto& [startAngle, targetAngle, steps, expectedUpdateCount] :
         {Case{10, -30, 8, 40}, {350, 10, 8, 20}, {0, 1500, 8, 80}, {90, 90, 8, 0}, {0, 5, 3, 20}}) {
        HoverController hover(startAngle, 20, 5);
        hover.panAngle(targetAngle);
        hover.steps(steps);
        int updateCount = 0;
        while (hover.update(false) && updateCount < 1000) ++updateCount;
        EXPECT_EQ(updateCount, expectedUpdateCount) << startAngle << " to " << targetAngle;
        const Vector3 finalPosition = hover.position();
        hover.update(true);
        EXPECT_EQ(finalPosition, hover.position()) << startAngle << " to " << targetAngle;
    }
}

/// The tests have the main camera on its rig, as at the start of the game.
class CameraTest : public ScriptsTest {
protected:
    CameraTest() {
        engine::Frame::getInstance().run();
        for (const char* event : {"TWEEN_CAMERA_CALLBACK", "CAM_ROOT_JUST_CHANGE_POS"})
            MsgUtil::addEventListener(event,
                                      [this, event](const engine::Value&) { events.push_back(event); });
    }

    void runFrame(double seconds) override {
        tick(seconds);
        engine::Frame::getInstance().run();
        FrameTimerManager::getInstance().frameHandle(clock.timeScale() > 0);
    }
    void startScripts(const std::string& tables) { ScriptsTest::startScripts(tableReadingScript + tables); }

    Vector3 rigPosition() const { return camRoot.transform().position(); }
    static void expectNear(const Vector3& value, const Vector3& expected) {
        EXPECT_LT(glm::distance(value, expected), 0.01f)
            << value.x << " " << value.y << " " << value.z << " in place of " << expected.x << " "
            << expected.y << " " << expected.z;
    }

    SceneObject& camRoot = SceneObject::make("camRoot");
    engine::Camera& camera =
        SceneObject::make("Main Camera", SceneObject::make("camRoot2", camRoot)).add<engine::Camera>();
    CameraControl& rig = *CameraControl::Instance();
    std::vector<std::string> events;
};

TEST_F(CameraTest, theCameraRigFollowsItsTargetExceptDuringSkillsAndInRooms) {
    SceneObject& actor = SceneObject::make("actor");
    actor.transform().position({5, 0, 0});
    rig.offsetVec = {0, 1, 0};
    runFrame(0.1);
    EXPECT_FALSE(rig.enabled());

    rig.SetFollowTarget(actor.transform());
    EXPECT_EQ(rigPosition(), Vector3(5, 1, 0)) << "the camera rig must jump to an actor at once";
    rig.SetFollowTarget({1, 0, 0});
    EXPECT_EQ(rigPosition(), Vector3(5, 1, 0))
        << "the camera rig must only move to a point in the next frame";
    runFrame(0.1);
    EXPECT_EQ(rigPosition(), Vector3(1, 1, 0));

    GlobalVar::isMovingCam = true;
    rig.SetFollowTarget(actor.transform());
    runFrame(0.1);
    EXPECT_EQ(rigPosition(), Vector3(1, 1, 0))
        << "the rig must not follow its target while a skill moves the camera";
    GlobalVar::isMovingCam = false;
    rig.curRoomId = 3;
    runFrame(0.1);
    EXPECT_EQ(rigPosition(), Vector3(1, 1, 0)) << "the rig must not follow its target in a room";
    rig.curRoomId = 0;
    actor.transform().position({6, 0, 0});
    runFrame(0.1);
    EXPECT_EQ(rigPosition(), Vector3(6, 1, 0));

    actor.destroy();
    runFrame(0.1);
    EXPECT_EQ(rigPosition(), Vector3(6, 1, 0)) << "the rig must stay in place when its target is destroyed";
    rig.SetFollowTarget(-1, -1, 0);
    runFrame(0.1);
    EXPECT_EQ(rigPosition(), Vector3(-1, 0, 0));
    rig.SetFollowTarget(-1, -1, -1);
    EXPECT_FALSE(rig.enabled());
    EXPECT_THAT(events, IsEmpty());
}

TEST_F(CameraTest, theCameraGlidesToAPositionAndStaysThere) {
    rig.offsetVec = {0, 1, 0};
    rig.tweenCamToPos({4, 0, 0}, Vector3(0, 90, 0));
    runFrame(0.1);
    runFrame(0.25);
    expectNear(rigPosition(), {2, 0.5f, 0});
    clock.timeScale(0);
    for (int i = 0; i < 20; ++i) runFrame(0.1);
    expectNear(rigPosition(), {2, 0.5f, 0});
    clock.timeScale(1);
    EXPECT_THAT(events, IsEmpty());

    runFrame(2);  // one long frame
    EXPECT_EQ(rigPosition(), Vector3(4, 1, 0));
    expectNear(camRoot.transform().localEuler(), {0, 90, 0});
    EXPECT_THAT(events, ElementsAre("TWEEN_CAMERA_CALLBACK"));
    rig.offsetVec = {};
    runFrame(1);
    EXPECT_EQ(rigPosition(), Vector3(4, 1, 0)) << "the rig must not move after its movement has ended";
}

TEST_F(CameraTest, anInterruptedCameraMovementJumpsToItsEnd) {
    const std::pair<const char*, std::function<void()>> interruptions[]{
        {"cancelled", [this] { rig.setTweenCamCancel(); }},
        {"rotation reset", [this] { rig.resetCamRootRot(); }},
        {"rotated to another direction",
         [this] {
             rig.rotCamRootTo({0, 0, 0});
         }},
        {"another movement started", [this] {
             rig.tweenCamToPos({4, 0, 0});
         }}};
    for (const auto& [interruptionName, interruptMovement] : interruptions) {
        SCOPED_TRACE(interruptionName);
        camRoot.transform().localPosition({0, 0, 8});
        camRoot.transform().localEuler({0, 50, 0});
        rig.tweenCamToPos({4, 0, 0});
        runFrame(0.1);
        runFrame(0.2);
        interruptMovement();
        runFrame(0.1);
        EXPECT_EQ(rigPosition(), Vector3(4, 0, 0));
        runFrame(1);
        runFrame(1);
        EXPECT_EQ(rigPosition(), Vector3(4, 0, 0));
        expectNear(camRoot.transform().forward(), engine::axis::forward);
    }
    rig.tweenCamToPos({0, 0, 0});
    for (int i = 0; i < 4; ++i) {
        runFrame(0.1);
        if (i == 1) TweenUtil::stop(&camRoot);
    }
    EXPECT_EQ(rigPosition(), Vector3()) << "a movement that a script stops must jump to its end";
}

TEST_F(CameraTest, aDestroyedCameraRigDoesntAffectTheNextOne) {
    rig.tweenCamToPos({4, 0, 0});
    runFrame(0.1);
    runFrame(0.2);
    camRoot.destroy();
    EXPECT_EQ(CameraControl::Instance(), nullptr);
    runFrame(2);
    EXPECT_THAT(events, IsEmpty());

    SceneObject& nextCamRoot = SceneObject::make("camRoot");
    const auto nextRig = CameraControl::Instance();
    ASSERT_TRUE(nextRig);
    EXPECT_FALSE(nextRig->enabled());
    nextRig->SetFollowTarget({1, 2, 3});  // works although the new rig has no camera yet
    runFrame(0.1);
    EXPECT_EQ(nextCamRoot.transform().position(), Vector3(1, 2, 3));
}

TEST_F(CameraTest, dragsTurnTheCameraOnlyWithinItsLimits) {
    struct Case {
        float firstLimit, secondLimit, startAngle, dragDistance, expectedAngle;
    };
    for (const auto& [firstLimit, secondLimit, startAngle, dragDistance, expectedAngle] :
         {Case{30, -30, 20, -200, 30},
          {-30, 30, 350, 250, 330},
          {-30, 30, 350, -150, 5},
          {0, 0, 350, 1000, 250},
          {-170, 170, 180, 0, 170}}) {
        SCOPED_TRACE(fmt::format("{} to {}, dragged by {}", firstLimit, secondLimit, dragDistance));
        rig.setCamRotLimitType(2);
        rig.setCustomCamRotLimit(1, firstLimit, secondLimit);
        for (const std::int32_t invalidAxis : {-1, 3}) rig.setCustomCamRotLimit(invalidAxis, 1, 2);
        camRoot.transform().localEuler({0, startAngle, 0});
        rig.SetRotation(dragDistance, 0);
        expectNear(camRoot.transform().localEuler(), {0, startAngle, 0});  // turning isn't allowed yet
        rig.SetCanRotation(true);
        rig.SetRotation(dragDistance, 0);
        expectNear(camRoot.transform().localEuler(), {0, expectedAngle, 0});
        rig.SetCanRotation(false);
    }
}

TEST_F(CameraTest, theSceneTableDeterminesTheCameraSettings) {
    startScripts(R"(
        tables.tb_scene = {
            [1] = {defaultLookPos = {200, 100, 0}, default_pan_angle = 180, default_tilt_angle = 30,
                   default_distance = 10, orthographicSize = 40, far_clipplane = 300, support_skybox = 1,
                   canDrag = 1, dragSectionH = {-300, 300}, dragSectionV = {-100, 100}},
            [2] = {defaultLookPos = {0, 0, 0}, default_tilt_angle = 90, default_distance = 7,
                   isOrthographic = 1, orthographicSize = 12, isFightScene = 1}}
        tables.tb_fight_const = {
            fight_normalcam_offset = {jsonvalue = {0, 3, 0}}, fight_camscale_offset = {jsonvalue = {0, 4, 0}},
            fight_cam_rot_Limit = {jsonvalue = {-5, 5}}}
        function turnBack() CameraControl.Instance:rotCamTo(170, 30) end
        function look(x, y, z) CameraControl.Instance:SetFollowTarget(x, y, z) end
        function stop() CameraControl.Instance:SetFollowTarget(nil) end
        function follow(object) CameraControl.Instance:SetFollowTarget(object.transform) end
        function setUp()
            local rig = CameraControl.Instance
            rig:setMainCamCullingMask(false)
            rig:gmSetCameraCullingMask()
            rig:setCameraClearFlags(2)
            rig:SetCameraOrthographic(true)
            rig:setCameraEnable(false)
            rig.fightingCamOffset = true
            assert(not rig.camState and not rig.isGyroEnable and rig.cameraViewHandle)
        end
        function glide() CameraControl.Instance:tweenCamToPos(Vector3(1, 1, 1)) end
    )");
    const engine::Transform& cameraTransform = camera.transform();
    ASSERT_FALSE(GlobalVar::gameWorld);

    rig.rotCamTo(90, 0);
    camRoot.transform().localEuler({0, 50, 30});  // the settings of the scene must undo this rotation
    rig.updateToDefault(1);
    runFrame(0.1);
    EXPECT_GT(cameraTransform.up().y, 0.5f);
    EXPECT_NEAR(cameraTransform.right().y, 0, 0.001f);
    expectNear(cameraTransform.position(), {2, 6, -8.66f});
    expectNear(cameraTransform.forward(), engine::normalized(Vector3(2, 1, 0) - cameraTransform.position()));
    rig.cameraViewHandle()->ChangeFielofView(true);
    EXPECT_EQ(rig.cameraViewHandle()->distance(), 10)
        << "zooming must not change the distance that the scene's table row defines";
    EXPECT_EQ(camera.fieldOfView, 40);
    EXPECT_EQ(camera.nearPlane, 0.3f);
    EXPECT_EQ(camera.farPlane, 300);
    EXPECT_EQ(camera.clear, engine::Camera::Clear::sky);

    call("turnBack");
    for (int i = 0; i < 9; ++i) runFrame(0);
    EXPECT_GT(glm::distance(cameraTransform.position(), {2 + 8.66f * 0.1736f, 6, -8.66f * 0.9848f}), 0.1f);
    runFrame(0);
    EXPECT_LT(glm::distance(cameraTransform.position(), {2 + 8.66f * 0.1736f, 6, -8.66f * 0.9848f}), 0.01f);

    // Dragging doesn't change the camera rig's height, and stops at the limits dragSectionH and dragSectionV.
    Scene3DManager::instance().curShowSceneId(1);
    camRoot.transform().localRotation({});
    rig.cameraMoveHorizontal(0, 50);
    runFrame(0);
    EXPECT_EQ(rigPosition().y, 1);
    EXPECT_GT(rigPosition().z, 0.3f);
    rig.cameraMoveHorizontal(1000, 1000);
    runFrame(0);
    EXPECT_EQ(rigPosition(), Vector3(3, 1, 1));

    rig.updateToDefault(2);
    FightPlayManager::instance().isInFight = true;
    runFrame(0.1);
    expectNear(rigPosition(), {0, 3, 0});
    expectNear(cameraTransform.position(), {0, 10, 0});
    EXPECT_TRUE(camera.isOrthographic);
    EXPECT_EQ(camera.orthographicSize, 12);
    EXPECT_EQ(camera.clear, engine::Camera::Clear::colour);
    rig.updateViewHandle(3);  // there is no such scene
    runFrame(0.1);
    expectNear(cameraTransform.position(), {0, 10, 0});

    call("look", 1, 2, 3);
    runFrame(0.1);
    EXPECT_EQ(rigPosition(), Vector3(1, 5, 3));
    call("follow", &SceneObject::make("actor"));
    EXPECT_EQ(rigPosition(), Vector3(0, 3, 0));
    call("setUp");
    EXPECT_EQ(camera.layers, engine::layer::mask(engine::layer::ui3D, engine::layer::ground,
                                                 engine::layer::actor, engine::layer::uiModel));
    EXPECT_EQ(camera.fieldOfView, 24);
    EXPECT_FALSE(camera.enabled());
    runFrame(0.1);
    EXPECT_EQ(rigPosition(), Vector3(0, 4, 0));
    call("glide");
    runFrame(0.1);
    runFrame(1);
    EXPECT_EQ(rigPosition(), Vector3(1, 5, 1));
    call("stop");
    EXPECT_FALSE(rig.enabled());
}

TEST_F(CameraTest, aNarrowScreenWidensTheCamerasFieldOfView) {
    auto& screen = engine::Screen::getInstance();
    for (const int screenScale : {240, 512}) {
        screen.resize(4 * screenScale, 3 * screenScale);
        rig.SetCameraFieldOfView(40);
        EXPECT_FLOAT_EQ(camera.fieldOfView, 50) << screenScale;
    }
    // The screen changes while the game runs: a phone is unfolded, or shows two applications.
    screen.resize(1280, 720);
    MsgUtil::callFunc(EventNames::SCREEN_RESIZE);
    EXPECT_EQ(camera.fieldOfView, 40);
    camera.fieldOfView = 25;
    screen.resize(1280, 960);
    MsgUtil::callFunc(EventNames::SCREEN_RESIZE);
    EXPECT_EQ(camera.fieldOfView, 25) << "a new screen size must not replace the field of view of a skill";
}

}  // namespace
}  // namespace client
