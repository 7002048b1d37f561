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
    while (!GameEnter::Instance()) frame();
    frame();
    const engine::Scenes& scenes = engine::Scenes::getInstance();
    for (const char* name :
         {"Global Volume", "UI Root/uiContainer", "UI Root/mapClick", "UI Root/headContainer",
          "camRoot/camRoot2/Main Camera", "Thing/ghostRoot", "pool"})
        EXPECT_TRUE(scenes.find(name)) << name;
    EXPECT_FALSE(scenes.find("Camera3D"));
    const engine::Camera& world = *scenes.find("Main Camera")->get<engine::Camera>();
    EXPECT_EQ(world.layers, 1815);
    EXPECT_EQ(world.stack.at(0)->object().tag(), "UICamera");
}

TEST_F(DesktopStartTest, theContainersOfTheUserInterfaceAreFoundWhileHidden) {
    start();
    frame();
    engine::Scenes::getInstance().find("UI Root")->shown(false);
    for (const char* name : {"UI Root", "Camera", "uiContainer"})
        EXPECT_TRUE(ContainerUtil::getConainer(name)) << name;
}

TEST_F(DesktopStartTest, aTimerCanContinueWhileTheGameIsPaused) {
    static int always;
    static int pausableTimerCalls;
    FrameTimerManager& timers = FrameTimerManager::getInstance();
    timers.add("always", 0.05f, [](float) { ++always; }, {.runsWhilePaused = true});
    timers.add("in game time", 0.05f, [](float) { ++pausableTimerCalls; });
    start();
    for (int i = 0; i < 10; ++i) frame(0.1);
    EXPECT_GT(pausableTimerCalls, 5);
    engine::Clock::getInstance().timeScale(0);
    frame(0.1);
    const int before = pausableTimerCalls;
    always = 0;
    for (int i = 0; i < 10; ++i) frame(0.1);
    EXPECT_GT(always, 5);
    EXPECT_EQ(pausableTimerCalls, before);
}

TEST_F(DesktopStartTest, theEndOfALateUpdateDoesntInterruptTheLogin) {
    const WindowMananger& windows = WindowMananger::getInstance();
    bool hasUpdateEnded = false;
    start();
    MsgUtil::addEventListener(EventsDefine::UPDATE_END, [&](const engine::Value&) { hasUpdateEnded = true; });
    while (!hasUpdateEnded) frame();
    MsgUtil::callFunc(EventsDefine::UPDATE_END);
    EXPECT_FALSE(windows.isWindowShowing("StartWindow")) << "the tables are still to come";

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
    while (!GameEnter::Instance()) frame();
    frame();
    const auto& camera = *ContainerUtil::getConainer("Camera")->get<engine::Camera>();
    SessionState::enter();
    MsgUtil::callFunc(EventNames::UI_SHOW_STATE);
    EXPECT_FALSE(camera.enabled());
    ConnectionManager::getInstace().errorAlert("lost", false);
    EXPECT_TRUE(camera.enabled()) << "and the box that says so";
    SessionState::offlineTips(0);
    MsgUtil::callFunc(EventNames::UI_SHOW_STATE);
    ConnectionManager::getInstace().leaveGameToChangeRole();
    EXPECT_FALSE(camera.enabled()) << "the scripts show it when the other role is there";
    for (int i = 0; i < 2; ++i) {
        ConnectionManager::getInstace().loginOut();
        EXPECT_TRUE(camera.enabled());
    }
    MsgUtil::callFunc(EventNames::UI_SHOW_STATE);
    EXPECT_TRUE(camera.enabled()) << "what the scripts had hidden it for has ended only now";

    MsgUtil::callFunc(EventNames::UI_SHOW_STATE);
    SessionState::enter();
    MsgUtil::callFunc(EventNames::UI_SHOW_STATE);
    EXPECT_TRUE(camera.enabled()) << "they had hidden it for the way into the game";

    MsgUtil::callFunc(EventNames::UI_SHOW_STATE);
    ConnectionManager::getInstace().loginOut();
    ProxyManager::initProxy();
    MsgUtil::callFunc(EventsDefine::SERVER_PROXY_CONNECT);
    MsgUtil::callFunc(EventNames::UI_SHOW_STATE);
    EXPECT_FALSE(camera.enabled()) << "and do so again at the next attempt";
}

