#pragma once

#include "engine/core/Shared.h"

#include <cstdint>

namespace client {

/// The player's VIP level.
class VipData : public engine::Shared {
public:
    static std::int32_t getVipLv(std::int32_t vipType) { return vipType < 100 ? 0 : vipType % 100 + 1; }

    std::int32_t viplv = 0;
    std::int32_t vipType = -1;  ///< -1 until it is known
};

}  // namespace client
