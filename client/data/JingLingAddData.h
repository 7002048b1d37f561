#pragma once

#include "engine/core/Shared.h"

#include <cstdint>

namespace client {

/// With this the scripts add a sprite beside its owner.
class JingLingAddData : public engine::Shared {
public:
    /// Of the sprite in its scene. Scripts may have any number for the owner.
    std::int64_t selfId() const {
        return static_cast<std::int64_t>(static_cast<std::uint64_t>(ownerId) + 10'000'000'000);
    }

    std::int64_t ownerId = 0;
    std::int32_t sharpId = 0;
    float px = 0, py = 0, pz = 0;
};

}  // namespace client