/// A phone with the SDK of a distribution channel, for example an app store. With such an SDK, the game
/// requests its base configuration from the centre server when it starts.
class BaseConfigurationTest : public BootTest {
protected:
    void startWithServerAnswer(const std::string& answer) {
        packaged["sdkConfig.txt"] = R"({"Platform": "channel05", "Market": 7, "ShowVersion": "1.0.1.2"})";
        centre.baseConfig(answer);
        start();
    }
};

TEST_F(BaseConfigurationTest, theCentreServerCanSetAnotherContentServer) {
    startWithServerAnswer(R"({"code": 1, "data": {"cdn_url": "other.example", "res_dir": null, "ts": "1"}})");
    waitForLog("Next");
    EXPECT_THAT(
        centre.forms(),
        testing::ElementsAre(R"({"func":"baseClientConfig","package":"7","v":"1.0.1.2","gzencode":1})"));
    EXPECT_THAT(centre.clientErrors(), testing::IsEmpty());
    EXPECT_EQ(CWebUpdateDefine::serverAllFile(), "http://other.example/qzResources/all_android.data");
}

TEST_F(BaseConfigurationTest, theStartShowsTheCentreServersErrorAndWaits) {
    startWithServerAnswer(R"({"code": "0", "msg": "closed"})");
    waitForLog("错误号：0 , msg:closed");
    for (int i = 0; i < 100; ++i) {
        frame(0.1);
        const auto text = engine::Scenes::getInstance().find("proTxt");
        ASSERT_TRUE(text && text->isLive()) << i;
        ASSERT_EQ(text->get<engine::Label>()->text(), "错误号：0 , msg:closed");
    }
    EXPECT_THAT(logged, Not(HasSubstr("Next")));

    centre.baseConfig(R"({"code": 1, "data": {}})");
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
    EXPECT_THAT(centre.forms(), testing::SizeIs(1));
    EXPECT_EQ(CWebUpdateDefine::serverAllFile(),
              "http://" + content.web().host() + "/qzResources/all_android.data");
    EXPECT_EQ(SceneData::key, "key of the deployment");
}

/// The centre server tells the client to open another scene in place of the game.
class ReplacementSceneTest : public BaseConfigurationTest {
protected:
    static std::string bundle(const std::string& content = R"({"objects": [{"name": "notice"}]})") {
        return engine::makeZip(
            {{"bundle.json", R"({"assets": [{"name": "Other", "kind": "scene", "file": "other"}]})"},
             {"other", content}});
    }
    void startWithReplacementScene() {
        startWithServerAnswer(R"({"code": 1, "data": {"switch_scene": "Other"}})");
    }
    void expectReplacementScene() {
        while (!engine::Scenes::getInstance().find("notice")) frame();
        EXPECT_FALSE(engine::Scenes::getInstance().find("CodeUpdate"));
        EXPECT_FALSE(engine::Screen::getInstance().allowedOrientations.landscapeLeft);
        EXPECT_THAT(logged, Not(HasSubstr("Next")));
    }
    void expectGameStart() {
        waitForLog("Next");
        EXPECT_TRUE(engine::Screen::getInstance().allowedOrientations.landscapeLeft);
    }
};

TEST_F(ReplacementSceneTest, theReplacementSceneIsLoadedFromThePackage) {
    packaged["qzResources/maps/Other/Other.ab"] = bundle();
    startWithReplacementScene();
    expectReplacementScene();
}

TEST_F(ReplacementSceneTest, theReplacementSceneIsLoadedFromTheContentServer) {
    publish("/maps/Other/Other.ab", bundle());
    startWithReplacementScene();
    expectReplacementScene();
}

TEST_F(ReplacementSceneTest, aReplacementSceneInTheSignedFileListIsShown) {
    const tools::SigningKey key;
    Deployment::getInstance().codePatchKey = key.publicKey();
    publish("/maps/Other/Other.ab", bundle());
    content.publish({.key = &key});
    startWithReplacementScene();
    expectReplacementScene();
}

