#include "client/ui/controls/ImageManager.h"
#include "engine/script/BoundClass.h"

namespace client {

void bindImageManager(const engine::script::Module& module) {
    module.bindClass<ImageManager>("ImageManager")
        .function<&ImageManager::getInstance>("getInstance")
        .method<&ImageManager::checkImgNew>("checkImgNew")
        .method<&ImageManager::checkImg>("checkImg")
        .method<&ImageManager::checkPic>("checkPic")
        .method<&ImageManager::cutImage>("cutImage");
}

}  // namespace client
