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
        storeResource("/abmanifest/MapsDependsInfo.txt",
                      "maps/a.ab=maps/x.ab|maps/y.ab\r\n\r\nmaps/a.ab=maps/z.ab\r\n");
        for (const char* event : {"FIRST_ENTER_GAME", "SCENE_MAIN_INITCOMPLETE"})
            MsgUtil::addEventListener(event,
                                      [this, event](const engine::Value&) { events.push_back(event); });
        MsgUtil::addEventListener(EventsDefine::WIN_SHOW_HIDE, [this](const engine::Value& param) {
            if (param.asShared<WinParam>()->action == WinParam::ACTION_CLOSE) ++closedWindowCount;
        });
    }
    ~WorldTest() override {
        world->dispose();
        MsgUtil::removeAllEventListener();
    }
    void enterGame(const std::string& extraScript) {
        startActorScripts(
            "tables.tb_global_const = {main_ui_scene = {value = 1}, liuhai_phone = {jsonvalue = {'', 'B', "
            "'A|88'}}} "
            "tables.tb_scene[1].canDrag, tables.tb_scene[1].dragSectionH, tables.tb_scene[1].dragSectionV = "
            "1, {-9000, 9000}, {-9000, 9000} " +
            extraScript);
        world->init();
        MsgUtil::callFunc(EventsDefine::CONFIG_LOADED);
    }
    /// Moves the finger to this place on the screen, and runs a frame.
    void moveFinger(float x, TouchPhase phase = TouchPhase::moved) {
        Input::getInstance().reportTouch(Input::mouseFinger, phase, {x, 100});
        runFrame(0.02);
    }

    const std::shared_ptr<GameWorld> world = engine::make<GameWorld>();
    engine::SceneObject& mapClickArea = engine::SceneObject::make("mapClick");
    std::vector<std::string> events;
    int closedWindowCount = 0;  ///< in these tests, only the loading screen closes
};

TEST(SceneDependencies, sceneDependenciesAreReadLineByLine) {
    const auto dependencies = GameWorld::readSceneDependencies("a=x|y\r\n\r\na=z\r\nno sign\r\nb=");
    EXPECT_EQ(dependencies, (GameWorld::SceneDependencies{{"a", {"x", "y"}}, {"b", {""}}}));
    EXPECT_EQ(BezierUtils::CalculateCubicBezierPoint(0.5f, {8, 0, 0}, {4, 0, 0}, {}),
              engine::Vector3(4, 0, 0));
}

TEST_F(WorldTest, enteringTheGameOpensTheMainScene) {
    SDKInfo::PhoneModel = "A";
    enterGame("DataCenter = {}");
    // The main scene has no files here. The player gets into the game anyway.
    waitFor([&] { return !events.empty(); });
    EXPECT_THAT(events, ElementsAre("FIRST_ENTER_GAME"));
    EXPECT_THAT(loggedText, testing::HasSubstr("enterSceneLoaded 111500"));
    EXPECT_EQ(Scene3DManager::instance().dependenciesOf("/maps/a.ab"),
              (std::vector<std::string>{"maps/x.ab", "maps/y.ab"}));
    EXPECT_TRUE(SessionState::isInGame());
    EXPECT_GT(GlobalVar::screenOffset, 0);

    events.clear();
    world->dispose();
    MsgUtil::callFunc(EventsDefine::CONFIG_LOADED);
    runFramesFor(0.2);
    EXPECT_TRUE(events.empty());

    // If the player leaves while the first file of the world loads, no scene opens any more.
    world->init();
    MsgUtil::callFunc(EventsDefine::CONFIG_LOADED);
    world->dispose();
    runFramesFor(0.5);
    EXPECT_EQ(Scene3DManager::instance().curShowSceneId(), 0);
}

TEST_F(WorldTest, thePlayerCanRetryIfTheFirstFileOfTheWorldIsMissing) {
    engine::files::remove(UrlManager::ResourcesRootPath() + "/abmanifest/MapsDependsInfo.txt");
    UrlManager::serverResourcesPath = "http://127.0.0.1:1";  // no server answers there
    std::shared_ptr<TipsData> retryPrompt;
    MsgUtil::addEventListener(EventsDefine::WIN_SHOW_HIDE, [&](const engine::Value& param) {
        if (const auto tips = param.asShared<WinParam>()->data.asShared<TipsData>()) retryPrompt = tips;
    });
    enterGame("DataCenter = {hideMainScene = true}");
    waitFor([&] { return retryPrompt != nullptr; });
    EXPECT_TRUE(events.empty());
    storeResource("/abmanifest/MapsDependsInfo.txt", "");
    retryPrompt->onSubClick(retryPrompt);
    waitFor([&] { return !events.empty(); });
}

