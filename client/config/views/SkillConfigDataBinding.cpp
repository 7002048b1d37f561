#include "client/config/views/ColumnBinding.h"
#include "client/config/views/SkillConfigData.h"
#include "client/data/SkillCamShakeData.h"
#include "client/lua/TextOrNil.h"

namespace client {

void bindSkillConfigData(const engine::script::Module& module) {
    using Skill = SkillConfigData;
    module.bindClass<Skill>("SkillConfigData")
        .constructors<Skill(std::int32_t)>()
        .function<&Skill::getBaseSkill>("getBaseSkill")
        .getter<&Skill::skillId>("skillId")
        .readOnlyField<&Skill::name>("name")
        .readOnlyField<&Skill::skill_type>("skill_type")
        .readOnlyField<&Skill::usePriority>("usePriority")
        .readOnlyField<&Skill::dirType>("dirType")
        .readOnlyField<&Skill::aoeType>("aoeType")
        .readOnlyField<&Skill::maxTargetCount>("maxTargetCount")
        .readOnlyField<&Skill::distanceFromtarget>("distanceFromtarget")
        .readOnlyField<&Skill::releaseType>("releaseType")
        .readOnlyField<&Skill::releaseOffsetX>("releaseOffsetX")
        .readOnlyField<&Skill::releaseOffsetZ>("releaseOffsetZ")
        .readOnlyField<&Skill::isOnlyAddBlood>("isOnlyAddBlood")
        .getter<&Skill::endActType>("endActType")
        .readOnlyField<&Skill::actionsCount>("actionsCount")
        .method<elementGetter<&Skill::getActionByStep>>("getActionByStep")
        .method<elementGetter<&Skill::getActPlayTimePointByStep>>("getActPlayTimePointByStep")
        .method<elementGetter<&Skill::getPosTypeByStep>>("getPosTypeByStep")
        .method<elementGetter<&Skill::getDirOffsetDic>>("getDirOffsetDic")
        .method<elementGetter<&Skill::getSoundByStep>>("getSoundByStep")
        .method<elementGetter<&Skill::getEffAttTimeByStep>>("getEffAttTimeByStep")
        .readOnlyField<&Skill::time_stop>("time_stop")
        .readOnlyField<&Skill::skillPlayTime>("skillPlayTime")
        .readOnlyField<&Skill::finishHoldTime>("finishHoldTime")
        .readOnlyField<&Skill::moveBackTime>("moveBackTime")
        .readOnlyField<&Skill::actEffsList>("actEffsList")
        .readOnlyField<&Skill::targetEffsList>("targetEffsList")
        .readOnlyField<&Skill::everyOwnEffsList>("everyOwnEffsList")
        .readOnlyField<&Skill::everyOtherEffsList>("everyOtherEffsList")
        .readOnlyField<&Skill::flyEffStr>("flyEffStr")
        .readOnlyField<&Skill::flyEndEff>("flyEndEff")
        .readOnlyField<&Skill::everyFlyEff>("everyFlyEff")
        .readOnlyField<&Skill::firstHurtTime>("firstHurtTime")
        .readOnlyField<&Skill::multiHurtTime>("multiHurtTime")
        .method<&Skill::getShowHurtWaitTime>("getShowHurtWaitTime")
        .method<&Skill::checkIsDiaupByHurtStep>("checkIsDiaupByHurtStep")
        .method<&Skill::getIsShowHitEffectByStep>("getIsShowHitEffectByStep")
        .method<&Skill::getHurtEffByStep>("getHurtEffByStep")
        .readOnlyField<&Skill::isUltra>("isUltra")
        .readOnlyField<&Skill::ultraAnimController>("ultraAnimController")
        .readOnlyField<&Skill::originalEffect>("originalEffect")
        .readOnlyField<&Skill::ultraShowUnitTime>("ultraShowUnitTime")
        .readOnlyField<&Skill::exitUltracamTime>("exitUltracamTime")
        .readOnlyField<&Skill::exitUltraSpaceTime>("exitUltraSpaceTime")
        .readOnlyField<&Skill::skillShoutSound>("skillShoutSound")
        .readOnlyField<&Skill::skillShoutPlayFrame>("skillShoutPlayFrame")
        .readOnlyField<&Skill::skillKillSound>("skillKillSound")
        .readOnlyField<&Skill::skillBackSound>("skillBackSound")
        .method<elementGetter<&Skill::getShakeTime>>("getShakeTime")
        .method<elementGetter<&Skill::getShakeGapPos>>("getShakeGapPos")
        .method<elementGetter<&Skill::getShakeDelay>>("getShakeDelay")
        .method<[](const Skill& skill, std::int32_t step) {
            return textOrNil(skill.getShakeAnimator(step));
        }>("getShakeAnimator")
        .method<&Skill::getSkillCamShakeData>("getSkillCamShakeData");
}

}  // namespace client
