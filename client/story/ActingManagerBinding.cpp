#include "client/story/ActingManager.h"
#include "engine/script/BoundClass.h"

namespace client {

void bindActingManager(const engine::script::Module& module) {
    using Manager = ActingManager;
    module.bindClass<Manager>("ActingManager")
        .function<&Manager::getInstance>("getInstance")
        .method<&Manager::startAct>("startAct")
        .method<&Manager::addCreateThing>("addCreateThing")
        .method<&Manager::addCreateCamEffect>("addCreateCamEffect")
        .method<&Manager::endAct>("endAct")
        .method<&Manager::dispose>("dispose");
}

}  // namespace client
