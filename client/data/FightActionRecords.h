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

// What happens in one action of a fight, as the game server computed it. The scripts read the server's
// messages, fill these records and hand them to the AttackVO that plays the action.

/// One hit on one unit.
class FightHurtVo : public engine::Shared {
public:
    std::int64_t Target = 0;
    std::int32_t Type = 0;       ///< see FightConst::FIGHTPLAY_HURTTYPE_NORMAL
    std::int64_t HurtValue = 0;  ///< shown to the player
    std::int64_t HPChange = 0;   ///< health that the target loses or gains; for a new shield, its strength
    std::int32_t Idx = 0;        ///< the step of the action, from 0 on
    std::int32_t Client = 0;     ///< 1: the effect of the hit is shown

    /// The unit `guardId` protects the unit `guardTargetId` with a skill of its own. 0 is none.
    void setGuardData(std::int64_t guardId, std::int64_t guardTargetId, std::int32_t guardSkillId) {
        _guardId = guardId;
        _guardTargetId = guardTargetId;
        _guardSkillId = guardSkillId;
    }
    std::int64_t guardId() const { return _guardId; }
    std::int64_t guardTargetId() const { return _guardTargetId; }
    std::int32_t guardSkillId() const { return _guardSkillId; }

    // Set by AttackVO when the hit is played.
    std::int32_t flyHurtType = 0;  ///< how the number looks, a TextTweenDefine::FLY_TYPE_...
    bool isLastAtk = false;        ///< it belongs to the last step
    bool playAttSound = false;
    bool isDiaup = false;  ///< it throws the target up

private:
    std::int64_t _guardId = 0;
    std::int64_t _guardTargetId = 0;
    std::int32_t _guardSkillId = 0;
};

/// All hits of an action by their steps.
class FightHurtListVo : public engine::Shared {
public:
    using HurtList = std::vector<std::shared_ptr<FightHurtVo>>;

    void parseHurtList(const std::shared_ptr<FightHurtVo>& hurtVo) {
        if (!hurtVo) throw engine::ArgumentError("there is no hit to add");
        auto& step = steps[hurtVo->Idx];
        if (!step) step = std::make_shared<HurtList>();
        step->push_back(hurtVo);
        if (std::ranges::find(hurtTypeList, hurtVo->Type) == hurtTypeList.end())
            hurtTypeList.push_back(hurtVo->Type);
    }
    /// Null when there is no such step.
    std::shared_ptr<HurtList> getHurtListByStep(std::int32_t idx) const {
        const auto step = steps.find(idx);
        return step == steps.end() ? nullptr : step->second;
    }
    std::int32_t HurtStepLen() const { return static_cast<std::int32_t>(steps.size()); }
    void dispose() { steps.clear(); }

    std::vector<std::int32_t> hurtTypeList;  ///< each type once, in the order in which they came

private:
    std::map<std::int32_t, std::shared_ptr<HurtList>> steps;  // scripts may hold them, too
};

/// A buff that comes or goes.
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

/// A pause of an action. Times are seconds of real time.
class PauseTimeRecording : public engine::Shared {
public:
    explicit PauseTimeRecording(double startTime) : _startTime(startTime) {}

    void setEndTime(double time) { _endTime = time; }
    double startTime() const { return _startTime; }
    double endTime() const { return _endTime; }  ///< 0 until it has ended
    double pauseTime() const { return _endTime == 0 ? 0 : _endTime - _startTime; }

private:
    double _startTime;
    double _endTime = 0;
};

}  // namespace client
