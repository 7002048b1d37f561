#include "client/core/Direction2D.h"
#include "engine/script/BoundClass.h"

namespace client {

void bindDirection2D(const engine::script::Module& module) {
    module.bindClass<Direction2D>("Direction2D")
        .readOnlyVariable<&Direction2D::ZERO>("ZERO")
        .readOnlyVariable<&Direction2D::BACK>("BACK")
        .readOnlyVariable<&Direction2D::RIGHT_UP>("RIGHT_UP")
        .readOnlyVariable<&Direction2D::RIGHT>("RIGHT")
        .readOnlyVariable<&Direction2D::RIGHT_DOWN>("RIGHT_DOWN")
        .readOnlyVariable<&Direction2D::FRONT>("FRONT")
        .readOnlyVariable<&Direction2D::LEFT_DOWN>("LEFT_DOWN")
        .readOnlyVariable<&Direction2D::LEFT>("LEFT")
        .readOnlyVariable<&Direction2D::LEFT_UP>("LEFT_UP")
        .readOnlyVariable<&Direction2D::TITLE_RATATION>("TITLE_RATATION");
}

}  // namespace client
