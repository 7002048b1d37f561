#include "client/ui/controls/TextInput.h"
#include "engine/script/BoundClass.h"
#include "engine/script/CallbackConvert.h"

namespace client {

void bindTextInput(const engine::script::Module& module) {
    module.bindClass<TextInput, SimpleComponent>("TextInput")
        .constructors<TextInput(DisplayObject::SceneObject)>()
        .property<std::string, &TextInput::text, &TextInput::text>("text")
        .property<std::string, &TextInput::defaultText, &TextInput::defaultText>("defaultText")
        .method<&TextInput::StartInput>("StartInput")
        .method<&TextInput::onUpdateLabel>("onUpdateLabel")
        .method<&TextInput::getInputLenth>("getInputLenth")
        .setter<&TextInput::validation>("validation")
        .setter<&TextInput::onValidate>("onValidate")
        .setter<&TextInput::characterLimit>("characterLimit")
        .setter<&TextInput::maxBytes>("maxBytes")
        .method<&TextInput::setByteLenLimit>("setByteLenLimit")
        .method<&TextInput::setOnlyInputUint>("setOnlyInputUint")
        .method<&TextInput::setLuaCallBackFuc>("setLuaCallBackFuc")
        .method<&TextInput::setSelectLuaCallBackFuc>("setSelectLuaCallBackFuc")
        .setter<&TextInput::fontSize>("fontSize")
        .setter<&TextInput::fontType>("fontType")
        .setter<&TextInput::fontStyle>("fontStyle")
        .setter<&TextInput::overflowMethod>("overflowMethod")
        .setter<&TextInput::maxLineCount>("maxLineCount")
        .setter<&TextInput::alignment>("alignment")
        .setter<&TextInput::spacingX>("spacingX")
        .setter<&TextInput::spacingY>("spacingY")
        .setter<&TextInput::effectStyle>("effectStyle")
        .method<&TextInput::setEffectDistance>("setEffectDistance")
        .setter<&TextInput::effectColorStr>("effectColorStr")
        .getter<&TextInput::textHeight>("textHeight")
        .getter<&TextInput::texWidth>("texWidth")
        .property<bool, &TextInput::inputMouseEnable, &TextInput::inputMouseEnable>("inputMouseEnable")
        .method<&TextInput::SetBoxCenter>("SetBoxCenter");
}

}  // namespace client
