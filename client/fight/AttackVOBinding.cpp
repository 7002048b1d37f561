#include "client/actor/AnimalPlayer.h"
#include "client/config/views/SkillConfigData.h"
#include "client/fight/VornCallLua_AttackVo.h"
#include "engine/script/BoundClass.h"
#include "engine/script/List.h"

namespace client {

void bindAttackVO(const engine::script::Module& module) {
    using Attack = AttackVO;
    module.bindClass<Attack>("AttackVO")
        .constructors<Attack()>()
        .field<&Attack::sceneId>("sceneId")
        .field<&Attack::rotation>("rotation")
        .property<std::int64_t, &Attack::attackerId, &Attack::attackerId>("attackerId")
        .property<Attack::Unit, &Attack::attackPlayer, &Attack::attackPlayer>("attackPlayer")
        .property<std::int32_t, &Attack::skillId, &Attack::skillId>("skillId")
        .field<&Attack::targets>("targets")
        .field<&Attack::hurtListVo>("hurtListVo")
        .field<&Attack::beforeTriggerBuffVoList>("beforeTriggerBuffVoList")
        .field<&Attack::triggerBuffVoList>("triggerBuffVoList")
        .field<&Attack::energyVoList>("energyVoList")
        .method<&Attack::setGuardData>("setGuardData")
        .getter<&Attack::guardId>("guardId")
        .getter<&Attack::guardTargetId>("guardTargetId")
        .getter<&Attack::guardSkillId>("guardSkillId")

        .method<&Attack::start>("start")
        .method<&Attack::updateGamePause>("updateGamePause")
        .method<&Attack::dispose>("dispose")
        .method<&Attack::onActAttack>("onActAttack")
        .method<&Attack::onActEnd>("onActEnd")
        .method<&Attack::onActEffMoveEnd>("onActEffMoveEnd")
        .method<&Attack::onActEffEnd>("onActEffEnd")
        .method<&Attack::playerMoveToEndCallBcak>("playerMoveToEndCallBcak")
        .method<&Attack::playSkillAct>("playSkillAct")
        .method<&Attack::playUltraSkill>("playUltraSkill")
        .method<&Attack::exitUltraCam>("exitUltraCam")
        .method<&Attack::exitUltraSpace>("exitUltraSpace")

        .getter<&Attack::skillConfigData>("skillConfigData")
        .getter<&Attack::targetPlayer>("targetPlayer")
        .getter<&Attack::guardTargetPlayer>("guardTargetPlayer")
        .getter<&Attack::targetPoint>("targetPoint")
        .getter<&Attack::camMoveToPoint>("camMoveToPoint")
        .method<&Attack::getTargetPoint>("getTargetPoint")
        .method<&Attack::getDeltaTime>("getDeltaTime")
        .method<&Attack::castRayToHideBlockUnit>("castRayToHideBlockUnit")
        .field<&Attack::isCastRayEnd>("isCastRayEnd")
        // tweenCamToPos() does nothing, because the camera follows the skill by itself.
        .method<[](Attack&, const engine::Vector3&) {}>("tweenCamToPos");
}

void bindVornCallLua_AttackVo(const engine::script::Module& module) {
    using Attack = VornCallLua_AttackVo;
    module.bindClass<Attack, AttackVO>("VornCallLua_AttackVo")
        .constructors<Attack()>()
        .method<&Attack::setLuaTable>("setLuaTable");
}

}  // namespace client
