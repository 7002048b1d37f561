#pragma once

#include "client/data/ActionState.h"

#include <array>
#include <cstddef>
#include <cstdint>
#include <memory>

namespace client {

class AnimalPlayer;

/// The states that an actor is in, like walking or fighting, and the actions that he may begin in them.
class ActionControl : public engine::Shared {
public:
    static constexpr std::int32_t STATE_MOVE = 0;
    static constexpr std::int32_t STATE_JUMP = 1;
    static constexpr std::int32_t STATE_FIGHT = 2;
    static constexpr std::int32_t STATE_RUSH = 3;
    static constexpr std::int32_t STATE_JOY_MOVE = 4;
    static constexpr std::int32_t STATE_COLLECT = 5;
    static constexpr std::int32_t STATE_PRACTIVE = 6;
    static constexpr std::int32_t STATE_FLY = 7;
    static constexpr std::int32_t STATE_KONGJU = 8;    ///< the actor flees in fear
    static constexpr std::int32_t STATE_BIANXING = 9;  ///< the actor is transformed
    static constexpr std::int32_t STATE_HUNLUAN = 10;  ///< the actor is confused
    static constexpr std::int32_t STATE_CHANGE_MAP = 11;
    static constexpr std::int32_t STATE_FLOATING = 12;
    static constexpr std::int32_t STATE_FOLLOW = 13;
    static constexpr std::int32_t STATE_COMOUNT_MAIN = 14;
    static constexpr std::int32_t STATE_COMOUNT_PLAYER = 15;
    static constexpr std::int32_t STATE_LEN = 16;

    explicit ActionControl(const std::shared_ptr<AnimalPlayer>& owner);

    /// Whether the actor is in the state `stateId`. True until disableActionState(), even if liftTime is
    /// over.
    bool isDoingAction(std::int32_t stateId) const { return actionState(stateId).getState(ActionState::CUR); }
    /// Whether all current states of the actor allow an action. `permission` is one of ActionState's
    /// constants CAN_... A dead actor can't do anything.
    bool getCanDoAction(std::int32_t permission) const;

    struct AllowedActions {
        bool canMove = true, canFight = true, canRush = true, canJump = true;
        bool canChangeAction = true, canJoyMove = true;
        bool noMoveSpeed = true;
    };
    /// Puts the actor into the state `stateId`. The state forbids actions for liftTime seconds of game time,
    /// or with -1 until disableActionState().
    void setActionState(std::int32_t stateId, const AllowedActions& allowedActions, float liftTime = -1);
    void disableActionState(std::int32_t stateId) { actionState(stateId).setState(ActionState::CUR, false); }

private:
    /// Throws if there is no state `stateId`, because scripts may pass any number.
    const ActionState& actionState(std::int32_t stateId) const;
    ActionState& actionState(std::int32_t stateId) {
        return const_cast<ActionState&>(std::as_const(*this).actionState(stateId));
    }

    const std::weak_ptr<AnimalPlayer> owner;
    std::array<std::shared_ptr<ActionState>, STATE_LEN> states;
};

}  // namespace client
