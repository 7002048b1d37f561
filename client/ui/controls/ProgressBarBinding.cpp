#include "client/ui/controls/ProgressBar.h"
#include "engine/script/BoundClass.h"
#include "engine/script/CallbackConvert.h"

namespace client {

void bindProgressBar(const engine::script::Module& module) {
    using CallbackOverload = void (ProgressBar::*)(const ProcessSliderDelegate&);
    using ScriptOverload = void (ProgressBar::*)(const ProgressBar::Table&, const ProgressBar::Function&);
    module.bindClass<ProgressBar, UIComponent>("ProgressBar")
        .constructors<ProgressBar(DisplayObject::SceneObject)>()
        .method<&ProgressBar::setBarAtlas>("setBarAtlas")
        .method<&ProgressBar::setBarBgAtlas>("setBarBgAtlas")
        .method<&ProgressBar::SetFillType>("SetFillType")
        .method<&ProgressBar::setBarOffset>("setBarOffset")
        .method<&ProgressBar::setBarPosition>("setBarPosition")
        .method<&ProgressBar::setBarPosOffset>("setBarPosOffset")
        .method<&ProgressBar::setProLightShow>("setProLightShow")
        .method<&ProgressBar::setText>("setText")
        .method<&ProgressBar::setNumTxtOffset>("setNumTxtOffset")
        .method<&ProgressBar::setNumTxtSize>("setNumTxtSize")
        .getter<&ProgressBar::txt>("txt")
        .getter<&ProgressBar::getProBg>("getProBg")
        .method<&ProgressBar::setMaxValue>("setMaxValue")
        .method<&ProgressBar::setValue>("setValue")
        .method<&ProgressBar::calculateClickBgValue>("calculateClickBgValue")
        .method<&ProgressBar::createSlider>("createSlider")
        .method<&ProgressBar::setBarBgBoxClliderSize>("setBarBgBoxClliderSize")
        // Scripts call this. It does nothing, because the pressed area follows the background anyway.
        .method<[](const ProgressBar&) {}>("resetzBoxPos")
        .method<static_cast<CallbackOverload>(&ProgressBar::addSlidingFun),
                static_cast<ScriptOverload>(&ProgressBar::addSlidingFun)>("addSlidingFun")
        .method<static_cast<CallbackOverload>(&ProgressBar::removeSlidingFun),
                static_cast<ScriptOverload>(&ProgressBar::removeSlidingFun)>("removeSlidingFun")
        .method<static_cast<CallbackOverload>(&ProgressBar::addSlideEndFun),
                static_cast<ScriptOverload>(&ProgressBar::addSlideEndFun)>("addSlideEndFun")
        .method<static_cast<CallbackOverload>(&ProgressBar::removeSlideEndFun),
                static_cast<ScriptOverload>(&ProgressBar::removeSlideEndFun)>("removeSlideEndFun");
}

}  // namespace client
