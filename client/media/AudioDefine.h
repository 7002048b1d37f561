#pragma once

#include <cstdint>

namespace client {

/// Values that stand in the table "tb_music". Each of its rows is a sound.
struct AudioDefine {
    // The column "kind" decides which of the player's volume settings applies to a sound.
    static constexpr std::int32_t MUSIC = 1;
    static constexpr std::int32_t SOUND = 2;
    static constexpr std::int32_t CHAT = 3;
    static constexpr std::int32_t LOGIN = 4;
    static constexpr std::int32_t NPC_TALK = 5;
    static constexpr std::int32_t SKILL = 6;

    // The groups of sounds. The column "player_id" says to which group a sound belongs.
    static constexpr std::int32_t CHAT_PLAYER = 0;  ///< for sounds of the chat and voice messages
    static constexpr std::int32_t BG_PLAYER = 1;
    static constexpr std::int32_t SCENE_PLAYER = 2;  ///< for sounds with a position in the scene
    static constexpr std::int32_t EFFECT_PLAYER = 3;
    static constexpr std::int32_t UI_PLAYER = 4;
    static constexpr std::int32_t NPC_PLAYER = 5;
    static constexpr std::int32_t OTHER_PLAYER = 6;
    /// For sounds of skills, which play at the speed of the fight.
    static constexpr std::int32_t SKILL_PLAYER = 7;
    static constexpr std::int32_t APPEARANCE_PLAYER = 8;
    static constexpr std::int32_t ANIMATION_CALCULUS_BG_PLAYER = 9;
    static constexpr std::int32_t soundGroupCount = 10;

    /// How many sounds of this group can be heard at once. Not for SCENE_PLAYER and SKILL_PLAYER, which have
    /// no limit.
    static constexpr std::int32_t getSoundLength(std::int32_t soundGroup) {
        switch (soundGroup) {
            case EFFECT_PLAYER: return 5;
            case OTHER_PLAYER: return 3;
            default: return 1;
        }
    }

    // These two sounds need no row in "tb_music", so that they can be played before the scripts are loaded.
    static constexpr const char* LOGIN_WIN_BG = "LOGIN_WIN_BG";
    static constexpr const char* LOGIN_CLICK = "LOGIN_CLICK";
};

}  // namespace client
