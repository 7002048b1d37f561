#pragma once

#include "client/config/views/ConfigRow.h"

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace client {

/// An effect from the table "tb_effect": its model, where and when it is shown, and how it moves. All times
/// are in frames, 30 per second.
class EffectConfigData : public engine::Shared, protected ConfigRow {
public:
    /// Null if there is no such effect. An id of digits, like "20001", finds the row with that number.
    static std::shared_ptr<EffectConfigData> getEffectConfig(const std::string& id);
    explicit EffectConfigData(std::int32_t id) : ConfigRow("tb_effect", id) {}
    explicit EffectConfigData(const std::string& id) : ConfigRow("tb_effect", id) {}

    Column<std::string> floder{this, "floder"};
    Column<std::string> path{this, "path"};
    Column<std::int32_t> limit_num{this, "limit_num"};       ///< how many can be shown at once; -1: no limit
    Column<std::int32_t> inLua{this, "inLua"};               ///< 1: the scripts control the effect
    Column<std::string> addVornEvent{this, "addVornEvent"};  ///< this event reports that the model is loaded

    Column<float> delayTime{this, "delayTime", readIntAsFloat};
    Column<std::int32_t> time{this, "time"};
    Column<float> interval{this, "interval"};
    ListColumn<std::int32_t> getIntervalByStep{this, "effectIntervals"};
    ListColumn<std::int32_t> getFlyHoldTimeByStep{this, "fly_holdtime"};

    Column<std::int32_t> type{this, "type"};  ///< where the effect appears; 2: at its target
    Column<std::int32_t> pos_type{this, "pos_type"};
    Column<std::vector<engine::Vector3>> posOffset{this, "posOffset"};
    Column<std::vector<engine::Vector3>> rotOffset{this, "rotOffset"};
    Column<float> offsetUp{this, "offsetUp"};
    engine::Vector3 offsetVec() const { return {}; }
    /// The parent of the effect: the actor's model, or the actor's root object. With other values, the effect
    /// isn't attached to the actor.
    enum Attachment : std::int32_t { attachedToModel = 1, attachedToRoot = 2 };
    Column<std::int32_t> hang{this, "hang"};
    Column<std::string> hangPath{this, "hangPath"};
    Column<std::int32_t> hangType{this, "hangType"};
    /// The length of the model. With 1 or more, the model is stretched to reach the effect's target point.
    Column<std::int32_t> base_len{this, "base_len"};
    Column<std::int32_t> mirror_y{this, "mirror_y"};

    /// An effect with a delayTime is shown `num` times, each time with a random offset of up to `range`.
    Column<std::int32_t> num{this, "num"};
    Column<std::int32_t> range{this, "range"};
    Column<std::int32_t> direction{this, "direction"};
    Column<std::int32_t> minDirRangeNum{this, "dirRangArr", 1};
    Column<std::int32_t> maxDirRangeNum{this, "dirRangArr", 2};
    /// A random integer from minDirRangeNum up to but not including maxDirRangeNum, a new one at each call.
    float randomDirNum() const;

    Column<std::int32_t> moveType{this, "moveType"};
    Column<std::int32_t> moveSpeed{this, "moveSpeed"};  ///< in hundredths of a scene unit per second
    Column<std::int32_t> startOffsetUp{this, "startOffsetUp"};
    Column<std::int32_t> endOffsetUp{this, "endOffsetUp"};

    /// The effects that getEffectConfig() has found so far, by their ids. Scripts may replace the map.
    static inline RowViews<EffectConfigData, std::string> effectDic;
};

}  // namespace client
