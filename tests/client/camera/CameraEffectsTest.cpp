#include "client/camera/CamFollowBackManager.h"
#include "client/camera/CameraControl.h"
#include "client/camera/CameraShake.h"
#include "client/camera/LensAnimationManager.h"
#include "client/camera/MirrorManager.h"
#include "client/fight/FightPlayManager.h"
#include "tests/client/actor/ActorsTest.h"

#include <glm/geometric.hpp>

#include <algorithm>

namespace client {
namespace {

using engine::SceneObject;
using engine::Vector3;

class CameraEffectsTest : public ActorsTest {
protected:
    /// True if the file is in use. All unused files are unloaded first.
    bool isLoaded(const std::string& path) {
        loader.onCheckDispose(true);
        return loader.hasResource(path);
    }
    /// Waits until another file has been loaded, and a little longer. By then, all earlier loads have ended.
    void waitForEarlierLoads() {
        const std::string otherFile = UrlManager::fixFileSuffix("/model/hero");
        bool isDone = false;
        loader.LoadMotorAB(otherFile, [&](LoadRequest&, const engine::Value&) { isDone = true; });
        runFramesUntil([&] { return isDone; });
        runFramesFor(0.2);
    }
    Vector3 shakeOffset() const { return camera.object().parent()->transform().localPosition(); }
    CameraControl& rig = *CameraControl::Instance();
};

TEST_F(CameraEffectsTest, theCameraReturnsToItsPositionAfterEveryShake) {
    startActorScripts(R"(
        function shake(seconds) CameraShake.Instance:doCamShake(seconds, Vector3(0, 1, 0), 20) end
        function shakeScreen() LuaUtil.setShakeScreen{Vx = 0, Vy = 1, Vz = 0, timeLasts = 1, frequency = 20} end
        function stop() CameraShake.Instance:killCamShake() end
        function switch(on)
            CameraShake.Instance.isTest, CameraShake.Instance.duration = true, 1
            CameraShake.Instance.enabled = on
        end
    )");
    const auto largestOffsetDuring = [&](double seconds) {
        float largestOffset = 0;
        for (double passed = 0; passed < seconds; passed += 0.02) {
            runFrame(0.02);
            EXPECT_EQ(shakeOffset().x, 0);
            largestOffset = std::max(largestOffset, std::abs(shakeOffset().y));
        }
        return largestOffset;
    };
    call("stop");
    call("shakeScreen");
    EXPECT_GT(largestOffsetDuring(0.5), 0.2f);
    call("shake", 0.5);
    EXPECT_EQ(shakeOffset(), Vector3(0)) << "the previous shake must end when a new one starts";
    EXPECT_GT(largestOffsetDuring(0.3), 0.2f);
    EXPECT_LE(largestOffsetDuring(0.3), 1);
    EXPECT_EQ(shakeOffset(), Vector3(0));

    call("shake", 5);
    EXPECT_GT(largestOffsetDuring(0.2), 0.2f);
    call("stop");
    EXPECT_EQ(shakeOffset(), Vector3(0));
    EXPECT_EQ(largestOffsetDuring(0.2), 0);

    call("switch", false);
    call("switch", true);
    EXPECT_GT(largestOffsetDuring(0.5), 0.2f);
    call("switch", false);
    EXPECT_EQ(shakeOffset(), Vector3(0));
}

TEST_F(CameraEffectsTest, aCameraAnimationPlaysUntilTheNextOneIsLoaded) {
    const auto bundlePathOf = [](const char* name) {
        return "/effects/ultracam/" + UrlManager::fixFileSuffix(name);
    };
    for (const char* name : {"near", "far"})
        storeResource(bundlePathOf(name),
                      makeTestBundle({{"lens", "controller", R"({"parameters": ["action"], "layers": [{
                                          "name": "Base", "default": "still", "states": {"still": {}}}]})"}}));
    startActorScripts(R"(
        function lens(name) LuaUtil.lensAnimation(false, {antName = name}) end
        function noLens() LuaUtil.lensAnimation(true, nil) end
    )");
    const auto animator = [&] { return camera.object().get<engine::Animator>(); };
    const auto hasLensAnimation = [&] { return animator() && animator()->controller(); };
    call("noLens");
    call("lens", "");
    call("lens", "near");
    call("lens", "far");  // cancels the load of "near"
    runFramesUntil(hasLensAnimation);
    EXPECT_EQ(animator()->integerParameter("action"), 1);
    EXPECT_FALSE(isLoaded(bundlePathOf("near")));
    EXPECT_TRUE(isLoaded(bundlePathOf("far")));

    call("lens", "missing");
    waitForEarlierLoads();
    EXPECT_TRUE(hasLensAnimation()) << "a missing animation must not replace the current one";
    call("lens", "near");
    runFramesUntil([&] { return loader.hasResource(bundlePathOf("near")); });
    runFramesFor(0.1);
    EXPECT_FALSE(isLoaded(bundlePathOf("far")));
    call("noLens");
    EXPECT_FALSE(hasLensAnimation());
    EXPECT_FALSE(isLoaded(bundlePathOf("near")));

    call("lens", "near");
    call("noLens");
    waitForEarlierLoads();
    EXPECT_FALSE(hasLensAnimation()) << "an animation cancelled while it loads must not play";
    EXPECT_FALSE(isLoaded(bundlePathOf("near")));

    call("lens", "near");
    FightPlayManager::instance().resetAtLogout();
    waitForEarlierLoads();
    EXPECT_FALSE(hasLensAnimation()) << "the camera animation must end at logout";
}

TEST_F(CameraEffectsTest, scriptsCanAttachAnEffectToTheCamera) {
    startActorScripts(R"(
        function show(model)
            item = item or CamEffectItem()
            item.cid = 5
            item:loadEffect("/hangers/mark", model)
            item:setPos(Vector3(0, 0, 3))
            ThingUtil.instance:addCamEffect(item)
        end
        function move() item:setPos(Vector3(1, 0, 3)) end
        function hide() item:dispose() end
        function remove() ThingUtil.instance:removeCamEffect(5) end
    )");
    const auto shownEffect = [&] { return camera.object().find("mark"); };
    call("show", "mark");
    call("hide");
    waitForEarlierLoads();
    EXPECT_FALSE(shownEffect()) << "an effect removed while it loads must not appear";
    call("show", "mark");
    runFramesUntil(shownEffect);
    EXPECT_EQ(shownEffect()->transform().localPosition(), Vector3(0, 0, 3));
    call("move");
    EXPECT_EQ(shownEffect()->transform().localPosition(), Vector3(1, 0, 3));
    call("show", "missing");
    waitForEarlierLoads();
    EXPECT_FALSE(shownEffect());
    call("remove");
    EXPECT_FALSE(isLoaded("/hangers/" + UrlManager::fixFileSuffix("mark")));
}

TEST_F(CameraEffectsTest, theCameraSwingsBackAndForthDuringAFight) {
    startActorScripts(R"(
        tables.tb_scene = {{isFightScene = 1, fight_pos_center = {2, 0, 0}}, {fight_pos_center = {0, 0, 0}}}
        function circle(on) CameraControl.Instance:updateFightCameraLoopMovePause(not on) end
    )");
    FightPlayManager& fightManager = FightPlayManager::instance();
    const auto yaw = [&] { return camRoot.transform().localEuler().y; };
    rig.fightNormalOffsetVec = {0, 1, 0};
    rig.SetFollowTarget({0, 0, 0}, Vector3(0, 10, 0));
    fightManager.setFightViewType(0, 1);
    call("circle", true);
    runFramesFor(1);
    EXPECT_NEAR(yaw(), 10, 0.1f) << "the camera must only swing in fights of view type 1";

    fightManager.setFightViewType(1, 1);
    runFramesFor(1);
    EXPECT_NEAR(yaw(), 10, 0.1f) << "the camera must not swing before a script starts it";
    call("circle", true);
    runFramesFor(9);
    EXPECT_NEAR(yaw(), 342.5f, 1);
    EXPECT_EQ(camRoot.transform().localPosition(), Vector3(2, 1, 0));
    call("circle", false);
    runFramesFor(20);
    EXPECT_NEAR(yaw(), 325, 0.1f);
    call("circle", true);
    runFramesFor(0.1);
    EXPECT_NEAR(yaw(), 342.5f, 1) << "the swing must continue from the angle at which it was paused";
    runFramesFor(8.5);
    EXPECT_GT(yaw(), 357);
    runFramesFor(10);
    EXPECT_NEAR(yaw(), 342.5f, 3) << "the camera must swing back";

    fightManager.setFightViewType(1, 2);
    EXPECT_THAT(loggedText, testing::HasSubstr("当前场景非战斗场景 2"));
    fightManager.setFightViewType(0, -1);
}

TEST_F(CameraEffectsTest, theCameraTurnsBehindAWalkingCharacterUntilItStops) {
    startActorScripts();
    GlobalVar::roleId = 1;
    const auto role = addActor(makeRecord(1));
    CamFollowBackManager& follower = CamFollowBackManager::getInstance();
    const auto panAngleAfterFollowing = [&](float direction, float startPanAngle) {
        role->direction(direction);
        rig.rotCamTo(startPanAngle, 20, 8);
        runFramesFor(0.1);
        EXPECT_EQ(rig.cameraViewHandle()->tiltAngle(), 20);
        return rig.cameraViewHandle()->panAngle();
    };
    rig.SetFollowTarget({0, 0, 0});
    follower.checkStartMove(true);
    EXPECT_EQ(panAngleAfterFollowing(0, 200), 200);
    follower.setAutoToBack(true);
    EXPECT_EQ(panAngleAfterFollowing(0, 200), -120 + 360);
    EXPECT_EQ(panAngleAfterFollowing(10, 250), 250)
        << "the camera must not turn if it is almost behind the character";
    EXPECT_EQ(panAngleAfterFollowing(90, 10), 150);
    follower.checkStartMove(false);
    EXPECT_EQ(panAngleAfterFollowing(0, 100), 100);
    role->dispose();
}

TEST_F(CameraEffectsTest, aMirrorManagerSwitchesAllItsMirrorsOnAndOff) {
    auto& mirror = SceneObject::make("floor").add<engine::PlanarMirror>();
    auto& mirrorManager = SceneObject::make("mirrors").add<MirrorManager>();
    mirrorManager.Mirrors = {mirror, nullptr};
    mirrorManager.enabled(false);
    EXPECT_FALSE(mirror.enabled());
    mirrorManager.enabled(true);
    EXPECT_TRUE(mirror.enabled());
}

}  // namespace
}  // namespace client
