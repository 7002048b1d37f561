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

std::shared_ptr<ServerListData> read(const Json& answer) {
    const auto list = engine::make<ServerListData>();
    list->readFromJson(answer);
    return list;
}

std::string defaultServerName(const std::string& servers) {
    const auto server = read(makeServerListAnswer(servers))->getDefaultServer();
    return server ? server->name : "none";
}

TEST(ServerListData, serversAreSortedIntoTabsByZone) {
    LangDefine::initDic();
    const auto list = read(makeServerListAnswer(R"(
        {"name": "A", "zone": 7, "status": 2},
        {"name": "B", "zone": "2", "role_list": [{"role_name": "Alma", "level": "7", "gender": 1}]},
        {"name": "C", "zone": 7, "role_list": []})"));
    std::vector<std::int32_t> tabs;
    for (const auto& tab : list->allZoneList) tabs.push_back(tab->zone);
    EXPECT_THAT(tabs, ElementsAre(ServerButtinListData::recommended, ServerButtinListData::mine, 2, 7));
    EXPECT_EQ(list->allZoneList[0]->name, "推荐服");
    EXPECT_EQ(list->allZoneList[3]->name, "Far");
    ASSERT_EQ(list->allServerDic.find(7)->size(), 2u);
    EXPECT_EQ(list->allServerDic.find(7)->back()->zoneName, "Far");
    ASSERT_EQ(list->myServerList.size(), 1u);
    EXPECT_EQ(list->myServerList[0]->roleList[0].level, 7);

    EXPECT_EQ(read(makeServerListAnswer(""))->allZoneList.size(), 2u)
        << "zones have a tab without servers, too";
}

TEST(ServerListData, theDefaultServerIsTheOneThePlayerMostLikelyWants) {
    const std::string old = R"({"name": "old", "zone": 2, "open_time": 5, "online": 1, "max_online": 9},)";
    const std::string busy = R"({"name": "busy", "zone": 2, "open_time": 8, "online": 3, "max_online": 9},)";
    const std::string calm = R"({"name": "calm", "zone": 7, "open_time": 8, "online": 2, "max_online": 9},)";
    const std::string full = R"({"name": "full", "zone": 7, "open_time": 9, "online": 9, "max_online": 9},)";
    const std::string own = R"({"name": "own", "zone": 7, "role_list": [{"role_name": "Alma"}]},)";
    const std::string first = R"({"name": "first", "zone": 2, "default": 1},)";
    const std::string second = R"({"name": "second", "zone": 7, "default": 1},)";
    const std::string unknown = R"({"name": "unknown", "zone": 2})";  // without max_online
    const struct {
        std::string servers;
        const char* name;
    } cases[]{
        {first + own + unknown, "own"},
        {old + first + second + unknown, "second"},
        {old + busy + calm + full + unknown, "calm"},
        {full + unknown, "full"},
        {calm + calm + old + unknown, "calm"},
        {unknown, "unknown"},
        {"", "none"},
    };
    for (const auto& c : cases) EXPECT_EQ(defaultServerName(c.servers), c.name) << c.servers;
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
        EXPECT_THROW(read(Json::read(text)), engine::FormatError) << text;
}

TEST(ServerListData, theServerListContainsThePlayersAccountAndChannel) {
    ServerConfig::market = 5;
    const auto banned = read(makeServerListAnswer(
        "", R"(, "package": "12", "channel_code": 3, "channel": "north", "is_ban": "1")"));
    EXPECT_TRUE(banned->isBan);
    EXPECT_EQ(ServerConfig::userID, "42");
    EXPECT_EQ(ServerConfig::market, 12);
    EXPECT_EQ(SDKPlatform::ChannelID, "12");
    EXPECT_EQ(ServerConfig::agentCode, 3);
    EXPECT_EQ(ServerConfig::channel, "north");

    EXPECT_FALSE(
        read(makeServerListAnswer("", R"(, "package": "abc", "channel": null, "is_ban": null)"))->isBan);
    EXPECT_EQ(ServerConfig::market, 12);
    EXPECT_EQ(ServerConfig::channel, "north");
}

TEST(ServerListData, eachServerStateHasATextAndAnIcon) {
    LanUtil::lanConfig = engine::make<LangConfigData>();
    LanUtil::lanConfig->lanDic = {{123610, "Quiet、New"}, {123623, "closed、calm、full"}};
    const struct {
        const char* server;
        const char* word;
        const char* icon;
    } cases[]{{R"({"ad_status": 1, "status": -1})", "New", "closed"},
              {R"({"ad_status": 0, "status": 0})", "Quiet", "calm"},
              {R"({"status": 5})", "", "full"},
              {R"({"ad_status": 2, "status": -3})", "", "closed"},
              {R"({"ad_status": -1, "status": 2147483647})", "", "full"}};
    for (const auto& c : cases) {
        const OneServerData server(Json::read(c.server));
        EXPECT_EQ(server.getState(), c.word) << c.server;
        EXPECT_EQ(server.getStateIcon(), c.icon) << c.server;
    }
}

TEST(ServerListData, theLastLoginIsStoredUntilItIsDeleted) {
    const auto stored = [] { return ServerListData::TryGetLastLoginInfoInPlayerPrefs(); };
    ServerListData::DelLastLoginInfoInPlayerPrefs();
    EXPECT_TRUE(stored().isNull());
    ServerListData::SaveLastLoginInfoToPlayerPrefs("s1", "alma");
    ServerListData::SaveLastLoginInfoToPlayerPrefs("s2", "42");
    EXPECT_EQ(stored().write(), R"({"server_flag":"s2","account":"42"})");
    ServerListData::DelLastLoginInfoInPlayerPrefs();
    EXPECT_TRUE(stored().isNull());
    for (const char* broken : {"", "{", "[1]", "5"}) {
        engine::StoredSettings::getInstance().setString("LASTTIME_LOGIN_INFO", broken);
        EXPECT_TRUE(stored().isNull()) << broken;
    }
}

}  // namespace
}  // namespace client
