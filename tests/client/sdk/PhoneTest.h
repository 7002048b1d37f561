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
        ServerConfig::center_server = centre.web().host();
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
                heard.push_back(std::string(event) + value.text());
            });
    }
    ~PhoneTest() override {
        EXPECT_THAT(centre.clientErrors(), testing::ElementsAreArray(expectedClientErrors));
    }

    static void selectChannel(SDKPlatformType channel) {
        SDKPlatform::CUR_PLATFORM = channel;
        SDKInterface::SdkConfig(channel == nosdk ? R"({"Platform": "nosdk"})"
                                                 : R"({"Platform": "channel05"})");
        SDKInterface::Create();
    }

    /// The calls that the SDK received since the last call of this function, one on each line.
    std::string asked() {
        const std::string all = PhoneStandIn::calls();
        const std::string fresh = all.substr(seen);
        seen = all.size();
        return fresh;
    }
    std::vector<std::string> takeEvents() { return std::exchange(heard, {}); }

    /// Waits in real time. If the client's clock ran faster, its requests would fail too early.
    template <class Condition>
    void wait(Condition condition) {
        while (!condition()) {
            const double next = realSecondsNow() + step;
            runFramesUntil([&] { return realSecondsNow() >= next || condition(); });
            play(step);
        }
    }

    standin::CentreServer centre;
    std::vector<std::string> expectedClientErrors;
    engine::JavaStandIn& java = engine::JavaStandIn::getInstance();

private:
    static double realSecondsNow() {
        return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
    }

    std::size_t seen = 0;
};

}  // namespace client
