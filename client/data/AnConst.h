#pragma once

#include "engine/math/Vector.h"

#include <cstdint>
#include <map>
#include <string>

namespace client {

/// Constants of the actors.
struct AnConst {
    // The actions of an actor, which are values of the parameter "action" of his animator.
    static constexpr std::int32_t STAND = 0;
    static constexpr std::int32_t WALK = 1;
    static constexpr std::int32_t ATTACK = 2;
    static constexpr std::int32_t SKILL = 3;
    static constexpr std::int32_t DEFENSE = 4;
    static constexpr std::int32_t HIT = 5;
    static constexpr std::int32_t WALKBACK = 6;
    static constexpr std::int32_t RUSH = 6;
    static constexpr std::int32_t SKILL1 = 7;
    static constexpr std::int32_t SKILL_AOYI = 8;
    static constexpr std::int32_t HIT2 = 9;
    static constexpr std::int32_t DEATH = 10;
    static constexpr std::int32_t INTERACT1 = 11;
    static constexpr std::int32_t INTERACT2 = 12;
    static constexpr std::int32_t INTERACT3 = 13;
    static constexpr std::int32_t INTERACT4 = 14;
    static constexpr std::int32_t INTERACT5 = 15;
    static constexpr std::int32_t INTERACT6 = 16;
    static constexpr std::int32_t INTERACT7 = 17;
    static constexpr std::int32_t INTERACT8 = 18;
    static constexpr std::int32_t INTERACT9 = 19;
    static constexpr std::int32_t INTERACT10 = 20;
    // An actor that a hit has thrown into the air: he flies up, lands and gets up again.
    static constexpr std::int32_t HIT_FUKONG = 21;
    static constexpr std::int32_t HIT_LUODI = 22;
    static constexpr std::int32_t HIT_QISHEN = 23;
    static constexpr std::int32_t DEBUT = 24;  ///< the actor enters a fight
    static constexpr std::int32_t DORMANCY = 25;

    /// Gestures that a hero in a window makes from time to time, by their names in "tb_hero_clothes".
    static inline std::map<std::string, std::int32_t> INTERACT_DIC{
        {"interact2", INTERACT2}, {"interact3", INTERACT3}, {"interact4", INTERACT4},
        {"interact5", INTERACT5}, {"interact6", INTERACT6}, {"interact7", INTERACT7},
        {"interact8", INTERACT8}, {"interact9", INTERACT9}, {"interact10", INTERACT10}};

    // The click box and the position of a model for which the table "tb_bodily" has none.
    static inline const engine::Vector3 BASE_CENTER{0, 1, 0};
    static inline const engine::Vector3 BASE_SIZE{0.8f, 2, 0.8f};
    static inline const engine::Vector3 BASE_POSITION{0, 0, 0};
};

}  // namespace client
