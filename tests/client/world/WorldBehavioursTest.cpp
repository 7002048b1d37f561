#include "client/core/EventsDefine.h"
#include "client/core/MsgUtil.h"
#include "client/core/OutLog.h"
#include "client/core/SessionState.h"
#include "client/net/ConnectionManager.h"
#include "client/ui/windows/WinParam.h"
#include "client/world/CalDistanceMananger.h"
#include "client/world/HUDFPS.h"
#include "client/world/HookControl.h"
#include "client/world/KeyBoardEvent.h"
#include "engine/app/StoredSettings.h"
#include "engine/input/Input.h"
#include "tests/client/actor/ActorsTest.h"

namespace client {
namespace {

using engine::Key;
using engine::SceneObject;
using engine::Vector3;
using testing::ElementsAre;
using testing::IsEmpty;

/// Records the events that a test listens to, each as "NAME ARGUMENT".
class WorldBehavioursTest : public ActorsTest {
protected:
    void listenTo(std::initializer_list<std::string_view> names) {
        for (const std::string_view name : names)
            MsgUtil::addEventListener(name, [this, name](const engine::Value& argument) {
                const auto* point = argument.asVector();
                const auto window = argument.asShared<WinParam>();
                notifications.push_back(std::string(name) + ' ' +
                                        (point    ? engine::toText(point->x) + ' ' + engine::toText(point->z)
                                         : window ? window->type + ' ' + engine::toText(window->action)
                                                  : argument.text()));
            });
    }
    std::vector<std::string> takeNotifications() { return std::exchange(notifications, {}); }
    std::vector<std::string> press(Key key) {
        engine::Input::getInstance().reportKey(key);
        runFrame(secondsPerFrame);
        return takeNotifications();
    }
};

TEST_F(WorldBehavioursTest, twoClicksMeasureTheDistanceBetweenThem) {
    listenTo({"START_POINT", "END_POINT", "POINT_DIS"});
    CalDistanceMananger& distanceTool = CalDistanceMananger::getInstance();
    distanceTool.startDis(true);
    distanceTool.setPos({1, 0, 2});
    EXPECT_THAT(takeNotifications(), ElementsAre("START_POINT 100, 0, 200"));
    const auto startMarker = thingContainer.child(0);
    EXPECT_EQ(startMarker->transform().localPosition(), Vector3(1, 0, 2));
    distanceTool.setPos({4, 0, 6});
    EXPECT_THAT(takeNotifications(), ElementsAre("END_POINT 400, 0, 600", "POINT_DIS 500"));
    const auto endMarker = thingContainer.child(1);

    distanceTool.setPos({-1.999f, 0, 0});
    EXPECT_THAT(takeNotifications(), ElementsAre("START_POINT -199, 0, 0"));
    EXPECT_EQ(startMarker->transform().localPosition(), Vector3(-1.999f, 0, 0));
    EXPECT_FALSE(endMarker->shown());
    distanceTool.setPos({0, 0, 0.005f});
    EXPECT_THAT(takeNotifications(), ElementsAre("END_POINT 0, 0, 0", "POINT_DIS 199"));
    EXPECT_TRUE(endMarker->shown());

    distanceTool.setPos({});
    distanceTool.startDis(false);
    EXPECT_FALSE(startMarker || endMarker);
    takeNotifications();
    distanceTool.startDis(true);
    distanceTool.setPos({});
    EXPECT_THAT(takeNotifications(), ElementsAre("START_POINT 0, 0, 0"))
        << "the old start point is still in use after a restart";
    distanceTool.startDis(false);
}

TEST_F(WorldBehavioursTest, aDiscShowsARadiusAroundThePlayersCharacter) {
    startActorScripts();
    CalDistanceMananger& distanceTool = CalDistanceMananger::getInstance();
    const auto sendEvent = [](const char* event, const engine::Value& value) {
        MsgUtil::callFunc(event, value);
    };
    GlobalVar::roleId = 7;
    distanceTool.startDis(true);
    sendEvent("SHOW_CIRCLE", "true");  // the player's character isn't in the scene yet
    auto role = addActor(makeRecord(7));
    const auto disc = [&] { return role->root()->find("circle"); };
    sendEvent("CIRCLE_CHANGE", 150);
    EXPECT_FALSE(disc());
    sendEvent("SHOW_CIRCLE", "True");
    ASSERT_TRUE(disc());
    for (const auto& [radius, width] : {std::pair("150", 3.0f), {"149", 2}, {"2147483647", 42949672}}) {
        sendEvent("CIRCLE_CHANGE", radius);
        EXPECT_EQ(disc()->transform().localScale(), Vector3(width, 0.02f, width)) << radius;
    }
    EXPECT_THROW(sendEvent("CIRCLE_CHANGE", "wide"), engine::Error);
    sendEvent("SHOW_CIRCLE", false);
    sendEvent("SHOW_CIRCLE", true);
    EXPECT_FALSE(disc()->shown());

    things.removeThing(role, 1);  // this removes the disc, too
    role = addActor(makeRecord(7));
    sendEvent("SHOW_CIRCLE", true);
    EXPECT_TRUE(disc()->shown());
    distanceTool.startDis(false);
    EXPECT_FALSE(disc());
    sendEvent("SHOW_CIRCLE", true);
    EXPECT_FALSE(disc());
}

TEST_F(WorldBehavioursTest, keyboardShortcutsControlTheDeveloperTools) {
    SceneObject& entry = SceneObject::make("entry");
    const auto log = engine::Handle<OutLog>(&entry.add<OutLog>());
    auto& shortcuts = entry.add<KeyBoardEvent>();
    runFrame(secondsPerFrame);
    listenTo({"SHOW_LOG_CHANGE", "WIN_SHOW_HIDE", "SELECTE_CREATEROLE_CAREER", "SHOW_CAM_INFO",
              "ENTER_OTHER_SCENE", "EXIT_OTHER_SCENE", "CAMERA_CONTROL_MOVE", "JOYSTICK_STOP_MOVE"});

    EXPECT_THAT(press(Key::f1), ElementsAre("SHOW_LOG_CHANGE "));
    EXPECT_THAT(press(Key::f2), ElementsAre("WIN_SHOW_HIDE Lua_DebugWindow 0"));
    EXPECT_THAT(press(Key::f7), ElementsAre("WIN_SHOW_HIDE Lua_AllEntranceWindow 0"));
    engine::StoredSettings::getInstance().setString("LASTTIME_LOGIN_INFO", "{}");
    press(Key::f4);
    EXPECT_FALSE(engine::StoredSettings::getInstance().has("LASTTIME_LOGIN_INFO"));
    for (const bool isOn : {true, false}) {
        press(Key::f5);
        EXPECT_EQ(GlobalVar::testHeartBeat, isOn);
        press(Key::f8);
        EXPECT_EQ(log->enabled(), !isOn);
    }
    press(Key::f6);
    EXPECT_THAT(loggedText, testing::HasSubstr("Texture.streamingTextureCount:0"));
    SessionState::markWorldLoaded();
    press(Key::f11);
    EXPECT_EQ(SessionState::reconnect(), 1);
    ConnectionManager::getInstace().stopReconnect();
    takeNotifications();

    for (const Key key : {Key('1'), Key('q'), Key('e'), Key('c'), Key('w'), Key::left, Key::f3, Key::f9})
        EXPECT_THAT(press(key), IsEmpty());
    shortcuts.bOpen = true;
    EXPECT_THAT(press(Key('3')), ElementsAre("SELECTE_CREATEROLE_CAREER 3"));
    EXPECT_THAT(press(Key('c')), testing::Contains("SHOW_CAM_INFO "));
    EXPECT_THAT(press(Key('q')), ElementsAre("ENTER_OTHER_SCENE 10104"));
    EXPECT_THAT(press(Key('e')), ElementsAre("EXIT_OTHER_SCENE 10104"));
    press(Key('w'));
    runFrame(secondsPerFrame);
    EXPECT_THAT(takeNotifications(), ElementsAre("CAMERA_CONTROL_MOVE 0 1"));
    press(Key::left);
    runFrame(secondsPerFrame);
    EXPECT_THAT(takeNotifications(), ElementsAre("CAMERA_CONTROL_MOVE -1 0"));
    shortcuts.bOpen = false;
    runFrame(secondsPerFrame);
    EXPECT_THAT(takeNotifications(), ElementsAre("JOYSTICK_STOP_MOVE "));
    runFrame(secondsPerFrame);
    EXPECT_THAT(takeNotifications(), IsEmpty());
}

TEST_F(WorldBehavioursTest, billboardsFaceTheCameraAndSomeObjectsShake) {
    storeResource("/model/place.ab", makeTestBundle({{"place", "template", R"({"name": "place", "children": [
        {"name": "sign", "components": [{"class": "BillBoard", "faceMain": true}]},
        {"name": "eye", "components": [{"class": "BillBoard", "tx": 5, "ty": 0, "tz": 0}]},
        {"name": "pool", "position": [0, 3, 0],
         "components": [{"class": "ModelRandomPos", "min": 1, "max": 1, "speed": 1, "mspeed": 1}],
         "children": [{"name": "drop", "position": [2, 4, 6], "children": [{"name": "foam", "position": [0, 1, 0]}]}]}]})"}}));
    startActorScripts();
    const auto data = makeRecord(1);
    data->model = "place";
    const auto place = addLoadedActor(data)->avatar();
    camera.transform().euler({10, 20, 0});
    runFrame(secondsPerFrame);
    const auto childTransform = [&](const char* name) -> engine::Transform& {
        return place->find(name)->transform();
    };
    EXPECT_GT(glm::dot(childTransform("sign").forward(), camera.transform().forward()), 0.9999f);
    EXPECT_GT(glm::dot(childTransform("eye").forward(),
                       glm::normalize(Vector3(5, 0, 0) - childTransform("eye").position())),
              0.9999f);

    const float initialPoolHeight = childTransform("pool").position().y;
    runFrame(0.02);
    EXPECT_NEAR(childTransform("pool").position().y, initialPoolHeight, 1e-4f);
    EXPECT_NEAR(childTransform("pool/drop").position().y, initialPoolHeight + 4 - 0.98f, 1e-4f);
    EXPECT_NEAR(childTransform("pool/drop/foam").position().y, initialPoolHeight + 5 - 0.98f, 1e-4f);
    childTransform("pool/drop/foam").object().destroy();
    runFrame(0.5);
    EXPECT_NEAR(childTransform("pool/drop").position().y, initialPoolHeight + 4 - 0.5f, 1e-4f);
    EXPECT_EQ(childTransform("pool/drop").localPosition().x, 2);
}

TEST_F(WorldBehavioursTest, automaticPlayIsControlledByTheScripts) {
    startActorScripts(R"(
        played = ""
        for _, name in ipairs {"c_start", "c_stop", "c_resetControlTime", "c_hookSetMonsterTarget"} do
            _G[name] = function(value) played = ("%s%s %s %s\n"):format(played, name, type(value), tostring(value)) end
        end
        function whatPlayed() return played end
    )");
    const HookControl& hook = HookControl::getInstance();
    hook.start(4);
    hook.stop(true);
    hook.resetControlTime(0.5f);
    hook.setMonsterTarget(70001);
    hook.stopWalk(true);
    EXPECT_EQ(call<std::string>("whatPlayed"),
              "c_start number 4\nc_stop boolean true\n"
              "c_resetControlTime number 0.5\n"
              "c_hookSetMonsterTarget string 70001\n");
}

TEST_F(WorldBehavioursTest, theFrameRateIsMeasuredInRealTime) {
    auto& overlay = camRoot.add<HUDFPS>();
    engine::Clock::getInstance().timeScale(0.1f);  // slow motion must not change the measured frame rate
    const auto runFrames = [&](double seconds, int count) {
        for (int i = 0; i < count; ++i) runFrame(seconds);
    };
    EXPECT_EQ(overlay.fps(), 0);
    runFrames(1.0 / 64, 40);
    EXPECT_NEAR(overlay.fps(), 64, 0.1f);
    runFrames(1.0 / 16, 24);
    EXPECT_NEAR(overlay.fps(), 16, 0.1f);
    EXPECT_GT(overlay.averageFps(), 20);
    runFrames(1.0 / 16, 9 * 60);
    EXPECT_NEAR(overlay.averageFps(), 16, 0.1f) << "the average still contains frames from long ago";
}

}  // namespace
}  // namespace client
