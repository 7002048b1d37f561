#pragma once

#include <cstdint>

namespace client {

/// The kinds of numbers that fly up in a fight, and the names of their sprites. Scripts can read these names.
struct TextTweenDefine {
    static constexpr std::int32_t FLY_TEXT_DEPTH = 11;
    /// Seconds that a text waits for each earlier one in its queue, see TextTweenDelay.
    static constexpr float EFFECT_INTERVAL_TIME = 0.2f;

    // What a text is about: a hit, a buff or a skill.
    static constexpr std::int32_t HURT_SOURCE = 1;
    static constexpr std::int32_t BUFF_SOURCE = 2;
    static constexpr std::int32_t SKILL_SOURCE = 3;
    // How a text flies, and for how many seconds.
    static constexpr std::int32_t HURT_EFFECT_TYPE = 1;
    static constexpr std::int32_t BUFF_EFFECT_TYPE = 2;
    static constexpr std::int32_t SKILL_EFFECT_TYPE = 3;
    static constexpr float HURT_EFFECT_TYPE_TIME = 1;
    static constexpr float BUFF_EFFECT_TYPE_TIME = 0.5f;
    static constexpr float SKILL_EFFECT_TYPE_TIME = 0.5f;
    static constexpr float ANIMALPLAYER_RELIVE_TIME = 0.5f;  ///< not used

    // What a number above an actor means, like damage or healing. The values are indices in glyphSpriteNames,
    // see NumberSprite.cpp.
    static constexpr std::int32_t FLY_TYPE_HURT = 0;
    static constexpr std::int32_t FLY_TYPE_CRI = 1;
    static constexpr std::int32_t FLY_TYPE_BUFF = 2;
    static constexpr std::int32_t FLY_TYPE_RENEW = 3;
    static constexpr std::int32_t FLY_TYPE_RESTRAIN = 4;
    static constexpr std::int32_t FLY_TYPE_ABSORPTION = 5;
    static constexpr std::int32_t FLY_TYPE_ADD_SHIELD = 6;
    static constexpr std::int32_t FLY_TYPE_SUB_SHIELD = 7;
    static constexpr std::int32_t FLY_TYPE_MAGIC_HURT = 8;

    static constexpr const char* altas_name = "fightNumAtlas";
    static constexpr const char* img_doge = "Battle_fonts_dofge";
    static constexpr const char* img_pre_cri = "ui_fightmain_zi-baoji";
    static constexpr const char* img_pre_absorption = "Battle_fonts_blue_absorb";
    static constexpr const char* img_pre_shield = "ui_fightmain_zi-hudun";
    static constexpr const char* num_cri_preStr = "ui_common_bj0";
    static constexpr const char* num_renew_preStr = "ui_common_zl0";
    static constexpr const char* num_renew_addStr = "ui_common_zl+";
    static constexpr const char* num_absorption_preStr = "Battle_fonts_blue_";
    static constexpr const char* num_debuff_preStr = "Battle_fonts_purple_";
    static constexpr const char* num_hurt_preStr = "ui_common_wl0";
    static constexpr const char* num_hurt_subStr = "ui_common_wl-";
    static constexpr const char* num_magic_hurt_preStr = "ui_common_mf0";
    static constexpr const char* num_magic_hurt_subStr = "ui_common_mf0-";
    static constexpr const char* num_restrain_preStr = "Battle_fonts_orange_";
    static constexpr const char* num_shield_preStr = "ui_common_hd0";
    static constexpr const char* num_shield_addStr = "ui_common_hd+";
    static constexpr const char* num_shield_subStr = "ui_common_hd-";
};

}  // namespace client
