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
        for (const std::int32_t can : {ActionState::CAN_MOVE, ActionState::CAN_JUMP, ActionState::CAN_FIGHT,
                                       ActionState::CAN_RUSH, ActionState::CAN_JOY_MOVE})
            state->setState(can, true);
    }
}

const ActionState& ActionControl::slot(std::int32_t act) const {
    if (act < 0 || act >= STATE_LEN) throw engine::ArgumentError("there is no action state {}", act);
    return *states[static_cast<std::size_t>(act)];
}

bool ActionControl::getCanDoAction(std::int32_t can_act) const {
    const auto actor = owner.lock();
    if (actor && actor->data() && actor->data()->isDead()) return false;
    const float now = engine::Clock::getInstance().gameTime();
    return std::ranges::none_of(states, [&](const auto& state) {
        return state->getState(ActionState::CUR) && (state->endTime == -1 || now < state->endTime) &&
               !state->getState(can_act);
    });
}

void ActionControl::setActionState(std::int32_t act, const AllowedActions& allows, float liftTime) {
    ActionState& state = slot(act);
    state.endTime = liftTime == -1 ? -1 : engine::Clock::getInstance().gameTime() + liftTime;
    state.setState(ActionState::CUR, true);
    state.setState(ActionState::CAN_MOVE, allows.canMove);
    state.setState(ActionState::CAN_FIGHT, allows.canFight);
    state.setState(ActionState::CAN_RUSH, allows.canRush);
    state.setState(ActionState::CAN_JUMP, allows.canJump);
    state.setState(ActionState::CAN_ACTION_CHANGE, allows.canChangeAction);
    state.setState(ActionState::CAN_JOY_MOVE, allows.canJoyMove);
    state.setState(ActionState::CAN_NORMAL_MOVE_SPEED, allows.noMoveSpeed);
}

}  // namespace client
