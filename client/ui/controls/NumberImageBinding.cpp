#include "client/ui/controls/NumberImage.h"
#include "engine/script/BoundClass.h"

namespace client {

void bindNumberImage(const engine::script::Module& module) {
    module.bindClass<NumberImage, UIComponent>("NumberImage")
        .constructors<NumberImage(DisplayObject::SceneObject)>()
        .method<&NumberImage::getWidth>("getWidth")
        .property<std::string, &NumberImage::atlas, &NumberImage::atlas>("atlas")
        .property<std::string, &NumberImage::prefix, &NumberImage::prefix>("prefix")
        .property<std::int32_t, &NumberImage::spaceX, &NumberImage::spaceX>("spaceX")
        .property<std::int32_t, &NumberImage::align, &NumberImage::align>("align")
        .property<std::string, &NumberImage::num, &NumberImage::num>("num")
        .setter<&NumberImage::minFix>("minFix");
}

}  // namespace client
