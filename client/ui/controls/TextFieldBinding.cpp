#include "client/ui/controls/TextField.h"
#include "engine/script/BoundClass.h"
#include "engine/script/CallbackConvert.h"

namespace client {

void bindTextField(const engine::script::Module& module) {
    using engine::script::Function;
    using engine::script::Table;
    using Link = const TextFieldUrlClickFun&;
    module.bindClass<TextField, SimpleComponent>("TextField")
        .constructors<TextField(DisplayObject::SceneObject)>()
        .property<std::string, &TextField::text, &TextField::text>("text")
        .property<std::int32_t, &TextField::fontSize, &TextField::fontSize>("fontSize")
        .writeOnlyBy<&TextField::fontStyle>("fontStyle")
        .writeOnlyBy<&TextField::overflowMethod>("overflowMethod")
        .writeOnlyBy<&TextField::maxLineCount>("maxLineCount")
        .writeOnlyBy<&TextField::alignment>("alignment")
        .property<float, &TextField::spacingX, &TextField::spacingX>("spacingX")
        .property<float, &TextField::spacingY, &TextField::spacingY>("spacingY")
        .property<std::string, &TextField::fontName, &TextField::fontName>("fontName")
        .property<std::int32_t, &TextField::fontType, &TextField::fontType>("fontType")
        .readOnlyBy<&TextField::currentFont>("currentFont")
        .writeOnlyBy<&TextField::effectStyle>("effectStyle")
        .method<&TextField::setEffectDistance>("setEffectDistance")
        .writeOnlyBy<&TextField::effectColorStr>("effectColorStr")
        .writeOnlyBy<&TextField::applyGradient>("applyGradient")
        .writeOnlyBy<&TextField::gradientTop>("gradientTop")
        .writeOnlyBy<&TextField::gradientBottom>("gradientBottom")
        .method<&TextField::lastPrintedSize>("lastPrintedSize")
        .readOnlyBy<&TextField::printedSize>("printedSize")
        .readOnlyBy<&TextField::localSize>("localSize")
        .method<&TextField::updateQuilText>("updateQuilText")
        .method<static_cast<void (TextField::*)(Link)>(&TextField::addUrlClickFuntion),
                static_cast<void (TextField::*)(const Table&, const Function&)>(
                    &TextField::addUrlClickFuntion)>("addUrlClickFuntion")
        .method<static_cast<void (TextField::*)(Link)>(&TextField::removeUrlClickFuntion),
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
