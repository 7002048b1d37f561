#include "client/actor/PlayerEffect.h"
#include "engine/scene/SceneObject.h"
#include "engine/script/BoundClass.h"
#include "engine/script/CallbackConvert.h"
#include "engine/script/List.h"

namespace client {

void bindOtherBase(const engine::script::Module& module) {
    using Transform = OtherBase::Transform;
    module.bindClass<OtherBase>("OtherBase")
        .constructors<OtherBase(Transform, Transform)>()
        .method<&OtherBase::setAddEffects>("setAddEffects")
        .method<&OtherBase::setEnable>("setEnable")
        .method<&OtherBase::init>("init")
        .method<&OtherBase::dispose>("dispose")
        .field<&OtherBase::initCallback>("initCallback")
        .field<&OtherBase::ptype>("ptype")
        .field<&OtherBase::playerType>("playerType")
        .getter<&OtherBase::holon>("holon")
        .getter<&OtherBase::isLoaded>("isLoaded");
}

/// PlayerEffect is the class of the models that ThingPlayer::addHangerEffect() attaches.
void bindPlayerEffect(const engine::script::Module& module) {
    module.bindClass<PlayerEffect, OtherBase>("PlayerEffect")
        .constant("BUFF_EFFECT", PlayerEffect::BUFF_EFFECT)
        .constant("SELECTED_EFFECT", PlayerEffect::SELECTED_EFFECT)
        .constant("SKILL_EFFECT", PlayerEffect::SKILL_EFFECT)
        .constant("NPC_TASK_HEAD_EFFECT", PlayerEffect::NPC_TASK_HEAD_EFFECT)
        .method<&PlayerEffect::updateState>("updateState");
}

}  // namespace client
