#include "client/fight/FightPlayManager.h"
#include "engine/script/BoundClass.h"

namespace client {
namespace {

using Manager = FightPlayManager;

}  // namespace

void bindFightPlayManager(const engine::script::Module& module) {
    module.bindClass<Manager>("FightPlayManager")
        .readOnlyVariableBy<&Manager::instance>("instance")
        .field<&Manager::isInFight>("isInFight")
        .readOnlyBy<&Manager::onSettingTeam>("onSettingTeam")
        .method<&Manager::setOnSettingTeam>("setOnSettingTeam")
        .readOnlyBy<&Manager::isCartoon>("isCartoon")
        .method<&Manager::setIsCartoon>("setIsCartoon")
        .readOnlyBy<&Manager::fightViewType>("fightViewType")
        .method<&Manager::setFightViewType>("setFightViewType")
        .readOnlyBy<&Manager::curShowFightPlaySpeed>("curShowFightPlaySpeed")
        .readOnlyBy<&Manager::curShowRecordId>("curShowRecordId")
        .readOnlyBy<[](const Manager&) { return true; }>("isShowFightPlay")
        .method<[](Manager&, std::int64_t uid, std::int32_t buffId, std::int32_t state,
                   std::int32_t buffUid) { Manager::updateBuff(uid, buffId, state, buffUid); }>("updateBuff")
        // Scripts call these for records, of which there are none.
        .method<[](Manager&, const engine::Value&) {}>("addFightRecord")
        .method<[](Manager&, std::int32_t) {}>("removeFightRecord")
        .method<[](Manager&, std::int32_t) {}>("stopFightPlay")
        .method<[](Manager&, std::int32_t, bool) { return true; }>("playFightRecord")
        .method<[](Manager&) {}>("init")
        .method<[](Manager&) {}>("dispose");
}

}  // namespace client
