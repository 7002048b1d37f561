#include "client/data/RoleData.h"
#include "engine/script/BoundClass.h"

namespace client {

void bindUsData(const engine::script::Module& module) {
    module.bindClass<UsData, FightHeroData>("UsData")
        .constructors<UsData()>()
        .accessors<[](const UsData& data) { return data.curState; },
                   [](UsData& data, const std::shared_ptr<ActionState>& state) {
                       if (state) data.curState = state;  // never null, because the C++ code uses it
                   }>("curState")
        .field<&UsData::serverId>("serverId")
        .field<&UsData::serverPrev>("serverPrev")
        .field<&UsData::onLine>("onLine")
        .field<&UsData::profession>("profession")
        .field<&UsData::career>("career")
        .field<&UsData::gender>("gender")
        .field<&UsData::exp>("exp")
        .field<&UsData::force>("force")
        .field<&UsData::baseName>("baseName")
        .field<&UsData::vipLv>("vipLv")
        .field<&UsData::vipType>("vipType")
        .field<&UsData::league_name>("league_name")
        .field<&UsData::league_id>("league_id")
        .field<&UsData::league_pos>("league_pos");
}

void bindRoleData(const engine::script::Module& module) {
    module.bindClass<RoleData, UsData>("RoleData")
        .constructors<RoleData()>()
        .readOnlyField<&RoleData::moneyData>("moneyData")
        .field<&RoleData::totalRechargeAmount>("totalRechargeAmount")
        .field<&RoleData::firstRechargeAmount>("firstRechargeAmount")
        .property<std::int64_t, &RoleData::structureProfit, &RoleData::structureProfit>("structureProfit");

    const engine::script::Module roleDataModule(module, "RoleData");
    roleDataModule.bindClass<MoneyData>("MoneyData")
        .method<&MoneyData::getMoneyNum>("getMoneyNum")
        .method<&MoneyData::setMoneyNum>("setMoneyNum")
        .getter<&MoneyData::gold>("gold");
}

}  // namespace client
