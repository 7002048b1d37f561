#include "client/proto/ProtobufNet.h"
#include "client/proto/messages/Proto50102025.h"
#include "client/proto/messages/ProtoActionVo.h"
#include "standin/game/Fight.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <unistd.h>

#include <cstdio>
#include <fstream>
#include <map>
#include <string>

namespace standin {
namespace {

using client::ProtobufNet;

TEST(Fight, aFightReportsTheRemainingHealthAfterEachHit) {
    const auto fight = ProtobufNet::unSerialize<client::Proto50102025>(readFight("sample/fight.json").body);
    EXPECT_EQ(fight->id, 10201);
    ASSERT_EQ(fight->att_side.size(), 3u);
    ASSERT_EQ(fight->def_side.size(), 3u);
    std::map<int, int> health, energy;
    for (const auto* side : {&fight->att_side, &fight->def_side})
        for (const auto& fighter : *side) health[fighter.id] = fighter.hp;
    constexpr int burningActionType = 1004;
    for (const auto& bytes : fight->fights) {
        const auto action = ProtobufNet::unSerialize<client::ProtoActionVo>(bytes);
        EXPECT_GT(health[action->attack], 0);
        if (action->type == burningActionType) health[action->attack] -= action->value;
        for (const auto& change : action->energies) {
            energy[change.key] += change.value;
            EXPECT_GE(energy[change.key], 0);
        }
        for (const auto& hurt : action->hurts) {
            health[hurt.target] -= hurt.value;
            EXPECT_EQ(hurt.cur, health[hurt.target]);
            EXPECT_EQ(hurt.death, hurt.cur == 0 ? 1 : 0);
        }
    }
    for (const auto& fighter : fight->def_side) EXPECT_EQ(health[fighter.id], 0) << fighter.own_name;
}

TEST(Fight, fightsWithImpossibleActionsAreRejected) {
    const std::string fightPath = testing::TempDir() + "fight" + std::to_string(getpid());
    const auto readFightWithActions = [&](const std::string& actions) {
        std::ofstream(fightPath)
            << R"({"scene": 1, "left": [{"name": "A", "look": 100101, "place": 1, "health": 10}],
                                   "right": [{"name": "B", "look": 2001, "place": 1, "health": 10}],
                                   "rounds": [[)"
            << actions << "]]}";
        return readFight(fightPath);
    };
    const std::string killingAction = R"({"by": "A", "skill": 1, "hits": {"B": [10]}})";
    EXPECT_NO_THROW(readFightWithActions(killingAction));
    EXPECT_ANY_THROW(readFightWithActions(killingAction + R"(, {"by": "B", "skill": 1, "hits": {}})"))
        << "a dead fighter can't act";
    EXPECT_ANY_THROW(readFightWithActions(R"({"by": "A", "skill": 1, "hits": {"C": [10]}})"));
    for (const char* invalidDamage : {R"("many")", R"("5?")", "1e30", "99999999999", "[]"})
        EXPECT_ANY_THROW(readFightWithActions(std::string(R"({"by": "A", "skill": 1, "hits": {"B": [)") +
                                              invalidDamage + "]}}"))
            << invalidDamage;
    EXPECT_ANY_THROW(readFightWithActions(R"({"by": "A", "skill": 1, "costs": 50, "hits": {}})"))
        << "a fighter without energy can't spend any";
    EXPECT_NO_THROW(readFightWithActions(
        R"({"by": "A", "skill": 1, "hits": {}}, {"by": "A", "skill": 1, "costs": 50, "hits": {}})"));
    EXPECT_ANY_THROW(readFightWithActions(R"({"by": "A", "skill": 1, "hits": {}, "frees": {"B": 1}})"));
    EXPECT_ANY_THROW(readFight(fightPath + ".nowhere"));
    std::remove(fightPath.c_str());
}

}  // namespace
}  // namespace standin
