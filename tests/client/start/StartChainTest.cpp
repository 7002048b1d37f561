#include "client/config/ConfigManager.h"
#include "client/core/ContainerUtil.h"
#include "client/core/EventsDefine.h"
#include "client/core/FrameTimerManager.h"
#include "client/core/MsgUtil.h"
#include "client/core/SessionState.h"
#include "client/lua/LuaManager.h"
#include "client/net/ConnectionManager.h"
#include "client/net/ProxyManager.h"
#include "client/resource/CWebUpdateDefine.h"
#include "client/start/GameEnter.h"
#include "client/ui/windows/ShowWindow.h"
#include "client/ui/windows/WindowMananger.h"
#include "engine/device/Screen.h"
#include "engine/render/Camera.h"
#include "engine/ui/Label.h"
#include "tests/client/start/BootTest.h"
#include "tools/publish/SigningKey.h"

#include <utility>

namespace client {
namespace {

using testing::HasSubstr;
using testing::Not;

class DesktopStartTest : public BootTest {
protected:
    DesktopStartTest() { engine::platform(engine::Platform::windowsPlayer); }
};

TEST_F(DesktopStartTest, aStartOnADesktopBuildsTheMainScene) {
    start();
    while (!GameEnter::Instance()) runFrame();
    runFrame();
    const engine::Scenes& scenes = engine::Scenes::getInstance();
    for (const char* name :
         {"Global Volume", "UI Root/uiContainer", "UI Root/mapClick", "UI Root/headContainer",
          "camRoot/camRoot2/Main Camera", "Thing/ghostRoot", "pool"})
        EXPECT_TRUE(scenes.find(name)) << name;
    EXPECT_FALSE(scenes.find("Camera3D"));
    const engine::Camera& mainCamera = *scenes.find("Main Camera")->get<engine::Camera>();
    EXPECT_EQ(mainCamera.layers, 1815);
    EXPECT_EQ(mainCamera.stack.at(0)->object().tag(), "UICamera");
}

TEST_F(DesktopStartTest, theContainersOfTheUserInterfaceAreFoundWhileHidden) {
    start();
    runFrame();
    engine::Scenes::getInstance().find("UI Root")->shown(false);
    for (const char* name : {"UI Root", "Camera", "uiContainer"})
        EXPECT_TRUE(ContainerUtil::getConainer(name)) << name;
}

TEST_F(DesktopStartTest, aTimerCanContinueWhileTheGameIsPaused) {
    static int unpausableTimerCalls;
    static int pausableTimerCalls;
    FrameTimerManager& timers = FrameTimerManager::getInstance();
    timers.add("always", 0.05f, [](float) { ++unpausableTimerCalls; }, {.runsWhilePaused = true});
    timers.add("in game time", 0.05f, [](float) { ++pausableTimerCalls; });
    start();
    for (int i = 0; i < 10; ++i) runFrame(0.1);
    EXPECT_GT(pausableTimerCalls, 5);
    engine::Clock::getInstance().timeScale(0);
    runFrame(0.1);
    const int previousTimerCalls = pausableTimerCalls;
    unpausableTimerCalls = 0;
    for (int i = 0; i < 10; ++i) runFrame(0.1);
    EXPECT_GT(unpausableTimerCalls, 5);
    EXPECT_EQ(pausableTimerCalls, previousTimerCalls);
}

TEST_F(DesktopStartTest, theEndOfALateUpdateDoesntInterruptTheLogin) {
    const WindowMananger& windows = WindowMananger::getInstance();
    bool hasUpdateEnded = false;
    start();
    MsgUtil::addEventListener(EventsDefine::UPDATE_END, [&](const engine::Value&) { hasUpdateEnded = true; });
    while (!hasUpdateEnded) runFrame();
    MsgUtil::callFunc(EventsDefine::UPDATE_END);
    EXPECT_FALSE(windows.isWindowShowing("StartWindow"))
        << "the start window opened before the tables were loaded";

    ConfigManager::getInstance().firstConfigLoaded = 1;
    openWindow("ServerSelectWindow");
    MsgUtil::callFunc(EventsDefine::UPDATE_END);
    EXPECT_FALSE(windows.isWindowShowing("StartWindow"));
    closeWindow("ServerSelectWindow");
    MsgUtil::callFunc(EventsDefine::UPDATE_END);
    EXPECT_TRUE(windows.isWindowShowing("StartWindow"));
    LuaManager::getInstance().dispose();
}

TEST_F(DesktopStartTest, loggingOutShowsTheHiddenUserInterfaceAgain) {
    start();
    while (!GameEnter::Instance()) runFrame();
    runFrame();
    const auto& camera = *ContainerUtil::getConainer("Camera")->get<engine::Camera>();
    SessionState::markEnteringGame();
    MsgUtil::callFunc(EventNames::UI_SHOW_STATE);
    EXPECT_FALSE(camera.enabled());
    ConnectionManager::getInstace().errorAlert("lost", false);
    EXPECT_TRUE(camera.enabled()) << "the user interface must be visible, because it shows the error";
    SessionState::offlineTips(0);
    MsgUtil::callFunc(EventNames::UI_SHOW_STATE);
    ConnectionManager::getInstace().leaveGameToChangeRole();
    EXPECT_FALSE(camera.enabled()) << "the user interface must stay hidden until the scripts show it";
    for (int i = 0; i < 2; ++i) {
        ConnectionManager::getInstace().loginOut();
        EXPECT_TRUE(camera.enabled());
    }
    MsgUtil::callFunc(EventNames::UI_SHOW_STATE);
    EXPECT_TRUE(camera.enabled()) << "a late event of the scripts hid the user interface after the logout";

    MsgUtil::callFunc(EventNames::UI_SHOW_STATE);
    SessionState::markEnteringGame();
    MsgUtil::callFunc(EventNames::UI_SHOW_STATE);
    EXPECT_TRUE(camera.enabled()) << "the scripts' second event must show the user interface again";

    MsgUtil::callFunc(EventNames::UI_SHOW_STATE);
    ConnectionManager::getInstace().loginOut();
    ProxyManager::initProxy();
    MsgUtil::callFunc(EventsDefine::SERVER_PROXY_CONNECT);
    MsgUtil::callFunc(EventNames::UI_SHOW_STATE);
    EXPECT_FALSE(camera.enabled()) << "the scripts must be able to hide the user interface at the next login";
}

/// A phone with the SDK of a distribution channel, for example an app store. With such an SDK, the game
/// requests its base configuration from the centre server when it starts.
class BaseConfigurationTest : public BootTest {
protected:
    void startWithServerAnswer(const std::string& answer) {
        packagedFiles["sdkConfig.txt"] =
            R"({"Platform": "channel05", "Market": 7, "ShowVersion": "1.0.1.2"})";
        centreServer.baseConfig(answer);
        start();
    }
};

TEST_F(BaseConfigurationTest, theCentreServerCanSetAnotherContentServer) {
    startWithServerAnswer(R"({"code": 1, "data": {"cdn_url": "other.example", "res_dir": null, "ts": "1"}})");
    waitForLog("Next");
    EXPECT_THAT(
        centreServer.receivedForms(),
        testing::ElementsAre(R"({"func":"baseClientConfig","package":"7","v":"1.0.1.2","gzencode":1})"));
    EXPECT_THAT(centreServer.clientErrors(), testing::IsEmpty());
    EXPECT_EQ(CWebUpdateDefine::serverAllFile(), "http://other.example/qzResources/all_android.data");
}

TEST_F(BaseConfigurationTest, theStartShowsTheCentreServersErrorAndWaits) {
    startWithServerAnswer(R"({"code": "0", "msg": "closed"})");
    waitForLog("错误号：0 , msg:closed");
    for (int i = 0; i < 100; ++i) {
        runFrame(0.1);
        const auto messageObject = engine::Scenes::getInstance().find("proTxt");
        ASSERT_TRUE(messageObject && messageObject->isLive()) << i;
        ASSERT_EQ(messageObject->get<engine::Label>()->text(), "错误号：0 , msg:closed");
    }
    EXPECT_THAT(loggedText, Not(HasSubstr("Next")));

    centreServer.baseConfig(R"({"code": 1, "data": {}})");
    waitForLog("Next");
}

TEST_F(BaseConfigurationTest, theBaseConfigurationIsRequestedFromTheDeploymentsHost) {
    Deployment& deployment = Deployment::getInstance();
    deployment.developerCenterServer = deployment.developerContentServer = "developer.example";
    deployment.centerServer += "{1}";  // "{1}" stands for the channel's id, which is empty
    deployment.contentServer += "{1}";
    deployment.loginKey = "key of the deployment";
    startWithServerAnswer(R"({"code": 1, "data": {}})");
    waitForLog("Next");
    EXPECT_THAT(centreServer.receivedForms(), testing::SizeIs(1));
    EXPECT_EQ(CWebUpdateDefine::serverAllFile(),
              "http://" + contentServer.webServer().host() + "/qzResources/all_android.data");
    EXPECT_EQ(SceneData::key, "key of the deployment");
}

/// The centre server tells the client to open another scene in place of the game.
class ReplacementSceneTest : public BaseConfigurationTest {
protected:
    static std::string makeSceneBundle(
        const std::string& sceneJson = R"({"objects": [{"name": "notice"}]})") {
        return engine::makeZip(
            {{"bundle.json", R"({"assets": [{"name": "Other", "kind": "scene", "file": "other"}]})"},
             {"other", sceneJson}});
    }
    void startWithReplacementScene() {
        startWithServerAnswer(R"({"code": 1, "data": {"switch_scene": "Other"}})");
    }
    void expectReplacementScene() {
        while (!engine::Scenes::getInstance().find("notice")) runFrame();
        EXPECT_FALSE(engine::Scenes::getInstance().find("CodeUpdate"));
        EXPECT_FALSE(engine::Screen::getInstance().allowedOrientations.landscapeLeft);
        EXPECT_THAT(loggedText, Not(HasSubstr("Next")));
    }
    void expectGameStart() {
        waitForLog("Next");
        EXPECT_TRUE(engine::Screen::getInstance().allowedOrientations.landscapeLeft);
    }
};

TEST_F(ReplacementSceneTest, theReplacementSceneIsLoadedFromThePackage) {
    packagedFiles["qzResources/maps/Other/Other.ab"] = makeSceneBundle();
    startWithReplacementScene();
    expectReplacementScene();
}

TEST_F(ReplacementSceneTest, theReplacementSceneIsLoadedFromTheContentServer) {
    publish("/maps/Other/Other.ab", makeSceneBundle());
    startWithReplacementScene();
    expectReplacementScene();
}

TEST_F(ReplacementSceneTest, aReplacementSceneInTheSignedFileListIsShown) {
    const tools::SigningKey key;
    Deployment::getInstance().codePatchKey = key.publicKey();
    publish("/maps/Other/Other.ab", makeSceneBundle());
    contentServer.publish({.signingKey = &key});
    startWithReplacementScene();
    expectReplacementScene();
}

TEST_F(ReplacementSceneTest, aReplacementSceneThatDiffersFromTheSignedListIsntShown) {
    const tools::SigningKey key;
    Deployment::getInstance().codePatchKey = key.publicKey();
    publish("/maps/Other/Other.ab", makeSceneBundle(R"({"objects": []})"));
    contentServer.publish({.signingKey = &key});
    publish("/maps/Other/Other.ab", makeSceneBundle());
    startWithReplacementScene();
    expectGameStart();
}

TEST_F(ReplacementSceneTest, theGameStartsIfTheReplacementSceneIsMissing) {
    startWithReplacementScene();
    expectGameStart();
}

TEST_F(ReplacementSceneTest, theGameStartsIfTheReplacementSceneIsDamaged) {
    packagedFiles["qzResources/maps/Other/Other.ab"] = makeSceneBundle("{");
    startWithReplacementScene();
    expectGameStart();
}

TEST_F(BaseConfigurationTest, theStartIgnoresAnInvalidBaseConfiguration) {
    startWithServerAnswer(R"({"code": 1, "data": {"cdn_url": "other.example", "ts": "soon"}})");
    waitForLog("Next");
    EXPECT_THAT(CWebUpdateDefine::serverAllFile(), Not(HasSubstr("other.example")));
}

class PhoneStartTest : public BootTest {
protected:
    std::size_t requestCount(const char* file) {
        return contentServer.webServer().requestCount(contentServer.path(file));
    }
};

TEST_F(PhoneStartTest, theVersionIsRequestedBeforeTheUpdateControlFileArrives) {
    contentServer.webServer().failRequests(contentServer.path("/update_control.txt"), standin::Fault::stall);
    start();
    while (requestCount("/version_android.txt") < 2) runFrame();  // the first request is for the code patch
    EXPECT_LE(requestCount("/update_control.txt"), 1u);
}

TEST_F(PhoneStartTest, aFailingServerGetsOnlyAFewRequestsASecond) {
    contentServer.webServer().failRequests(contentServer.path("/version_android.txt"),
                                           standin::Fault::unavailable);
    start();
    while (requestCount("/version_android.txt") == 0) runFrame();
    for (int i = 0; i < 1000; ++i) runFrame();
    EXPECT_LE(requestCount("/version_android.txt"), 6u);
}

TEST_F(PhoneStartTest, thePlayerIsNotifiedSoonIfTheServerDoesntAnswer) {
    contentServer.webServer().failRequests("", standin::Fault::stall);
    start();
    while (loggedText.find("TipsWindow asks: 更新出了问题") == loggedText.npos) runFrame(0.01);
    EXPECT_LE(requestCount("/version_android.txt"), 4u);
    EXPECT_LE(requestCount("/update_control.txt"), 2u);
}

TEST_F(PhoneStartTest, aServerThatFailsSlowlyGetsAtMostThreeRequests) {
    contentServer.webServer().failRequests("", standin::Fault::unavailable);
    start();
    for (std::size_t previousRequests = 0; loggedText.find("code version") == loggedText.npos;) {
        const std::size_t currentRequests = requestCount("/version_android.txt");
        runFrame(currentRequests > std::exchange(previousRequests, currentRequests) ? 3 : 0.001);
    }
    EXPECT_LE(requestCount("/version_android.txt"), 3u);
}

TEST_F(PhoneStartTest, aMissingUpdateControlFileIsRequestedOnlyOnce) {
    contentServer.webServer().failRequests(contentServer.path("/update_control.txt"),
                                           standin::Fault::missing);
    start();
    waitForLog("update: serverRes");
    EXPECT_EQ(requestCount("/update_control.txt"), 1u);
}

struct UpdateControlCase {
    const char* name;
    const char* text;  ///< content of the update-control file; this client has the version 1011
    bool isUpdateExpected;
};
void PrintTo(const UpdateControlCase& testCase, std::ostream* out) {
    *out << testCase.name;
}
class UpdateControlFileTest : public BootTest, public testing::WithParamInterface<UpdateControlCase> {};

TEST_P(UpdateControlFileTest, theUpdateControlFileDecidesWhetherContentIsUpdated) {
    publish("/update_control.txt", GetParam().text);
    start();
    waitForLog("update: serverRes");
    EXPECT_EQ(loggedText.find("skipCheckUpdate") == loggedText.npos, GetParam().isUpdateExpected);
}

INSTANTIATE_TEST_SUITE_P(
    , UpdateControlFileTest,
    testing::Values(UpdateControlCase{"open", R"({"ShowVersion": "1011", "CheckAllow": "1"})", true},
                    UpdateControlCase{"closed", R"({"ShowVersion": 0, "CheckAllow": 0})", false},
                    UpdateControlCase{"forNewerClients", R"({"ShowVersion": 1012, "CheckAllow": 1})", false},
                    UpdateControlCase{"incomplete", R"({"ShowVersion": 0})", true},
                    UpdateControlCase{"portalPage", "<html>please log in</html>", true}));

}  // namespace
}  // namespace client
