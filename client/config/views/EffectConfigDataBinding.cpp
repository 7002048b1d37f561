#include "client/config/views/ColumnBinding.h"
#include "client/config/views/EffectConfigData.h"

namespace client {

void bindEffectConfigData(const engine::script::Module& module) {
    using Effect = EffectConfigData;
    module.bindClass<Effect>("EffectConfigData")
        .constructors<Effect(std::int32_t), Effect(std::string)>()
        .function<&Effect::getEffectConfig>("getEffectConfig")
        .variable<&Effect::effectDic>("effectDic")
        .readOnlyField<&Effect::floder>("floder")
        .readOnlyField<&Effect::path>("path")
        .readOnlyField<&Effect::limit_num>("limit_num")
        .readOnlyField<&Effect::inLua>("inLua")
        .readOnlyField<&Effect::addVornEvent>("addVornEvent")
        .readOnlyField<&Effect::delayTime>("delayTime")
        .readOnlyField<&Effect::time>("time")
        .readOnlyField<&Effect::interval>("interval")
        .method<elementGetter<&Effect::getIntervalByStep>>("getIntervalByStep")
        .method<elementGetter<&Effect::getFlyHoldTimeByStep>>("getFlyHoldTimeByStep")
        .readOnlyField<&Effect::type>("type")
        .readOnlyField<&Effect::pos_type>("pos_type")
        .readOnlyField<&Effect::posOffset>("posOffset")
        .readOnlyField<&Effect::rotOffset>("rotOffset")
        .readOnlyField<&Effect::offsetUp>("offsetUp")
        .getter<&Effect::offsetVec>("offsetVec")
        .readOnlyField<&Effect::hang>("hang")
        .readOnlyField<&Effect::hangPath>("hangPath")
        .readOnlyField<&Effect::hangType>("hangType")
        .readOnlyField<&Effect::base_len>("base_len")
        .readOnlyField<&Effect::mirror_y>("mirror_y")
        .readOnlyField<&Effect::num>("num")
        .readOnlyField<&Effect::range>("range")
        .readOnlyField<&Effect::direction>("direction")
        .readOnlyField<&Effect::minDirRangeNum>("minDirRangeNum")
        .readOnlyField<&Effect::maxDirRangeNum>("maxDirRangeNum")
        .getter<&Effect::randomDirNum>("randomDirNum")
        .readOnlyField<&Effect::moveType>("moveType")
        .readOnlyField<&Effect::moveSpeed>("moveSpeed")
        .readOnlyField<&Effect::startOffsetUp>("startOffsetUp")
        .readOnlyField<&Effect::endOffsetUp>("endOffsetUp");
}

}  // namespace client
