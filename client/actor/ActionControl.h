#pragma once

#include "client/data/ActionState.h"

#include <array>
#include <cstddef>
#include <cstdint>
#include <memory>

namespace client {

class AnimalPlayer;

/// What an actor is doing, and what he may do meanwhile. Each thing that he can be doing has a slot.
class ActionControl : public engine::Shared {
public:
    // The slots.
    static constexpr std::int32_t STATE_MOVE = 0;
    static constexpr std::int32_t STATE_JUMP = 1;
    static constexpr std::int32_t STATE_FIGHT = 2;
    static constexpr std::int32_t STATE_RUSH = 3;
    static constexpr std::int32_t STATE_JOY_MOVE = 4;
    static constexpr std::int32_t STATE_COLLECT = 5;
    static constexpr std::int32_t STATE_PRACTIVE = 6;
    static constexpr std::int32_t STATE_FLY = 7;
    static constexpr std::int32_t STATE_KONGJU = 8;    ///< he flees in fear
    static constexpr std::int32_t STATE_BIANXING = 9;  ///< he is transformed
    static constexpr std::int32_t STATE_HUNLUAN = 10;  ///< he is confused
    static constexpr std::int32_t STATE_CHANGE_MAP = 11;
    static constexpr std::int32_t STATE_FLOATING = 12;
    static constexpr std::int32_t STATE_FOLLOW = 13;
    static constexpr std::int32_t STATE_COMOUNT_MAIN = 14;
    static constexpr std::int32_t STATE_COMOUNT_PLAYER = 15;
    static constexpr std::int32_t STATE_LEN = 16;

    explicit ActionControl(const std::shared_ptr<AnimalPlayer>& owner);

    /// Stays true until disableActionState(), even when its liftTime is over.
    bool isDoingAction(std::int32_t act) const { return slot(act).getState(ActionState::CUR); }
    /// Whether all that the actor is doing allows this, a CAN_ flag of ActionState. The dead can do nothing.
    bool getCanDoAction(std::int32_t can_act) const;

    /// What the actor may do meanwhile.
    struct Allows {
        bool canMove = true, canFight = true, canRush = true, canJump = true;
        bool canChangeAction = true, canJoyMove = true;
        bool noMoveSpeed = true;
    };
    /// After liftTime seconds of game time the slot forbids nothing any more; -1 is never.
    void setActionState(std::int32_t act, const Allows& allows, float liftTime = -1);
    void disableActionState(std::int32_t act) { slot(act).setState(ActionState::CUR, false); }

private:
    /// Throws if there is no such slot, since scripts may pass any number.
    const ActionState& slot(std::int32_t act) const;
    ActionState& slot(std::int32_t act) { return const_cast<ActionState&>(std::as_const(*this).slot(act)); }

    const std::weak_ptr<AnimalPlayer> owner;
    std::array<std::shared_ptr<ActionState>, STATE_LEN> states;
};

}  // namespace client
