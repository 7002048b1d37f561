#include "client/effect/TextTweenDefine.h"
#include "engine/script/BoundClass.h"

#include <string>

namespace client {

void bindTextTweenDefine(const engine::script::Module& module) {
    using Define = TextTweenDefine;
    auto boundClass = module.bindClass<Define>("TextTweenDefine");
    const auto bindSpriteName = [&](const char* name, const char* value) {
        boundClass.constant(name, std::string(value));
    };
    bindSpriteName("altas_name", Define::altas_name);
    bindSpriteName("img_doge", Define::img_doge);
    bindSpriteName("img_pre_cri", Define::img_pre_cri);
    bindSpriteName("img_pre_absorption", Define::img_pre_absorption);
    bindSpriteName("img_pre_shield", Define::img_pre_shield);
    bindSpriteName("num_cri_preStr", Define::num_cri_preStr);
    bindSpriteName("num_renew_preStr", Define::num_renew_preStr);
    bindSpriteName("num_renew_addStr", Define::num_renew_addStr);
    bindSpriteName("num_absorption_preStr", Define::num_absorption_preStr);
    bindSpriteName("num_debuff_preStr", Define::num_debuff_preStr);
    bindSpriteName("num_hurt_preStr", Define::num_hurt_preStr);
    bindSpriteName("num_hurt_subStr", Define::num_hurt_subStr);
    bindSpriteName("num_magic_hurt_preStr", Define::num_magic_hurt_preStr);
    bindSpriteName("num_magic_hurt_subStr", Define::num_magic_hurt_subStr);
    bindSpriteName("num_restrain_preStr", Define::num_restrain_preStr);
    bindSpriteName("num_shield_preStr", Define::num_shield_preStr);
    bindSpriteName("num_shield_addStr", Define::num_shield_addStr);
    bindSpriteName("num_shield_subStr", Define::num_shield_subStr);
}

}  // namespace client
