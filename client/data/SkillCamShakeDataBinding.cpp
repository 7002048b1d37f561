#include "client/data/SkillCamShakeData.h"
#include "engine/script/BoundClass.h"

namespace client {

void bindSkillCamShakeData(const engine::script::Module& module) {
    module.bindClass<SkillCamShakeData>("SkillCamShakeData")
        .constructors<SkillCamShakeData(std::string, std::int32_t, std::string, std::int32_t)>()
        .readOnlyField<&SkillCamShakeData::step>("step")
        .readOnlyField<&SkillCamShakeData::startFrame>("startFrame")
        .readOnlyField<&SkillCamShakeData::endFrame>("endFrame")
        .readOnlyField<&SkillCamShakeData::strengthAndDirection>("strengthAndDirection")
        .readOnlyField<&SkillCamShakeData::vibrato>("vibrato");
}

}  // namespace client
