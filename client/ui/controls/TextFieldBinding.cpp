#include "client/ui/controls/TextField.h"
#include "engine/script/BoundClass.h"
#include "engine/script/CallbackConvert.h"

namespace client {

void bindTextField(const engine::script::Module& module) {
    using engine::script::Function;
    using engine::script::Table;
    using UrlCallback = const TextFieldUrlClickFun&;
    module.bindClass<TextField, SimpleComponent>("TextField")
        .constructors<TextField(DisplayObject::SceneObject)>()
        .property<std::string, &TextField::text, &TextField::text>("text")
        .property<std::int32_t, &TextField::fontSize, &TextField::fontSize>("fontSize")
        .setter<&TextField::fontStyle>("fontStyle")
        .setter<&TextField::overflowMethod>("overflowMethod")
        .setter<&TextField::maxLineCount>("maxLineCount")
        .setter<&TextField::alignment>("alignment")
        .property<float, &TextField::spacingX, &TextField::spacingX>("spacingX")
        .property<float, &TextField::spacingY, &TextField::spacingY>("spacingY")
        .property<std::string, &TextField::fontName, &TextField::fontName>("fontName")
        .property<std::int32_t, &TextField::fontType, &TextField::fontType>("fontType")
        .getter<&TextField::currentFont>("currentFont")
        .setter<&TextField::effectStyle>("effectStyle")
        .method<&TextField::setEffectDistance>("setEffectDistance")
        .setter<&TextField::effectColorStr>("effectColorStr")
        .setter<&TextField::applyGradient>("applyGradient")
        .setter<&TextField::gradientTop>("gradientTop")
        .setter<&TextField::gradientBottom>("gradientBottom")
        .method<&TextField::lastPrintedSize>("lastPrintedSize")
        .getter<&TextField::printedSize>("printedSize")
        .getter<&TextField::localSize>("localSize")
        .method<&TextField::updateQuilText>("updateQuilText")
        .method<static_cast<void (TextField::*)(UrlCallback)>(&TextField::addUrlClickFuntion),
                static_cast<void (TextField::*)(const Table&, const Function&)>(
                    &TextField::addUrlClickFuntion)>("addUrlClickFuntion")
        .method<static_cast<void (TextField::*)(UrlCallback)>(&TextField::removeUrlClickFuntion),
                static_cast<void (TextField::*)(const Table&, const Function&)>(
                    &TextField::removeUrlClickFuntion)>("removeUrlClickFuntion")
        // Returns nil if there is no link under the pointer.
        .method<[](const TextField& field) -> std::optional<std::string> {
            std::string url = field.getUrlByMousePos();
            return url.empty() ? std::nullopt : std::optional(std::move(url));
        }>("getUrlByMousePos")
        .field<&TextField::dispathUIClickEvent>("dispathUIClickEvent");
}

}  // namespace client
