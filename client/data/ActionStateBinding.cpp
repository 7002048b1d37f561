#include "client/data/ActionState.h"
#include "engine/script/BoundClass.h"

namespace client {

void bindActionState(const engine::script::Module& module) {
    module.bindClass<ActionState>("ActionState")
        .constructors<ActionState()>()
        .constant("CUR", ActionState::CUR)
        .constant("CAN_MOVE", ActionState::CAN_MOVE)
        .constant("CAN_JUMP", ActionState::CAN_JUMP)
        .constant("CAN_FIGHT", ActionState::CAN_FIGHT)
        .constant("CAN_RUSH", ActionState::CAN_RUSH)
        .constant("CAN_ACTION_CHANGE", ActionState::CAN_ACTION_CHANGE)
        .constant("CAN_JOY_MOVE", ActionState::CAN_JOY_MOVE)
        .constant("CAN_NORMAL_MOVE_SPEED", ActionState::CAN_NORMAL_MOVE_SPEED)
        .field<&ActionState::value>("value")
        .field<&ActionState::endTime>("endTime")
        .method<&ActionState::getState>("getState")
        .method<&ActionState::setState>("setState")
        .method<&ActionState::reset>("reset");
}

}  // namespace client
