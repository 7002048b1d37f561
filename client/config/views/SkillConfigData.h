#pragma once

#include "client/config/views/ConfigRow.h"

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace client {

class SkillCamShakeData;

/// A skill. Times are in frames, 30 per second, except moveBackTime, which is in seconds. The attacker
/// performs one or more actions, and the skill hits its targets once or several times. A parameter `step` is
/// the number of such an action or hit, counted from 1.
class SkillConfigData : public engine::Shared, protected ConfigRow {
public:
    /// The result is never null. If the table has no row for the skill, an error is logged once.
    static std::shared_ptr<SkillConfigData> getBaseSkill(std::int32_t id) {
        return findOrCreateRowView(dic, id);
    }
    explicit SkillConfigData(std::int32_t id);

    std::int32_t skillId() const { return _skillId; }
    Column<std::string> name{this, "name"};
    Column<std::int32_t> skill_type{this, "skill_type"};
    Column<std::int32_t> usePriority{this, "use_priority"};
    Column<std::int32_t> dirType{this, "dirType"};
    Column<std::int32_t> aoeType{this, "aoe"};
    Column<std::int32_t> maxTargetCount{this, "count"};
    Column<float> distanceFromtarget{this, "distance_fromtarget"};
    Column<std::int32_t> releaseType{this, "releaseType"};
    Column<std::int32_t> releaseOffsetX{this, "releaseOffset", 1};
    Column<std::int32_t> releaseOffsetZ{this, "releaseOffset", 2};
    Column<bool> isOnlyAddBlood{this, "blood_full", readIfExists};
    std::int32_t endActType() const { return 0; }

    // The attacker's actions.
    Column<std::int32_t> actionsCount{this, "actions", [](TableCell& cell) { return cell.length(); }};
    ListColumn<std::int32_t> getActionByStep{this, "actions"};
    ListColumn<std::int32_t> getActPlayTimePointByStep{this, "actTimePoint"};
    ListColumn<std::int32_t> getPosTypeByStep{this, "pos_type"};
    ListColumn<float> getDirOffsetDic{this, "dirOffset", readIntAsFloat};
    ListColumn<std::string> getSoundByStep{this, "sound"};
    ListColumn<float> getEffAttTimeByStep{this, "effAttControl", framesOrDefault<1>};
    Column<std::int32_t> time_stop{this, "time_stop"};
    Column<float> skillPlayTime{this, "skillPlayTime", framesOrDefault<30>};
    Column<float> finishHoldTime{this, "finish_hold_time"};
    Column<float> moveBackTime{this, "move_back_time", secondsToMoveBack};

    // Ids of the skill's effects.
    Column<std::vector<std::string>> actEffsList{this, "actEffect", readEffectIds};
    Column<std::vector<std::string>> targetEffsList{this, "targetEffect", readEffectIds};
    Column<std::vector<std::string>> everyOwnEffsList{this, "everyOwnEffect", readEffectIds};
    Column<std::vector<std::string>> everyOtherEffsList{this, "everyOtherEffect", readEffectIds};
    Column<std::string> flyEffStr{this, "flyEff"};
    Column<std::string> flyEndEff{this, "flyEndEff"};
    Column<bool> everyFlyEff{this, "everyFlyEff",
                             [](TableCell& cell) { return cell.as<std::int32_t>() > 0; }};

    // The hits of the skill.
    Column<std::int32_t> firstHurtTime{this, "first_hurt_time"};
    Column<std::vector<std::int32_t>> multiHurtTime{this, "multi_hurt_time"};
    /// For this function, the first hit is step 0, not 1.
    std::int32_t getShowHurtWaitTime(std::int32_t step) const;
    bool checkIsDiaupByHurtStep(std::int32_t step) const;
    bool getIsShowHitEffectByStep(std::int32_t step) const;
    /// The id of the effect that a hit shows, from the list in the column `columnName`. If the list has fewer
    /// elements than `step`, the result is the last one.
    std::string getHurtEffByStep(std::int32_t step, const std::string& columnName) const;

    // Ultra skills: if isUltra is above 0, the skill is shown on a separate stage, with its own camera.
    Column<float> isUltra{this, "is_ultra", readIntAsFloat};
    Column<std::string> ultraAnimController{this, "ultra_anim_controller"};
    Column<std::string> originalEffect{this, "originalEffect"};
    Column<std::int32_t> ultraShowUnitTime{this, "ultra_showunit_time"};
    Column<std::int32_t> exitUltracamTime{this, "exit_ultracam_time"};
    Column<std::int32_t> exitUltraSpaceTime{this, "exit_ultraspace_time"};

    Column<std::string> skillShoutSound{this, "shout_sound"};
    Column<std::int32_t> skillShoutPlayFrame{this, "shout_sound_start_time"};
    Column<std::string> skillKillSound{this, "kill_sound"};
    Column<std::string> skillBackSound{this, "back_sound"};

    ListColumn<float> getShakeTime{this, "shake_time"};
    ListColumn<float> getShakeGapPos{this, "shake_gapPos"};
    ListColumn<float> getShakeDelay{this, "shake_delay"};
    ListColumn<std::string> getShakeAnimator{this, "shake_animator", readIfExists};
    /// How the camera shakes at the time skillNowTime, or null if it doesn't shake. Times are in seconds.
    std::shared_ptr<SkillCamShakeData> getSkillCamShakeData(float skillStartTime, float skillNowTime,
                                                            float gameSpeed, float fps) const;

private:
    template <int defaultFrames>
    static float framesOrDefault(TableCell& cell) {
        const float frames = readIntAsFloat(cell);
        return frames < 1 ? defaultFrames : frames;
    }
    static float secondsToMoveBack(TableCell& cell);
    static std::vector<std::string> readEffectIds(TableCell& cell);
    static std::vector<std::shared_ptr<SkillCamShakeData>> readCamShakes(TableCell& cell);

    const std::int32_t _skillId;
    Column<std::vector<std::int32_t>> showHurtWaitTime{this, "show_hurt_wait_time"};
    Column<std::vector<std::int32_t>> multiHurtTimeDiaup{this, "hurt_diaup_step"};
    Column<std::vector<std::int32_t>> showHitEffectStep{this, "show_hit_effect_step"};
    Column<std::vector<std::shared_ptr<SkillCamShakeData>>> _camShakesList{this, "cam_shakes", readCamShakes};

    static inline RowViews<SkillConfigData> dic;
};

}  // namespace client
