#include "client/camera/CameraControl.h"
#include "client/core/ContainerUtil.h"
#include "client/core/EventsDefine.h"
#include "client/core/MsgUtil.h"
#include "client/core/SessionState.h"
#include "client/scene/BezierUtils.h"
#include "client/scene/MapInput.h"
#include "client/sdk/SDKInfo.h"
#include "client/ui/windows/LoadingScreenData.h"
#include "client/ui/windows/TipsData.h"
#include "client/ui/windows/WinParam.h"
#include "engine/input/Input.h"
#include "engine/physics/BoxCollider.h"
#include "engine/render/volume/Volume.h"
#include "engine/ui/EventListener.h"
#include "tests/client/actor/ActorsTest.h"

#include <functional>
#include <string>
#include <vector>

namespace client {
namespace {

using engine::Input;
using engine::TouchPhase;
using testing::ElementsAre;

class WorldTest : public ActorsTest {
protected:
    WorldTest() {
        store("/abmanifest/MapsDependsInfo.txt",
              "maps/a.ab=maps/x.ab|maps/y.ab\r\n\r\nmaps/a.ab=maps/z.ab\r\n");
        for (const char* event : {"FIRST_ENTER_GAME", "SCENE_MAIN_INITCOMPLETE"})
            MsgUtil::addEventListener(event,
                                      [this, event](const engine::Value&) { events.push_back(event); });
        MsgUtil::addEventListener(EventsDefine::WIN_SHOW_HIDE, [this](const engine::Value& param) {
            if (param.asShared<WinParam>()->action == WinParam::ACTION_CLOSE) ++closed;
        });
    }
    ~WorldTest() override {
        world->dispose();
        MsgUtil::removeAllEventListener();
    }
    void enter(const std::string& data) {
        start(
            "tables.tb_global_const = {main_ui_scene = {value = 1}, liuhai_phone = {jsonvalue = {'', 'B', "
            "'A|88'}}} "
            "tables.tb_scene[1].canDrag, tables.tb_scene[1].dragSectionH, tables.tb_scene[1].dragSectionV = "
            "1, {-9000, 9000}, {-9000, 9000} " +
            data);
        world->init();
        MsgUtil::callFunc(EventsDefine::CONFIG_LOADED);
    }
    /// Moves the finger to this place on the screen, and runs a frame.
    void move(float x, TouchPhase phase = TouchPhase::moved) {
        Input::getInstance().report(Input::mouse, phase, {x, 100});
        runFrame(0.02);
    }