TEST_F(WorldTest, theLoadingScreenStaysWhileScriptsOpenAnotherScene) {
    std::function<void()> onGameEntered = [] {};  // what the scripts do when the player enters the game
    MsgUtil::addEventListener(EventsDefine::FIRST_ENTER_GAME, [&](const engine::Value&) { onGameEntered(); });
    enterGame("DataCenter = {hideMainScene = true}");
    waitFor([&] { return !events.empty(); });
    EXPECT_EQ(closedWindowCount, 1) << "the loading screen must close if no scene is loading";

    const auto enterGameAgain = [] {
        // The client's C++ code makes these calls at each entry into the game.
        LoadingScreenData::show(100, 0, "", LoadingScreenData::LOADING_NOR);
        MsgUtil::callFunc(EventsDefine::CONFIG_LOADED);
    };
    const auto showLoadingScreen = [&] {
        luaManager.lua()->runCode("LuaUtil.setValue(104, {maxValue = 100, curValue = 0, tips = ''})", "test");
    };
    onGameEntered = showLoadingScreen;
    enterGameAgain();
    waitFor([&] { return events.size() == 2; });
    EXPECT_EQ(closedWindowCount, 1) << "the loading screen must stay open if the scripts have opened it";

    onGameEntered = [] {};
    enterGameAgain();
    showLoadingScreen();
    waitFor([&] { return events.size() == 3; });
    EXPECT_EQ(closedWindowCount, 1)
        << "the loading screen must stay open if the scripts have opened it early";

    onGameEntered = [] {
        Scene3DManager::instance().OpenSceneBySceneId(
            1, [](std::int32_t) {}, true, 0);
    };
    enterGameAgain();
    waitFor([&] { return events.size() == 4; });
    EXPECT_EQ(closedWindowCount, 1)
        << "the loading screen must stay open while the scripts' scene is loading";
}

TEST_F(WorldTest, theTownIsLoadedLaterIfScriptsOpenAnotherSceneFirst) {
    for (const std::string id : {"1", "2"})
        storeResource("/maps/" + id + "/" + id + ".ab",
                      makeTestBundle({{"scene " + id, "scene", R"({"objects": [{"name": "scene"}]})"}}));
    Scene3DCreater::MIN_TIME = 0;
    Scene3DManager& scenes = Scene3DManager::instance();
    bool isSceneOpen = false;
    // Opens a scene, as the scripts do.
    const auto openSceneFromScript = [&](std::int32_t id, bool showsProgress = true) {
        isSceneOpen = false;
        closedWindowCount = 0;
        scenes.OpenSceneBySceneId(
            id, [&](std::int32_t) { isSceneOpen = true; }, showsProgress, 0);
    };
    const auto returnToTown = [&] {
        waitFor([&] { return isSceneOpen && !events.empty(); });
        EXPECT_EQ(scenes.curShowSceneId(), 2);
        GlobalVar::mainSceneID = 1;
        openSceneFromScript(1);
        waitFor([&] { return isSceneOpen; });
        EXPECT_TRUE(things.getThingById(101)) << "the buildings of the town are missing";
        world->dispose();
        events.clear();
        world->init();
    };
    enterGame(R"(tables.tb_scene[1].scene, tables.tb_scene[2] = "scene 1", {scene = "scene 2"}
             tables.tb_scene[1].structureIds, tables.tb_structure = {101}, {[101] = {unOpenShow = 1}}
             DataCenter = {})");
    waitFor([&] { return scenes.getSceneBySceneId(1) != nullptr; });  // the town is loading
    openSceneFromScript(2, false);
    waitFor([&] { return !events.empty(); });
    EXPECT_EQ(closedWindowCount, 1) << "the town's loading screen must close if another scene is shown";
    returnToTown();

    MsgUtil::callFunc(EventsDefine::CONFIG_LOADED);
    waitFor([&] { return scenes.getSceneBySceneId(1) != nullptr; });
    openSceneFromScript(2, false);
    luaManager.lua()->runCode("LuaUtil.setValue(104, {maxValue = 100, curValue = 0, tips = ''})", "test");
    waitFor([&] { return !events.empty(); });
    EXPECT_EQ(closedWindowCount, 0) << "only the scripts may close the loading screen that they have opened";
    returnToTown();

    luaManager.lua()->runCode("DataCenter.hideMainScene = true", "test");
    MsgUtil::callFunc(EventsDefine::CONFIG_LOADED);
    waitFor([&] { return !events.empty(); });
    GlobalVar::mainSceneID = 2;  // scripts can choose another main scene
    openSceneFromScript(2);
    returnToTown();
    luaManager.lua()->runCode("DataCenter.hideMainScene = false", "test");
    MsgUtil::addEventListener(EventsDefine::FIRST_ENTER_GAME,
                              [&](const engine::Value&) { openSceneFromScript(2); });
    MsgUtil::callFunc(EventsDefine::CONFIG_LOADED);
    waitFor([&] { return isSceneOpen && !events.empty(); });
    EXPECT_EQ(closedWindowCount, 0)
        << "the loading screen must stay open while the scripts' scene is loading";
    returnToTown();
}

