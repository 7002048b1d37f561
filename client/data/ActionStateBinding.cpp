#include "client/data/ActionState.h"
#include "engine/script/BoundClass.h"

namespace client {

void bindActionState(const engine::script::Module& module) {
    module.bindClass<ActionState>("ActionState")
        .constructors<ActionState()>()
        .field<&ActionState::value>("value")
        .field<&ActionState::endTime>("endTime")
        .method<&ActionState::getState>("getState")
        .method<&ActionState::setState>("setState")
        .method<&ActionState::reset>("reset");
}

}  // namespace client
