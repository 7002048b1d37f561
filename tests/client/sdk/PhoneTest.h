#pragma once

#include "client/PhoneStandIn.h"
#include "client/data/PlayerData.h"
#include "client/data/RoleData.h"
#include "client/data/VipData.h"
#include "client/sdk/SDKInfo.h"
#include "client/sdk/SDKInterface.h"
#include "client/sdk/SDKMessageHandle.h"
#include "engine/java/JavaStandIn.h"
#include "standin/content/CentreServer.h"
#include "tests/client/net/GameServerTest.h"

#include <chrono>

namespace client {

/// A phone with the SDK of a distribution channel, for example an app store. The centre server and the game
/// servers run in the test's process.
class PhoneTest : public GameServerTest {
protected:
    PhoneTest() {
        ServerConfig::center_server = centreServer.webServer().host();
        ServerConfig::serverName = "S3 Blue Harbour";
        ServerConfig::serverId = 12;
        ServerConfig::sign = "s1";
        ServerConfig::market = 7;
        PhoneStandIn::getInstance().connect();
        selectChannel(channel05);
        for (const auto event : {EventsDefine::LOGIN_BACK_SEVER_SELECTED, EventsDefine::RELOGIN,
                                 EventNames::SDK_ON_CHANGE_NET_STATE, EventNames::SELECT_FILE,
                                 EventNames::SERVER_SELECT_BACK, EventNames::Text_Check_Pass})
            MsgUtil::addEventListener(event, [this, event](const engine::Value& value) {
                notifications.push_back(std::string(event) + value.text());
            });
    }
    ~PhoneTest() override {
        EXPECT_THAT(centreServer.clientErrors(), testing::ElementsAreArray(expectedClientErrors));
    }

    static void selectChannel(SDKPlatformType channel) {
        SDKPlatform::CUR_PLATFORM = channel;
        SDKInterface::SdkConfig(channel == nosdk ? R"({"Platform": "nosdk"})"
                                                 : R"({"Platform": "channel05"})");
        SDKInterface::Create();
    }

    /// The calls that the SDK received since the last call of this function, one on each line.
    std::string takeSdkCalls() {
        const std::string allCalls = PhoneStandIn::callsAsText();
        const std::string newCalls = allCalls.substr(takenCallsLength);
        takenCallsLength = allCalls.size();
        return newCalls;
    }
    std::vector<std::string> takeNotifications() { return std::exchange(notifications, {}); }

    /// Waits in real time. If the client's clock ran faster, its requests would fail too early.
    template <class Condition>
    void waitInRealTime(Condition condition) {
        while (!condition()) {
            const double nextStepTime = realSecondsNow() + secondsPerFrame;
            runFramesUntil([&] { return realSecondsNow() >= nextStepTime || condition(); });
            runFramesFor(secondsPerFrame);
        }
    }

    standin::CentreServer centreServer;
    std::vector<std::string> expectedClientErrors;
    engine::JavaStandIn& javaStandIn = engine::JavaStandIn::getInstance();

private:
    static double realSecondsNow() {
        return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
    }

    std::size_t takenCallsLength = 0;
};

}  // namespace client
