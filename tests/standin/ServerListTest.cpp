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
        std::remove(file.c_str());
        std::remove(players.c_str());
    }

    void read(const std::string& servers) {
        std::ofstream(file) << servers;
        list.readFrom(file, players);
    }
    json ask(const std::string& path, const json& form = {{"uid", "alma"}}) {
        return json::parse(list.answer("/single/" + path, form.dump()));
    }
    std::string offered(const std::string& path, const json& form = {{"uid", "alma"}}) {
        const json servers = ask(path, form)["server"];
        return servers.size() == 1 ? servers[0].value("name", "") : "not one";
    }

    const std::string file = testing::TempDir() + "servers" + std::to_string(getpid());
    const std::string players = file + ".players";
    ServerList list{"127.0.0.1:6010"};
};

TEST_F(ServerListTest, aLoginOffersOneServerAndTheServerListContainsAll) {
    read(R"({"zone": {"1": "Near", "2": "Far"}, "server": [
             {"name": "Old"}, {"name": "Full", "online": 5000}, {"name": "New", "default": 1, "zone": 2},
             {"name": "Broken", "status": -1}, {"name": "Tomorrow", "opens": 18}]})");
    EXPECT_EQ(offered("login"), "New");
    EXPECT_EQ(offered("recom"), "Old") << "the others can't be entered";
    EXPECT_EQ(offered("login", {{"uid", "alma"}, {"server_flag", "s4"}}), "Broken") << "he was there last";

    const json all = ask("servers");
    EXPECT_EQ(all["server"].size(), 5u);
    EXPECT_EQ(all["user"]["openId"], "alma");
    EXPECT_EQ(all["server"][4]["status"], 0) << "it opens tomorrow";
    EXPECT_EQ(ask("login", {{"uid", "7"}, {"userId", "7"}})["user"]["openId"], "channel05_7") << "by an SDK";
}

TEST_F(ServerListTest, theServerListShowsTheCharactersOfAnAccount) {
    std::ofstream(players) << "login alma|1|x|s2\nlogin bruno|1|x|s1\nrole Mira 2 alma\nlogin alma|1|x|s1\n";
    read(R"({"zone": {"1": "Near"}, "server": [{"name": "One"}, {"name": "Two"}]})");
    EXPECT_EQ(offered("login"), "Two");
    const json servers = ask("servers")["server"];
    EXPECT_THAT(servers[0]["role_list"], IsEmpty());
    EXPECT_THAT(servers[1]["role_list"],
                ElementsAre(json{{"role_name", "Mira"}, {"level", 1}, {"gender", 2}}));
}

TEST_F(ServerListTest, theServerListOfTheSampleGameCanBeRead) {
    list.readFrom("sample/servers.json", "");
    const json answer = ask("servers");
    for (const json& server : answer["server"])
        EXPECT_TRUE(answer["zone"].contains(server["zone"].dump())) << server["name"];
    EXPECT_TRUE(json::parse(list.notice()).contains("content"));
}

}  // namespace
}  // namespace standin
