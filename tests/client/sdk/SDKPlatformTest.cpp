#include "client/core/Deployment.h"
#include "client/core/ServerConfig.h"
#include "client/resource/CWebUpdateDefine.h"
#include "client/resource/UrlManager.h"
#include "client/sdk/SDKInterface.h"
#include "client/sdk/SDKPlatform.h"
#include "client/update/Version.h"
#include "engine/core/Error.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace client {
namespace {

void applySettings(const std::string& settings) {
    SDKInterface::SdkConfig(settings);
    SDKPlatform::Init();
}

TEST(ChannelSettings, theSettingsOfAnSdkChannelDefineItsServers) {
    Deployment::getInstance().centerServer = "centre.example";
    ServerConfig::center_server = "developer.example";
    UrlManager::getUrl();  // caches the old address, which the settings must replace
    applySettings(
        R"({"Platform": "Channel05", "Market": "7", "CDNServer": "content.example", "CDNResRoot": "/res",
              "UseHTTPS": "True", "ShowVersion": "1.2.3", "ShowAgeLogo": false, "ShowAgreement": true,
              "AllAndroidFileName": "all.data"})");
    EXPECT_EQ(SDKPlatform::CUR_PLATFORM, channel05);
    EXPECT_EQ(SDKPlatform::GetPackageName(), "channel05_7");
    EXPECT_EQ(ServerConfig::center_server, "centre.example");
    EXPECT_EQ(CWebUpdateDefine::serverAllFile(), "https://content.example/res/all.data");
    EXPECT_EQ(CWebUpdateDefine::serverVersionFile(), "https://content.example/res/version_android.txt");
    EXPECT_EQ(Version::SHOW_VERSION, "1.2.3");
    EXPECT_FALSE(SDKPlatform::ShowAgeLogo);
    EXPECT_TRUE(SDKPlatform::ShowLoginUILogo);
    EXPECT_EQ(SDKPlatform::ShowAgreement, 1);

    applySettings(R"({"Platform": "channel06"})");
    EXPECT_EQ(SDKPlatform::CUR_PLATFORM, channel05) << "the settings must be applied only once";
}

TEST(ChannelSettings, sdkChannelsShowTheAgreementOnlyIfConfigured) {
    applySettings(R"({"Platform": "ios"})");
    EXPECT_EQ(SDKPlatform::CUR_PLATFORM, ios);
    EXPECT_EQ(SDKPlatform::ShowAgreement, 0);
}

TEST(ChannelSettings, withoutAnSdkTheMarketAndAgreementSettingsAreIgnored) {
    ServerConfig::market = 3;
    applySettings(
        R"({"Platform": "NOSDK", "Market": 7, "ShowAgreement": 2, "ShowVersion": "1.2.3", "UseHTTPS": true})");
    EXPECT_EQ(SDKPlatform::CUR_PLATFORM, nosdk);
    EXPECT_EQ(SDKPlatform::GetPackageName(), "nosdk_3");
    EXPECT_EQ(SDKPlatform::ShowAgreement, 1);
    EXPECT_EQ(Version::SHOW_VERSION, "1.2.3");
    EXPECT_THAT(UrlManager::prefixRequestLoginStr(), testing::StartsWith("https://"));
}

TEST(ChannelSettings, anUnknownChannelNameInTheSettingsThrows) {
    EXPECT_THROW(applySettings(R"({"Platform": "channel99"})"), engine::FormatError);
}

}  // namespace
}  // namespace client