TEST_F(WorldTest, thePlayerIsAskedToRetryIfHisTownCannotBeLoaded) {
    std::shared_ptr<TipsData> retryPrompt;
    MsgUtil::addEventListener(EventsDefine::WIN_SHOW_HIDE, [&](const engine::Value& param) {
        if (const auto tips = param.asShared<WinParam>()->data.asShared<TipsData>()) retryPrompt = tips;
    });
    int loadAttempts = 0;
    MsgUtil::addEventListener(EventsDefine::SCENE_LOADED, [&](const engine::Value&) { ++loadAttempts; });
    enterGame("DataCenter = {hideMainScene = true}");
    waitFor([&] { return !events.empty(); });
    Scene3DManager::instance().OpenSceneBySceneId(
        1, [](std::int32_t) {}, true, 0);
    waitFor([&] { return retryPrompt != nullptr; });
    EXPECT_EQ(loadAttempts, 2) << "the prompt must not open before the second attempt has failed";
}

TEST_F(WorldTest, theTownStillOpensAfterScriptsHaveClosedAnotherScene) {
    Scene3DManager& scenes = Scene3DManager::instance();
    enterGame("DataCenter = {}");
    waitFor([&] { return scenes.getSceneBySceneId(1) != nullptr; });  // the town is loading
    scenes.OpenSceneBySceneId(
        2, [](std::int32_t) {}, true, 0);
    scenes.destorySceneBySceneId(0);
    waitFor([&] { return !events.empty(); });
    EXPECT_EQ(scenes.curShowSceneId(), 1);
}

TEST_F(WorldTest, theLoadingScreenClosesWhenScriptsReportThatTheirSceneIsLoaded) {
    storeResource("/maps/2/2.ab",
                  makeTestBundle({{"scene 2", "scene", R"({"objects": [{"name": "scene"}]})"}}));
    Scene3DCreater::MIN_TIME = 0;
    enterGame(R"(tables.tb_scene[2] = {scene = "scene 2"} DataCenter = {hideMainScene = true})");
    waitFor([&] { return !events.empty(); });
    closedWindowCount = 0;
    MsgUtil::addEventListener(EventsDefine::SCENE_LOADED, [](const engine::Value&) {
        MsgUtil::callFunc(EventsDefine::SCENE_MAIN_LOADCOMPLETE, 0);
    });
    bool isSceneOpen = false;
    Scene3DManager::instance().OpenSceneBySceneId(
        2, [&](std::int32_t) { isSceneOpen = true; }, true, 0);
    waitFor([&] { return isSceneOpen; });
    EXPECT_EQ(closedWindowCount, 1);
}

TEST_F(WorldTest, aLogoutShowsTheWorldThatAWindowHasHidden) {
    things.setScenceShowHide(false);
    ContainerUtil::clearAll();  // each logout does this
    world->dispose();
    EXPECT_TRUE(thingContainer.isLive());
    EXPECT_TRUE(camera.isLive());
}

TEST_F(WorldTest, enteringTheGameShowsTheWorldThatAWindowHasHidden) {
    world->dispose();
    ContainerUtil::clearAll();  // each logout does this
    things.setScenceShowHide(false);
    world->init();
    EXPECT_TRUE(ContainerUtil::getConainer("Thing")) << "the container for the actors is missing";
}

