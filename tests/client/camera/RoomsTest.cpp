#include "client/actor/ModelPlayer.h"
#include "client/camera/CameraControl.h"
#include "client/camera/CameraGyroController.h"
#include "client/core/EventsDefine.h"
#include "client/core/GlobalVar.h"
#include "client/core/MsgUtil.h"
#include "client/ui/windows/LoadingScreenData.h"
#include "client/ui/windows/WinParam.h"
#include "engine/device/Screen.h"
#include "engine/input/Input.h"
#include "engine/render/volume/Volume.h"
#include "engine/scene/SceneObject.h"
#include "tests/client/actor/ActorsTest.h"

#include <glm/geometric.hpp>

#include <algorithm>
#include <functional>
#include <string>
#include <vector>

namespace client {
namespace {

using engine::SceneObject;
using engine::Vector3;
using testing::ElementsAre;
using testing::IsEmpty;

/// The main hall is scene 1. Room 1 is never shown, and its table row has a mistake. Room 2 has a model of
/// its own, and rooms 3 and 4 are objects in the hall. The model of room 5 is missing, and room 6 has no
/// valid camera position.
class RoomsTest : public ActorsTest {
protected:
    RoomsTest() {
        UrlManager::serverResourcesPath = "http://127.0.0.1:1";  // no server answers there
        GlobalVar::mainSceneID = 1;
        storeResource("/model/uiroom/store.ab",
                      makeTestBundle({{"Store", "template", R"({"name": "Store"})"}}));
        startActorScripts(R"(
            DataCenter = {}
            tables.tb_global_const = {}
            tables.tb_scene = {{scene = "hall", defaultLookPos = {0, 100, 0}, default_distance = 5,
                                orthographicSize = 40}, {scene = "town"}}
            tables.tb_uiroom = {
                {never_show = 1, prefab_name = {}},
                {prefab_src = "store", prefab_name = "Store", cam_pos = {50, 0, 0}, cam_rot = {0, 90, 0}, cam_fov = 35},
                {prefab_name = "Chamber", model_pos = {1, 2, 3}, cam_pos = {0, 0, 60}, cam_rot = {0, 0, 0},
                 cam_fov = 40, cam_fov2 = 50},
                {prefab_src = "alcove", prefab_name = "Alcove", cam_pos = {0, 0, 70}, cam_rot = {0, 0, 0}, cam_fov = 30},
                {prefab_src = "missing", prefab_name = "Missing", cam_pos = {0, 9, 0}, cam_rot = {0, 0, 0}, cam_fov = 30},
                {cam_pos = "nowhere"},
            }
            function enter(id, bar) LuaUtil.setValue(106, {roomId = id, skipCamTrans = true, showLoading = bar}) end
        )");
        MsgUtil::addEventListener("OPEN_ROOM_DOOR_COMPLETE", [this](const engine::Value& room) {
            openedRooms.push_back(room.asInt32().value());
        });
        engine::Screen::getInstance().resize(1280, 720);
        rig.updateToDefault(1);
    }
    ~RoomsTest() override { GlobalVar::mainUIModel = nullptr; }

    void enter(std::int32_t room, bool showLoading = false) { call("enter", room, showLoading); }
    void waitForRoom(std::int32_t room) {
        waitFor([&] { return !openedRooms.empty() && openedRooms.back() == room; });
    }
    /// True when the picture isn't darkened, and no fade is still running.
    bool isScreenBrightSoon() {
        runFramesFor(0.5);
        return std::ranges::none_of(engine::Volume::all(), [](const auto& volume) {
            return volume->object().name() == "VignetteVolume";
        });
    }
    Vector3 rigPosition() const { return camRoot.transform().position(); }

