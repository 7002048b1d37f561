#include "standin/game/Fight.h"

#include "game.pb.h"
#include "standin/game/SampleFile.h"

#include <algorithm>
#include <charconv>
#include <cstdint>
#include <cstdlib>
#include <map>
#include <set>
#include <stdexcept>
#include <string_view>
#include <utility>

namespace standin {
namespace {

using nlohmann::json;

// The client's numbers for kinds of fighters, kinds of hits, and changes of buffs.
constexpr int hero = 5, monster = 3;
enum Hurt { plain, critical, missed, healing };
constexpr int burning = 1004;
constexpr int buffAdded = 0, buffRemoved = 1;

constexpr int maxEnergy = 100, energyGainPerSkill = 50;

struct Fighter {
    int id = 0;
    int health = 0;
    int maxHealth = 0;
    int energy = 0;
    std::map<int, int> buffs;  ///< the number of each buff, by the ID of its row in "tb_buff"
};

/// Reads the value of a hit, like 210, or "310!" for a critical hit.
int readHitValue(const json& written) {
    const std::string text = written.is_string() ? written.get<std::string>() : written.dump();
    const char* const end = text.data() + text.size();
    int value = 0;
    const auto [rest, problem] = std::from_chars(text.data(), end, value);
    const bool isValid = rest == end || std::string_view(rest, end) == "!";
    constexpr int most = 100000000;
    if (problem != std::errc() || !isValid || std::abs(value) > most)
        throw std::runtime_error(text + " isn't a hit like 210, \"310!\" or -120");
    return value;
}

/// Computes a fight, one action after the other.
class FightSimulation {
public:
    protocol::ProtoFightVo add(const json& entry, bool isOnLeftSide) {
        const std::string name = entry.at("name");
        const int health = entry.at("health");
        const int place = entry.at("place");
        const int id = static_cast<int>(fighters.size()) + 1;
        if (health <= 0 || !fighters.try_emplace(name, Fighter{id, health, health, 0, {}}).second)
            throw std::runtime_error(name + " has no health, or the name of another fighter");
        if (place < 1 || place > 6 || !places.emplace(isOnLeftSide, place).second)
            throw std::runtime_error(name + " needs a free place from 1 to 6");
        protocol::ProtoFightVo fighter;
        fighter.set_id(id);
        fighter.set_own_name(name);
        fighter.set_pos(place);
        fighter.set_hp(health);
        fighter.set_max_hp(health);
        const int look = entry.at("look");
        // A look is a row of "tb_monster" or, from 100000 on, of "tb_hero_clothes".
        constexpr int firstHeroClothesId = 100000;
        fighter.set_kind(look < firstHeroClothesId ? monster : hero);
        if (look < firstHeroClothesId)
            fighter.set_show_monster(look);
        else
            fighter.mutable_show_hero()->set_cloth(look);
        return fighter;
    }

    protocol::ProtoActionVo play(const json& entry) {
        protocol::ProtoActionVo action;
        Fighter& attacker = living(entry.at("by"));
        action.set_attack(attacker.id);
        if (entry.contains("burns")) {
            const int value = readHitValue(entry.at("burns"));
            take(attacker, value);
            action.set_type(burning);
            action.set_value(value);
            return action;
        }
        action.set_skill(entry.at("skill"));
        if (entry.contains("guard")) {
            const json& guard = entry.at("guard");
            action.set_value(living(guard.at("by")).id);
            action.set_flag(living(guard.at("for")).id);
            action.set_sub_type(guard.at("skill"));
        }
        pay(attacker, entry.value("costs", 0), *action.add_energies());
        for (const auto& [name, values] : entry.at("hits").items()) {
            Fighter& target = living(name);
            for (int step = 0; step < static_cast<int>(values.size()); ++step)
                *action.add_hurts() = hit(target, step, values[static_cast<std::size_t>(step)]);
        }
        for (const auto& [name, buff] : readBuffs(entry, "buffs")) {
            Fighter& target = fighters.at(name);
            const int number = target.buffs[buff] = ++lastBuffNumber;
            *action.add_buffs2() = change(target, buff, number, buffAdded);
        }
        for (const auto& [name, buff] : readBuffs(entry, "frees")) {
            Fighter& target = fighters.at(name);
            const auto known = target.buffs.extract(buff);
            if (!known) throw std::runtime_error(name + " has no such buff");
            *action.add_buffs2() = change(target, buff, known.mapped(), buffRemoved);
        }
        return action;
    }

private:
    /// `name` is "buffs" for new buffs, or "frees" for buffs that end. Returns the ID of a row in "tb_buff"
    /// for the name of each fighter.
    static std::map<std::string, int> readBuffs(const json& entry, const char* name) {
        return entry.value(name, std::map<std::string, int>());
    }

