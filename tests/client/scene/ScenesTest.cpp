#include "client/GameClasses.h"
#include "client/camera/CameraControl.h"
#include "client/core/EventsDefine.h"
#include "client/core/GlobalVar.h"
#include "client/core/MsgUtil.h"
#include "client/fight/FightPlayManager.h"
#include "client/resource/loader/PreLoadManager.h"
#include "client/scene/Scene3DManager.h"
#include "client/scene/light/LightingMapInfoData.h"
#include "client/scene/light/LightingMapManager.h"
#include "client/scene/light/PrefabLightmapData.h"
#include "client/scene/light/XELightFogManager.h"
#include "client/ui/windows/LoadingScreenData.h"
#include "client/ui/windows/WinParam.h"
#include "engine/animation/Animator.h"
#include "engine/assets/SceneLoading.h"
#include "engine/render/Camera.h"
#include "engine/render/MeshRenderer.h"
#include "engine/render/ShaderValues.h"
#include "engine/render/light/Light.h"
#include "engine/render/light/Lightmaps.h"
#include "engine/render/light/Surroundings.h"
#include "engine/render/volume/Volume.h"
#include "tests/client/config/TableScripts.h"
#include "tests/client/lua/ScriptsTest.h"
#include "tests/client/resource/MakeTestBundle.h"

#include <fmt/format.h>
#include <fmt/ranges.h>

#include <algorithm>
#include <chrono>
#include <string>
#include <thread>
#include <vector>

namespace client {
namespace {

using testing::AllOf;
using testing::Contains;
using testing::Each;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

/// Scenes 1 to 3 have their own bundles. Scene 4 uses the bundle of scene 1, like a fight at the same place.
/// The bundle of scene 5 is missing. Scene 6 needs another bundle, which is missing. The content of scene 7
/// is damaged, and scene 8 has no row in "tb_scene".
class ScenesTest : public ScriptsTest {
protected:
    ScenesTest() {
        UrlManager::serverResourcesPath = "http://127.0.0.1:1";  // no server answers there
        // The clock may advance faster than files load, so the loader needs a very long time limit.
        LoadRequest::TIME_OUT = 1e9f;
        Scene3DCreater::MIN_TIME = 0;
        startScripts(std::string(tableReadingScript) + R"(
            tables.tb_scene = {}
            for id = 1, 7 do
                tables.tb_scene[id] = {scene = "scene " .. id, enviroment_color = {id, 0, 0}, sceneYRot = 90}
            end
            tables.tb_scene[4].scene, tables.tb_scene[4].resRoot, tables.tb_scene[4].src_name = "scene 1", "1", "1"
            heard = ""
            function open(id, showProgress)
                Scene3DManager.instance:OpenSceneBySceneId(id, hall, hall.onReady, showProgress)
            end
            hall = {name = "hall "}
            function hall:onReady(id, failure) heard = heard .. self.name .. id .. ":" .. failure .. " " end
        )");
        for (const int id : {1, 2, 3, 6}) storeScene(id, R"({"objects": [{"name": "scene"}]})");
        storeScene(7, "[");
        scenes.sceneDependsDic["maps/6/6.ab"] = {"maps/stones.ab"};
    }
    ~ScenesTest() override { scenes.destoryAllScene(); }

    static std::string bundlePath(int id) { return fmt::format("/maps/{0}/{0}.ab", id); }
    static void storeScene(int id, const std::string& content) {
        storeResource(bundlePath(id), makeTestBundle({{fmt::format("scene {}", id), "scene", content}}));
    }
    void openScene(int id) {
        scenes.OpenSceneBySceneId(
            id,
            [this, id](std::int32_t errorId) { notifications.push_back(fmt::format("{}:{}", id, errorId)); },
            false, 0);
    }
    void waitForCallbacks(std::size_t count) {
        waitFor([&] { return notifications.size() >= count; });
    }
    template <class Condition>
    void waitFor(Condition condition) {
        while (!condition()) {
            runFrame(0.001);
            std::this_thread::yield();
        }
    }
    /// Waits until no scene is loading.
    void waitForLoadingEnd() {
        const auto isNoSceneLoading = [this] {
            for (int id = 1; id <= 8; ++id) {
                const auto scene = scenes.getSceneBySceneId(id);
                if (scene && scene->isMapLoading() == 1) return false;
            }
            return true;
        };
        waitFor(isNoSceneLoading);
        for (int i = 0; i < 5; ++i) runFrame(0.001);
    }
    /// Returns the names of the loaded scenes, without the first scene, which always exists.
    static std::vector<std::string> loadedSceneNames() {
        std::vector<std::string> names;
        for (const engine::Scene& scene : engine::Scenes::getInstance().loaded())
            names.push_back(scene.name());
        names.erase(names.begin());
        return names;
    }
    /// In these tests, the red value of a scene's ambient light is the id of the scene.
    static int sceneIdFromAmbientLight() {
        return static_cast<int>(engine::Surroundings::current().ambient.r * 255 + 0.5f);
    }

