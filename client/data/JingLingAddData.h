#pragma once

#include "engine/core/Shared.h"

#include <cstdint>

namespace client {

/// Scripts fill in this record to add a small spirit that accompanies an actor.
class JingLingAddData : public engine::Shared {
public:
    /// The id of the spirit in the scene. The sum is unsigned, because a signed one could overflow if a
    /// script has set a huge ownerId.
    std::int64_t selfId() const {
        return static_cast<std::int64_t>(static_cast<std::uint64_t>(ownerId) + 10'000'000'000);
    }

    std::int64_t ownerId = 0;
    std::int32_t sharpId = 0;
    float px = 0, py = 0, pz = 0;
};

}  // namespace client
