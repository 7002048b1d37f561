#pragma once

#include "engine/core/Shared.h"

#include <cstdint>

namespace client {

/// A set of flags. ActionControl has one for each thing that an actor can be doing, with the bits below. The
/// `curState` of a record is one, too, but with bits of its own, see MpData and UsData.
class ActionState : public engine::Shared {
public:
    // Bit 0: the actor is doing the thing. The others: what the actor may do meanwhile.
    static constexpr std::int32_t CUR = 0;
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
