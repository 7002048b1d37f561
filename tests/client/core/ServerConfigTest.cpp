#include "client/core/Deployment.h"
#include "client/core/ServerConfig.h"
#include "client/sdk/SDKInfo.h"
#include "client/sdk/SDKPlatform.h"
#include "engine/app/StoredSettings.h"

#include <gtest/gtest.h>

namespace client {
namespace {

class ServerConfigTest : public testing::Test {
protected:
    ServerConfigTest() {
        Deployment& deployment = Deployment::getInstance();
        deployment.centerServer = "centre-{1}.example";
        deployment.contentServer = "content.example:81";
        deployment.developerCenterServer = "centre.test";
        deployment.developerContentServer = "content.test:8080";
        SceneData::init();
    }
};

TEST_F(ServerConfigTest, developersConnectToTheirOwnServersByDefault) {
    ServerConfig::initLocalTest();
    EXPECT_EQ(ServerConfig::userID, "fff");
    EXPECT_EQ(ServerConfig::center_server, "centre.test");
    EXPECT_EQ(ServerConfig::cdn_server, "content.test:8080");

    engine::StoredSettings::getInstance().setString("userId", "ada");
    ServerConfig::initLocalTest();
    EXPECT_EQ(ServerConfig::userID, "ada");
}

TEST_F(ServerConfigTest, theChannelIdIsInsertedIntoTheHostNames) {
    SDKPlatform::CUR_PLATFORM = channel05;
    ServerConfig::initLocalTest();
    EXPECT_EQ(ServerConfig::center_server, "centre-{1}.example");
    EXPECT_EQ(ServerConfig::market, 5000001);

    SDKPlatform::ChannelID = "77";
    for (int attempt = 0; attempt < 2; ++attempt) {
        ServerConfig::resetServer();
        EXPECT_EQ(ServerConfig::center_server, "centre-77.example");
        EXPECT_EQ(ServerConfig::cdn_server, "content.example:81");
    }
}

TEST_F(ServerConfigTest, aMissingChannelIdCountsAsAnEmptyText) {
    ServerConfig::resetServer();
    EXPECT_EQ(ServerConfig::center_server, "centre-.example");
}

TEST(SDKInfo, thePhoneCountsAsOnWifiUntilTheSdkReportsOtherwise) {
    EXPECT_TRUE(SDKInfo::isWifi());
    SDKInfo::NetState = SDKInfo::NO_NET;
    EXPECT_FALSE(SDKInfo::isWifi());
}

}  // namespace
}  // namespace client
