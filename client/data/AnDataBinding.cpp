#include "client/data/AnData.h"
#include "client/fight/AttackVO.h"
#include "engine/script/BoundClass.h"
#include "engine/script/List.h"

#include <utility>

namespace client {

void bindAnData(const engine::script::Module& module) {
    module.bindClass<AnData, ThingData>("AnData")
        .constructors<AnData()>()
        .field<&AnData::lvl>("lvl")
        .field<&AnData::hp>("hp")
        .field<&AnData::maxHp>("maxHp")
        .field<&AnData::shieldHp>("shieldHp")
        .field<&AnData::energy>("energy")
        .field<&AnData::maxEnergy>("maxEnergy")
        .field<&AnData::fighting>("fighting")
        .field<&AnData::isSetDead>("isSetDead")
        .field<&AnData::bianXingState>("bianXingState")
        .field<&AnData::kongjuState>("kongjuState")
        .field<&AnData::reliveSec>("reliveSec")
        .field<&AnData::attacking>("attacking")
        .getter<&AnData::attrType>("attrType")
        .getter<&AnData::sky_hit>("sky_hit")
        .getter<&AnData::repelled>("repelled")
        .getter<&AnData::hurt>("hurt")
        .getter<&AnData::isFightAct>("isFightAct")
        .getter<&AnData::actSpeed>("actSpeed")

        .field<&AnData::formationPos>("formationPos")
        .field<&AnData::formationType>("formationType")
        .property<engine::Vector3, &AnData::orginPos, &AnData::orginPos>("orginPos")
        .field<&AnData::defaultFacePos>("defaultFacePos")
        .getter<&AnData::isAtOrginPos>("isAtOrginPos")

        .accessors<[](const AnData& data) { return data.buffDataList; },  // scripts get a copy
                   [](AnData& data, std::vector<std::shared_ptr<BuffVo>> buffs) {
                       std::erase(buffs, nullptr);
                       data.buffDataList = std::move(buffs);
                   }>("buffDataList")
        .method<&AnData::addBuffData>("addBuffData")
        .method<&AnData::removeBuffData>("removeBuffData")
        .method<&AnData::removeBuffDataByBuffType>("removeBuffDataByBuffType")
        .method<&AnData::clearBuffData>("clearBuffData")
        .method<&AnData::findBuffVo>("findBuffVo")
        .method<&AnData::getBuffNumByBuffType>("getBuffNumByBuffType")
        .method<&AnData::getBuffStealth>("getBuffStealth")
        .method<&AnData::checkRemoveBuffEffect>("checkRemoveBuffEffect")
        .method<&AnData::getBuffCanDo>("getBuffCanDo")

        .field<&AnData::attack>("attack")
        .field<&AnData::defence>("defence")
        .field<&AnData::hit>("hit")
        .field<&AnData::dodge>("dodge")
        .field<&AnData::crit>("crit")
        .field<&AnData::toughness>("toughness")
        .field<&AnData::critAdd>("critAdd")
        .field<&AnData::damageBonus>("damageBonus")
        .field<&AnData::damageReduction>("damageReduction")
        .field<&AnData::pkValue>("pkValue")
        .field<&AnData::charm>("charm")
        .field<&AnData::killValue>("killValue")
        .field<&AnData::fightCreateRotation>("fightCreateRotation")
        .field<&AnData::celebrity_fashion_id>("celebrity_fashion_id")
        .field<&AnData::celebrity_fashion_id>("_celebrity_fashion_id")
        .field<&AnData::otherName>("otherName")
        .field<&AnData::otherLvl>("otherLvl");

    // The class of the elements of buffDataList.
    const engine::script::Module anDataModule(module, "AnData");
    anDataModule.bindClass<BuffVo>("BuffVo")
        .readOnlyProperty<std::int32_t, &BuffVo::buffUid>("buffUid")
        .readOnlyProperty<std::int32_t, &BuffVo::buffId>("buffId");
}

}  // namespace client