    Scene3DManager& scenes = Scene3DManager::instance();
};

TEST_F(ScenesTest, returningToThePreviousSceneLoadsNoFiles) {
    openScene(1);
    EXPECT_EQ(scenes.curShowSceneId(), 1);
    waitForCallbacks(1);
    EXPECT_THAT(loadedSceneNames(), ElementsAre("scene 1"));
    const auto firstScene = scenes.curShowScene();
    ASSERT_TRUE(firstScene->sceneRoot());
    EXPECT_NEAR(firstScene->sceneRoot()->transform().euler().y, 90, 0.01);
    EXPECT_EQ(sceneIdFromAmbientLight(), 1);

    openScene(2);
    waitForCallbacks(2);
    EXPECT_THAT(loadedSceneNames(), ElementsAre("scene 2"));
    EXPECT_EQ(sceneIdFromAmbientLight(), 2);
    EXPECT_FALSE(firstScene->sceneRoot());

    engine::files::remove(UrlManager::ResourcesRootPath() + bundlePath(1));
    openScene(1);
    waitForCallbacks(3);
    EXPECT_THAT(loadedSceneNames(), ElementsAre("scene 1"));
    EXPECT_EQ(sceneIdFromAmbientLight(), 1);
    EXPECT_EQ(scenes.curShowScene(), firstScene);
    EXPECT_THAT(notifications, ElementsAre("1:0", "2:0", "1:0"));
}

TEST_F(ScenesTest, aPreloadedSceneCanBeOpened) {
    PreLoadManager::getInstance().preLoadScene(1);
    waitFor([&] { return loader.hasResource(bundlePath(1)); });
    openScene(1);
    waitForCallbacks(1);
    EXPECT_THAT(notifications, ElementsAre("1:0"));
}

TEST_F(ScenesTest, onlyTheLastOpenedSceneStaysLoadedAndAllCallersAreNotified) {
    const std::vector<std::vector<int>> sceneSequences{
        {1, 2},    {1, 2, 1}, {1, 2, 3, 1}, {1, 2, 1, 2}, {1, 4},    {1, 4, 1},    {1, 4, 2, 4},
        {2, 5, 2}, {5, 1},    {1, 5},       {6, 1, 6},    {1, 8, 2}, {1, 1, 2, 2}, {1, 2, 8}};
    for (const int framesBetweenCalls : {0, 1, 2, 4, 8, 20, 60}) {
        for (const std::vector<int>& sceneIds : sceneSequences) {
            SCOPED_TRACE(fmt::format("scenes {}, opened {} frames apart", fmt::join(sceneIds, ", "),
                                     framesBetweenCalls));
            std::vector<std::string> expectedNotifications;
            notifications.clear();
            for (const int id : sceneIds) {
                openScene(id);
                expectedNotifications.push_back(
                    fmt::format("{}:{}", id, id < 5 ? 0 : Scene3DCreater::LOAD_FAILED));
                for (int i = 0; i < framesBetweenCalls; ++i) runFrame(0.001);
            }
            waitForCallbacks(sceneIds.size());
            waitForLoadingEnd();
            EXPECT_THAT(notifications, testing::UnorderedElementsAreArray(expectedNotifications));
            const int lastSceneId = sceneIds.back();
            EXPECT_EQ(scenes.curShowSceneId(), lastSceneId);
            if (lastSceneId < 5) {
                EXPECT_THAT(loadedSceneNames(),
                            ElementsAre(fmt::format("scene {}", lastSceneId == 4 ? 1 : lastSceneId)));
                EXPECT_EQ(sceneIdFromAmbientLight(), lastSceneId);
                EXPECT_TRUE(scenes.curShowScene()->sceneRoot());
            } else if (lastSceneId < 8) {
                EXPECT_THAT(loadedSceneNames(), IsEmpty());
            }
            scenes.destoryAllScene();
            waitForLoadingEnd();
            EXPECT_THAT(loadedSceneNames(), IsEmpty());
        }
    }
}

TEST_F(ScenesTest, allSpotLightsExceptTheNearestCanBeHidden) {
    openScene(1);
    waitForCallbacks(1);
    std::vector<engine::SceneObject*> lamps;
    for (const float x : {0.0f, 10.0f, 20.0f}) {
        engine::SceneObject& lamp = engine::SceneObject::make("lamp", scenes.curShowScene()->sceneRoot());
        lamp.transform().position({x, 0, 0});
        lamp.add<engine::Light>().type = engine::Light::Type::spot;
        lamps.push_back(&lamp);
    }
    for (const std::size_t nearestLamp : {1, 2, 0}) {
        scenes.curShowScene()->hideOtherSpotLight({static_cast<float>(nearestLamp) * 10 + 3, 0, 0});
        for (std::size_t i = 0; i < lamps.size(); ++i)
            EXPECT_EQ(lamps[i]->shown(), i == nearestLamp) << nearestLamp;
    }
}

TEST_F(ScenesTest, aListenerMayReopenASceneThatWasJustDestroyed) {
    openScene(1);
    waitForCallbacks(1);
    MsgUtil::addEventListener(EventsDefine::SCENE_LOADED, [this](const engine::Value& id) {
        if (id.asInt32() == 0) openScene(1);
    });
    scenes.destorySceneBySceneId(0);
    waitForCallbacks(2);
    EXPECT_THAT(loadedSceneNames(), ElementsAre("scene 1"));
    MsgUtil::removeAllEventListener();
}

TEST_F(ScenesTest, aSceneThatFailedToLoadCanBeOpenedAgain) {
    for (const int id : {5, 6, 7}) {
        notifications.clear();
        openScene(id);
        waitForCallbacks(1);
        EXPECT_THAT(notifications, ElementsAre(fmt::format("{}:111500", id)));
        openScene(id);
        waitForCallbacks(2);
        EXPECT_THAT(notifications, Each(fmt::format("{}:111500", id)));

        storeScene(id, R"({"objects": [{"name": "scene"}]})");
        if (id == 6) storeResource("/maps/stones.ab", makeTestBundle({}));
        openScene(id);
        waitForCallbacks(3);
        EXPECT_EQ(notifications.back(), fmt::format("{}:0", id));
        EXPECT_THAT(loadedSceneNames(), ElementsAre(fmt::format("scene {}", id)));
    }
}

TEST_F(ScenesTest, scriptsAreNotifiedWhenTheirSceneFailsOrIsShown) {
    const auto scriptCallbacks = [&] { return luaManager.getTable("_G").get<std::string>("heard"); };
    const auto run = [&](const char* script) { luaManager.lua()->runCode(script, "test"); };
    run("open(5, false) open(5, false)");  // both calls pass the same function, which is called back once
    waitFor([&] { return scriptCallbacks() == "hall 5:111500 "; });
    run("heard = '' open(2, false)");
    waitFor([&] { return scriptCallbacks() == "hall 2:0 "; });
    run("open(2, false)");  // calls back at once, because scene 2 is visible already
    EXPECT_EQ(scriptCallbacks(), "hall 2:0 hall 2:0 ");
    run("heard = '' open(1, false)");
    waitFor([&] { return scriptCallbacks() == "hall 1:0 "; });
    openScene(2);  // C++ code opens the scene, as for a fight
    waitFor([&] { return scriptCallbacks() == "hall 1:0 hall 2:0 "; });
    run(R"(
        local scenes = Scene3DManager.instance
        assert(scenes.curShowSceneId == 2 and not scenes.isInMainScene and not scenes.isLoadSceneAsync)
        scenes:showHideSceneContent(false)
        assert(scenes:findPath(2, Vector3(0), Vector3(1)) == nil)
        assert(LuaUtil.findPath(Vector3(0), Vector3(1), 2) == nil)
        local imp = ThingData()
        imp.scene_id = 2
        assert(imp.sceneCreater)
        assert(scenes.sceneDependsDic:get("maps/6/6.ab")[0] == "maps/stones.ab")
    )");
    EXPECT_FALSE(scenes.curShowScene()->sceneRoot()->shown());
    run("Scene3DManager.instance:checkSceneShowOrHide(2, false)");
    EXPECT_EQ(scenes.curShowSceneId(), 0);
    waitForLoadingEnd();
    EXPECT_THAT(loadedSceneNames(), IsEmpty());
}

TEST_F(ScenesTest, aSceneThatIsDestroyedWhileLoadingNeverAppears) {
    for (const int framesBeforeDestruction : {0, 1, 3, 6, 10, 30}) {
        openScene(1);
        for (int i = 0; i < framesBeforeDestruction; ++i) runFrame(0.001);
        scenes.destorySceneBySceneId(1);
        for (int i = 0; i < 100; ++i) runFrame(0.001);
        EXPECT_THAT(loadedSceneNames(), IsEmpty()) << framesBeforeDestruction;
        EXPECT_FALSE(scenes.isLoadSceneAsync);
    }
    notifications.clear();
    openScene(1);
    waitForCallbacks(1);
    MsgUtil::addEventListener(EventsDefine::SCENE_LOADED, [this](const engine::Value& id) {
        if (id.asInt32() == 2) scenes.destorySceneBySceneId(1);
    });
    openScene(2);
    waitForCallbacks(2);
    EXPECT_THAT(loadedSceneNames(), ElementsAre("scene 2"));

    MsgUtil::addEventListener(EventsDefine::SCENE_LOADED, [this](const engine::Value& id) {
        if (id.asInt32() == 3) scenes.destoryAllScene();
    });
    openScene(3);
    waitFor([&] { return scenes.curShowSceneId() == 0; });
    waitForLoadingEnd();
    EXPECT_THAT(loadedSceneNames(), IsEmpty());
    EXPECT_EQ(notifications.size(), 2u);
}

TEST_F(ScenesTest, sceneIdZeroReturnsToTheLastSceneBeforeTheFight) {
    openScene(0);
    EXPECT_EQ(scenes.curShowSceneId(), 10104) << "without a previous scene, id 0 must open the town";
    openScene(1);
    scenes.OpenSceneBySceneId(2, {}, false, 77);
    waitForLoadingEnd();
    EXPECT_THAT(loadedSceneNames(), ElementsAre("scene 2"));
    openScene(0);
    EXPECT_EQ(scenes.curShowSceneId(), 1);
}

TEST_F(ScenesTest, theLoadingScreenStaysVisibleForAMinimumTime) {
    Scene3DCreater::MIN_TIME = 1;
    std::vector<std::int64_t> progressValues;
    MsgUtil::addEventListener(EventsDefine::WIN_SHOW_HIDE, [&](const engine::Value& value) {
        progressValues.push_back(value.asShared<WinParam>()->data.asShared<LoadingScreenData>()->curValue);
    });
    const double startTime = clock.realSeconds();
    const auto openSceneWithLoadingScreen = [&](int id) {
        scenes.OpenSceneBySceneId(
            id, [&](std::int32_t) { notifications.emplace_back("ready"); }, true, 0);
        const std::size_t previousCallbackCount = notifications.size();
        // The clock hardly moves while files load. So it doesn't matter how slow the machine is.
        const auto isWaitingForMinimumDisplayTime = [&] {
            return scenes.curShowScene()->loadState() == Scene3DCreater::loadingScene &&
                   !scenes.isLoadSceneAsync;
        };
        while (notifications.size() == previousCallbackCount) {
            if (!isWaitingForMinimumDisplayTime()) std::this_thread::sleep_for(std::chrono::milliseconds(1));
            runFrame(isWaitingForMinimumDisplayTime() ? 0.01 : 0.0001);
        }
    };
    openSceneWithLoadingScreen(1);
    EXPECT_GE(clock.realSeconds() - startTime, 1);
    EXPECT_EQ(progressValues.front(), 5);
    EXPECT_EQ(progressValues.back(), 98);
    EXPECT_TRUE(std::ranges::is_sorted(progressValues));
    EXPECT_THAT(progressValues, AllOf(Contains(48), Contains(97)));
    openSceneWithLoadingScreen(2);
    progressValues.clear();
    openSceneWithLoadingScreen(1);
    EXPECT_THAT(progressValues, IsEmpty());
}

TEST_F(ScenesTest, filesAreReleasedAfterManySceneChanges) {
    std::string resourceReports[2];
    for (std::string& report : resourceReports) {
        for (int round = 0; round < 20; ++round) {
            for (const int id : {1, 2, 4, 3, 5}) {
                const std::size_t previousCallbackCount = notifications.size();
                openScene(id);
                if (round % 2 == 0) waitForCallbacks(previousCallbackCount + 1);
            }
            waitForLoadingEnd();
        }
        openScene(1);
        waitForLoadingEnd();
        loggedText.clear();
        loader.showResList();
        engine::log::deliverPendingLines();
        report = loggedText;
    }
    EXPECT_THAT(resourceReports[0], HasSubstr(bundlePath(2) + "   1\n"));
    EXPECT_EQ(resourceReports[0], resourceReports[1]);
    scenes.destoryAllScene();
    waitForLoadingEnd();
    loggedText.clear();
    loader.showResList();
    engine::log::deliverPendingLines();
    EXPECT_THAT(loggedText, Not(HasSubstr("/maps/")));
}

TEST_F(ScenesTest, theMainSceneOpensWithOrWithoutItsDoorAnimations) {
    GlobalVar::mainSceneID = 1;
    storeScene(1, R"({"objects": [{"name": "scene", "children": [
        {"name": "men", "components": [{"class": "Animator"}]}]}]})");
    openScene(1);
    waitForCallbacks(1);
    scenes.destorySceneBySceneId(1);
    EXPECT_EQ(scenes.curShowSceneId(), 0);
    EXPECT_TRUE(scenes.getSceneBySceneId(1));

    storeResource("/model/uiroom/door_animator.ab",
                  makeTestBundle({{"door", "controller", R"({"layers": [{"states": {"shut": {}}}]})"}}));
    openScene(2);
    waitForCallbacks(2);
    openScene(1);
    waitForCallbacks(3);
    EXPECT_THAT(notifications, ElementsAre("1:0", "2:0", "1:0"));
    const auto door = engine::Scenes::getInstance().find("men")->get<engine::Animator>();
    ASSERT_TRUE(door->controller());
    EXPECT_EQ(door->controller()->name(), "door");
}

