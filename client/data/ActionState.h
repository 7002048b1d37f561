#pragma once

#include "engine/core/Shared.h"

#include <cstdint>

namespace client {

/// Flags of what an actor does, or may do meanwhile.
class ActionState : public engine::Shared {
public:
    // The flags of an action, by their bits.
    static constexpr std::int32_t CUR = 0;  ///< it is going on
    static constexpr std::int32_t CAN_MOVE = 1;
    static constexpr std::int32_t CAN_JUMP = 2;
    static constexpr std::int32_t CAN_FIGHT = 3;
    static constexpr std::int32_t CAN_RUSH = 4;
    static constexpr std::int32_t CAN_ACTION_CHANGE = 5;
    static constexpr std::int32_t CAN_JOY_MOVE = 6;
    static constexpr std::int32_t CAN_NORMAL_MOVE_SPEED = 7;

    bool getState(std::int32_t state) const { return (value & bit(state)) != 0; }
    void setState(std::int32_t state, bool svalue) {
        value = svalue ? value | bit(state) : value & ~bit(state);
    }
    void reset() { value = 0; }

    std::int32_t value = 0;
    float endTime = -1;  ///< in game time; -1 is never

private:
    /// Scripts may ask for any number, of which the lowest five bits count.
    static std::int32_t bit(std::int32_t state) { return static_cast<std::int32_t>(1u << (state & 31)); }
};

}  // namespace client
