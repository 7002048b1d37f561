#include "client/data/FightConst.h"
#include "engine/script/BoundClass.h"
#include "engine/script/List.h"

namespace client {

void bindFightConst(const engine::script::Module& module) {
    auto bound = module.bindClass<FightConst>("FightConst");
#define CLIENT_BIND_CODE(name, number) bound.constant(#name, FightConst::name);
    CLIENT_FIGHT_CODES(CLIENT_BIND_CODE)
#undef CLIENT_BIND_CODE
    bound
        .constant("FIGHTPLAY_ATTACK_TARGET_STAND_OFFSET_X",
                  FightConst::FIGHTPLAY_ATTACK_TARGET_STAND_OFFSET_X)
        .constant("BLINK_ORIGIN_EFFECT_ID", std::string(FightConst::BLINK_ORIGIN_EFFECT_ID))
        .constant("BLINK_END_EFFECT_ID", std::string(FightConst::BLINK_END_EFFECT_ID))
        .variable<&FightConst::FIGHTPLAY_POSX_ARR>("FIGHTPLAY_POSX_ARR")
        .variable<&FightConst::FIGHTPLAY_POSZ_ARR>("FIGHTPLAY_POSZ_ARR")
        .variable<&FightConst::FIGHTPLAY_ATTACKER_CENTER>("FIGHTPLAY_ATTACKER_CENTER")
        .variable<&FightConst::FIGHTPLAY_DEFENDER_CENTER>("FIGHTPLAY_DEFENDER_CENTER")
        .variable<&FightConst::FIGHTPLAY_ATTACKER_FRONT_CENTER>("FIGHTPLAY_ATTACKER_FRONT_CENTER")
        .variable<&FightConst::FIGHTPLAY_ATTACKER_BACK_CENTER>("FIGHTPLAY_ATTACKER_BACK_CENTER")
        .variable<&FightConst::FIGHTPLAY_DEFENDER_FRONT_CENTER>("FIGHTPLAY_DEFENDER_FRONT_CENTER")
        .variable<&FightConst::FIGHTPLAY_DEFENDER_BACK_CENTER>("FIGHTPLAY_DEFENDER_BACK_CENTER")
        .variableWithGetter<&FightConst::FIGHTPLAY_STAGE_CENTER>("FIGHTPLAY_STAGE_CENTER")
        .function<&FightConst::getFightPosX>("getFightPosX")
        .function<&FightConst::getFightPosZ>("getFightPosZ")
        .function<&FightConst::getDiaupParams>("getDiaupParams")
        .function<[](std::int32_t type) {
            const std::string* key = FightConst::getHurtTypeEffectKey(type);
            return key ? std::optional(*key) : std::nullopt;
        }>("getHurtTypeEffectKey");
}

}  // namespace client
