#include "client/config/LanUtil.h"
#include "client/config/LangDefine.h"
#include "client/core/ServerConfig.h"
#include "client/login/servers/ServerListData.h"
#include "client/sdk/SDKPlatform.h"
#include "engine/app/StoredSettings.h"
#include "engine/core/Error.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <memory>
#include <string>
#include <vector>

namespace client {
namespace {

using engine::Json;
using testing::ElementsAre;
using testing::IsEmpty;

/// An answer of the centre server with these game servers. `user` adds members to the JSON object of the
/// account.
Json makeServerListAnswer(const std::string& servers, const std::string& user = "") {
    return Json::read(R"({"zone": {"7": "Far", "2": "Near"}, "server": [)" + servers +
                      R"(], "user": {"openId": "42")" + user + "}}");
}

std::shared_ptr<ServerListData> readServerList(const Json& answer) {
    const auto list = engine::make<ServerListData>();
    list->readFromJson(answer);
    return list;
}

std::string defaultServerName(const std::string& servers) {
    const auto server = readServerList(makeServerListAnswer(servers))->getDefaultServer();
    return server ? server->name : "none";
}

TEST(ServerListData, serversAreSortedIntoTabsByZone) {
    LangDefine::initDic();
    const auto list = readServerList(makeServerListAnswer(R"(
        {"name": "A", "zone": 7, "status": 2},
        {"name": "B", "zone": "2", "role_list": [{"role_name": "Alma", "level": "7", "gender": 1}]},
        {"name": "C", "zone": 7, "role_list": []})"));
    std::vector<std::int32_t> tabZones;
    for (const auto& tab : list->allZoneList) tabZones.push_back(tab->zone);
    EXPECT_THAT(tabZones, ElementsAre(ServerButtinListData::recommended, ServerButtinListData::mine, 2, 7));
    EXPECT_EQ(list->allZoneList[0]->name, "推荐服");
    EXPECT_EQ(list->allZoneList[3]->name, "Far");
    ASSERT_EQ(list->allServerDic.find(7)->size(), 2u);
    EXPECT_EQ(list->allServerDic.find(7)->back()->zoneName, "Far");
    ASSERT_EQ(list->myServerList.size(), 1u);
    EXPECT_EQ(list->myServerList[0]->roleList[0].level, 7);

    EXPECT_EQ(readServerList(makeServerListAnswer(""))->allZoneList.size(), 2u)
        << "a zone must have a tab even if it has no servers";
}

TEST(ServerListData, theDefaultServerIsTheOneThePlayerMostLikelyWants) {
    const std::string oldServer =
        R"({"name": "old", "zone": 2, "open_time": 5, "online": 1, "max_online": 9},)";
    const std::string busyServer =
        R"({"name": "busy", "zone": 2, "open_time": 8, "online": 3, "max_online": 9},)";
    const std::string calmServer =
        R"({"name": "calm", "zone": 7, "open_time": 8, "online": 2, "max_online": 9},)";
    const std::string fullServer =
        R"({"name": "full", "zone": 7, "open_time": 9, "online": 9, "max_online": 9},)";
    const std::string serverWithRole = R"({"name": "own", "zone": 7, "role_list": [{"role_name": "Alma"}]},)";
    const std::string firstDefaultServer = R"({"name": "first", "zone": 2, "default": 1},)";
    const std::string secondDefaultServer = R"({"name": "second", "zone": 7, "default": 1},)";
    const std::string serverWithoutLoad = R"({"name": "unknown", "zone": 2})";  // without max_online
    const struct {
        std::string servers;
        const char* expectedName;
    } cases[]{
        {firstDefaultServer + serverWithRole + serverWithoutLoad, "own"},
        {oldServer + firstDefaultServer + secondDefaultServer + serverWithoutLoad, "second"},
        {oldServer + busyServer + calmServer + fullServer + serverWithoutLoad, "calm"},
        {fullServer + serverWithoutLoad, "full"},
        {calmServer + calmServer + oldServer + serverWithoutLoad, "calm"},
        {serverWithoutLoad, "unknown"},
        {"", "none"},
    };
    for (const auto& testCase : cases)
        EXPECT_EQ(defaultServerName(testCase.servers), testCase.expectedName) << testCase.servers;
}

TEST(ServerListData, invalidServerListsAreRefused) {
    for (const char* text :
         {R"([])", R"({"zone": {}, "server": [], "user": {}})", R"({"server": [], "user": {"openId": "42"}})",
          R"({"zone": {}, "server": {}, "user": {"openId": "42"}})",
          R"({"zone": {"2": "Near"}, "server": [{"zone": 3}], "user": {"openId": "42"}})",
          R"({"zone": {"2": "Near"}, "server": ["S1"], "user": {"openId": "42"}})",
          R"({"zone": {"2": "Near"}, "server": [{"zone": 2, "status": "fine"}], "user": {"openId": "42"}})",
          R"({"zone": {"north": "Near"}, "server": [], "user": {"openId": "42"}})",
          R"({"zone": {}, "server": [], "user": {"openId": null}})",
          R"({"zone": {}, "server": [], "user": {"openId": "42", "is_ban": "perhaps"}})"})
        EXPECT_THROW(readServerList(Json::read(text)), engine::FormatError) << text;
}

TEST(ServerListData, theServerListContainsThePlayersAccountAndChannel) {
    ServerConfig::market = 5;
    const auto listForBannedPlayer = readServerList(makeServerListAnswer(
        "", R"(, "package": "12", "channel_code": 3, "channel": "north", "is_ban": "1")"));
    EXPECT_TRUE(listForBannedPlayer->isBan);
    EXPECT_EQ(ServerConfig::userID, "42");
    EXPECT_EQ(ServerConfig::market, 12);
    EXPECT_EQ(SDKPlatform::ChannelID, "12");
    EXPECT_EQ(ServerConfig::agentCode, 3);
    EXPECT_EQ(ServerConfig::channel, "north");

    EXPECT_FALSE(
        readServerList(makeServerListAnswer("", R"(, "package": "abc", "channel": null, "is_ban": null)"))
            ->isBan);
    EXPECT_EQ(ServerConfig::market, 12);
    EXPECT_EQ(ServerConfig::channel, "north");
}

TEST(ServerListData, eachServerStateHasATextAndAnIcon) {
    LanUtil::lanConfig = engine::make<LangConfigData>();
    LanUtil::lanConfig->lanDic = {{123610, "Quiet、New"}, {123623, "closed、calm、full"}};
    const struct {
        const char* server;
        const char* expectedState;
        const char* expectedIcon;
    } cases[]{{R"({"ad_status": 1, "status": -1})", "New", "closed"},
              {R"({"ad_status": 0, "status": 0})", "Quiet", "calm"},
              {R"({"status": 5})", "", "full"},
              {R"({"ad_status": 2, "status": -3})", "", "closed"},
              {R"({"ad_status": -1, "status": 2147483647})", "", "full"}};
    for (const auto& testCase : cases) {
        const OneServerData server(Json::read(testCase.server));
        EXPECT_EQ(server.getState(), testCase.expectedState) << testCase.server;
        EXPECT_EQ(server.getStateIcon(), testCase.expectedIcon) << testCase.server;
    }
}

TEST(ServerListData, theLastLoginIsStoredUntilItIsDeleted) {
    const auto storedLogin = [] { return ServerListData::TryGetLastLoginInfoInPlayerPrefs(); };
    ServerListData::DelLastLoginInfoInPlayerPrefs();
    EXPECT_TRUE(storedLogin().isNull());
    ServerListData::SaveLastLoginInfoToPlayerPrefs("s1", "alma");
    ServerListData::SaveLastLoginInfoToPlayerPrefs("s2", "42");
    EXPECT_EQ(storedLogin().write(), R"({"server_flag":"s2","account":"42"})");
    ServerListData::DelLastLoginInfoInPlayerPrefs();
    EXPECT_TRUE(storedLogin().isNull());
    for (const char* invalidLogin : {"", "{", "[1]", "5"}) {
        engine::StoredSettings::getInstance().setString("LASTTIME_LOGIN_INFO", invalidLogin);
        EXPECT_TRUE(storedLogin().isNull()) << invalidLogin;
    }
}

}  // namespace
}  // namespace client
