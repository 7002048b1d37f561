#include "client/GameClasses.h"
#include "client/login/stage/CreateRoleModel.h"
#include "client/login/stage/CreateRoleSceneController.h"
#include "client/login/stage/CreateRoleStage.h"
#include "client/scene/Scene3DCreater.h"
#include "client/scene/Scene3DManager.h"
#include "tests/client/config/TableScripts.h"
#include "tests/client/resource/MakeTestBundle.h"
#include "tests/client/ui/windows/WindowsTest.h"

#include <chrono>
#include <initializer_list>
#include <memory>
#include <string>
#include <thread>

namespace client {
namespace {

using engine::SceneObject;
using engine::Scenes;

/// The 3D stage on which the player creates a role, with the files of the sample game. Game time stands still
/// until the files that a test waits for are loaded.
class CreateRoleStageTest : public WindowsTest {
protected:
    CreateRoleStageTest() {
        registerGameClasses();
        camera.object().tag("MainCamera");
        for (const char* name : {"chuangjue", "cj_scene_efx_all", "xj_lianyi", "cj_all"}) storeBundle(name);
        MsgUtil::addEventListener(EventNames::DISPOSE_SCENE_DONE,
                                  [](const engine::Value&) { ++unloadedSceneCount; });
    }
    ~CreateRoleStageTest() override {
        CreateRoleModel::DestoryCreateRoleModel();
        CreateRoleSceneController::DestoryCreateRoleScene();
    }

    static std::string bundlePathOf(const std::string& name) { return "/images/loading/res/" + name + ".ab"; }
    static void storeBundle(const std::string& name) {
        storeResource(bundlePathOf(name), engine::files::read(SAMPLE_CONTENT + bundlePathOf(name)));
    }
    bool objectExists(const std::string& name) const {
        return static_cast<bool>(Scenes::getInstance().find(name));
    }
    static bool isSceneLoaded() { return static_cast<bool>(Scenes::getInstance().loaded("chuangjue")); }
    bool isLoadingScreenShown() const { return windows.isWindowShowing("LoadingScreenWindow"); }

    /// Waits until these bundles are loaded or have failed. After each bundle, the clock advances by 0.06
    /// seconds, or the loader wouldn't begin the next one.
    void waitForBundles(std::initializer_list<std::string> bundles) {
        for (const std::string& name : bundles) {
            runFramesUntil([&] {
                return loader.hasResource(bundlePathOf(name)) ||
                       loggedText.find(bundlePathOf(name)) != loggedText.npos;
            });
            runFrame(0.06);
        }
        runFrame(0);  // the loader calls back for the last bundle
    }
    /// Waits until the scene and these bundles are loaded, in this order, and until the scene is built. The
    /// loading screen is still open then.
    void waitForSceneAndBundles(std::initializer_list<std::string> bundles) {
        waitForBundles({"chuangjue"});
        waitForBundles(bundles);
        runFramesUntil(&isSceneLoaded);
    }
    /// The career of the hero whose camera is on, or "" if there is none.
    static std::string shownCareer() {
        for (engine::Camera& camera : engine::Camera::all())
            for (const char* career : {"ZS", "FS", "QS"})
                if (const auto root = Scenes::getInstance().find(career);
                    root && camera.object().isDescendantOf(*root))
                    return career;
        return "";
    }

