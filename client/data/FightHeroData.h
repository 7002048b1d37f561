#pragma once

#include "client/data/MonsterData.h"

#include <cstdint>
#include <string>

namespace client {

/// The record of a hero in a fight. objId is a row of "tb_hero_clothes", which has one model for scenes and
/// another one for the game's windows. The first four digits of objId are the hero's row of "tb_hero".
class FightHeroData : public MonsterData {
public:
    FightHeroData() : MonsterData(heroTable) {}

    std::int32_t heroId() const;

    const std::string& modelFolder() const override;
    const std::string& modelSrc() const override {
        return readCached(cachedValues.model, IsUI ? &ActorRow::lihui_model : &ActorRow::default_model,
                          clothesTable, objId);
    }
    const std::string& modelName() const override {
        return readCached(cachedValues.modelName,
                          IsUI ? &ActorRow::lihui_model_prefab : &ActorRow::model_prefab, clothesTable,
                          objId);
    }
    float nameHight() const override {
        return readCached(cachedValues.nameHight, &ActorRow::nameHight, heroTable, heroId());
    }
    std::int32_t flyHurtType() const override {
        return readCached(cachedValues.hurtType, &ActorRow::carrer, heroTable, heroId());
    }

protected:
    float scaleFromTable() const override { return IsUI ? 1 : clothesTable.row(objId).scale(); }

private:
    static inline ActorTable clothesTable{"tb_hero_clothes"};
};

}  // namespace client
