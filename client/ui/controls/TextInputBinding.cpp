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
        .writeOnlyBy<&TextInput::validation>("validation")
        .writeOnlyBy<&TextInput::onValidate>("onValidate")
        .writeOnlyBy<&TextInput::characterLimit>("characterLimit")
        .writeOnlyBy<&TextInput::maxBytes>("maxBytes")
        .method<&TextInput::setByteLenLimit>("setByteLenLimit")
        .method<&TextInput::setOnlyInputUint>("setOnlyInputUint")
        .method<&TextInput::setLuaCallBackFuc>("setLuaCallBackFuc")
        .method<&TextInput::setSelectLuaCallBackFuc>("setSelectLuaCallBackFuc")
        .writeOnlyBy<&TextInput::fontSize>("fontSize")
        .writeOnlyBy<&TextInput::fontType>("fontType")
        .writeOnlyBy<&TextInput::fontStyle>("fontStyle")
        .writeOnlyBy<&TextInput::overflowMethod>("overflowMethod")
        .writeOnlyBy<&TextInput::maxLineCount>("maxLineCount")
        .writeOnlyBy<&TextInput::alignment>("alignment")
        .writeOnlyBy<&TextInput::spacingX>("spacingX")
        .writeOnlyBy<&TextInput::spacingY>("spacingY")
        .writeOnlyBy<&TextInput::effectStyle>("effectStyle")
        .method<&TextInput::setEffectDistance>("setEffectDistance")
        .writeOnlyBy<&TextInput::effectColorStr>("effectColorStr")
        .readOnlyBy<&TextInput::textHeight>("textHeight")
        .readOnlyBy<&TextInput::texWidth>("texWidth")
        .property<bool, &TextInput::inputMouseEnable, &TextInput::inputMouseEnable>("inputMouseEnable")
        .method<&TextInput::SetBoxCenter>("SetBoxCenter");
}

}  // namespace client
