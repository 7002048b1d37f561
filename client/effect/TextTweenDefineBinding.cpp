#include "client/effect/TextTweenDefine.h"
#include "engine/script/BoundClass.h"

#include <string>

namespace client {

void bindTextTweenDefine(const engine::script::Module& module) {
    using Define = TextTweenDefine;
    auto bound = module.bindClass<Define>("TextTweenDefine");
    const auto sprite = [&](const char* name, const char* value) {
        bound.constant(name, std::string(value));
    };
    sprite("altas_name", Define::altas_name);
    sprite("img_doge", Define::img_doge);
    sprite("img_pre_cri", Define::img_pre_cri);
    sprite("img_pre_absorption", Define::img_pre_absorption);
    sprite("img_pre_shield", Define::img_pre_shield);
    sprite("num_cri_preStr", Define::num_cri_preStr);
    sprite("num_renew_preStr", Define::num_renew_preStr);
    sprite("num_renew_addStr", Define::num_renew_addStr);
    sprite("num_absorption_preStr", Define::num_absorption_preStr);
    sprite("num_debuff_preStr", Define::num_debuff_preStr);
    sprite("num_hurt_preStr", Define::num_hurt_preStr);
    sprite("num_hurt_subStr", Define::num_hurt_subStr);
    sprite("num_magic_hurt_preStr", Define::num_magic_hurt_preStr);
    sprite("num_magic_hurt_subStr", Define::num_magic_hurt_subStr);
    sprite("num_restrain_preStr", Define::num_restrain_preStr);
    sprite("num_shield_preStr", Define::num_shield_preStr);
    sprite("num_shield_addStr", Define::num_shield_addStr);
    sprite("num_shield_subStr", Define::num_shield_subStr);
}

}  // namespace client
