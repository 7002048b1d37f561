#include "client/lua/TextOrNil.h"
#include "client/ui/controls/Image.h"
#include "engine/script/BoundClass.h"

namespace client {

void bindImage(const engine::script::Module& module) {
    module.bindClass<Image, SimpleComponent>("Image")
        .constructors<Image(DisplayObject::SceneObject)>()
        .method<[](Image& image, const std::optional<std::string>& path,
                   const std::optional<std::int32_t>& priority, const std::optional<bool>& isReal) {
            image.setUrl(path.value_or(""), priority.value_or(98), isReal.value_or(false));
        }>("setUrl")
        .method<&Image::setDefUrl>("setDefUrl")
        .getter<[](const Image& image) { return textOrNil(image.url()); }>("url")
        .property<bool, &Image::resetBgSize, &Image::resetBgSize>("resetBgSize")
        .method<&Image::resetSize>("resetSize")
        .setter<&Image::imgTypeNum>("imgTypeNum")
        .setter<&Image::fillDirection>("fillDirection")
        .setter<&Image::fillAmount>("fillAmount")
        .setter<&Image::invertFill>("invertFill")
        .method<&Image::setBorder>("setBorder")
        .method<&Image::setUVRect>("setUVRect")
        .method<&Image::setShader>("setShader")
        .method<&Image::setShader2>("setShader2")
        .method<&Image::setRoundSize>("setRoundSize")
        .property<bool, &Image::needBlur, &Image::needBlur>("needBlur")
        .method<&Image::updateBlur>("updateBlur")
        .method<&Image::addLoadCompleteFun>("addLoadCompleteFun")
        .method<&Image::removeLoadCompleteFun>("removeLoadCompleteFun")
        .method<[](Image& image, const std::optional<bool>& removeNow) {
            image.clearRes(removeNow.value_or(false));
        }>("clearRes");
}

}  // namespace client
