#pragma once

#include "client/data/MonsterData.h"

#include <cstdint>
#include <string>

namespace client {

/// The record of a hero in a fight. objId is what he wears, a row of "tb_hero_clothes"; a window shows
/// another model of it. Its first four digits are the hero, a row of "tb_hero".
class FightHeroData : public MonsterData {
public:
    FightHeroData() : MonsterData("tb_hero") {}

    std::int32_t heroId() const;

    const std::string& modelFolder() const override;
    const std::string& modelSrc() const override {
        return clothes(known.modelSrc, IsUI ? "lihui_model" : "default_model", readNameOrId);
    }
    const std::string& modelName() const override {
        return clothes(known.modelName, IsUI ? "lihui_model_prefab" : "model_prefab");
    }
    float nameHight() const override { return hero(known.nameHight, "nameHight", heightOrUsual); }
    std::int32_t flyHurtType() const override { return hero(known.flyHurtType, "carrer", hurtTypeOfCareer); }

protected:
    float tableScale() const override;

private:
    template <class T>
    const T& clothes(std::optional<T>& known, const char* name, T (*convert)(Cell&) = &readCell<T>) const {
        return known ? *known : read(known, {"tb_hero_clothes", objId, name}, convert);
    }
    template <class T>
    const T& hero(std::optional<T>& known, const char* name, T (*convert)(Cell&)) const {
        return known ? *known : read(known, {_configFileName, heroId(), name}, convert);
    }
};

}  // namespace client