TEST_F(ScenesTest, theMainSceneIsNeverVisibleTogetherWithAnotherScene) {
    GlobalVar::mainSceneID = 2;
    openScene(1);
    waitForCallbacks(1);
    openScene(2);
    waitFor([&] {
        int visibleScenes = 0;
        for (const engine::Scene& loadedScene : engine::Scenes::getInstance().loaded())
            for (const engine::SceneObject& rootObject : loadedScene.roots())
                visibleScenes += rootObject.name() == "scene" && rootObject.shown();
        EXPECT_LE(visibleScenes, 1);
        return notifications.size() == 2;
    });
}

TEST_F(ScenesTest, leavingTheMainSceneResetsTheCurrentRoom) {
    GlobalVar::mainSceneID = 1;
    engine::SceneObject::make("camRoot");
    CameraControl& rig = *CameraControl::Instance();
    const auto openMainSceneInRoom = [&] {
        const std::size_t previousCallbackCount = notifications.size();
        openScene(1);
        waitForCallbacks(previousCallbackCount + 1);
        rig.curRoomId = 3;
    };
    openMainSceneInRoom();
    openScene(2);
    waitForCallbacks(2);
    EXPECT_EQ(rig.curRoomId, 0);
    openMainSceneInRoom();
    scenes.destoryAllScene();  // happens at a logout
    EXPECT_EQ(rig.curRoomId, 0);
}

