#include "client/ui/controls/SimpleComponent.h"
#include "engine/script/BoundClass.h"
#include "engine/script/CallbackConvert.h"

namespace client {
namespace {

using engine::Colour;
using engine::script::Function;
using engine::script::Table;

}  // namespace

void bindDisplayObject(const engine::script::Module& module) {
    module.bindClass<DisplayObject>("DisplayObject")
        .constructors<DisplayObject(DisplayObject::SceneObject)>()
        .method<&DisplayObject::SetContent>("SetContent")
        .method<&DisplayObject::setParent>("setParent")
        .method<static_cast<void (DisplayObject::*)(float, float)>(&DisplayObject::setLocation),
                static_cast<void (DisplayObject::*)(float, float, float)>(&DisplayObject::setLocation)>(
            "setLocation")
        .method<static_cast<void (DisplayObject::*)(float, float)>(&DisplayObject::setScale),
                static_cast<void (DisplayObject::*)(float, float, float)>(&DisplayObject::setScale)>(
            "setScale")
        .method<&DisplayObject::setRot>("setRot")
        .method<&DisplayObject::dispose>("dispose")
        .method<&DisplayObject::setEnable>("setEnable")
        .method<&DisplayObject::setDepth>("setDepth")
        .property<std::string, &DisplayObject::name, &DisplayObject::name>("name")
        .property<std::int32_t, &DisplayObject::depth, &DisplayObject::depth>("depth")
        .getter<&DisplayObject::parent>("parent")
        .getter<&DisplayObject::mainContent>("mainContent")
        .getter<&DisplayObject::x>("x")
        .getter<&DisplayObject::y>("y")
        .getter<&DisplayObject::isActive>("isActive");
}

void bindUIComponent(const engine::script::Module& module) {
    module.bindClass<UIComponent, DisplayObject>("UIComponent")
        .constructors<UIComponent(DisplayObject::SceneObject)>()
        .method<&UIComponent::SetDimensions>("SetDimensions")
        .method<&UIComponent::setGray>("setGray")
        .getter<&UIComponent::width>("width")
        .getter<&UIComponent::height>("height")
        .property<Colour, &UIComponent::color, &UIComponent::color>("color");
}

void bindSimpleComponent(const engine::script::Module& module) {
    using Control = SimpleComponent;
    using ScriptOverload = void (Control::*)(const Table&, const Function&);
    module.bindClass<Control, UIComponent>("SimpleComponent")
        .constructors<Control(DisplayObject::SceneObject)>()
        .method<&Control::checkBounds>("checkBounds")
        .method<static_cast<ScriptOverload>(&Control::addClickFuntion)>("addClickFuntion")
        .method<static_cast<ScriptOverload>(&Control::addMouseUpFuntion)>("addMouseUpFuntion")
        .method<static_cast<ScriptOverload>(&Control::removeClickFuntion)>("removeClickFuntion")
        .method<static_cast<ScriptOverload>(&Control::removeMouseUpFuntion)>("removeMouseUpFuntion")
        .method<&Control::setBoxClliderCenterOffset>("setBoxClliderCenterOffset")
        .method<&Control::setBoxClliderSize>("setBoxClliderSize")
        .method<&Control::clearListener>("clearListener")
        .field<&Control::widget>("widget")
        .readOnlyField<&Control::widget>("uiwidget")
        .field<&Control::clickSound>("clickSound")
        .field<&Control::clickScale>("clickScale")
        .property<engine::Pivot, &Control::pivot, &Control::pivot>("pivot")
        .property<bool, &Control::mouseEnable, &Control::mouseEnable>("mouseEnable")
        .property<std::string, &Control::colorStr, &Control::colorStr>("colorStr")
        .setter<&Control::alpha>("alpha");
}

}  // namespace client
