#pragma once

#include "engine/core/Error.h"
#include "engine/core/Shared.h"

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <map>
#include <memory>
#include <vector>

namespace client {

// Records that describe one action of a fight, as the game server has computed it. The scripts create them
// from the server's messages, and pass them to the AttackVO that shows the action. Only PauseTimeRecording is
// created by AttackVO itself.

/// One hit on one fighter.
class FightHurtVo : public engine::Shared {
public:
    std::int64_t Target = 0;
    std::int32_t Type = 0;       ///< a constant like FightConst::FIGHTPLAY_HURTTYPE_NORMAL
    std::int64_t HurtValue = 0;  ///< the number that is shown to the player
    std::int64_t HPChange = 0;   ///< health that the target loses or gains; for a new shield, its strength
    std::int32_t Idx = 0;        ///< step of the action in which the hit happens, from 0 on
    std::int32_t Client = 0;     ///< 1: the effect of the hit is shown

    /// The fighter `guardId` protects the fighter `guardTargetId` with a skill. If the ids are 0, nobody is
    /// protected.
    void setGuardData(std::int64_t guardId, std::int64_t guardTargetId, std::int32_t guardSkillId) {
        _guardId = guardId;
        _guardTargetId = guardTargetId;
        _guardSkillId = guardSkillId;
    }
    std::int64_t guardId() const { return _guardId; }
    std::int64_t guardTargetId() const { return _guardTargetId; }
    std::int32_t guardSkillId() const { return _guardSkillId; }

    // Set by AttackVO when the hit is played.
    std::int32_t flyHurtType = 0;  ///< the look of the damage number, a TextTweenDefine::FLY_TYPE_...
    bool isLastAtk = false;        ///< the hit belongs to the last step
    bool playAttSound = false;
    bool isDiaup = false;  ///< the hit throws the target into the air

private:
    std::int64_t _guardId = 0;
    std::int64_t _guardTargetId = 0;
    std::int32_t _guardSkillId = 0;
};

/// All hits of an action, grouped by steps.
class FightHurtListVo : public engine::Shared {
public:
    using HurtList = std::vector<std::shared_ptr<FightHurtVo>>;

    void parseHurtList(const std::shared_ptr<FightHurtVo>& hurtVo) {
        if (!hurtVo) throw engine::ArgumentError("there is no hit to add");
        auto& hurtList = steps[hurtVo->Idx];
        if (!hurtList) hurtList = std::make_shared<HurtList>();
        hurtList->push_back(hurtVo);
        if (std::ranges::find(hurtTypeList, hurtVo->Type) == hurtTypeList.end())
            hurtTypeList.push_back(hurtVo->Type);
    }
    /// Null if the action has no hits in this step.
    std::shared_ptr<HurtList> getHurtListByStep(std::int32_t idx) const {
        const auto step = steps.find(idx);
        return step == steps.end() ? nullptr : step->second;
    }
    std::int32_t HurtStepLen() const { return static_cast<std::int32_t>(steps.size()); }
    void dispose() { steps.clear(); }

    std::vector<std::int32_t> hurtTypeList;  ///< the types of all hits, without duplicates

private:
    std::map<std::int32_t, std::shared_ptr<HurtList>> steps;  // shared, because scripts may keep a list
};

/// A buff that a fighter gets or loses.
class FightBuffVo : public engine::Shared {
public:
    std::int64_t Target = 0;
    std::int32_t BuffId = 0;
    std::int32_t Flag = 0;  ///< 0: add, 1: remove, other: add unless the target has it
    std::int32_t buffUid = 0;
};

class FightEnergyVo : public engine::Shared {
public:
    std::int64_t Target = 0;
    std::int64_t Value = 0;
};

/// A pause of the game during a skill. Times are in seconds of real time.
class PauseTimeRecording : public engine::Shared {
public:
    explicit PauseTimeRecording(double startTime) : _startTime(startTime) {}

    void setEndTime(double time) { _endTime = time; }
    double startTime() const { return _startTime; }
    double endTime() const { return _endTime; }  ///< 0 until the pause has ended
    double pauseTime() const { return _endTime == 0 ? 0 : _endTime - _startTime; }

private:
    double _startTime;
    double _endTime = 0;
};

}  // namespace client
