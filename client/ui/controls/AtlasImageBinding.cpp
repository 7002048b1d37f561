#include "client/lua/TextOrNil.h"
#include "client/ui/controls/AtlasImage.h"
#include "engine/script/BoundClass.h"

namespace client {

void bindAtlasImage(const engine::script::Module& module) {
    module.bindClass<AtlasImage, SimpleComponent>("AtlasImage")
        .constructors<AtlasImage(DisplayObject::SceneObject)>()
        .method<[](AtlasImage& image, const std::string& atlas, const std::string& sprite,
                   const std::optional<std::int32_t>& priority) {
            image.setAltas(atlas, sprite, priority.value_or(99));
        }>("setAltas")
        .method<&AtlasImage::setDefault>("setDefault")
        .method<&AtlasImage::resetSize>("resetSize")
        .method<&AtlasImage::setShader>("setShader")
        .method<static_cast<void (AtlasImage::*)(const AtlasImage::Table&, const AtlasImage::Function&)>(
            &AtlasImage::addLoadCompleteFun)>("addLoadCompleteFun")
        .method<&AtlasImage::removeLoadCompleteFun>("removeLoadCompleteFun")
        .getter<[](const AtlasImage& image) { return textOrNil(image.atlas()); }>("atlas")
        .getter<[](const AtlasImage& image) { return textOrNil(image.spiteName()); }>("spiteName")
        .setter<&AtlasImage::type>("type")
        .setter<&AtlasImage::fillAmount>("fillAmount")
        .setter<&AtlasImage::invertFill>("invertFill")
        .setter<&AtlasImage::fillDirection>("fillDirection")
        .setter<&AtlasImage::clickSprite>("clickSprite")
        .field<&AtlasImage::dispathUIClickEvent>("dispathUIClickEvent");
}

}  // namespace client
