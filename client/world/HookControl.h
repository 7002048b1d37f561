#pragma once

#include "engine/core/Shared.h"

#include <cstdint>

namespace client {

/// Forwards the commands of automatic play to the scripts, which then play for the player. Main thread only.
class HookControl : public engine::Permanent {
public:
    static HookControl& getInstance();

    void start(std::int32_t dailytask) const;
    void stop(bool val) const;
    void resetControlTime(float controlTime) const;
    void setMonsterTarget(std::int32_t targetId) const;
    /// Does nothing: the scripts themselves stop the player's character.
    void stopWalk(bool /*val*/) const {}

private:
    HookControl() = default;
};

}  // namespace client
