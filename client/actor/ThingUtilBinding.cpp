#include "client/actor/ThingUtil.h"
#include "engine/script/BoundClass.h"

namespace client {

void bindThingUtil(const engine::script::Module& module) {
    module.bindClass<ThingUtil>("ThingUtil")
        .readOnlyVariableBy<&ThingUtil::instance>("instance")
        .method<&ThingUtil::getBodilyCenter>("getBodilyCenter")
        .method<&ThingUtil::getBodilySize>("getBodilySize")
        .method<&ThingUtil::getAvatarPosition>("getAvatarPosition");
}

}  // namespace client
