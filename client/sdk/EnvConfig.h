#pragma once

#include "engine/core/Shared.h"

#include <cstdint>

namespace client {

/// Settings from the centre server's base configuration. Main thread only.
class EnvConfig : public engine::Permanent {
public:
    static EnvConfig& Instance() {
        static EnvConfig& instance = *new EnvConfig;
        return instance;
    }

    /// Has nothing to do with HDR, despite its name. 1: Apple devices download content in the background
    /// without asking the player, also over a mobile network.
    std::int32_t enableHDR = 0;

private:
    EnvConfig() = default;
};

}  // namespace client