TEST_F(WorldTest, theCameraGlidesOnForAShortTimeAfterADrag) {
    enterGame("DataCenter = {hideMainScene = true}");
    waitFor([&] { return !events.empty(); });
    Scene3DManager::instance().curShowSceneId(1);
    CameraControl& rig = *CameraControl::Instance();
    rig.SetFollowTarget(engine::Vector3(0));
    const engine::EventListener& mapListener = engine::EventListener::of(mapClickArea);
    const auto cameraPosition = [&] { return rig.transform().position(); };

    moveFinger(400, TouchPhase::began);
    mapListener.dragStart(mapClickArea);
    for (float x = 400; x > 200; x -= 20) moveFinger(x);
    const engine::Vector3 positionAfterDrag = cameraPosition();
    EXPECT_NE(positionAfterDrag, engine::Vector3(0));
    mapListener.dragEnd(mapClickArea);
    runFramesFor(0.5);
    const engine::Vector3 positionDuringGlide = cameraPosition();
    EXPECT_NE(positionDuringGlide, positionAfterDrag);
    runFramesFor(3);
    const engine::Vector3 finalPosition = cameraPosition();
    runFramesFor(1);
    EXPECT_EQ(cameraPosition(), finalPosition);

    // A view that was stopped during a drag doesn't glide on when the finger lifts.
    mapListener.dragStart(mapClickArea);
    for (float x = 200; x < 300; x += 20) moveFinger(x);
    GameWorld::removeCamMoveTween();
    runFrame(0.02);
    const engine::Vector3 stoppedPosition = cameraPosition();
    EXPECT_NE(stoppedPosition, finalPosition);
    mapListener.dragEnd(mapClickArea);
    runFramesFor(0.5);
    EXPECT_EQ(cameraPosition(), stoppedPosition);

    // Even if a frame lasts 30 seconds, the gliding view moves only a little.
    mapListener.dragStart(mapClickArea);
    for (float x = 200; x < 400; x += 20) moveFinger(x);
    mapListener.dragEnd(mapClickArea);
    runFrame(0.02);
    const engine::Vector3 positionBeforeLongFrame = cameraPosition();
    runFrame(30);
    runFrame(0.02);
    EXPECT_LT(glm::distance(cameraPosition(), positionBeforeLongFrame), 1);
    moveFinger(400, TouchPhase::ended);
}

TEST_F(WorldTest, theClickAreaOfTheMapGrowsWithTheScreen) {
    engine::Screen& screen = engine::Screen::getInstance();
    screen.resize(1280, 720);
    world->init();
    EXPECT_EQ(mapClickArea.get<engine::BoxCollider>()->size(), engine::Vector3(1280, 720, 0));
    screen.resize(1768, 2208);
    MsgUtil::callFunc(EventNames::SCREEN_RESIZE);
    EXPECT_EQ(mapClickArea.get<engine::BoxCollider>()->size(), engine::Vector3(1768, 2208, 0));
}

TEST_F(WorldTest, aClickOnAFighterReachesTheScripts) {
    enterGame(
        "DataCenter = {hideMainScene = true} clicked = '' function hear(name, id) if name == "
        "'onFightModelClick' "
        "then clicked = clicked .. id .. ' ' end end function who() return clicked end");
    waitFor([&] { return !events.empty(); });
    Scene3DManager::instance().curShowSceneId(1);
    const auto fighterRecord = makeRecord(12);
    fighterRecord->isFightData = true;
    addLoadedActor(fighterRecord);
    const engine::Vector3 screenPosition = camera.worldToScreen({0, 1, 0});
    Input::getInstance().reportTouch(Input::mouseFinger, TouchPhase::moved,
                                     {screenPosition.x, screenPosition.y});
    runFrame(0.02);
    const auto click = [&] { engine::EventListener::of(mapClickArea).click(mapClickArea); };
    click();
    click();  // ignored, because it follows the first click too soon
    runFramesFor(0.3);
    click();
    GlobalVar::isActing = true;
    runFramesFor(0.3);
    click();
    EXPECT_EQ(call<std::string>("who"), "12 12 ");
}

TEST_F(WorldTest, afterAForcedBlurTheSceneIsBlurredOnlyIfAWindowNeedsIt) {
    storeResource("/volume/blur_profile.ab",
                  makeTestBundle({{"blur", "volumeProfile", R"({"effects": [{"kind": "blur"}]})"}}));
    engine::SceneObject& globalVolume = engine::SceneObject::make("Global Volume");
    GameWorld::initBlurVolume();
    waitFor([&] { return globalVolume.find("BlurVolume"); });
    const auto isBlurred = [&] {
        const auto profile = globalVolume.find("BlurVolume")->get<engine::Volume>()->profile;
        return profile->find(engine::VolumeEffect::Kind::blur)->number("enableEffect") == 1;
    };
    enterGame("DataCenter = {hideMainScene = true}");
    for (const bool isBlurWanted : {false, true}) {
        GameWorld::checkBlurEffect(!isBlurWanted, false);
        MsgUtil::callFunc(EventNames::SET_GAUSSIAN_BLUR, true);
        EXPECT_TRUE(isBlurred());
        GameWorld::checkBlurEffect(isBlurWanted, false);  // happens when a window opens or closes meanwhile
        EXPECT_TRUE(isBlurred());
        MsgUtil::callFunc(EventNames::SET_GAUSSIAN_BLUR, false);
        EXPECT_EQ(isBlurred(), isBlurWanted);
    }

    MsgUtil::callFunc(EventNames::SET_GAUSSIAN_BLUR, true);
    GameWorld::checkBlurEffect(false, false);
    world->dispose();
    EXPECT_FALSE(isBlurred()) << "the scene is still blurred after the player has left the game";
}

}  // namespace
}  // namespace client
