#include "client/data/FightHeroData.h"
#include "client/data/StarData.h"
#include "engine/script/BoundClass.h"

namespace client {

void bindMonsterData(const engine::script::Module& module) {
    module.bindClass<MonsterData, AnData>("MonsterData")
        .constructors<MonsterData()>()
        .method<&MonsterData::resetDefaultSrc>("resetDefaultSrc")
        .field<&MonsterData::_avatarScale>("_avatarScale")
        .getter<&MonsterData::monsterType>("monsterType")
        .getter<&MonsterData::showFlash>("showFlash")
        .getter<&MonsterData::flashColor>("flashColor")
        .getter<&MonsterData::flashWidth>("flashWidth");
}

void bindFightHeroData(const engine::script::Module& module) {
    module.bindClass<FightHeroData, MonsterData>("FightHeroData").constructors<FightHeroData()>();
}

void bindStarData(const engine::script::Module& module) {
    module.bindClass<StarData, MonsterData>("StarData")
        .constructors<StarData()>()
        .getter<&StarData::gender>("gender")
        .property<std::int32_t, &StarData::fashion_clothes_id, &StarData::fashion_clothes_id>(
            "fashion_clothes_id")
        .getter<&StarData::clothVo>("clothVo");
}

}  // namespace client