TEST_F(ReplacementSceneTest, aReplacementSceneThatDiffersFromTheSignedListIsntShown) {
    const tools::SigningKey key;
    Deployment::getInstance().codePatchKey = key.publicKey();
    publish("/maps/Other/Other.ab", bundle(R"({"objects": []})"));
    content.publish({.key = &key});
    publish("/maps/Other/Other.ab", bundle());
    startWithReplacementScene();
    expectGameStart();
}

TEST_F(ReplacementSceneTest, theGameStartsIfTheReplacementSceneIsMissing) {
    startWithReplacementScene();
    expectGameStart();
}

TEST_F(ReplacementSceneTest, theGameStartsIfTheReplacementSceneIsDamaged) {
    packaged["qzResources/maps/Other/Other.ab"] = bundle("{");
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
    std::size_t asked(const char* file) { return content.web().count(content.path(file)); }
};

TEST_F(PhoneStartTest, theVersionIsRequestedBeforeTheUpdateControlFileArrives) {
    content.web().fail(content.path("/update_control.txt"), standin::Fault::stall);
    start();
    while (asked("/version_android.txt") < 2) frame();  // the first request is for the code patch
    EXPECT_LE(asked("/update_control.txt"), 1u);
}

TEST_F(PhoneStartTest, aFailingServerGetsOnlyAFewRequestsASecond) {
    content.web().fail(content.path("/version_android.txt"), standin::Fault::unavailable);
    start();
    while (asked("/version_android.txt") == 0) frame();
    for (int i = 0; i < 1000; ++i) frame();
    EXPECT_LE(asked("/version_android.txt"), 6u);
}

TEST_F(PhoneStartTest, thePlayerIsNotifiedSoonIfTheServerDoesntAnswer) {
    content.web().fail("", standin::Fault::stall);
    start();
    while (logged.find("TipsWindow asks: 更新出了问题") == logged.npos) frame(0.01);
    EXPECT_LE(asked("/version_android.txt"), 4u);
    EXPECT_LE(asked("/update_control.txt"), 2u);
}

TEST_F(PhoneStartTest, aServerThatFailsSlowlyGetsAtMostThreeRequests) {
    content.web().fail("", standin::Fault::unavailable);
    start();
    for (std::size_t known = 0; logged.find("code version") == logged.npos;) {
        const std::size_t now = asked("/version_android.txt");
        frame(now > std::exchange(known, now) ? 3 : 0.001);
    }
    EXPECT_LE(asked("/version_android.txt"), 3u);
}

TEST_F(PhoneStartTest, aMissingUpdateControlFileIsRequestedOnlyOnce) {
    content.web().fail(content.path("/update_control.txt"), standin::Fault::missing);
    start();
    waitForLog("update: serverRes");
    EXPECT_EQ(asked("/update_control.txt"), 1u);
}

struct Control {
    const char* name;
    const char* text;  ///< content of the update-control file; this client has the version 1011
    bool isUpdateExpected;
};
void PrintTo(const Control& control, std::ostream* out) {
    *out << control.name;
}
class UpdateControlFileTest : public BootTest, public testing::WithParamInterface<Control> {};

TEST_P(UpdateControlFileTest, theUpdateControlFileDecidesWhetherContentIsUpdated) {
    publish("/update_control.txt", GetParam().text);
    start();
    waitForLog("update: serverRes");
    EXPECT_EQ(logged.find("skipCheckUpdate") == logged.npos, GetParam().isUpdateExpected);
}

INSTANTIATE_TEST_SUITE_P(
    , UpdateControlFileTest,
    testing::Values(Control{"open", R"({"ShowVersion": "1011", "CheckAllow": "1"})", true},
                    Control{"closed", R"({"ShowVersion": 0, "CheckAllow": 0})", false},
                    Control{"forNewerClients", R"({"ShowVersion": 1012, "CheckAllow": 1})", false},
                    Control{"incomplete", R"({"ShowVersion": 0})", true},
                    Control{"portalPage", "<html>please log in</html>", true}));

}  // namespace
}  // namespace client
