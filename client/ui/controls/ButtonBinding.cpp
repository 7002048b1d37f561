#include "client/ui/controls/Button.h"
#include "engine/script/BoundClass.h"
#include "engine/script/CallbackConvert.h"

namespace client {

void bindButton(const engine::script::Module& module) {
    using CallbackOverload = void (Button::*)(const Button::ClickFunction&);
    using ScriptOverload = void (Button::*)(const Button::Table&, const Button::Function&);
    module.bindClass<Button, UIComponent>("Button")
        .constructors<Button(DisplayObject::SceneObject)>()
        .method<&Button::setStyle>("setStyle")
        .getter<&Button::txt>("txt")
        .setter<&Button::label>("label")
        .setter<&Button::fontSize>("fontSize")
        .method<&Button::setIcon>("setIcon")
        .method<&Button::setBtnEnable>("setBtnEnable")
        .method<&Button::setBtnMouseEnable>("setBtnMouseEnable")
        .method<&Button::setDisableTime>("setDisableTime")
        .method<&Button::setClickScale>("setClickScale")
        .method<static_cast<CallbackOverload>(&Button::addClickFuntion),
                static_cast<ScriptOverload>(&Button::addClickFuntion)>("addClickFuntion")
        .method<static_cast<CallbackOverload>(&Button::removeClickFuntion),
                static_cast<ScriptOverload>(&Button::removeClickFuntion)>("removeClickFuntion")
        .method<static_cast<ScriptOverload>(&Button::addMouseUpFuntion)>("addMouseUpFuntion")
        .method<static_cast<ScriptOverload>(&Button::removeMouseUpFuntion)>("removeMouseUpFuntion");
}

}  // namespace client
