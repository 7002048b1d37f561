#include "standin/content/ServerList.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <nlohmann/json.hpp>
#include <unistd.h>

#include <cstdio>
#include <fstream>
#include <string>
#include <vector>

namespace standin {
namespace {

using nlohmann::json;
using testing::ElementsAre;
using testing::IsEmpty;

class ServerListTest : public testing::Test {
protected:
    ~ServerListTest() override {
        std::remove(serversPath.c_str());
        std::remove(playersPath.c_str());
    }

    void readServers(const std::string& servers) {
        std::ofstream(serversPath) << servers;
        list.readFrom(serversPath, playersPath);
    }
    json sendRequest(const std::string& path, const json& form = {{"uid", "alma"}}) {
        return json::parse(list.answer("/single/" + path, form.dump()));
    }
    std::string offeredServerName(const std::string& path, const json& form = {{"uid", "alma"}}) {
        const json servers = sendRequest(path, form)["server"];
        return servers.size() == 1 ? servers[0].value("name", "") : "not one";
    }

    const std::string serversPath = testing::TempDir() + "servers" + std::to_string(getpid());
    const std::string playersPath = serversPath + ".players";
    ServerList list{"127.0.0.1:6010"};
};

TEST_F(ServerListTest, aLoginOffersOneServerAndTheServerListContainsAll) {
    readServers(R"({"zone": {"1": "Near", "2": "Far"}, "server": [
             {"name": "Old"}, {"name": "Full", "online": 5000}, {"name": "New", "default": 1, "zone": 2},
             {"name": "Broken", "status": -1}, {"name": "Tomorrow", "opens": 18}]})");
    EXPECT_EQ(offeredServerName("login"), "New");
    EXPECT_EQ(offeredServerName("recom"), "Old")
        << "the servers after New accept no players, so the search starts again";
    EXPECT_EQ(offeredServerName("login", {{"uid", "alma"}, {"server_flag", "s4"}}), "Broken")
        << "the player was last on this server";

    const json response = sendRequest("servers");
    EXPECT_EQ(response["server"].size(), 5u);
    EXPECT_EQ(response["user"]["openId"], "alma");
    EXPECT_EQ(response["server"][4]["status"], 0) << "the last server isn't open yet";
    EXPECT_EQ(sendRequest("login", {{"uid", "7"}, {"userId", "7"}})["user"]["openId"], "channel05_7")
        << "the id of a player who logs in through an SDK should contain the channel";
}

TEST_F(ServerListTest, theServerListShowsTheCharactersOfAnAccount) {
    std::ofstream(playersPath)
        << "login alma|1|x|s2\nlogin bruno|1|x|s1\nrole Mira 2 alma\nlogin alma|1|x|s1\n";
    readServers(R"({"zone": {"1": "Near"}, "server": [{"name": "One"}, {"name": "Two"}]})");
    EXPECT_EQ(offeredServerName("login"), "Two");
    const json servers = sendRequest("servers")["server"];
    EXPECT_THAT(servers[0]["role_list"], IsEmpty());
    EXPECT_THAT(servers[1]["role_list"],
                ElementsAre(json{{"role_name", "Mira"}, {"level", 1}, {"gender", 2}}));
}

TEST_F(ServerListTest, theServerListOfTheSampleGameCanBeRead) {
    list.readFrom("sample/servers.json", "");
    const json response = sendRequest("servers");
    for (const json& server : response["server"])
        EXPECT_TRUE(response["zone"].contains(server["zone"].dump())) << server["name"];
    EXPECT_TRUE(json::parse(list.notice()).contains("content"));
}

}  // namespace
}  // namespace standin
