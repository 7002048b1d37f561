#pragma once

#include "client/config/views/ConfigRow.h"

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace client {

/// An effect: what plays, where, how often and how it moves. Its times are frames, 30 in a second.
class EffectConfigData : public engine::Shared, protected ConfigRow {
public:
    /// None when there is no such effect. An id of digits, like "20001", finds the row with that number.
    static std::shared_ptr<EffectConfigData> getEffectConfig(const std::string& str);
    explicit EffectConfigData(std::int32_t num) : ConfigRow("tb_effect", num) {}
    explicit EffectConfigData(const std::string& eid) : ConfigRow("tb_effect", eid) {}

    Column<std::string> floder{this, "floder"};
    Column<std::string> path{this, "path"};
    Column<std::int32_t> limit_num{this, "limit_num"};       ///< most that are shown at once; -1: no limit
    Column<std::int32_t> inLua{this, "inLua"};               ///< 1: a Lua table controls the effect
    Column<std::string> addVornEvent{this, "addVornEvent"};  ///< raised with the actor's id when loaded

    Column<float> delayTime{this, "delayTime", readWhole};
    Column<std::int32_t> time{this, "time"};
    Column<float> interval{this, "interval"};
    StepColumn<std::int32_t> getIntervalByStep{this, "effectIntervals"};
    StepColumn<std::int32_t> getFlyHoldTimeByStep{this, "fly_holdtime"};

    Column<std::int32_t> type{this, "type"};  ///< where it is placed
    Column<std::int32_t> pos_type{this, "pos_type"};
    Column<std::vector<engine::Vector3>> posOffset{this, "posOffset"};
    Column<std::vector<engine::Vector3>> rotOffset{this, "rotOffset"};
    Column<float> offsetUp{this, "offsetUp"};
    engine::Vector3 offsetVec() const { return {}; }
    enum Hang : std::int32_t { onModel = 1, onPlace = 2 };  ///< child of the actor's model or root, or free
    Column<std::int32_t> hang{this, "hang"};
    Column<std::string> hangPath{this, "hangPath"};
    Column<std::int32_t> hangType{this, "hangType"};
    Column<std::int32_t> base_len{this, "base_len"};  ///< length before it is stretched between two points
    Column<std::int32_t> mirror_y{this, "mirror_y"};

    Column<std::int32_t> num{this, "num"};  ///< copies of a delayed effect, moved at random by up to `range`
    Column<std::int32_t> range{this, "range"};
    Column<std::int32_t> direction{this, "direction"};
    Column<std::int32_t> minDirRangeNum{this, "dirRangArr", 1};
    Column<std::int32_t> maxDirRangeNum{this, "dirRangArr", 2};
    /// A new random number between the two at each call.
    float randomDirNum() const;

    Column<std::int32_t> moveType{this, "moveType"};
    Column<std::int32_t> moveSpeed{this, "moveSpeed"};  ///< in hundredths
    Column<std::int32_t> startOffsetUp{this, "startOffsetUp"};
    Column<std::int32_t> endOffsetUp{this, "endOffsetUp"};

    /// The effects that have been requested, by id. Scripts may replace the map.
    static inline Views<EffectConfigData, std::string> effectDic;
};

}  // namespace client
