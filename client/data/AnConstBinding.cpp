#include "client/data/AnConst.h"
#include "engine/script/BoundClass.h"
#include "engine/script/List.h"

namespace client {

void bindAnConst(const engine::script::Module& module) {
    module.bindClass<AnConst>("AnConst")
        .constant("STAND", AnConst::STAND)
        .constant("WALK", AnConst::WALK)
        .constant("ATTACK", AnConst::ATTACK)
        .constant("SKILL", AnConst::SKILL)
        .constant("DEFENSE", AnConst::DEFENSE)
        .constant("HIT", AnConst::HIT)
        .constant("WALKBACK", AnConst::WALKBACK)
        .constant("RUSH", AnConst::RUSH)
        .constant("SKILL1", AnConst::SKILL1)
        .constant("SKILL_AOYI", AnConst::SKILL_AOYI)
        .constant("HIT2", AnConst::HIT2)
        .constant("DEATH", AnConst::DEATH)
        .constant("INTERACT1", AnConst::INTERACT1)
        .constant("INTERACT2", AnConst::INTERACT2)
        .constant("INTERACT3", AnConst::INTERACT3)
        .constant("INTERACT4", AnConst::INTERACT4)
        .constant("INTERACT5", AnConst::INTERACT5)
        .constant("INTERACT6", AnConst::INTERACT6)
        .constant("INTERACT7", AnConst::INTERACT7)
        .constant("INTERACT8", AnConst::INTERACT8)
        .constant("INTERACT9", AnConst::INTERACT9)
        .constant("INTERACT10", AnConst::INTERACT10)
        .constant("HIT_FUKONG", AnConst::HIT_FUKONG)
        .constant("HIT_LUODI", AnConst::HIT_LUODI)
        .constant("HIT_QISHEN", AnConst::HIT_QISHEN)
        .constant("DEBUT", AnConst::DEBUT)
        .constant("DORMANCY", AnConst::DORMANCY)
        .readOnlyVariable<&AnConst::INTERACT_DIC>("INTERACT_DIC")
        .readOnlyVariable<&AnConst::BASE_CENTER>("BASE_CENTER")
        .readOnlyVariable<&AnConst::BASE_SIZE>("BASE_SIZE")
        .readOnlyVariable<&AnConst::BASE_POSITION>("BASE_POSITION");
}

}  // namespace client
