#include "client/core/LogManager.h"
#include "engine/script/BoundClass.h"

namespace client {

void bindLogManager(const engine::script::Module& module) {
    module.bindClass<LogManager>("LogManager")
        .function<&LogManager::getInstance>("getInstance")
        .method<&LogManager::showLog>("showLog");
}

}  // namespace client
