#include "client/core/EventsDefine.h"
#include "client/core/MsgUtil.h"
#include "client/data/PlayerData.h"
#include "client/net/BaseProxy.h"
#include "client/net/Connection.h"
#include "client/net/ProxyManager.h"
#include "client/proto/ProtobufNet.h"
#include "client/proto/messages/Proto80112002.h"
#include "standin/game/Wire.h"

#include <gtest/gtest.h>

namespace client {
namespace {

void receiveUnlockedFeatures(std::initializer_list<std::pair<int, int>> flags) {
    Proto80112002 push;
    for (const auto& [id, flag] : flags) {
        ProtoFunctionOpen& function = push.function_open.emplace_back();
        function.function_id = id;
        function.function_flag = flag;
    }
    Connection::handler(standin::encodeReply(80112002, 0, ProtobufNet::Serialize(push)));
}

TEST(Proxies, theClientStoresWhichFeaturesAreUnlocked) {
    ProxyManager::initProxy();
    const auto playerProxy = ProxyManager::getProxy("PlayerProxy");
    ASSERT_TRUE(playerProxy);
    ProxyManager::initProxy();
    EXPECT_EQ(ProxyManager::getProxy("PlayerProxy"), playerProxy);

    std::string unlockEvents;
    MsgUtil::addEventListener(EventsDefine::FUNCTION_OPEN_UPDATE, [&](const engine::Value& ids) {
        for (const engine::Value& id : *ids.asList()) unlockEvents += id.text() + " ";
        unlockEvents += "| ";
    });
    const FuncOpenData& functions = PlayerData::getInstance().funcOpenData;
    receiveUnlockedFeatures({{5, 1}});
    receiveUnlockedFeatures({{5, 1}, {7, 1}, {8, 0}});
    receiveUnlockedFeatures({{5, 0}});
    receiveUnlockedFeatures({});
    EXPECT_EQ(unlockEvents, "5 | 7 | ");
    EXPECT_FALSE(functions.checkFuncOpenById(5));
    EXPECT_TRUE(functions.checkFuncOpenById(7));

    ProxyManager::disposeProxy();
    receiveUnlockedFeatures({{9, 1}});
    EXPECT_FALSE(functions.checkFuncOpenById(9));
}

}  // namespace
}  // namespace client
