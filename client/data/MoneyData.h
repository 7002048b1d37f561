#pragma once

#include "client/config/MoneyConfig.h"
#include "engine/core/Shared.h"

#include <cstdint>
#include <unordered_map>

namespace client {

/// How much the player has of each currency.
class MoneyData : public engine::Shared {
public:
    std::int64_t getMoneyNum(std::int32_t type) const {
        if (type == MoneyConfig::TOTAL_MONEY)
            return amount(MoneyConfig::GOLD) + amount(MoneyConfig::BIND_GOLD);
        if (type == MoneyConfig::TOTAL_COPPER)
            return amount(MoneyConfig::COPPER) + amount(MoneyConfig::BIND_COPPER);
        return amount(type);
    }
    void setMoneyNum(std::int32_t type, std::int64_t value) { moneyDic[type] = value; }
    std::int64_t gold() const { return amount(MoneyConfig::GOLD); }

private:
    std::int64_t amount(std::int32_t type) const {
        const auto found = moneyDic.find(type);
        return found == moneyDic.end() ? 0 : found->second;
    }

    std::unordered_map<std::int32_t, std::int64_t> moneyDic;
};

}  // namespace client
