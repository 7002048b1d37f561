#include "client/ui/controls/SimpleComponent.h"
#include "client/ui/models/UIEffect.h"
#include "engine/script/BoundClass.h"

namespace client {

void bindUIEffect(const engine::script::Module& module) {
    module.bindClass<UIEffect, UIComponent>("UIEffect")
        .constructors<UIEffect(DisplayObject::SceneObject)>()
        .constant("JustOne", UIEffect::JustOne)
        .constant("NormalSort", UIEffect::NormalSort)
        .method<&UIEffect::setUrl>("setUrl")
        .method<&UIEffect::setFullUrl>("setFullUrl")
        .method<&UIEffect::addLuaLoadedCallBack>("addLuaLoadedCallBack")
        .method<[](UIEffect& effect, const std::shared_ptr<SimpleComponent>& control, std::int32_t offset,
                   std::int32_t sortType, const std::optional<bool>& resizePariticl) {
            resizePariticl ? effect.SetRenderQueue(control, offset, sortType, *resizePariticl)
                           : effect.SetRenderQueue(control, offset, sortType);
        }>("SetRenderQueue")
        .method<&UIEffect::sortingOrder>("sortingOrder")
        .property<std::int32_t, &UIEffect::showLayer, &UIEffect::showLayer>("showLayer")
        .method<&UIEffect::setAction>("setAction")
        .method<&UIEffect::skipAnimation>("skipAnimation")
        .method<&UIEffect::setTrigger>("setTrigger")
        .method<&UIEffect::setSinewAnimationName>("setSinewAnimationName")
        .method<&UIEffect::setLoop>("setLoop")
        .method<&UIEffect::setParticlePlayAwake>("setParticlePlayAwake")
        .method<&UIEffect::setParticleStopActionType>("setParticleStopActionType")
        .method<&UIEffect::setParticleEnadBle>("setParticleEnadBle")
        .method<&UIEffect::setIgnoreTimeScale>("setIgnoreTimeScale")
        .method<&UIEffect::setParticleState>("setParticleState")
        .method<&UIEffect::setOnActiveStateChangeAutoPlay>("setOnActiveStateChangeAutoPlay")
        .method<&UIEffect::updateGamePause>("updateGamePause")
        .method<&UIEffect::setDefaultSpeed>("setDefaultSpeed")
        .method<&UIEffect::getChildTransByName>("getChildTransByName")
        .method<static_cast<void (UIEffect::*)(std::int32_t, std::int32_t, std::int32_t)>(&UIEffect::setRot)>(
            "setRot")
        .method<&UIEffect::setRotEnable>("setRotEnable")
        .field<&UIEffect::hasSetRot>("hasSetRot")
        .method<&UIEffect::setAutoDisposeTime>("setAutoDisposeTime")
        .method<&UIEffect::dispose>("dispose")
        .method<&UIEffect::setGray>("setGray")
        // These two functions do nothing. They exist because scripts call them.
        .method<[](const UIEffect&, const std::string&, std::optional<bool>) {}>("setGrayShader")
        .method<[](const UIEffect&, bool) {}>("setEffectShowState")
        .field<&UIEffect::checkAddEffect>("checkAddEffect")
        .field<&UIEffect::circulate>("circulate");
}

}  // namespace client
