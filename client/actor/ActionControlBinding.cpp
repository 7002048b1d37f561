#include "client/actor/ActionControl.h"
#include "client/actor/AnimalPlayer.h"
#include "engine/scene/SceneObject.h"
#include "engine/script/BoundClass.h"

#include <optional>

namespace client {

void bindActionControl(const engine::script::Module& module) {
    module.bindClass<ActionControl>("ActionControl")
        .constructors<ActionControl(std::shared_ptr<AnimalPlayer>)>()
        .constant("STATE_MOVE", ActionControl::STATE_MOVE)
        .constant("STATE_JUMP", ActionControl::STATE_JUMP)
        .constant("STATE_FIGHT", ActionControl::STATE_FIGHT)
        .constant("STATE_RUSH", ActionControl::STATE_RUSH)
        .constant("STATE_JOY_MOVE", ActionControl::STATE_JOY_MOVE)
        .constant("STATE_COLLECT", ActionControl::STATE_COLLECT)
        .constant("STATE_PRACTIVE", ActionControl::STATE_PRACTIVE)
        .constant("STATE_FLY", ActionControl::STATE_FLY)
        .constant("STATE_KONGJU", ActionControl::STATE_KONGJU)
        .constant("STATE_BIANXING", ActionControl::STATE_BIANXING)
        .constant("STATE_HUNLUAN", ActionControl::STATE_HUNLUAN)
        .constant("STATE_CHANGE_MAP", ActionControl::STATE_CHANGE_MAP)
        .constant("STATE_FLOATING", ActionControl::STATE_FLOATING)
        .constant("STATE_FOLLOW", ActionControl::STATE_FOLLOW)
        .constant("STATE_COMOUNT_MAIN", ActionControl::STATE_COMOUNT_MAIN)
        .constant("STATE_COMOUNT_PLAYER", ActionControl::STATE_COMOUNT_PLAYER)
        .constant("STATE_LEN", ActionControl::STATE_LEN)
        .method<&ActionControl::isDoingAction>("isDoingAction")
        .method<&ActionControl::getCanDoAction>("getCanDoAction")
        .method<[](ActionControl& control, std::int32_t stateId, bool canMove, bool canFight, bool canRush,
                   bool canJump, bool canChangeAction, bool canJoyMove, bool noMoveSpeed,
                   std::optional<float> liftTime) {
            control.setActionState(stateId,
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