    engine::Camera& camera = *Scenes::getInstance().find("Main Camera")->get<engine::Camera>();
    CreateRoleModel& heroes() { return CreateRoleModel::getInstance(); }
    CreateRoleSceneController& sceneController() { return CreateRoleSceneController::getInstance(); }
    std::shared_ptr<CreateRoleStage> stage = engine::make<CreateRoleStage>(
        &SceneObject::make("window", ContainerUtil::getConainer("uiContainer")));
    /// How many scenes were unloaded. Static, since the last scene is unloaded after the test.
    static inline int unloadedSceneCount = 0;
};

TEST_F(CreateRoleStageTest, theHeroAppearsAfterLoadingAndCanThenBeRotated) {
    const int previousLayers = camera.layers;
    const engine::Vector3 uiRootPosition = ContainerUtil::getConainer("UI Root")->transform().localPosition();

    stage->open(1);
    stage->career(2);
    waitForSceneAndBundles({"cj_all", "cj_scene_efx_all", "xj_lianyi"});
    EXPECT_TRUE(isLoadingScreenShown());
    EXPECT_EQ(shownCareer(), "");
    while (shownCareer().empty()) runFrame(0.06);
    EXPECT_TRUE(isLoadingScreenShown()) << "the loading screen has closed too early";
    runFramesFor(0.2);
    EXPECT_FALSE(isLoadingScreenShown());
    EXPECT_EQ(shownCareer(), "FS");
    EXPECT_EQ(camera.layers, 0);

    heroes().rotationModel(40);
    EXPECT_EQ(heroes().modellocalEulerAngles(), 0);
    runFramesFor(5);
    heroes().rotationModel(40);
    EXPECT_NEAR(heroes().modellocalEulerAngles(), 40, 0.01);
    // The chosen hero can't be rotated until his own animation ends. Those of the other heroes don't count.
    stage->career(1);
    EXPECT_EQ(shownCareer(), "ZS");
    runFramesFor(3);
    heroes().rotationModel(40);
    EXPECT_EQ(heroes().modellocalEulerAngles(), 0);

    stage->close();
    runFramesUntil([] { return unloadedSceneCount > 0; });
    runFramesFor(1);
    EXPECT_EQ(unloadedSceneCount, 1);
    EXPECT_FALSE(isSceneLoaded() || objectExists("cj_all") || objectExists("cj_scene_efx_all") ||
                 objectExists("xj_lianyi"));
    EXPECT_EQ(camera.layers, previousLayers);
    EXPECT_EQ(ContainerUtil::getConainer("UI Root")->transform().localPosition(), uiRootPosition);
}

TEST_F(CreateRoleStageTest, closingRoleCreationShowsThePreviousSceneAgain) {
    startScripts(std::string(tableReadingScript) + "tables.tb_scene = {{scene = 'town'}}");
    storeResource("/maps/1/1.ab", makeTestBundle({{"town", "scene", R"({"objects": [{"name": "scene"}]})"}}));
    Scene3DManager& sceneManager = Scene3DManager::instance();
    sceneManager.OpenSceneBySceneId(1, {}, false, 0);
    const auto town = sceneManager.curShowScene();
    while (!town->isShown()) {
        runFrame(0.001);
        // gives the loader real time to read the files
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    runFrame(0.06);  // the loader pauses after each file

    const SceneObject& actorContainer = *ContainerUtil::getConainer("Thing");
    const auto activeSceneName = [] { return Scenes::getInstance().active().name(); };
    engine::files::remove(UrlManager::ResourcesRootPath() + bundlePathOf("cj_all"));
    stage->open(1);
    waitForSceneAndBundles({"cj_all", "cj_scene_efx_all", "xj_lianyi"});
    while (activeSceneName() == "town") runFrame(0.06);
    stage->close();
    EXPECT_EQ(activeSceneName(), "town") << "the town must return even if the heroes couldn't be loaded";
    runFramesUntil([] { return unloadedSceneCount > 0; });
    unloadedSceneCount = 0;

    storeBundle("cj_all");
    stage->open(1);
    waitForSceneAndBundles({"cj_all", "cj_scene_efx_all", "xj_lianyi"});
    while (shownCareer().empty()) runFrame(0.06);
    EXPECT_FALSE(town->sceneRoot()->shown() || actorContainer.shown())
        << "the town and its actors must be hidden while the heroes are shown";
    stage->close();
    EXPECT_TRUE(town->sceneRoot()->shown() && actorContainer.shown());
    EXPECT_EQ(activeSceneName(), "town");
    sceneManager.destoryAllScene();
}

TEST_F(CreateRoleStageTest, onlyTheLatestCallerIsNotifiedWhenTheHeroesAreLoaded) {
    heroes().loadModel(1, [this] { notifications.push_back("first"); });
    heroes().loadModel(2, [this] { notifications.push_back("second"); });
    heroes().loadModel(1, [this] { notifications.push_back("third"); });
    waitForBundles({"cj_all"});
    EXPECT_THAT(notifications, testing::ElementsAre("third"));
    EXPECT_EQ(shownCareer(), "ZS");
}

TEST_F(CreateRoleStageTest, aStageThatIsClosedWhileLoadingNeverAppears) {
    for (const int frameCount : {0, 1, 2, 3, 5, 8, 13, 21, 34}) {
        stage->open(1);
        for (int i = 0; i < frameCount; ++i) {
            runFrame(0.06);  // enough for the loader to begin the next bundle
            engine::mainThread::runPostedTasks();
        }
        stage->close();
        EXPECT_FALSE(isLoadingScreenShown()) << frameCount;
    }
    sceneController().LoadScene([this] { notifications.push_back("scene"); }, false);
    // Game time has to pass, because the loader pauses after each file. But it has to pass slowly, or the
    // loader would report a timeout before the files are read.
    while (notifications.empty()) runFrame(0.001);
    EXPECT_THAT(notifications, testing::ElementsAre("scene"));
    EXPECT_FALSE(objectExists("cj_all") || objectExists("xj_lianyi"));
    int sceneCount = 0;
    for (const engine::Scene& scene : Scenes::getInstance().loaded())
        sceneCount += scene.name() == "chuangjue";
    EXPECT_EQ(sceneCount, 1);
}

TEST_F(CreateRoleStageTest, aFailedLoadClosesTheLoadingScreenAndCanBeRetried) {
    engine::files::remove(UrlManager::ResourcesRootPath() + bundlePathOf("cj_all"));
    stage->open(1);
    waitForSceneAndBundles({"cj_all", "cj_scene_efx_all", "xj_lianyi"});
    EXPECT_THAT(loggedText, testing::HasSubstr("OnLoadCreateRoleError error"));
    EXPECT_TRUE(isLoadingScreenShown());
    runFramesFor(2);
    EXPECT_FALSE(isLoadingScreenShown());
    EXPECT_NE(camera.layers, 0);

    storeBundle("cj_all");
    heroes().loadModel(2, [this] { notifications.push_back("heroes"); });
    waitForBundles({"cj_all"});
    runFramesUntil([this] { return !notifications.empty(); });
    runFramesFor(0.2);
    EXPECT_FALSE(isLoadingScreenShown());
    // The stage shows the career with which it was opened, although loadModel(2) was called meanwhile.
    EXPECT_EQ(shownCareer(), "ZS");
}

TEST_F(CreateRoleStageTest, addingWaterRipplesLaterDoesNotReloadTheScene) {
    const auto recordRipples = [this] {
        notifications.push_back(objectExists("xj_lianyi") ? "with ripples" : "without");
    };
    sceneController().LoadScene(recordRipples, false);
    waitForSceneAndBundles({"cj_scene_efx_all"});
    runFramesFor(2);
    const auto firstLoadedScene = Scenes::getInstance().loaded("chuangjue");
    sceneController().LoadScene(recordRipples, true);
    EXPECT_TRUE(isLoadingScreenShown());
    waitForBundles({"xj_lianyi"});
    EXPECT_THAT(notifications, testing::ElementsAre("without", "with ripples"));
    EXPECT_EQ(Scenes::getInstance().loaded("chuangjue"), firstLoadedScene);
    EXPECT_FALSE(isLoadingScreenShown());

    sceneController().LoadScene(recordRipples, false);
    EXPECT_FALSE(Scenes::getInstance().find("xj_lianyi"));  // not found, since it is hidden
    EXPECT_EQ(notifications.size(), 3);
}

}  // namespace
}  // namespace client
