#pragma once

#include "engine/core/Shared.h"

#include <cstdint>

namespace client {

/// How good a customer the player is.
class VipData : public engine::Shared {
public:
    /// The last two digits of a type from 100 on count its levels from 0.
    static std::int32_t getVipLv(std::int32_t vipType) { return vipType < 100 ? 0 : vipType % 100 + 1; }

    std::int32_t viplv = 0;
    std::int32_t vipType = -1;  ///< -1 until it is known
};

}  // namespace client
