#pragma once

#include "engine/core/Shared.h"

#include <cstdint>

namespace client {

/// Passes the commands of automatic play on to the scripts, which do the playing. Main thread only.
class HookControl : public engine::Permanent {
public:
    static HookControl& getInstance();

    void start(std::int32_t dailytask) const;
    void stop(bool val) const;
    void resetControlTime(float val) const;
    void setMonsterTarget(std::int32_t targetId) const;
    /// Does nothing: the scripts themselves stop the role.
    void stopWalk(bool /*val*/) const {}

private:
    HookControl() = default;
};

}  // namespace client
