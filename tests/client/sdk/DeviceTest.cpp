#include "client/core/Deployment.h"
#include "client/core/EventsDefine.h"
#include "client/core/MsgUtil.h"
#include "client/sdk/BatteryUtils.h"
#include "client/sdk/BuglyUtil.h"
#include "client/sdk/DeviceQuality.h"
#include "client/sdk/PhpDefineData.h"
#include "client/sdk/SDKPlatform.h"
#include "client/sdk/SignatureUtil.h"
#include "engine/app/StoredSettings.h"
#include "engine/input/Input.h"
#include "engine/java/JavaStandIn.h"
#include "engine/render/Camera.h"
#include "engine/render/Quality.h"
#include "engine/render/volume/Volume.h"
#include "standin/content/CentreServer.h"
#include "tests/client/lua/ScriptsTest.h"

namespace client {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

TEST(PhpDefineData, onlyValidSettingsFromTheServerAreUsed) {
    PhpDefineData data;
    EXPECT_EQ(data.loading_screens.size(), 9u);
    data.decodeFromServer(R"({"color": "FF0000", "login_bg": "", "sdk_login_bg": "../../secret",
        "loading_screens": ["a.jpg", "/etc/passwd", "b:c", "d\\e", "sub/f.jpg"], "hue": 12, "saturation": "80",
        "bright": "dark", "recharge_items": ["6", 0, "30"], "tokenstr": 0, "never heard of": 5})");
    EXPECT_EQ(data.color(), engine::Colour(1, 0, 0, 1));
    EXPECT_EQ(data.login_bg, "ui_notice_bj.png");
    EXPECT_EQ(data.sdk_login_bg, "ui_blackbg.png");
    EXPECT_THAT(data.loading_screens, ElementsAre("a.jpg", "sub/f.jpg"));
    EXPECT_EQ(data.hue, 12);
    EXPECT_FLOAT_EQ(data.saturation, 0.8f);
    EXPECT_EQ(data.bright, 1);
    EXPECT_EQ(data.getRechargeItemsStr(), "6_30");
    EXPECT_EQ(data.tishenServerAesPw, "");

    for (const char* invalidSettings :
         {"[1]", "no json", R"({"loading_screens": [], "recharge_items": "none"})"})
        data.decodeFromServer(invalidSettings);
    EXPECT_EQ(data.loading_screens.size(), 2u);
    EXPECT_EQ(data.getRechargeItemsStr(), "6_30");
    EXPECT_TRUE(data.bTishenServer);
    data.decodeFromServer("{}");
    EXPECT_FALSE(data.bTishenServer);
}

/// A phone with a network. `notifications` has the events about network and battery.
class DeviceTest : public ScriptsTest {
protected:
    DeviceTest() {
        engine::network::simulateReachability(engine::network::Reachability::local);
        using namespace std::chrono;
        // Each new minute sends an event. So the clock starts at the beginning of a minute, and no other one
        // begins while a test counts the events.
        const auto now = clock.now();
        clock.advance(duration<double>(ceil<minutes>(now) - now).count());
        for (const auto event : {EventsDefine::NETWORK_CHANGE, EventNames::UpDate_BatteryStatus})
            MsgUtil::addEventListener(
                event, [this, event](const engine::Value&) { notifications.emplace_back(event); });
    }
    ~DeviceTest() override { engine::network::simulateReachability(std::nullopt); }

    static void touch(float x) {
        engine::Input::getInstance().reportTouch(engine::Input::mouseFinger, engine::TouchPhase::moved,
                                                 {x, 0});
        engine::Input::getInstance().beginFrame();
    }

    engine::JavaStandIn& javaStandIn = engine::JavaStandIn::getInstance();
};

TEST_F(DeviceTest, batteryAndNetworkChangesAreStoredAndReported) {
    engine::SceneObject::make("main").add<BatteryUtils>();
    javaStandIn.batteryLevel = 0.5f;
    runFramesFor(3);
    EXPECT_THAT(notifications, ElementsAre("NETWORK_CHANGE", "UpDate_BatteryStatus"));
    const engine::StoredSettings& storedSettings = engine::StoredSettings::getInstance();
    EXPECT_EQ(storedSettings.getFloat("BatteryLevel"), 0.5f);
    EXPECT_EQ(storedSettings.getInt("NetworkType"), 2);
    EXPECT_THAT(storedSettings.getString("DateTimeNow"), testing::MatchesRegex("[0-2][0-9]:[0-5][0-9]"));
    javaStandIn.batteryLevel = 0.4f;
    runFramesFor(2);
    EXPECT_EQ(notifications.size(), 3u);
}

TEST_F(DeviceTest, anUnusedScreenGetsDarkUntilTheNextTouch) {
    startScripts(R"(
        function getConfigInLuaInt(table, row) return row == "auto_dark_delay" and 30 or 20 end
    )");
    engine::SceneObject::make("main").add<BatteryUtils>();
    touch(5);
    runFramesFor(2);
    MsgUtil::callFunc(EventNames::SCREEN_AUTO_DARK, "1");
    runFramesFor(27);
    EXPECT_EQ(javaStandIn.windowBrightness, -1);
    runFramesFor(5);
    EXPECT_FLOAT_EQ(javaStandIn.windowBrightness, 0.2f);
    touch(6);
    runFramesFor(1.5);
    EXPECT_FLOAT_EQ(javaStandIn.windowBrightness, 0.5f);

    MsgUtil::callFunc(EventNames::SCREEN_AUTO_DARK, "0");
    runFramesFor(60);
    EXPECT_FLOAT_EQ(javaStandIn.windowBrightness, 0.5f);

    javaStandIn.setAnswer(
        "android.provider.Settings$System", "getInt",
        [](auto&, const auto&) -> engine::Value { throw engine::JavaError("no such setting"); });
    MsgUtil::callFunc(EventNames::SCREEN_AUTO_DARK, "1");
    runFramesFor(5);
    EXPECT_THAT(loggedText, testing::Not(HasSubstr("no such setting")))
        << "the client would send this error to the crash reports every second";
}

