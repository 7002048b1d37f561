#include "client/ui/controls/MaskObj.h"
#include "engine/script/BoundClass.h"

namespace client {

void bindMaskObj(const engine::script::Module& module) {
    module.bindClass<MaskObj, DisplayObject>("MaskObj")
        .constructors<MaskObj(DisplayObject::SceneObject, std::int32_t)>()
        .method<&MaskObj::SetDimensions>("SetDimensions")
        .method<&MaskObj::SetRenderQueue>("SetRenderQueue");
}

}  // namespace client