TEST_F(ScenesTest, theCameraShowsASceneThatOpensDuringARoomChange) {
    GlobalVar::mainSceneID = 1;
    auto& camRoot = engine::SceneObject::make("camRoot");
    const auto& camera = engine::SceneObject::make("Main Camera", camRoot).add<engine::Camera>();
    luaManager.lua()->runCode(R"(
        for id, place in ipairs {{0, 0, 0}, {200, 0, 0}, {300, 0, 0}} do tables.tb_scene[id].defaultLookPos = place end
        tables.tb_scene[2].isOrthographic = 1)",
                              "test");
    const auto openSceneDuringRoomChange = [&](int currentSceneId, int nextSceneId) {
        for (const int id : {currentSceneId, nextSceneId}) {
            const std::size_t previousCallbackCount = notifications.size();
            openScene(id);
            waitForCallbacks(previousCallbackCount + 1);
            if (id == currentSceneId) CameraControl::Instance()->curRoomId = 3;
        }
        runFrame(0.01);
    };
    openSceneDuringRoomChange(2, 1);
    EXPECT_FALSE(camera.isOrthographic);
    CameraControl::Instance()->exitMainUIScene();
    openSceneDuringRoomChange(2, 3);
    EXPECT_EQ(camRoot.transform().position(), engine::Vector3(3, 0, 0))
        << "the camera doesn't show the new scene";
}

