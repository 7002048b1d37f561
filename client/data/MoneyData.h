#pragma once

#include "engine/core/Shared.h"

#include <cstdint>
#include <unordered_map>

namespace client {

/// How much the player has of each currency.
class MoneyData : public engine::Shared {
public:
    std::int64_t getMoneyNum(std::int32_t type) const {
        // 10003 is the total of GOLD and BIND_GOLD, 10001 that of COPPER and BIND_COPPER, see MoneyConfig.
        if (type == 10003) return amount(216500001) + amount(216500002);
        if (type == 10001) return amount(216500009) + amount(216500010);
        return amount(type);
    }
    void setMoneyNum(std::int32_t type, std::int64_t value) { moneyDic[type] = value; }
    std::int64_t gold() const { return amount(216500001); }

private:
    std::int64_t amount(std::int32_t type) const {
        const auto found = moneyDic.find(type);
        return found == moneyDic.end() ? 0 : found->second;
    }

    std::unordered_map<std::int32_t, std::int64_t> moneyDic;
};

}  // namespace client
