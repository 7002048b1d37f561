#include "client/actor/AnimalPlayer.h"
#include "client/fight/AttackVO.h"
#include "client/fight/FightPlayManager.h"
#include "engine/script/BoundClass.h"
#include "engine/script/List.h"

namespace client {
namespace {

using Manager = FightPlayManager;

}  // namespace

void bindFightPlayManager(const engine::script::Module& module) {
    module.bindClass<Manager>("FightPlayManager")
        .variableWithGetter<&Manager::instance>("instance")
        .method<static_cast<bool (Manager::*)(const std::shared_ptr<AttackVO>&)>(&Manager::playAction),
                static_cast<bool (Manager::*)(std::int64_t, std::int32_t, std::int64_t, std::int32_t,
                                              std::int64_t)>(&Manager::playAction)>("playAction")
        .getter<&Manager::curAttackVo>("curAttackVo")
        .method<&Manager::cleanAttackVo>("cleanAttackVo")
        .method<&Manager::exitFight>("exitFight")
        .method<&Manager::setFightPlaySpeed>("setFightPlaySpeed")
        .getter<&Manager::curShowFightPlaySpeed>("curShowFightPlaySpeed")
        .method<&Manager::updateGamePause>("updateGamePause")
        .method<&Manager::playHurtVo>("playHurtVo")
        .method<[](Manager& manager, std::int64_t uid, const std::string& effectId, std::int32_t) {
            manager.playActionEffect(uid, effectId);
        }>("playActionEffect")
        .method<&Manager::playEnterAction>("playEnterAction")
        .method<[](Manager&, std::int64_t uid, std::int32_t buffId, std::int32_t state,
                   std::int32_t buffUid) { Manager::updateBuff(uid, buffId, state, buffUid); }>("updateBuff")
        .method<&Manager::showHideUltraSpace>("showHideUltraSpace")
        .method<&Manager::hideAllUnitExceptSelf>("hideAllUnitExceptSelf")
        .method<&Manager::hideOtherTargetUnits>("hideOtherTargetUnits")
        .method<&Manager::revertHideUnit>("revertHideUnit")
        .method<&Manager::exitUltraCam>("exitUltraCam")
        .method<&Manager::exitUltraSpace>("exitUltraSpace")
        .field<&Manager::isInFight>("isInFight")
        .getter<&Manager::onSettingTeam>("onSettingTeam")
        .method<&Manager::setOnSettingTeam>("setOnSettingTeam")
        .getter<&Manager::isCartoon>("isCartoon")
        .method<&Manager::setIsCartoon>("setIsCartoon")
        .getter<&Manager::fightViewType>("fightViewType")
        .method<&Manager::setFightViewType>("setFightViewType")
        .getter<&Manager::curShowRecordId>("curShowRecordId")
        .getter<[](const Manager&) { return true; }>("isShowFightPlay")
        // Scripts may call these functions to play a whole recorded fight. The client doesn't support that,
        // so they do nothing.
        .method<[](Manager&, const engine::Value&) {}>("addFightRecord")
        .method<[](Manager&, std::int32_t) {}>("removeFightRecord")
        .method<[](Manager&, std::int32_t) {}>("stopFightPlay")
        .method<[](Manager&, std::int32_t, bool) { return true; }>("playFightRecord")
        .method<[](Manager&) {}>("init")
        .method<[](Manager&) {}>("dispose");
}

}  // namespace client
