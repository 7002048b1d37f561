#pragma once

#include "client/data/ActionState.h"
#include "client/data/FightHeroData.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <utility>

namespace client {

/// The record of a player, who looks like one of the heroes.
class UsData : public FightHeroData {
public:
    // The inherited functions use the hero's name, but a player has his own.
    const std::string& nickname() const override { return ThingData::nickname(); }
    void nickname(std::optional<std::string> name) override { ThingData::nickname(std::move(name)); }
    std::int32_t volume() const override { return 0; }

    /// The player's state. Bit 0: he is fighting. Bit 1: he flies on a mount. Bit 3: he is swimming.
    std::shared_ptr<ActionState> curState = engine::make<ActionState>();

    std::int32_t serverId = 0;
    std::string serverPrev;
    std::int32_t onLine = 0;
    std::int32_t profession = 0;
    std::int32_t career = 0;
    std::int32_t gender = 0;
    double exp = 0;
    std::int32_t force = 0;
    std::string baseName;
    std::int32_t vipLv = 0;
    std::int32_t vipType = 0;
    std::string league_name;
    std::int64_t league_id = 0;
    std::int32_t league_pos = 0;
};

}  // namespace client