TEST_F(ScenesTest, eachSceneAppliesItsVolumeProfileIfItExists) {
    const auto& volume = engine::SceneObject::make("Global Volume").add<engine::Volume>();
    luaManager.lua()->runCode(R"(
        tables.tb_scene[2].post_volume, tables.tb_scene[2].volume_profile = 1, "/volume/dusk"
        tables.tb_scene[3].post_volume = 1)",
                              "test");
    const auto storeVolumeProfile = [](const char* path, const char* name) {
        storeResource(path, makeTestBundle({{name, "volumeProfile", R"({"effects": []})"}}));
    };
    const auto openSceneAndWait = [this](int id) {
        const std::size_t previousCallbackCount = notifications.size();
        openScene(id);
        waitForCallbacks(previousCallbackCount + 1);
        EXPECT_EQ(notifications.back(), fmt::format("{}:0", id));
    };
    storeVolumeProfile("/volume/dusk.ab", "dusk");
    openSceneAndWait(2);
    ASSERT_TRUE(volume.profile);
    EXPECT_EQ(volume.profile->name(), "dusk");
    openSceneAndWait(3);  // needs the default volume profile, which doesn't exist
    EXPECT_TRUE(volume.enabled());
    openSceneAndWait(1);  // has no volume profile
    EXPECT_FALSE(volume.profile);
    EXPECT_FALSE(volume.enabled());
    openSceneAndWait(2);
    EXPECT_TRUE(volume.enabled());
    EXPECT_TRUE(volume.profile);
    luaManager.lua()->runCode("assert(Scene3DManager.instance.curGlobalVolume == '/volume/dusk.ab')", "test");
}

