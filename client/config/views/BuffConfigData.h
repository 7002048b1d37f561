#pragma once

#include "client/config/views/FightTextConfigData.h"

#include <cstdint>
#include <memory>
#include <string>

namespace client {

/// A buff, and the label that rises above an actor who gets it.
class BuffConfigData : public FightTextConfigVo {
public:
    /// The result is never null, even for an unknown id.
    static std::shared_ptr<BuffConfigData> getBuffConfig(std::int32_t buffId) {
        return findOrCreateRowView(buffDic, buffId);
    }
    explicit BuffConfigData(std::int32_t id) : FightTextConfigVo("tb_buff", id) {}

    Column<std::int32_t> buffType{this, "type"};
    Column<std::int32_t> show_sort{this, "sort"};  ///< the buff with the lowest value is shown first
    Column<bool> showState{this, "show_state", isBuffShown};
    Column<std::int32_t> hurt_type{this, "hurt_type", hurtTypeFromFlag};
    /// The action that the actor plays while he has the buff; -1: none.
    Column<std::int32_t> showAction{this, "show_action", actionOrNone};
    Column<std::string> hangerId{this, "hangerId"};  ///< id of the effect that is attached to the actor

private:
    static bool isBuffShown(TableCell& cell) {
        const auto state = cell.as<std::int32_t>();
        return state == 1 || state == 3;
    }
    static std::int32_t hurtTypeFromFlag(TableCell& cell) { return readIfExists<bool>(cell) ? 8 : 0; }
    static std::int32_t actionOrNone(TableCell& cell) { return cell.exists() ? cell.as<std::int32_t>() : -1; }

    static inline RowViews<BuffConfigData> buffDic;
};

}  // namespace client
