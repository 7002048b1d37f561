#pragma once

#include <cstdint>

namespace client {

/// Ids of the currencies.
struct MoneyConfig {
    static constexpr std::int32_t GOLD = 216500001;
    static constexpr std::int32_t BIND_GOLD = 216500002;
    static constexpr std::int32_t COPPER = 216500009;
    static constexpr std::int32_t BIND_COPPER = 216500010;

    // These aren't currencies, but totals: COPPER with BIND_COPPER, and GOLD with BIND_GOLD.
    static constexpr std::int32_t TOTAL_COPPER = 10001;
    static constexpr std::int32_t TOTAL_MONEY = 10003;
};

}  // namespace client
