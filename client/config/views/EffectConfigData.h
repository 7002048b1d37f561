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
    /// None when there is no such effect. An id that is a number finds the row of that number.
    static std::shared_ptr<EffectConfigData> getEffectConfig(const std::string& str);
    explicit EffectConfigData(std::int32_t num) : ConfigRow("tb_effect", num) {}
    explicit EffectConfigData(const std::string& eid) : ConfigRow("tb_effect", eid) {}

    Column<std::string> floder{this, "floder"};
    Column<std::string> path{this, "path"};
    Column<std::int32_t> limit_num{this, "limit_num"};       ///< so many show at once; -1: any number
    Column<std::int32_t> inLua{this, "inLua"};               ///< 1: a table of the scripts drives it
    Column<std::string> addVornEvent{this, "addVornEvent"};  ///< told with the actor's id when it is loaded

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
    enum Hang : std::int32_t { onModel = 1, onPlace = 2 };  ///< of an actor; else it lies free
    Column<std::int32_t> hang{this, "hang"};
    Column<std::string> hangPath{this, "hangPath"};
    Column<std::int32_t> hangType{this, "hangType"};
    Column<std::int32_t> base_len{this, "base_len"};  ///< between two points it is stretched from this length
    Column<std::int32_t> mirror_y{this, "mirror_y"};

    Column<std::int32_t> num{this, "num"};  ///< of copies, as far apart as `range`
    Column<std::int32_t> range{this, "range"};
    Column<std::int32_t> direction{this, "direction"};
    Column<std::int32_t> minDirRangeNum{this, "dirRangArr", 1};
    Column<std::int32_t> maxDirRangeNum{this, "dirRangArr", 2};
    /// Another one each time, between the two.
    float randomDirNum() const;

    Column<std::int32_t> moveType{this, "moveType"};
    Column<std::int32_t> moveSpeed{this, "moveSpeed"};  ///< in hundredths
    Column<std::int32_t> startOffsetUp{this, "startOffsetUp"};
    Column<std::int32_t> endOffsetUp{this, "endOffsetUp"};

    /// By the ids that were asked for. Scripts may replace it.
    static inline Views<EffectConfigData, std::string> effectDic;
};

}  // namespace client
