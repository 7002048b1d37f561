#include "client/actor/ActionControl.h"
#include "client/actor/AnimalPlayer.h"
#include "engine/scene/SceneObject.h"
#include "engine/script/BoundClass.h"

#include <optional>

namespace client {

void bindActionControl(const engine::script::Module& module) {
    module.bindClass<ActionControl>("ActionControl")
        .constructors<ActionControl(std::shared_ptr<AnimalPlayer>)>()
        .method<&ActionControl::isDoingAction>("isDoingAction")
        .method<&ActionControl::getCanDoAction>("getCanDoAction")
        .method<[](ActionControl& control, std::int32_t act, bool canMove, bool canFight, bool canRush,
                   bool canJump, bool canChangeAction, bool canJoyMove, bool noMoveSpeed,
                   std::optional<float> liftTime) {
            control.setActionState(act,
                                   {.canMove = canMove,
                                    .canFight = canFight,
                                    .canRush = canRush,
                                    .canJump = canJump,
                                    .canChangeAction = canChangeAction,
                                    .canJoyMove = canJoyMove,
                                    .noMoveSpeed = noMoveSpeed},
                                   liftTime.value_or(-1));
        }>("setActionState")
        .method<&ActionControl::disableActionState>("disableActionState");
}

}  // namespace client