TEST_F(ScenesTest, scriptsCanSwitchTheReflectingFloorOff) {
    const auto setReflections = [](const char* luaBoolean) {
        LuaManager::getInstance().lua()->runCode(fmt::format("DeviceQuality.SetSSPREnable({})", luaBoolean),
                                                 "test");
    };
    setReflections("true");  // does nothing without a scene
    storeScene(1, R"({"objects": [{"name": "scene", "children": [{"name": "fs_jb"}]}]})");
    openScene(1);
    waitForCallbacks(1);
    const auto floor = scenes.curShowScene()->sceneRoot()->find("fs_jb");
    ASSERT_TRUE(floor && floor->shown());
    setReflections("false");
    EXPECT_FALSE(floor->shown());
    setReflections("true");
    EXPECT_TRUE(floor->shown());
}

TEST_F(ScenesTest, theFogOfTheNextSceneStaysWhenThePreviousSceneIsDestroyed) {
    namespace shaderGlobals = engine::shaderGlobals;
    const auto fogEnd = [] { return std::get<float>(*shaderGlobals::find("_XEDepthFogEnd")); };
    auto& previousFog = engine::SceneObject::make("last").add<XELightFogManager>();
    previousFog.m_isCustomCharactorLight = previousFog.m_isUseCustomShadowmap = true;
    previousFog.m_charactorLight = engine::SceneObject::make("lamp").add<engine::Light>();
    previousFog.SetLight();
    auto& nextFog = engine::SceneObject::make("next").add<XELightFogManager>();
    nextFog.m_depthFogEnd = 60;
    nextFog.SetGlobalFog();
    engine::SceneObject::make("one that is called off").add<XELightFogManager>().object().destroyNow();
    EXPECT_EQ(fogEnd(), 60);
    runFrame(0.01);
    previousFog.object().destroyNow();
    EXPECT_FALSE(shaderGlobals::keyword("CUSTOMLIGHT_ON"));
    EXPECT_TRUE(shaderGlobals::keyword("FOG_ON"));
    EXPECT_EQ(fogEnd(), 60);
    nextFog.enabled(false);
    EXPECT_FALSE(shaderGlobals::keyword("FOG_ON"));
    EXPECT_TRUE(shaderGlobals::keyword("FOG_LINEAR"));
    EXPECT_EQ(fogEnd(), 0);

    // When a scene is destroyed, actors no longer use its light.
    nextFog.m_isCustomCharactorLight = true;
    nextFog.enabled(true);
    nextFog.object().shown(false);
    EXPECT_TRUE(shaderGlobals::keyword("CUSTOMLIGHT_ON"));
    nextFog.object().destroyNow();
    EXPECT_FALSE(shaderGlobals::keyword("CUSTOMLIGHT_ON"));
}