TEST_F(DeviceTest, eachLoggedErrorIsSentToTheCrashReportsOnce) {
    const auto reports = [&] {
        std::vector<std::string> texts;
        for (const auto& call : javaStandIn.calls())
            if (call.className == "com.plon.common.BuglyUtils")
                texts.push_back(call.method + " " + call.arguments.at(0).text());
        return texts;
    };
    engine::log::startListening(&BuglyUtil::GameLogCallback);
    SDKPlatform::CUR_PLATFORM = channel05;
    engine::log::error("FormatError: too early");
    BuglyUtil::EnableBugly = true;
    BuglyUtil::Init("c", true, true, "0123456789", false, 0);
    BuglyUtil::SetUserId("alma");
    BuglyUtil::SetUserId("brock");
    engine::log::error("FormatError: no number: 5x");
    engine::log::warn("Careful: hot");
    javaStandIn.setAnswer("com.plon.common.BuglyUtils", "postException",
                          [](auto&, const auto&) -> engine::Value { throw engine::JavaError("no service"); });
    engine::log::error("without a kind");
    EXPECT_THAT(
        reports(),
        ElementsAre(HasSubstr(R"({"AppChannel":"c","EnableCatchAnrTrace":1,"EnableRecordAnrMainStack":1,)"
                              R"("AppId":"0123456789","isDebug":0,"AppReportDelay":0})"),
                    "setUserId alma",
                    HasSubstr(R"(postException {"errorType":"FormatError","errorMsg":" no number: 5x",)"),
                    HasSubstr(R"("errorType":"Error","errorMsg":"without a kind")")));
    EXPECT_THAT(loggedText, testing::Not(HasSubstr("0123456789")));
    EXPECT_THAT(loggedText, testing::Not(HasSubstr("alma")));

    SDKPlatform::CUR_PLATFORM = nosdk;
    engine::log::error("FormatError: late");
    EXPECT_EQ(reports().size(), 4u);
}

TEST_F(DeviceTest, antiAliasingAndShadowsAreSetForTheMainCamera) {
    engine::Quality& quality = engine::Quality::getInstance();
    DeviceQuality::setAntiAliasing(2);
    EXPECT_EQ(quality.samplesPerPixel, 1);
    auto& camera = engine::SceneObject::make("Main Camera").add<engine::Camera>();
    camera.object().tag("MainCamera");
    DeviceQuality::revertSettingAntiAliasing();
    EXPECT_EQ(quality.samplesPerPixel, 1);
    DeviceQuality::setAntiAliasing(2);
    EXPECT_EQ(quality.samplesPerPixel, 2);
    DeviceQuality::setAntiAliasing(3);
    EXPECT_EQ(quality.samplesPerPixel, 2);
    DeviceQuality::setAntiAliasing(1);
    EXPECT_EQ(quality.samplesPerPixel, 1);
    camera.enabled(false);  // a window covers the world
    DeviceQuality::setAntiAliasing(2);
    EXPECT_EQ(quality.samplesPerPixel, 2);
    DeviceQuality::setLightShadow(false);
    EXPECT_FALSE(camera.rendersShadows);
}

TEST_F(DeviceTest, depthOfFieldIsSwitchedInTheGlobalVolume) {
    DeviceQuality::SetDepthOfFieldEnable(false);
    auto& volume = engine::SceneObject::make("Global Volume").add<engine::Volume>();
    DeviceQuality::SetDepthOfFieldEnable(false);
    volume.profile = engine::VolumeProfile::make();
    const engine::VolumeEffect& bloom = volume.profile->add(engine::VolumeEffect::Kind::bloom);
    const engine::VolumeEffect& depthOfFieldEffect =
        volume.profile->add(engine::VolumeEffect::Kind::depthOfField);
    DeviceQuality::SetDepthOfFieldEnable(false);
    EXPECT_TRUE(bloom.isActive);
    EXPECT_FALSE(depthOfFieldEffect.isActive);
    DeviceQuality::SetDepthOfFieldEnable(true);
    EXPECT_TRUE(depthOfFieldEffect.isActive);
}

TEST_F(DeviceTest, textsAreSentForModerationOnlyOverHttps) {
    Deployment::getInstance().moderationAddress = "http://example.org/v4/text/check";
    SignatureUtil::Instance().CheckContent(1, "hello");
    EXPECT_THAT(loggedText, HasSubstr("must begin with https://"));
    EXPECT_EQ(SignatureUtil::genSignature("k", {{"b", 2}, {"a", "1"}}), "61a69137852b677c6814e2d2f8f1e588");
    EXPECT_THAT(SignatureUtil::GetIP(), testing::Not(""));
}

}  // namespace
}  // namespace client
