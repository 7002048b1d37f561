#include "client/resource/loader/PreLoadManager.h"
#include "engine/script/BoundClass.h"
#include "engine/script/CallbackConvert.h"

namespace client {

void bindPreLoadManager(const engine::script::Module& module) {
    using engine::script::Function;
    using engine::script::Table;
    using PreLoadMethod = void (PreLoadManager::*)(const std::string&);

    module.bindClass<PreLoadManager>("PreLoadManager")
        .function<&PreLoadManager::getInstance>("getInstance")
        .method<&PreLoadManager::preLoadScene>("preLoadScene")
        .method<&PreLoadManager::preLoadImage>("preLoadImage")
        .method<static_cast<PreLoadMethod>(&PreLoadManager::preLoadEffect),
                [](PreLoadManager& manager, const std::string& path, const Table& table,
                   const Function& function) {
                    manager.preLoadEffect(path, engine::script::makeMethodCallback<>(table, function));
                }>("preLoadEffect")
        .method<&PreLoadManager::preLoadData>("preLoadData")
        .method<&PreLoadManager::getUrlKeepTime>("getUrlKeepTime")
        .method<&PreLoadManager::setUrlKeepTime>("setUrlKeepTime");
}

}  // namespace client