    Fighter& living(const std::string& name) {
        const auto found = fighters.find(name);
        if (found == fighters.end() || found->second.health == 0)
            throw std::runtime_error(name + " isn't a living fighter");
        return found->second;
    }

    static void take(Fighter& target, int value) {
        const std::int64_t left = std::int64_t{target.health} - value;
        target.health = static_cast<int>(std::clamp<std::int64_t>(left, 0, target.maxHealth));
    }

    static void pay(Fighter& attacker, int costs, protocol::ProtoPair& change) {
        if (costs > attacker.energy)
            throw std::runtime_error("the skill costs more energy than its fighter has");
        const int left =
            costs > 0 ? attacker.energy - costs : std::min(attacker.energy + energyGainPerSkill, maxEnergy);
        change.set_key(attacker.id);
        change.set_value(left - attacker.energy);
        attacker.energy = left;
    }

    static protocol::ProtoHurtVo hit(Fighter& target, int step, const json& written) {
        int value = 0;
        Hurt kind = plain;
        if (written == "miss") {
            kind = missed;
        } else if (written.is_string()) {
            value = readHitValue(written);
            kind = critical;
        } else {
            value = readHitValue(written);
            if (value < 0) kind = healing;
        }
        take(target, value);
        protocol::ProtoHurtVo hurt;
        hurt.set_target(target.id);
        hurt.set_type(kind);
        hurt.set_value(std::abs(value));
        hurt.set_cur(target.health);
        hurt.set_death(target.health == 0 ? 1 : 0);
        hurt.set_cur_id(step);
        hurt.set_client(1);
        return hurt;
    }

    static protocol::ProtoBuffVo change(const Fighter& target, int buff, int number, int state) {
        protocol::ProtoBuffVo change;
        change.set_target(target.id);
        change.set_id(buff);
        change.set_unq(number);
        change.set_flag(state);
        return change;
    }

    std::map<std::string, Fighter> fighters;
    /// The occupied places: whether a place is on the left side, and its number.
    std::set<std::pair<bool, int>> places;
    int lastBuffNumber = 0;
};

Message computeFight(const json& fight) {
    protocol::Proto50102025 record;
    record.set_id(fight.at("scene"));
    FightSimulation stage;
    forEachEntry(fight.at("left"),
                 [&](const json& entry) { *record.add_att_side() = stage.add(entry, true); });
    forEachEntry(fight.at("right"),
                 [&](const json& entry) { *record.add_def_side() = stage.add(entry, false); });
    const json& rounds = fight.at("rounds");
    record.set_turn(static_cast<int>(rounds.size()));
    for (int round = 0; round < static_cast<int>(rounds.size()); ++round)
        forEachEntry(rounds[static_cast<std::size_t>(round)], [&](const json& entry) {
            protocol::ProtoActionVo action = stage.play(entry);
            action.set_cur_id(round + 1);
            record.add_fights(action.SerializeAsString());
        });
    return {50102025, record.SerializeAsString()};
}

}  // namespace

Message readFight(const std::string& file) {
    Message fight;
    readJsonFile(file, [&fight](const json& written) { fight = computeFight(written); });
    return fight;
}

}  // namespace standin
