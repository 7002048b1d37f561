#pragma once

#include <array>
#include <cstdint>
#include <string_view>

namespace client {

/// Constants for roles: their gender, career and equipment, and what they can train.
struct RoleDefine {
    static constexpr std::int32_t MALE = 1, FEMALE = 2;
    static constexpr std::int32_t SABER = 1, CASTER = 2, ARCHER = 3;

    // The parts of a role's equipment. MoreUtil has other numbers for the same parts.
    static constexpr std::int32_t PART_HELMET = 1;
    static constexpr std::int32_t PART_CLOTH = 2;
    static constexpr std::int32_t PART_BARCER = 3;
    static constexpr std::int32_t PART_GLOVE = 4;
    static constexpr std::int32_t PART_GAITER = 5;
    static constexpr std::int32_t PART_SHOE = 6;
    static constexpr std::int32_t PART_AMULET = 7;
    static constexpr std::int32_t PART_NECKLACE = 8;
    static constexpr std::int32_t PART_RING = 9;
    static constexpr std::int32_t PART_BANGLE = 10;
    static constexpr std::int32_t PART_CUFF = 11;
    static constexpr std::int32_t PART_WEAPON = 12;

    // What a role can train. Each of these has its own tab in a window. The number is the tab's index in the
    // lists below.
    static constexpr std::int32_t ROLE_INFO = 0;
    static constexpr std::int32_t ZHANQI_INFO = 1;    ///< the mount
    static constexpr std::int32_t SHENBING_INFO = 2;  ///< the divine weapon
    static constexpr std::int32_t FAQI_INFO = 3;      ///< the magic artefact
    static constexpr std::int32_t XINAYU_INFO = 4;    ///< the wings
    // The spirit pet, its weapon, mount, wings and hat.
    static constexpr std::int32_t LINGCHONG_INFO = 5;
    static constexpr std::int32_t LINGWU_INFO = 6;
    static constexpr std::int32_t LINGQI_INFO = 7;
    static constexpr std::int32_t LINGYU_INFO = 8;
    static constexpr std::int32_t LINGMAO_INFO = 9;
    static constexpr std::int32_t TIANGANG_INFO = 10;

    template <class T>
    using PerTab = std::array<T, 11>;
    static constexpr PerTab<std::int32_t> idList{0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10};
    /// The names of the tabs, as ids of the language table.
    static constexpr PerTab<std::int32_t> lanList{102802, 102803, 102804, 102805, 102806, 102807,
                                                  102808, 102809, 102810, 102811, 102812};
    /// The features of the game that the player must have unlocked to open the tabs.
    static constexpr PerTab<std::string_view> funList{
        "role",           "fun_mount",     "fun_god_equip",   "fun_magic",
        "fun_wing",       "fun_beast",     "fun_beast_equip", "fun_beast_mount",
        "fun_beast_wing", "fun_beast_mao", "fun_tian_gang"};
    static constexpr PerTab<bool> hideCheckBox{false, true, true, false, true, false,
                                               false, true, true, true,  true};
    static constexpr PerTab<std::int32_t> baseSkillList{0, 0, 0, 0, 0, 400070001, 0, 0, 0, 0, 0};
    static constexpr PerTab<std::int32_t> config_packs{1, 10, 20, 30, 40, 50, 60, 70, 80, 90, 100};
    static constexpr PerTab<std::int32_t> config_parts{1, 101, 201, 301, 401, 501, 601, 701, 801, 901, 1001};
    static constexpr PerTab<std::int32_t> config_sub_type{0, 18, 22, 20, 19, 21, 23, 24, 25, 26, 27};

    // The tables for each tab: abilities, growth and upgrades. The first tab (ROLE_INFO) has no tables, and
    // "no" marks the end of each list.
    using TablePerTab = std::array<std::string_view, 12>;
    static constexpr TablePerTab config_name_ab{"",           "mount_ability", "sb_ability", "fq_ability",
                                                "xy_ability", "lc_ability",    "lw_ability", "lq_ability",
                                                "ly_ability", "lm_ability",    "tg_ability", "no"};
    static constexpr TablePerTab config_name_gr{"",          "mount_growth", "dsb_growth", "fq_growth",
                                                "xy_growth", "lc_growth",    "lw_growth",  "lq_growth",
                                                "ly_growth", "lm_growth",    "tg_growth",  "no"};
    static constexpr TablePerTab config_name_lvs{"",
                                                 "role_upgrade_zq",
                                                 "role_upgrade_sb",
                                                 "role_upgrade_fq",
                                                 "role_upgrade_xy",
                                                 "role_upgrade_lc",
                                                 "role_upgrade_lw",
                                                 "role_upgrade_lq",
                                                 "role_upgrade_ly",
                                                 "role_upgrade_lm",
                                                 "role_upgrade_tg",
                                                 "no"};

    // The attributes of a fighter: their columns, the ids of their names in the language table, and their
    // weights in the fighter's total strength.
    template <class T>
    using PerAttribute = std::array<T, 12>;
    static constexpr PerAttribute<std::string_view> paramList{
        "attack",     "defence",      "health",          "hit",    "dodge",    "crit", "toughness",
        "crit_multi", "damage_multi", "reduction_multi", "damage", "reduction"};
    static constexpr PerAttribute<std::int32_t> paramLanList{104901, 104902, 104903, 104904, 104905, 104906,
                                                             104907, 104908, 104909, 104910, 104909, 104910};
    static constexpr PerAttribute<float> paramFightRateList{5, 5, 0.5f, 15, 15, 15, 15, 0, 0, 0, 0, 0};
};

}  // namespace client
