#include "client/effect/EffectUitl.h"
#include "engine/script/BoundClass.h"
#include "engine/script/CallbackConvert.h"

namespace client {

void bindEffectUitl(const engine::script::Module& module) {
    module.bindClass<EffectUitl>("EffectUitl")
        .constant("GUI_TICK", EffectUitl::GUI_TICK)
        .constant("FIGHT_TICK", EffectUitl::FIGHT_TICK)
        // Shaders look alike everywhere, and materials go with their models.
        .function<[](const EffectUitl::Object&) {}>("resetShader")
        .function<[](const EffectUitl::Object&) {}>("disposeMaterial")
        .function<&EffectUitl::transLayer>("transLayer")
        .function<&EffectUitl::resetPanelDepth>("resetPanelDepth")
        .function<&EffectUitl::setShader>("setShader")
        .function<&EffectUitl::setShaderParam>("setShaderParam")
        .function<&EffectUitl::setColor>("setColor")
        .function<&EffectUitl::resetAddDepth>("resetAddDepth")
        .function<&EffectUitl::setParticleState>("setParticleState")
        .function<&EffectUitl::setParticleScaleMode>("setParticleScaleMode")
        .function<&EffectUitl::updateAvatarPause>("updateAvatarPause");
}

}  // namespace client
