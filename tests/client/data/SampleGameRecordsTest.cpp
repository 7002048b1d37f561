#include "client/data/PetData.h"
#include "client/data/PlayerData.h"
#include "client/data/RoleData.h"
#include "tests/client/net/GameServerTest.h"

namespace client {
namespace {

using testing::HasSubstr;
using testing::Not;

class SampleGameRecordsTest : public GameServerTest {
protected:
    SampleGameRecordsTest() {
        storeResource("/lua/casual.gl", engine::files::read(SAMPLE_SCRIPTS "/casual.gl"));
        storeResource("/lua/casualDes.gl", engine::files::read(SAMPLE_SCRIPTS "/casualDes.gl"));
        luaManager.init();
        runFramesUntil([this] { return luaManager.lua() != nullptr; });
        while (!luaManager.isBind()) runFramesFor(secondsPerFrame);
    }
};

TEST_F(SampleGameRecordsTest, recordsCombineValuesFromTheServerAndTheTables) {
    PlayerData& player = PlayerData::getInstance();
    player.login_token = player.appsecret = "never-logged";
    call("enter", std::to_string(servers.gatewayPort()));
    runFramesUntil([&] { return player.data().roleId != 0; });
    EXPECT_EQ(player.data().roleId, roleIdOfAlma);

    call("printRecords");
    const auto fox = engine::make<PetData>(1);
    fox->nickname("Cinder");
    fox->beast_id(3001);
    fox->addBuffData(1, 1);
    call("print", "record of " + call<std::string>("describeRecord", fox));
    for (const char* line : {"Alma: /model/hero/zs, size 1, name [FFFFFF], buffs: none",
                             "苔藓小鬼: /model/monster/moss_imp, size 0.7, name [FF0000], buffs: "
                             "冰冻, 烛光",
                             "布洛克: /model/hero/brock, size 1.1, name [FFFFFF], buffs: 隐身",
                             "Cinder: /model/ember_fox, size 1, name [FFFFFF], buffs: 燃烧",
                             "布洛克铁匠铺: /model/constructions/forge, size 1, name [FFFFFF], "
                             "grown into forge_3"})
        EXPECT_THAT(loggedText, HasSubstr(std::string("record of ") + line + '\n'));
    EXPECT_THAT(loggedText, Not(HasSubstr("never-logged")));
}

}  // namespace
}  // namespace client