TEST_F(ScenesTest, theFogOfASceneDisappearsWithTheScene) {
    storeScene(
        1, R"({"objects": [{"name": "scene", "components": [{"class": "Surroundings", "hasFog": true}]}]})");
    FightPlayManager& fights = FightPlayManager::instance();
    const auto hasFog = [] { return engine::Surroundings::current().hasFog; };
    openScene(1);
    waitForCallbacks(1);
    fights.showHideUltraSpace(true);
    fights.exitFight();
    EXPECT_TRUE(hasFog());
    scenes.destoryAllScene();
    waitForLoadingEnd();
    fights.exitFight();  // a logout makes this call even when there is no fight
    EXPECT_FALSE(hasFog());
}

TEST_F(ScenesTest, roomsGetTheirLightmapsBackAfterASceneChange) {
    registerGameClasses();
    const engine::Handle<engine::Texture> wallLightmap = engine::Texture::make(1, 1);
    const engine::Handle<engine::Texture> floorLightmap = engine::Texture::make(1, 1);
    engine::lightmaps::replace({{engine::Texture::make(1, 1), {}, {}}});
    const auto makeRoomModel = [&]() -> engine::SceneObject& {
        engine::SceneObject& model = engine::SceneObject::make("room");
        auto& lightmapData = model.add<PrefabLightmapData>();
        for (const char* name : {"wall", "floor"}) {
            auto& renderer = engine::SceneObject::make(name, model).add<engine::MeshRenderer>();
            const auto index = static_cast<std::int32_t>(lightmapData.m_RendererInfo.size());
            lightmapData.m_RendererInfo.push_back({renderer, index, {0.5f, 0.5f, 0, 0}});
        }
        lightmapData.m_LightmapsColor = {wallLightmap, floorLightmap};
        return model.copy();  // in the game, each model is a copy, too
    };
    engine::SceneObject& room = makeRoomModel();
    engine::SceneObject& secondRoom = makeRoomModel();
    const auto lightmapIndexOf = [](const engine::SceneObject& model, const char* name) {
        return model.find(name)->get<engine::MeshRenderer>()->lightmapIndex;
    };
    for (const auto* roomModel : {&room, &secondRoom}) {
        EXPECT_EQ(lightmapIndexOf(*roomModel, "wall"), 1);
        EXPECT_EQ(lightmapIndexOf(*roomModel, "floor"), 2);
    }
    EXPECT_EQ(engine::lightmaps::all().size(), 3u);

    LightingMapManager::modelOfActor = [&](std::int64_t id) -> engine::Handle<engine::SceneObject> {
        return id == 80001 ? &room : nullptr;
    };
    const auto run = [&](const char* script) { luaManager.lua()->runCode(script, "test"); };
    run("callByName('LightingMapManager', 'onSetRoomLight', '80001')");
    run("callByName('MapUtil', 'DestoryAllLightmapData', nil)");
    EXPECT_THAT(engine::lightmaps::all(), IsEmpty());
    secondRoom.shown(false);
    secondRoom.shown(true);
    ASSERT_EQ(engine::lightmaps::all().size(), 2u);
    EXPECT_EQ(engine::lightmaps::all()[lightmapIndexOf(secondRoom, "wall")].colour, wallLightmap)
        << "the room must get its own lightmap back when it is shown again";
    run("callByName('LightingMapManager', 'onSetRoomLight', '80001')");
    ASSERT_EQ(engine::lightmaps::all().size(), 2u);
    EXPECT_EQ(engine::lightmaps::all()[lightmapIndexOf(room, "wall")].colour, wallLightmap);
    EXPECT_EQ(engine::lightmaps::all()[lightmapIndexOf(room, "floor")].colour, floorLightmap);
    EXPECT_THROW(run("callByName('LuaUtil', 'deleteFile', '/x')"), engine::script::ScriptError);
}