    const std::shared_ptr<GameWorld> world = engine::make<GameWorld>();
    engine::SceneObject& map = engine::SceneObject::make("mapClick");
    std::vector<std::string> events;
    int closed = 0;  ///< how many windows have closed; in these tests, only the loading screen closes
};

TEST(SceneDependencies, sceneDependenciesAreReadLineByLine) {
    const auto depends = GameWorld::readSceneDependencies("a=x|y\r\n\r\na=z\r\nno sign\r\nb=");
    EXPECT_EQ(depends, (GameWorld::SceneDependencies{{"a", {"x", "y"}}, {"b", {""}}}));
    EXPECT_EQ(BezierUtils::CalculateCubicBezierPoint(0.5f, {8, 0, 0}, {4, 0, 0}, {}),
              engine::Vector3(4, 0, 0));
}

TEST_F(WorldTest, enteringTheGameOpensTheMainScene) {
    SDKInfo::PhoneModel = "A";
    enter("DataCenter = {}");
    // The main scene has no files here. The player gets into the game anyway.
    waitFor([&] { return !events.empty(); });
    EXPECT_THAT(events, ElementsAre("FIRST_ENTER_GAME"));
    EXPECT_THAT(logged, testing::HasSubstr("enterSceneLoaded 111500"));
    EXPECT_EQ(Scene3DManager::instance().dependenciesOf("/maps/a.ab"),
              (std::vector<std::string>{"maps/x.ab", "maps/y.ab"}));
    EXPECT_TRUE(SessionState::isInGame());
    EXPECT_GT(GlobalVar::screenOffset, 0);

    events.clear();
    world->dispose();
    MsgUtil::callFunc(EventsDefine::CONFIG_LOADED);
    play(0.2);
    EXPECT_TRUE(events.empty());

    // If the player leaves while the first file of the world loads, no scene opens any more.
    world->init();
    MsgUtil::callFunc(EventsDefine::CONFIG_LOADED);
    world->dispose();
    play(0.5);
    EXPECT_EQ(Scene3DManager::instance().curShowSceneId(), 0);
}

TEST_F(WorldTest, thePlayerCanRetryIfTheFirstFileOfTheWorldIsMissing) {
    engine::files::remove(UrlManager::ResourcesRootPath() + "/abmanifest/MapsDependsInfo.txt");
    UrlManager::serverResourcesPath = "http://127.0.0.1:1";  // no server answers there
    std::shared_ptr<TipsData> box;
    MsgUtil::addEventListener(EventsDefine::WIN_SHOW_HIDE, [&](const engine::Value& param) {
        if (const auto tips = param.asShared<WinParam>()->data.asShared<TipsData>()) box = tips;
    });
    enter("DataCenter = {hideMainScene = true}");
    waitFor([&] { return box != nullptr; });
    EXPECT_TRUE(events.empty());
    store("/abmanifest/MapsDependsInfo.txt", "");
    box->onSubClick(box);
    waitFor([&] { return !events.empty(); });
}

TEST_F(WorldTest, theLoadingScreenStaysWhileScriptsOpenAnotherScene) {
    std::function<void()> lead = [] {};  // what the scripts do when the player enters the game
    MsgUtil::addEventListener(EventsDefine::FIRST_ENTER_GAME, [&](const engine::Value&) { lead(); });
    enter("DataCenter = {hideMainScene = true}");
    waitFor([&] { return !events.empty(); });
    EXPECT_EQ(closed, 1) << "nobody needs it";

    const auto enterGameAgain = [] {
        // The client's C++ code makes these calls at each entry into the game.
        LoadingScreenData::show(100, 0, "", LoadingScreenData::LOADING_NOR);
        MsgUtil::callFunc(EventsDefine::CONFIG_LOADED);
    };
    const auto showLoadingScreen = [&] {
        scripts.lua()->runCode("LuaUtil.setValue(104, {maxValue = 100, curValue = 0, tips = ''})", "test");
    };
    lead = showLoadingScreen;
    enterGameAgain();
    waitFor([&] { return events.size() == 2; });
    EXPECT_EQ(closed, 1) << "they wait for their server";

    lead = [] {};
    enterGameAgain();
    showLoadingScreen();
    waitFor([&] { return events.size() == 3; });
    EXPECT_EQ(closed, 1) << "they knew earlier where to go";

    lead = [] {
        Scene3DManager::instance().OpenSceneBySceneId(
            1, [](std::int32_t) {}, true, 0);
    };
    enterGameAgain();
    waitFor([&] { return events.size() == 4; });
    EXPECT_EQ(closed, 1) << "it is there for the way";
}

TEST_F(WorldTest, theTownIsLoadedLaterIfScriptsOpenAnotherSceneFirst) {
    for (const std::string id : {"1", "2"})
        store("/maps/" + id + "/" + id + ".ab",
              makeTestBundle({{"scene " + id, "scene", R"({"objects": [{"name": "scene"}]})"}}));
    Scene3DCreater::MIN_TIME = 0;
    Scene3DManager& scenes = Scene3DManager::instance();
    bool isSceneOpen = false;
    // Opens a scene, as the scripts do.
    const auto lead = [&](std::int32_t id, bool showsProgress = true) {
        isSceneOpen = false;
        closed = 0;
        scenes.OpenSceneBySceneId(
            id, [&](std::int32_t) { isSceneOpen = true; }, showsProgress, 0);
    };
    const auto returnToTown = [&] {
        waitFor([&] { return isSceneOpen && !events.empty(); });
        EXPECT_EQ(scenes.curShowSceneId(), 2);
        GlobalVar::mainSceneID = 1;
        lead(1);
        waitFor([&] { return isSceneOpen; });
        EXPECT_TRUE(things.getThingById(101)) << "with its houses";
        world->dispose();
        events.clear();
        world->init();
    };
    enter(R"(tables.tb_scene[1].scene, tables.tb_scene[2] = "scene 1", {scene = "scene 2"}
             tables.tb_scene[1].structureIds, tables.tb_structure = {101}, {[101] = {unOpenShow = 1}}
             DataCenter = {})");
    waitFor([&] { return scenes.getSceneBySceneId(1) != nullptr; });  // the town is loading
    lead(2, false);
    waitFor([&] { return !events.empty(); });
    EXPECT_EQ(closed, 1) << "nobody else closes the loading screen of the town";
    returnToTown();

    MsgUtil::callFunc(EventsDefine::CONFIG_LOADED);
    waitFor([&] { return scenes.getSceneBySceneId(1) != nullptr; });
    lead(2, false);
    scripts.lua()->runCode("LuaUtil.setValue(104, {maxValue = 100, curValue = 0, tips = ''})", "test");
    waitFor([&] { return !events.empty(); });
    EXPECT_EQ(closed, 0) << "they close what they have shown";
    returnToTown();

    scripts.lua()->runCode("DataCenter.hideMainScene = true", "test");
    MsgUtil::callFunc(EventsDefine::CONFIG_LOADED);
    waitFor([&] { return !events.empty(); });
    GlobalVar::mainSceneID = 2;  // scripts can choose another main scene
    lead(2);
    returnToTown();
    scripts.lua()->runCode("DataCenter.hideMainScene = false", "test");
    MsgUtil::addEventListener(EventsDefine::FIRST_ENTER_GAME, [&](const engine::Value&) { lead(2); });
    MsgUtil::callFunc(EventsDefine::CONFIG_LOADED);
    waitFor([&] { return isSceneOpen && !events.empty(); });
    EXPECT_EQ(closed, 0) << "it is there for the way";
    returnToTown();
}

TEST_F(WorldTest, thePlayerIsAskedToRetryIfHisTownCannotBeLoaded) {
    std::shared_ptr<TipsData> box;
    MsgUtil::addEventListener(EventsDefine::WIN_SHOW_HIDE, [&](const engine::Value& param) {
        if (const auto tips = param.asShared<WinParam>()->data.asShared<TipsData>()) box = tips;
    });
    int attempts = 0;
    MsgUtil::addEventListener(EventsDefine::SCENE_LOADED, [&](const engine::Value&) { ++attempts; });
    enter("DataCenter = {hideMainScene = true}");
    waitFor([&] { return !events.empty(); });
    Scene3DManager::instance().OpenSceneBySceneId(
        1, [](std::int32_t) {}, true, 0);
    waitFor([&] { return box != nullptr; });
    EXPECT_EQ(attempts, 2) << "or the town may come while he reads that it can't";
}

TEST_F(WorldTest, theTownStillOpensAfterScriptsHaveClosedAnotherScene) {
    Scene3DManager& scenes = Scene3DManager::instance();
    enter("DataCenter = {}");
    waitFor([&] { return scenes.getSceneBySceneId(1) != nullptr; });  // the town is loading
    scenes.OpenSceneBySceneId(
        2, [](std::int32_t) {}, true, 0);
    scenes.destorySceneBySceneId(0);
    waitFor([&] { return !events.empty(); });
    EXPECT_EQ(scenes.curShowSceneId(), 1);
}

TEST_F(WorldTest, theLoadingScreenClosesWhenScriptsReportThatTheirSceneIsLoaded) {
    store("/maps/2/2.ab", makeTestBundle({{"scene 2", "scene", R"({"objects": [{"name": "scene"}]})"}}));
    Scene3DCreater::MIN_TIME = 0;
    enter(R"(tables.tb_scene[2] = {scene = "scene 2"} DataCenter = {hideMainScene = true})");
    waitFor([&] { return !events.empty(); });
    closed = 0;
    MsgUtil::addEventListener(EventsDefine::SCENE_LOADED, [](const engine::Value&) {
        MsgUtil::callFunc(EventsDefine::SCENE_MAIN_LOADCOMPLETE, 0);
    });
    bool isSceneOpen = false;
    Scene3DManager::instance().OpenSceneBySceneId(
        2, [&](std::int32_t) { isSceneOpen = true; }, true, 0);
    waitFor([&] { return isSceneOpen; });
    EXPECT_EQ(closed, 1);
}

TEST_F(WorldTest, aLogoutShowsTheWorldThatAWindowHasHidden) {
    things.setScenceShowHide(false);
    ContainerUtil::clearAll();  // each logout does this
    world->dispose();
    EXPECT_TRUE(container.isLive());
    EXPECT_TRUE(camera.isLive());
}

TEST_F(WorldTest, enteringTheGameShowsTheWorldThatAWindowHasHidden) {
    world->dispose();
    ContainerUtil::clearAll();  // each logout does this
    things.setScenceShowHide(false);
    world->init();
    EXPECT_TRUE(ContainerUtil::getConainer("Thing")) << "or nobody who comes has his place there";
}

TEST_F(WorldTest, theCameraGlidesOnForAShortTimeAfterADrag) {
    enter("DataCenter = {hideMainScene = true}");
    waitFor([&] { return !events.empty(); });
    Scene3DManager::instance().curShowSceneId(1);
    CameraControl& rig = *CameraControl::Instance();
    rig.SetFollowTarget(engine::Vector3(0));
    const engine::EventListener& finger = engine::EventListener::of(map);
    const auto place = [&] { return rig.transform().position(); };

    move(400, TouchPhase::began);
    finger.dragStart(map);
    for (float x = 400; x > 200; x -= 20) move(x);
    const engine::Vector3 dragged = place();
    EXPECT_NE(dragged, engine::Vector3(0));
    finger.dragEnd(map);
    play(0.5);
    const engine::Vector3 positionDuringGlide = place();
    EXPECT_NE(positionDuringGlide, dragged);
    play(3);
    const engine::Vector3 end = place();
    play(1);
    EXPECT_EQ(place(), end);

    // A view that was stopped during a drag doesn't glide on when the finger lifts.
    finger.dragStart(map);
    for (float x = 200; x < 300; x += 20) move(x);
    GameWorld::removeCamMoveTween();
    runFrame(0.02);
    const engine::Vector3 stopped = place();
    EXPECT_NE(stopped, end);
    finger.dragEnd(map);
    play(0.5);
    EXPECT_EQ(place(), stopped);

    // Even if a frame lasts 30 seconds, the gliding view moves only a little.
    finger.dragStart(map);
    for (float x = 200; x < 400; x += 20) move(x);
    finger.dragEnd(map);
    runFrame(0.02);
    const engine::Vector3 before = place();
    runFrame(30);
    runFrame(0.02);
    EXPECT_LT(glm::distance(place(), before), 1);
    move(400, TouchPhase::ended);
}

TEST_F(WorldTest, theClickAreaOfTheMapGrowsWithTheScreen) {
    engine::Screen& screen = engine::Screen::getInstance();
    screen.resize(1280, 720);
    world->init();
    EXPECT_EQ(map.get<engine::BoxCollider>()->size(), engine::Vector3(1280, 720, 0));
    screen.resize(1768, 2208);
    MsgUtil::callFunc(EventNames::SCREEN_RESIZE);
    EXPECT_EQ(map.get<engine::BoxCollider>()->size(), engine::Vector3(1768, 2208, 0));
}

TEST_F(WorldTest, aClickOnAFighterReachesTheScripts) {
    enter(
        "DataCenter = {hideMainScene = true} clicked = '' function hear(name, id) if name == "
        "'onFightModelClick' "
        "then clicked = clicked .. id .. ' ' end end function who() return clicked end");
    waitFor([&] { return !events.empty(); });
    Scene3DManager::instance().curShowSceneId(1);
    const auto fighter = record(12);
    fighter->isFightData = true;
    addLoadedActor(fighter);
    const engine::Vector3 place = camera.worldToScreen({0, 1, 0});
    Input::getInstance().report(Input::mouse, TouchPhase::moved, {place.x, place.y});
    runFrame(0.02);
    const auto click = [&] { engine::EventListener::of(map).click(map); };
    click();
    click();  // ignored, because it follows the first click too soon
    play(0.3);
    click();
    GlobalVar::isActing = true;
    play(0.3);
    click();
    EXPECT_EQ(call<std::string>("who"), "12 12 ");
}

TEST_F(WorldTest, afterAForcedBlurTheSceneIsBlurredOnlyIfAWindowNeedsIt) {
    store("/volume/blur_profile.ab",
          makeTestBundle({{"blur", "volumeProfile", R"({"effects": [{"kind": "blur"}]})"}}));
    engine::SceneObject& global = engine::SceneObject::make("Global Volume");
    GameWorld::initBlurVolume();
    waitFor([&] { return global.find("BlurVolume"); });
    const auto isBlurred = [&] {
        const auto profile = global.find("BlurVolume")->get<engine::Volume>()->profile;
        return profile->find(engine::VolumeEffect::Kind::blur)->number("enableEffect") == 1;
    };
    enter("DataCenter = {hideMainScene = true}");
    for (const bool wanted : {false, true}) {
        GameWorld::checkBlurEffect(!wanted, false);
        MsgUtil::callFunc(EventNames::SET_GAUSSIAN_BLUR, true);
        EXPECT_TRUE(isBlurred());
        GameWorld::checkBlurEffect(wanted, false);  // happens when a window opens or closes meanwhile
        EXPECT_TRUE(isBlurred());
        MsgUtil::callFunc(EventNames::SET_GAUSSIAN_BLUR, false);
        EXPECT_EQ(isBlurred(), wanted);
    }

    MsgUtil::callFunc(EventNames::SET_GAUSSIAN_BLUR, true);
    GameWorld::checkBlurEffect(false, false);
    world->dispose();
    EXPECT_FALSE(isBlurred()) << "the player has left the game";
}

}  // namespace
}  // namespace client
