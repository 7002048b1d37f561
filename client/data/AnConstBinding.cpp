#include "client/data/AnConst.h"
#include "engine/script/BoundClass.h"
#include "engine/script/List.h"

namespace client {

void bindAnConst(const engine::script::Module& module) {
    module.bindClass<AnConst>("AnConst")
        .readOnlyVariable<&AnConst::INTERACT_DIC>("INTERACT_DIC")
        .readOnlyVariable<&AnConst::BASE_CENTER>("BASE_CENTER")
        .readOnlyVariable<&AnConst::BASE_SIZE>("BASE_SIZE")
        .readOnlyVariable<&AnConst::BASE_POSITION>("BASE_POSITION");
}

}  // namespace client
