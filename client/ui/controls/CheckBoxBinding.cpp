#include "client/ui/controls/CheckBox.h"
#include "engine/script/BoundClass.h"
#include "engine/script/CallbackConvert.h"

namespace client {

void bindCheckBox(const engine::script::Module& module) {
    module.bindClass<CheckBox, UIComponent>("CheckBox")
        .constructors<CheckBox(DisplayObject::SceneObject)>()
        .property<bool, &CheckBox::selected, &CheckBox::selected>("selected")
        .setter<&CheckBox::label>("label")
        .method<&CheckBox::setStyle>("setStyle")
        .method<&CheckBox::setSelectedTxtColor>("setSelectedTxtColor")
        .method<static_cast<void (CheckBox::*)(const CheckBoxChange&)>(&CheckBox::addBoxChange),
                static_cast<void (CheckBox::*)(const CheckBox::Table&, const CheckBox::Function&)>(
                    &CheckBox::addBoxChange)>("addBoxChange")
        .method<&CheckBox::setBoxEnable>("setBoxEnable")
        .method<&CheckBox::setBoxClliderSize>("setBoxClliderSize")
        .method<&CheckBox::setBoxClliderCenterOffset>("setBoxClliderCenterOffset")
        .method<&CheckBox::resetBoxBg>("resetBoxBg")
        .getter<&CheckBox::txt>("txt")
        .getter<&CheckBox::boxSprite>("boxSprite");
}

}  // namespace client
