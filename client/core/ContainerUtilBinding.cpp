#include "client/core/ContainerUtil.h"
#include "engine/scene/SceneObject.h"
#include "engine/script/BoundClass.h"

namespace client {

void bindContainerUtil(const engine::script::Module& module) {
    module.bindClass<ContainerUtil>("ContainerUtil")
        .function<&ContainerUtil::getConainer>("getConainer")
        .function<&ContainerUtil::getConainerTran>("getConainerTran")
        .function<&ContainerUtil::clearAll>("clearAll")
        .function<&ContainerUtil::findBoneTransform>("findBoneTransform")
        .function<&ContainerUtil::genName>("genName");
}

}  // namespace client