    SceneObject& globalVolume = SceneObject::make("Global Volume");
    SceneObject& room3 = SceneObject::make("Chamber");
    SceneObject& room4 = SceneObject::make("Alcove");
    CameraControl& rig = *CameraControl::Instance();
    std::vector<int> openedRooms;
};

TEST_F(RoomsTest, scriptsCanSendThePlayerToARoomAndBack) {
    const auto hero = engine::make<ModelPlayer>(thingContainer);
    GlobalVar::mainUIModel = hero;
    hero->modelData(makeRecord(7, {0, 0, 5}));
    rig.hideOtherRoom();
    EXPECT_FALSE(room3.shown());
    runFramesFor(0.1);
    const Vector3 cameraPositionInHall = rigPosition();

    enter(3);
    EXPECT_FALSE(room3.shown()) << "room 3 must not appear before the screen is dark";
    enter(4);  // refused, because the player is still entering room 3
    waitForRoom(3);
    EXPECT_TRUE(room3.shown());
    EXPECT_FALSE(room4.shown());
    EXPECT_EQ(hero->root()->transform().localPosition(), Vector3(1, 2, 3));
    EXPECT_EQ(rigPosition(), Vector3(0, 0, 60));
    EXPECT_EQ(camera.transform().localPosition(), Vector3(0));
    EXPECT_EQ(camera.fieldOfView, 40);
    EXPECT_TRUE(isScreenBrightSoon());
    // The player unfolds a folding phone and folds it again, which changes the shape of the screen.
    const auto setScreenWidth = [](int width) {
        engine::Screen::getInstance().resize(width, 720);
        MsgUtil::callFunc(EventNames::SCREEN_RESIZE);
    };
    setScreenWidth(960);
    EXPECT_EQ(camera.fieldOfView, 50);
    setScreenWidth(1280);
    EXPECT_EQ(camera.fieldOfView, 40);

    enter(2);
    waitForRoom(2);
    EXPECT_FALSE(room3.shown());
    const auto store = things.getThingById(80002);
    ASSERT_TRUE(store && store->avatar());
    EXPECT_EQ(camera.fieldOfView, 35);

    enter(0);
    waitForRoom(0);
    EXPECT_TRUE(store->isDisposed());
    EXPECT_EQ(hero->root()->transform().localPosition(), Vector3(0, 0, 5));
    EXPECT_EQ(rigPosition(), cameraPositionInHall);
    EXPECT_EQ(camera.fieldOfView, 40);
    EXPECT_TRUE(isScreenBrightSoon());
    EXPECT_THAT(openedRooms, ElementsAre(3, 2, 0));
    hero->dispose();
}

TEST_F(RoomsTest, turningThePhoneSwingsTheCameraInEveryRoom) {
    engine::Gyroscope& gyroscope = engine::Input::getInstance().gyroscope;
    gyroscope.isPresent = gyroscope.isOn = true;
    const engine::Transform& cameraTransform = camera.transform();
    const engine::Transform& follower = SceneObject::make("camFollower").transform();
    camera.object().add<CameraGyroController>();
    runFramesFor(0.1);
    const Vector3 cameraRestPositionInHall = cameraTransform.localPosition();
    rig.setGyroEnable(true);
    const auto expectCameraToSwingAndReturnTo = [&](const Vector3& restPosition) {
        gyroscope.rotationRate = {0, 1, 0};
        runFramesFor(1);
        EXPECT_GT(glm::distance(cameraTransform.localPosition(), restPosition), 0.01f);
        EXPECT_LT(glm::distance(cameraTransform.localPosition(), restPosition), 4);
        EXPECT_NE(follower.localPosition(), restPosition);
        gyroscope.rotationRate = {};
        runFramesFor(2);
        EXPECT_LT(glm::distance(cameraTransform.localPosition(), restPosition), 0.01f);
        EXPECT_LT(glm::distance(follower.localPosition(), restPosition), 0.01f);
        gyroscope.rotationRate = {1, 1, 0};  // the player enters the next room while the camera still swings
    };
    expectCameraToSwingAndReturnTo(cameraRestPositionInHall);
    enter(3);
    waitForRoom(3);
    expectCameraToSwingAndReturnTo({});
    enter(0);
    waitForRoom(0);
    expectCameraToSwingAndReturnTo(cameraRestPositionInHall);
    runFramesFor(0.5);
    rig.setGyroEnable(false);
    EXPECT_EQ(cameraTransform.localPosition(), cameraRestPositionInHall);
    EXPECT_TRUE(isScreenBrightSoon());
    rig.checkLoginCameraRoot();
    EXPECT_NEAR(cameraTransform.localEuler().y, 226, 0.01f)
        << "the login must have its own camera angle, not that of the hall";
}

TEST_F(RoomsTest, aFightDoesntChangeTheCameraPositionAtTheLogin) {
    runFramesFor(0.1);
    const Vector3 initialPosition = rigPosition();
    rig.fightOffsetVec = {0, 1.3f, 0};
    rig.fightingCamOffset(true);
    rig.checkLoginCameraRoot();
    runFramesFor(0.1);
    EXPECT_EQ(rigPosition(), initialPosition);
}

TEST_F(RoomsTest, enteringARoomCompletesAtOnceIfTheCameraStays) {
    enter(0);
    enter(1);
    EXPECT_THAT(openedRooms, ElementsAre(0, 1))
        << "entering the current room, or a room that is never shown, must complete at once";
    EXPECT_EQ(rig.curRoomId, 0);
    luaManager.lua()->runCode("DataCenter.hideMainScene = true", "test");
    enter(3);
    EXPECT_THAT(openedRooms, ElementsAre(0, 1, 3))
        << "a room change must complete at once while the hall is hidden";
    EXPECT_EQ(rig.curRoomId, 0);
}

TEST_F(RoomsTest, thePlayerEntersARoomEvenIfItsFilesAreMissing) {
    enter(5);
    waitForRoom(5);
    EXPECT_TRUE(isScreenBrightSoon());
    enter(0);
    waitForRoom(0);
    enter(5);  // this time the loader remembers that the file is missing
    waitForRoom(5);
    enter(6);
    waitForRoom(6);
    EXPECT_TRUE(isScreenBrightSoon());
    globalVolume.destroy();  // without the object "Global Volume", the picture can't be darkened
    enter(3);
    EXPECT_THAT(openedRooms, ElementsAre(5, 0, 5, 6, 3));
}

TEST_F(RoomsTest, leavingDuringARoomChangeMakesTheScreenBrightAgain) {
    const std::pair<const char*, std::function<void()>> waysToLeave[]{
        {"another scene",
         [this] {
             Scene3DManager::instance().curShowSceneId(2);
             rig.exitMainUIScene();
         }},
        {"a glide", [this] {
             rig.tweenCamToPos({7, 0, 0});
         }}};
    for (const auto& [wayToLeave, leave] : waysToLeave) {
        for (const std::int32_t room : {2, 3, 5}) {
            for (int frames = 0; frames < 60; frames += 3) {
                SCOPED_TRACE(fmt::format("{} from room {} after {} frames", wayToLeave, room, frames));
                enter(room, frames % 2 == 0);
                for (int i = 0; i < frames; ++i) runFrame(0.01);
                const bool hasEnteredRoom = !openedRooms.empty();
                leave();
                EXPECT_EQ(rig.curRoomId, 0);
                runFramesFor(1.5);
                EXPECT_TRUE(isScreenBrightSoon());
                EXPECT_EQ(openedRooms.size(), hasEnteredRoom ? 1 : 0);
                if (wayToLeave == std::string("a glide")) {
                    EXPECT_EQ(rigPosition(), Vector3(7, 0, 0));
                }
                Scene3DManager::instance().curShowSceneId(1);
                enter(0);
                openedRooms.clear();
            }
        }
    }
}

TEST_F(RoomsTest, enteringARoomStopsAMovingCamera) {
    rig.twTime = 5;
    rig.tweenCamToPos({7, 0, 0});
    runFramesFor(0.1);
    enter(3);
    waitForRoom(3);
    runFramesFor(5);
    EXPECT_EQ(rigPosition(), Vector3(0, 0, 60));
}

TEST_F(RoomsTest, theMainHallCanBeLeftWhileItStillFadesIn) {
    enter(3);
    waitForRoom(3);
    enter(0);
    waitFor([&] { return !rig.isInEntingRoom; });
    EXPECT_THAT(openedRooms, ElementsAre(3));
    enter(4);
    EXPECT_THAT(openedRooms, ElementsAre(3, 0));
    EXPECT_TRUE(rig.isInEntingRoom);
    waitForRoom(4);
    EXPECT_TRUE(isScreenBrightSoon());
    EXPECT_THAT(openedRooms, ElementsAre(3, 0, 4));
}

TEST_F(RoomsTest, aFrameOfTwoSecondsDoesntDisturbARoomChange) {
    enter(2);
    for (int i = 0; i < 8; ++i) runFrame(0.04);
    runFrame(2);
    waitForRoom(2);
    EXPECT_EQ(rigPosition(), Vector3(50, 0, 0));
    EXPECT_TRUE(isScreenBrightSoon());
    EXPECT_THAT(openedRooms, ElementsAre(2));
}

TEST_F(RoomsTest, theLoadingScreenCountsTo100AndThenCloses) {
    std::vector<std::int64_t> shownProgress;
    bool isLoadingScreenOpen = false;
    MsgUtil::addEventListener("WIN_SHOW_HIDE", [&](const engine::Value& window) {
        const auto param = window.asShared<WinParam>();
        isLoadingScreenOpen = param->action == WinParam::ACTION_OPEN;
        if (isLoadingScreenOpen) shownProgress.push_back(param->data.asShared<LoadingScreenData>()->curValue);
    });
    enter(2, true);
    waitForRoom(2);
    EXPECT_TRUE(isLoadingScreenOpen);
    EXPECT_TRUE(std::ranges::is_sorted(shownProgress));
    EXPECT_EQ(shownProgress.front(), 5);
    EXPECT_EQ(shownProgress.back(), 100);
    runFramesFor(0.5);
    EXPECT_FALSE(isLoadingScreenOpen);

    enter(3, true);
    waitForRoom(3);
    enter(2);  // the loading screen of room 3 must close, even if room 2 is entered without one
    runFramesFor(0.5);
    EXPECT_FALSE(isLoadingScreenOpen);

    waitForRoom(2);
    enter(3, true);
    waitForRoom(3);
    luaManager.lua()->runCode("LuaUtil.setValue(104, {maxValue = 100, curValue = 0, tips = ''})", "test");
    runFramesFor(0.5);
    EXPECT_TRUE(isLoadingScreenOpen) << "a loading screen opened by a script must stay open";
}

TEST_F(RoomsTest, scriptsCanDarkenTheScreenForARoomChange) {
    rig.enterMainUIRoom(3);
    runFramesFor(2);
    EXPECT_TRUE(rig.isInEntingRoom);
    rig.afterBlackEff();
    runFramesFor(0.1);
    rig.afterBlackEff();  // ignored, because the picture already gets bright again
    waitForRoom(3);
    EXPECT_EQ(rigPosition(), Vector3(0, 0, 60));
    rig.afterBlackEff();  // called although the player isn't entering a room
    EXPECT_TRUE(isScreenBrightSoon());
    EXPECT_THAT(openedRooms, ElementsAre(3));
}

TEST_F(RoomsTest, aRoomRequestedInAnotherSceneAppearsOnReturnToTheHall) {
    Scene3DManager::instance().curShowSceneId(2);
    const Vector3 initialPosition = rigPosition();
    enter(2);
    waitForRoom(2);
    EXPECT_EQ(rigPosition(), initialPosition);
    Scene3DManager::instance().curShowSceneId(1);
    rig.setUpCurrentRoom();
    EXPECT_EQ(rigPosition(), Vector3(50, 0, 0));
    EXPECT_TRUE(things.getThingById(80002)->avatar());
}

}  // namespace
}  // namespace client
