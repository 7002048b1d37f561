#pragma once

#include "engine/core/Shared.h"

#include <cstdint>

namespace client {

/// A set of flags. ActionControl has one such set for each state of an actor, like walking or fighting, with
/// the bits below. The `curState` of MpData and UsData is also a set of flags, but its bits have other
/// meanings.
class ActionState : public engine::Shared {
public:
    // Bit 0: the actor is in this state. The other bits: what the actor may do while he is in it.
    static constexpr std::int32_t CUR = 0;
    static constexpr std::int32_t CAN_MOVE = 1;
    static constexpr std::int32_t CAN_JUMP = 2;
    static constexpr std::int32_t CAN_FIGHT = 3;
    static constexpr std::int32_t CAN_RUSH = 4;
    static constexpr std::int32_t CAN_ACTION_CHANGE = 5;
    static constexpr std::int32_t CAN_JOY_MOVE = 6;
    static constexpr std::int32_t CAN_NORMAL_MOVE_SPEED = 7;

    bool getState(std::int32_t state) const { return (value & bitMask(state)) != 0; }
    void setState(std::int32_t state, bool isSet) {
        value = isSet ? value | bitMask(state) : value & ~bitMask(state);
    }
    void reset() { value = 0; }

    std::int32_t value = 0;
    float endTime = -1;  ///< when the state ends, in game time; -1: never

private:
    /// Scripts may pass any number. Only its lowest five bits count.
    static std::int32_t bitMask(std::int32_t state) { return static_cast<std::int32_t>(1u << (state & 31)); }
};

}  // namespace client
