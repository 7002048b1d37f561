#pragma once

#include <cstdint>

namespace client {

/// The kinds of things in a scene, like players and monsters. Scripts and servers use the same numbers.
struct AnKind {
    static constexpr std::int32_t USER = 1;  ///< the player's own role
    static constexpr std::int32_t PLAYER = 2;
    static constexpr std::int32_t MONSTER = 3;
    static constexpr std::int32_t MOUNTS = 4;
    static constexpr std::int32_t STAR = 5;  ///< a hero
    static constexpr std::int32_t SCENE_EFFECT = 6;
    static constexpr std::int32_t NPC = 7;
    static constexpr std::int32_t PET = 8;
    static constexpr std::int32_t ACTIVITY_THING = 9;
    static constexpr std::int32_t CAR = 11;
    static constexpr std::int32_t FA_QI = 12;  ///< a magic artefact
    static constexpr std::int32_t MOUSE_EFFECT = 15;
    static constexpr std::int32_t JINGLING = 16;  ///< a small spirit that accompanies an actor
    static constexpr std::int32_t CONSTRUCTION = 18;
    static constexpr std::int32_t UIROOM = 19;  ///< a room of the main hall

    // The direction of an attack. NORMAL is straight ahead.
    static constexpr std::int32_t ATTACK_DIRTYPE_NORMAL = 0;
    static constexpr std::int32_t ATTACK_DIRTYPE_TAGET = 1;
    static constexpr std::int32_t ATTACK_DIRTYPE_SELFCAMP = 2;
    static constexpr std::int32_t ATTACK_DIRTYPE_TAGETCAMP = 3;

    // Elements: wind, fire, water, earth, sun and moon.
    static constexpr std::int32_t ATTRS_FENG = 1;
    static constexpr std::int32_t ATTRS_HUO = 2;
    static constexpr std::int32_t ATTRS_SHUI = 3;
    static constexpr std::int32_t ATTRS_TU = 4;
    static constexpr std::int32_t ATTRS_RI = 5;
    static constexpr std::int32_t ATTRS_YUE = 6;
};

}  // namespace client
