#pragma once

#include "engine/core/Shared.h"
#include "engine/math/Vector.h"

#include <cstdint>
#include <string>
#include <vector>

namespace client {

// Scripts and the fight records of the game server use these names and numbers. clang-format is off because
// it would align the backslashes.
// clang-format off
#define CLIENT_FIGHT_CODES(CODE) \
    /* Attribute ids */ \
    CODE(HP, 1) \
    CODE(MP, 2) \
    CODE(EXP, 3) \
    CODE(FIGHT_STATE, 4) \
    CODE(BASE_ATTACK_DIS, 5) \
    CODE(SPEED, 6) \
    CODE(PK_STATE, 7) \
    CODE(ANGRY, 8) \
    CODE(SKILLFUL, 9) \
    CODE(CAMP, 10) \
    CODE(JUMP, 11) \
    CODE(LEVEL, 12) \
    CODE(LUOMO, 13) \
    /* Player state keys */ \
    CODE(PLAYER_FIGHT_STATE, 0) \
    CODE(MAP_FORCE_RIDE, 1) \
    CODE(MAP_FORCE_JUMP, 2) \
    CODE(MAP_FORCE_SWIM, 3) \
    CODE(PLAYER_RIDE_STATE, 4) \
    /* Ride states */ \
    CODE(RIDE_STATE_NORMAL, 0) \
    CODE(RIDE_STATE_FEIPAN, 1) \
    CODE(RIDE_STATE_MOUNT, 2) \
    CODE(RIDE_STATE_SWIM, 3) \
    CODE(RIDE_STATE_COMOUNT, 4) \
    /* Sides of a fight */ \
    CODE(FIGHTPLAY_ATTACKER, 0) \
    CODE(FIGHTPLAY_DEFENDER, 1) \
    /* Camera */ \
    CODE(FIGTHTPLAY_LEFTCAM_OFFSETX, 1000) \
    CODE(FIGTHTPLAY_CAMERA_DIS, 100) \
    CODE(FIGTHTPLAY_CAMERA_DIS_MUL, 10000) \
    /* Where a skill is released */ \
    CODE(FIGHTPLAY_SKILL_RELEASETYPE_ORGIN, 0) \
    CODE(FIGHTPLAY_SKILL_RELEASETYPE_CENTER, 1) \
    CODE(FIGHTPLAY_SKILL_RELEASETYPE_TARGET, 2) \
    CODE(FIGHTPLAY_SKILL_RELEASETYPE_DISTANCE_FROMTARGET, 3) \
    CODE(FIGHTPLAY_SKILL_RELEASETYPE_FRONT_SELF, 4) \
    CODE(FIGHTPLAY_SKILL_RELEASETYPE_DISTANCE_FROM_ENEMY, 5) \
    CODE(FIGHTPLAY_SKILL_RELEASETYPE_FIRST_COLUMN_CENTER, 6) \
    CODE(FIGHTPLAY_SKILL_RELEASETYPE_FRONT_ENEMY, 7) \
    /* Steps of a fight */ \
    CODE(FIGHTPLAY_BEVSTATE_INIT, 1) \
    CODE(FIGHTPLAY_BEVSTATE_ROUND_START, 2) \
    CODE(FIGHTPLAY_BEVSTATE_BEV_START, 3) \
    CODE(FIGHTPLAY_BEVSTATE_BEV_BREAK, 4) \
    CODE(FIGHTPLAY_BEVSTATE_ROUND_END, 5) \
    CODE(FIGHTPLAY_BEVSTATE_ROTATION_END, 6) \
    CODE(FIGHTPLAY_BEVSTATE_FIGHT_END, 7) \
    /* What a step does */ \
    CODE(FIGHTPLAY_BEVTYPE_USESKILL, 1) \
    CODE(FIGHTPLAY_BEVTYPE_ATTACKER_VICTORY, 2) \
    CODE(FIGHTPLAY_BEVTYPE_DEFENDER_VICTORY, 3) \
    CODE(FIGHTPLAY_BEVTYPE_DOGE, 15) \
    /* Hurt types: normal, critical, dodged, healing, life steal, a new shield, past the shield */ \
    CODE(FIGHTPLAY_HURTTYPE_NORMAL, 0) \
    CODE(FIGHTPLAY_HURTTYPE_BAOJI, 1) \
    CODE(FIGHTPLAY_HURTTYPE_SHANBI, 2) \
    CODE(FIGHTPLAY_HURTTYPE_ZHILIAO, 3) \
    CODE(FIGHTPLAY_HURTTYPE_XIXUE, 4) \
    CODE(FIGHTPLAY_HURTTYPE_HUDUN, 5) \
    CODE(FIGHTPLAY_HURTTYPE_IGNORESHIELD, 6) \
    /* Action types */ \
    CODE(FIGHT_ACTION_TYPE_2, 2) \
    CODE(FIGHT_ACTION_TYPE_CHIXUZHILIAO, 1003) \
    CODE(FIGHT_ACTION_TYPE_BLEED, 1004) \
    CODE(FIGHT_ACTION_TYPE_REVIVE, 1005) \
    CODE(FIGHT_ACTION_TYPE_HUDUN, 1006) \
    CODE(FIGHT_ACTION_TYPE_EXTRA_ACTIONS, 1007) \
    CODE(FIGHT_ACTION_TYPE_ZHUFU, 1009) \
    CODE(FIGHT_ACTION_TYPE_1010, 1010) \
    CODE(FIGHT_ACTION_TYPE_1014, 1014) \
    CODE(FIGHT_ACTION_TYPE_1015, 1015) \
    CODE(FIGHT_ACTION_TYPE_1016, 1016) \
    CODE(FIGHT_ACTION_TYPE_1018, 1018) \
    CODE(FIGHT_ACTION_TYPE_1023, 1023) \
    CODE(FIGHT_ACTION_TYPE_1024, 1024) \
    CODE(FIGHT_ACTION_TYPE_1026, 1026) \
    CODE(FIGHT_ACTION_TYPE_1027, 1027) \
    CODE(FIGHT_ACTION_TYPE_1028, 1028) \
    /* Indexes for getDiaupParams() */ \
    CODE(DIAUP_PARAMS_IDX_UP, 1) \
    CODE(DIAUP_PARAMS_IDX_UP_TIME, 2) \
    CODE(DIAUP_PARAMS_IDX_DOWN, 3) \
    CODE(DIAUP_PARAMS_IDX_DOWN_TIME, 4) \
    CODE(DIAUP_PARAMS_IDX_HEIGHT, 5)
// clang-format on

#define CLIENT_FIGHT_CODE(name, number) static constexpr std::int32_t name = number;

/// Constants of fights, and the positions of the fighters. Lengths are in hundredths of a scene unit.
class FightConst : public engine::Permanent {
public:
    CLIENT_FIGHT_CODES(CLIENT_FIGHT_CODE)

