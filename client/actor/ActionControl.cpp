#include "client/actor/ActionControl.h"

#include "client/actor/AnimalPlayer.h"
#include "client/data/ThingData.h"
#include "engine/app/Clock.h"
#include "engine/core/Error.h"

#include <algorithm>

namespace client {

ActionControl::ActionControl(const std::shared_ptr<AnimalPlayer>& owner) : owner(owner) {
    for (auto& state : states) {
        state = engine::make<ActionState>();
        for (const std::int32_t permission :
             {ActionState::CAN_MOVE, ActionState::CAN_JUMP, ActionState::CAN_FIGHT, ActionState::CAN_RUSH,
              ActionState::CAN_JOY_MOVE})
            state->setState(permission, true);
    }
}

const ActionState& ActionControl::actionState(std::int32_t stateId) const {
    if (stateId < 0 || stateId >= STATE_LEN)
        throw engine::ArgumentError("there is no action state {}", stateId);
    return *states[static_cast<std::size_t>(stateId)];
}

bool ActionControl::getCanDoAction(std::int32_t permission) const {
    const auto actor = owner.lock();
    if (actor && actor->data() && actor->data()->isDead()) return false;
    const float now = engine::Clock::getInstance().gameTime();
    return std::ranges::none_of(states, [&](const auto& state) {
        return state->getState(ActionState::CUR) && (state->endTime == -1 || now < state->endTime) &&
               !state->getState(permission);
    });
}

void ActionControl::setActionState(std::int32_t stateId, const AllowedActions& allowedActions,
                                   float liftTime) {
    ActionState& state = actionState(stateId);
    state.endTime = liftTime == -1 ? -1 : engine::Clock::getInstance().gameTime() + liftTime;
    state.setState(ActionState::CUR, true);
    state.setState(ActionState::CAN_MOVE, allowedActions.canMove);
    state.setState(ActionState::CAN_FIGHT, allowedActions.canFight);
    state.setState(ActionState::CAN_RUSH, allowedActions.canRush);
    state.setState(ActionState::CAN_JUMP, allowedActions.canJump);
    state.setState(ActionState::CAN_ACTION_CHANGE, allowedActions.canChangeAction);
    state.setState(ActionState::CAN_JOY_MOVE, allowedActions.canJoyMove);
    state.setState(ActionState::CAN_NORMAL_MOVE_SPEED, allowedActions.noMoveSpeed);
}

}  // namespace client
