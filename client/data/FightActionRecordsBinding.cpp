#include "client/data/FightActionRecords.h"
#include "engine/script/BoundClass.h"
#include "engine/script/List.h"

namespace client {

using engine::script::makeList;

void bindFightHurtVo(const engine::script::Module& module) {
    module.bindClass<FightHurtVo>("FightHurtVo")
        .constructors<FightHurtVo()>()
        .field<&FightHurtVo::Target>("Target")
        .field<&FightHurtVo::Type>("Type")
        .field<&FightHurtVo::HurtValue>("HurtValue")
        .field<&FightHurtVo::HPChange>("HPChange")
        .field<&FightHurtVo::Idx>("Idx")
        .field<&FightHurtVo::Client>("Client")
        .method<&FightHurtVo::setGuardData>("setGuardData")
        .getter<&FightHurtVo::guardId>("guardId")
        .getter<&FightHurtVo::guardTargetId>("guardTargetId")
        .getter<&FightHurtVo::guardSkillId>("guardSkillId")
        .field<&FightHurtVo::flyHurtType>("flyHurtType")
        .field<&FightHurtVo::isLastAtk>("isLastAtk")
        .field<&FightHurtVo::playAttSound>("playAttSound")
        .field<&FightHurtVo::isDiaup>("isDiaup");
}

void bindFightHurtListVo(const engine::script::Module& module) {
    module.bindClass<FightHurtListVo>("FightHurtListVo")
        .constructors<FightHurtListVo()>()
        .method<&FightHurtListVo::parseHurtList>("parseHurtList")
        .method<&FightHurtListVo::getHurtListByStep>("getHurtListByStep")
        .method<&FightHurtListVo::dispose>("dispose")
        .getter<&FightHurtListVo::HurtStepLen>("HurtStepLen")
        .field<&FightHurtListVo::hurtTypeList>("hurtTypeList");
}

void bindFightBuffVo(const engine::script::Module& module) {
    module.bindClass<FightBuffVo>("FightBuffVo")
        .constructors<FightBuffVo()>()
        .field<&FightBuffVo::Target>("Target")
        .field<&FightBuffVo::BuffId>("BuffId")
        .field<&FightBuffVo::Flag>("Flag")
        .field<&FightBuffVo::buffUid>("buffUid");
}

void bindFightEnergyVo(const engine::script::Module& module) {
    module.bindClass<FightEnergyVo>("FightEnergyVo")
        .constructors<FightEnergyVo()>()
        .field<&FightEnergyVo::Target>("Target")
        .field<&FightEnergyVo::Value>("Value");
}

void bindPauseTimeRecording(const engine::script::Module& module) {
    module.bindClass<PauseTimeRecording>("PauseTimeRecording")
        .constructors<PauseTimeRecording(double)>()
        .method<&PauseTimeRecording::setEndTime>("setEndTime")
        .getter<&PauseTimeRecording::startTime>("startTime")
        .getter<&PauseTimeRecording::endTime>("endTime")
        .getter<&PauseTimeRecording::pauseTime>("pauseTime");
}

void bindFightBuffVoList(const engine::script::Module& module) {
    module.function<&makeList<std::shared_ptr<FightBuffVo>>>("FightBuffVoList");
}
void bindFightEnergyVoList(const engine::script::Module& module) {
    module.function<&makeList<std::shared_ptr<FightEnergyVo>>>("FightEnergyVoList");
}
void bindFightHurtVoList(const engine::script::Module& module) {
    module.function<&makeList<std::shared_ptr<FightHurtVo>>>("FightHurtVoList");
}
void bindPauseTimeRecordingList(const engine::script::Module& module) {
    module.function<&makeList<std::shared_ptr<PauseTimeRecording>>>("PauseTimeRecordingList");
}

}  // namespace client