TEST_F(ScenesTest, modelsKeepTheirLightmapsUntilTheNextSceneIsShown) {
    openScene(1);
    waitForCallbacks(1);
    engine::SceneObject& house = engine::SceneObject::make("house");
    auto& wall = house.add<engine::MeshRenderer>();
    auto& lightmapData = house.add<PrefabLightmapData>();
    lightmapData.m_RendererInfo = {{wall, 0, {1, 1, 0, 0}}};
    lightmapData.m_LightmapsColor = {engine::Texture::make(1, 1)};
    house.shown(false);
    house.shown(true);
    const auto hasLightmap = [&] {
        const auto& allLightmaps = engine::lightmaps::all();
        return allLightmaps.size() == 1 && allLightmaps[0].colour == lightmapData.m_LightmapsColor[0] &&
               wall.lightmapIndex == 0;
    };
    const auto scriptCallbacks = [&] { return luaManager.getTable("_G").get<std::string>("heard"); };
    luaManager.lua()->runCode("open(2, false)", "test");
    EXPECT_TRUE(hasLightmap()) << "while the next scene is loading";
    luaManager.lua()->runCode("open(1, false)", "test");
    waitFor([&] { return scriptCallbacks().ends_with("1:0 "); });
    EXPECT_TRUE(hasLightmap()) << "after the player has returned to the first scene";
    luaManager.lua()->runCode("open(7, false)", "test");
    waitFor([&] { return scriptCallbacks().ends_with("7:111500 "); });
    EXPECT_TRUE(hasLightmap()) << "after the next scene has failed to load";
    house.shown(false);  // happens when its scene closes
    luaManager.lua()->runCode("open(2, false)", "test");
    waitFor([&] { return scriptCallbacks().ends_with("2:0 "); });
    EXPECT_THAT(engine::lightmaps::all(), IsEmpty());
}

TEST(LightingMapInfoDataTest, theDaytimeLightmapNameIsDerivedFromTheNightName) {
    const LightingMapInfoData data(
        R"({"wall": {"lightmapIndex": "1", "lightmapOffsetScale": [0.5, 0.25, 0, 1], "lightmapColorName": "1_night"},
            "floor": {"lightmapColorName": null, "lightmapDirName": "2"}})");
    const lightmapRenderInfo& wall = *data.getRenderLightMapInfo("wall");
    EXPECT_EQ(wall.lightmapIndex, 1);
    EXPECT_EQ(wall.lightmapOffsetScale, engine::Vector4(0.5f, 0.25f, 0, 1));
    EXPECT_EQ(wall.lightmapColorName_daytime(), "1_daytime");
    EXPECT_EQ(wall.lightmapColorName_night(), "1_night");
    EXPECT_EQ(data.getRenderLightMapInfo("floor")->lightmapDirName_night(), "2");
    EXPECT_FALSE(data.getRenderLightMapInfo("roof"));
    EXPECT_THROW(LightingMapInfoData(R"({"wall": {"lightmapOffsetScale": [1, 1]}})"), engine::FormatError);
}

}  // namespace
}  // namespace client