    static constexpr float FIGHTPLAY_ATTACK_TARGET_STAND_OFFSET_X = 150;
    // Effects of an actor that jumps to another position: where he vanishes, and where he appears.
    static constexpr const char* BLINK_ORIGIN_EFFECT_ID = "shunyitexiao";
    static constexpr const char* BLINK_END_EFFECT_ID = "shunyitexiao_hit";

    // Positions of the fighters. Scripts may change them.

    /// The coordinates of the positions 1 to 6 in a formation.
    static inline std::vector<std::int32_t> FIGHTPLAY_POSX_ARR{240, 240, 500, 500, 500, 500};
    static inline std::vector<std::int32_t> FIGHTPLAY_POSZ_ARR{-100, 500, -400, 0, 400, 800};
    /// `formationId` is a position in the formation. The other parameters have no effect. The result is 0 if
    /// there is no such position.
    static std::int32_t getFightPosX(std::int32_t rotation, std::int32_t formationId,
                                     std::int32_t formationType);
    static std::int32_t getFightPosZ(std::int32_t rotation, std::int32_t formationId,
                                     std::int32_t formationType);

    static inline engine::Vector3 FIGHTPLAY_ATTACKER_CENTER{-450, 0, 0};
    static inline engine::Vector3 FIGHTPLAY_DEFENDER_CENTER{450, 0, 0};
    static inline engine::Vector3 FIGHTPLAY_ATTACKER_FRONT_CENTER{-300, 0, 0};
    static inline engine::Vector3 FIGHTPLAY_ATTACKER_BACK_CENTER{-450, 0, 0};
    static inline engine::Vector3 FIGHTPLAY_DEFENDER_FRONT_CENTER{300, 0, 0};
    static inline engine::Vector3 FIGHTPLAY_DEFENDER_BACK_CENTER{450, 0, 0};
    /// The centre of the fight in the scene that is shown.
    static engine::Vector3 FIGHTPLAY_STAGE_CENTER();

    // Values from the table "tb_fight_const".

    /// How a hit throws a fighter into the air. `idx` is one of DIAUP_PARAMS_IDX_...
    static float getDiaupParams(std::int32_t idx);
    /// The column of the table "tb_skill" that has the effects of hits of this type. Null if such hits have
    /// no effect.
    static const std::string* getHurtTypeEffectKey(std::int32_t type);
};

#undef CLIENT_FIGHT_CODE

}  // namespace client
