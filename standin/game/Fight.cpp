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
constexpr int heroKind = 5, monsterKind = 3;
enum HitKind { normal, critical, missed, healing };
constexpr int burningDamageType = 1004;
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
int readHitValue(const json& hitEntry) {
    const std::string text = hitEntry.is_string() ? hitEntry.get<std::string>() : hitEntry.dump();
    const char* const end = text.data() + text.size();
    int value = 0;
    const auto [parseEnd, parseError] = std::from_chars(text.data(), end, value);
    const bool isValid = parseEnd == end || std::string_view(parseEnd, end) == "!";
    constexpr int maxHitValue = 100000000;
    if (parseError != std::errc() || !isValid || std::abs(value) > maxHitValue)
        throw std::runtime_error(text + " isn't a hit like 210, \"310!\" or -120");
    return value;
}

/// Computes a fight, one action after the other.
class FightSimulation {
public:
    protocol::ProtoFightVo addFighter(const json& entry, bool isOnLeftSide) {
        const std::string name = entry.at("name");
        const int health = entry.at("health");
        const int place = entry.at("place");
        const int id = static_cast<int>(fighters.size()) + 1;
        if (health <= 0 || !fighters.try_emplace(name, Fighter{id, health, health, 0, {}}).second)
            throw std::runtime_error(name + " has no health, or the name of another fighter");
        if (place < 1 || place > 6 || !occupiedPlaces.emplace(isOnLeftSide, place).second)
            throw std::runtime_error(name + " needs a free place from 1 to 6");
        protocol::ProtoFightVo fighter;
        fighter.set_id(id);
        fighter.set_own_name(name);
        fighter.set_pos(place);
        fighter.set_hp(health);
        fighter.set_max_hp(health);
        const int lookId = entry.at("look");
        // A look is a row of "tb_monster" or, from 100000 on, of "tb_hero_clothes".
        constexpr int firstHeroClothesId = 100000;
        fighter.set_kind(lookId < firstHeroClothesId ? monsterKind : heroKind);
        if (lookId < firstHeroClothesId)
            fighter.set_show_monster(lookId);
        else
            fighter.mutable_show_hero()->set_cloth(lookId);
        return fighter;
    }

    protocol::ProtoActionVo playAction(const json& entry) {
        protocol::ProtoActionVo action;
        Fighter& attacker = livingFighter(entry.at("by"));
        action.set_attack(attacker.id);
        if (entry.contains("burns")) {
            const int value = readHitValue(entry.at("burns"));
            applyDamage(attacker, value);
            action.set_type(burningDamageType);
            action.set_value(value);
            return action;
        }
        action.set_skill(entry.at("skill"));
        if (entry.contains("guard")) {
            const json& guard = entry.at("guard");
            action.set_value(livingFighter(guard.at("by")).id);
            action.set_flag(livingFighter(guard.at("for")).id);
            action.set_sub_type(guard.at("skill"));
        }
        updateEnergy(attacker, entry.value("costs", 0), *action.add_energies());
        for (const auto& [name, values] : entry.at("hits").items()) {
            Fighter& target = livingFighter(name);
            for (int step = 0; step < static_cast<int>(values.size()); ++step)
                *action.add_hurts() = applyHit(target, step, values[static_cast<std::size_t>(step)]);
        }
        for (const auto& [name, buffId] : readBuffs(entry, "buffs")) {
            Fighter& target = fighters.at(name);
            const int buffNumber = target.buffs[buffId] = ++lastBuffNumber;
            *action.add_buffs2() = makeBuffChange(target, buffId, buffNumber, buffAdded);
        }
        for (const auto& [name, buffId] : readBuffs(entry, "frees")) {
            Fighter& target = fighters.at(name);
            const auto removedBuff = target.buffs.extract(buffId);
            if (!removedBuff) throw std::runtime_error(name + " has no such buff");
            *action.add_buffs2() = makeBuffChange(target, buffId, removedBuff.mapped(), buffRemoved);
        }
        return action;
    }

private:
    /// `name` is "buffs" for new buffs, or "frees" for buffs that end. Returns the ID of a row in "tb_buff"
    /// for the name of each fighter.
    static std::map<std::string, int> readBuffs(const json& entry, const char* name) {
        return entry.value(name, std::map<std::string, int>());
    }

    Fighter& livingFighter(const std::string& name) {
        const auto found = fighters.find(name);
        if (found == fighters.end() || found->second.health == 0)
            throw std::runtime_error(name + " isn't a living fighter");
        return found->second;
    }

    static void applyDamage(Fighter& target, int damage) {
        const std::int64_t remainingHealth = std::int64_t{target.health} - damage;
        target.health = static_cast<int>(std::clamp<std::int64_t>(remainingHealth, 0, target.maxHealth));
    }

    static void updateEnergy(Fighter& attacker, int energyCost, protocol::ProtoPair& energyChange) {
        if (energyCost > attacker.energy)
            throw std::runtime_error("the skill costs more energy than its fighter has");
        const int newEnergy = energyCost > 0 ? attacker.energy - energyCost
                                             : std::min(attacker.energy + energyGainPerSkill, maxEnergy);
        energyChange.set_key(attacker.id);
        energyChange.set_value(newEnergy - attacker.energy);
        attacker.energy = newEnergy;
    }

    static protocol::ProtoHurtVo applyHit(Fighter& target, int step, const json& hitEntry) {
        int value = 0;
        HitKind kind = normal;
        if (hitEntry == "miss") {
            kind = missed;
        } else if (hitEntry.is_string()) {
            value = readHitValue(hitEntry);
            kind = critical;
        } else {
            value = readHitValue(hitEntry);
            if (value < 0) kind = healing;
        }
        applyDamage(target, value);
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

    static protocol::ProtoBuffVo makeBuffChange(const Fighter& target, int buffId, int buffNumber,
                                                int state) {
        protocol::ProtoBuffVo change;
        change.set_target(target.id);
        change.set_id(buffId);
        change.set_unq(buffNumber);
        change.set_flag(state);
        return change;
    }

    std::map<std::string, Fighter> fighters;
    /// The occupied places: whether a place is on the left side, and its number.
    std::set<std::pair<bool, int>> occupiedPlaces;
    int lastBuffNumber = 0;
};

Message computeFight(const json& fight) {
    protocol::Proto50102025 record;
    record.set_id(fight.at("scene"));
    FightSimulation simulation;
    forEachEntry(fight.at("left"),
                 [&](const json& entry) { *record.add_att_side() = simulation.addFighter(entry, true); });
    forEachEntry(fight.at("right"),
                 [&](const json& entry) { *record.add_def_side() = simulation.addFighter(entry, false); });
    const json& rounds = fight.at("rounds");
    record.set_turn(static_cast<int>(rounds.size()));
    for (int round = 0; round < static_cast<int>(rounds.size()); ++round)
        forEachEntry(rounds[static_cast<std::size_t>(round)], [&](const json& entry) {
            protocol::ProtoActionVo action = simulation.playAction(entry);
            action.set_cur_id(round + 1);
            record.add_fights(action.SerializeAsString());
        });
    return {50102025, record.SerializeAsString()};
}

}  // namespace

Message readFight(const std::string& file) {
    Message fight;
    readJsonFile(file, [&fight](const json& fightJson) { fight = computeFight(fightJson); });
    return fight;
}

}  // namespace standin
