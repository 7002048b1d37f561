#include "client/actor/AnimalPlayer.h"
#include "client/actor/NpcPlayer.h"
#include "client/actor/UserPlayer.h"
#include "client/data/AnData.h"
#include "client/data/FightActionRecords.h"
#include "client/data/UsData.h"
#include "engine/scene/SceneObject.h"
#include "engine/script/BoundClass.h"
#include "engine/script/List.h"

#include <optional>

namespace client {

using Animal = AnimalPlayer;

void bindAnimalPlayer(const engine::script::Module& module) {
    module.bindClass<Animal, ThingPlayer>("AnimalPlayer")
        .constructors<Animal(), Animal(ThingPlayer::Object)>()
        .getter<&Animal::anData>("anData")
        .accessors<[](const Animal& actor) { return actor.ac; },
                   [](Animal& actor, const std::shared_ptr<ActionControl>& control) {
                       if (!control) throw engine::ArgumentError("an actor needs his ActionControl");
                       actor.ac = control;
                   }>("ac")

        .method<[](Animal& actor, const Animal::Path& path, const std::shared_ptr<ArriveActionVo>& actionVo,
                   std::int32_t walkAction,
                   float useTime) { actor.walking(path, actionVo, walkAction, useTime); }>("walking")
        .field<&Animal::walkingPath>("walkingPath")
        .method<[](Animal& actor, bool isNow, std::optional<bool> resetStopTime,
                   std::optional<bool> resetAct) {
            actor.stopMove(isNow, resetStopTime.value_or(true), resetAct.value_or(true));
        }>("stopMove")
        .getter<&Animal::actionVo>("actionVo")
        .method<&Animal::clearAction>("clearAction")
        .method<&Animal::arriveTarget>("arriveTarget")
        .method<&Animal::resetDefaultFace>("resetDefaultFace")
        .method<&Animal::getRushTargetPoint>("getRushTargetPoint")
        .method<&Animal::blowFly>("blowFly")
        .method<&Animal::cancelFlyAndRushActions>("cancelFlyAndRushActions")

        .method<&Animal::addHangerEffect>("addHangerEffect")
        .method<&Animal::removeEffect>("removeEffect")
        .method<&Animal::hasHangerEffect>("hasHangerEffect")
        .method<&Animal::showHideEffect>("showHideEffect")

        .method<[](Animal& actor, std::int32_t type, std::int64_t value, std::int32_t flag,
                   std::int64_t changeHp) { actor.fightUpdate(type, value, flag, changeHp); },
                [](Animal& actor, const FightHurtVo& hurt) { return actor.fightUpdate(hurt); }>("fightUpdate")
        .method<&Animal::callLuaHpOrMpHandle,
                [](Animal& actor, std::int64_t value, std::int32_t hurtType, bool isHp) {
                    actor.callLuaHpOrMpHandle(value, hurtType, isHp);
                }>("callLuaHpOrMpHandle")
        .method<&Animal::resetToStandAction>("resetToStandAction")
        .getter<&Animal::removeDeadActTime>("removeDeadActTime")
        .method<&Animal::refreshBuffIcon>("refreshBuffIcon")
        .method<&Animal::completeFightAct>("completeFightAct")
        .method<&Animal::completeAttackAct>("completeAttackAct")
        .method<[](Animal&) {}>("attack")
        .method<&Animal::testHurt>("testHurt")

        .method<&Animal::playOneBuff>("playOneBuff")
        .method<&Animal::removeOneBuff>("removeOneBuff")
        .method<&Animal::playPlayerBuffList>("playPlayerBuffList")
        .method<&Animal::startKongju>("startKongju")
        .method<&Animal::stopKongju>("stopKongju")
        .method<&Animal::startBianXing>("startBianXing")
        .method<&Animal::stopBianXing>("stopBianXing")

        .method<&Animal::onFightModelClick>("onFightModelClick")
        .method<&Animal::setShadowState>("setShadowState");
}

void bindAnimalPlayerList(const engine::script::Module& module) {
    module.function<&engine::script::makeList<std::shared_ptr<Animal>>>("AnimalPlayerList");
}

void bindNpcPlayer(const engine::script::Module& module) {
    module.bindClass<NpcPlayer, Animal>("NpcPlayer")
        .constructors<NpcPlayer(), NpcPlayer(ThingPlayer::Object)>()
        .method<[](NpcPlayer&) {}>("playSelectedSound")  // NPCs have no such sound
        .accessors<[](const NpcPlayer& npc) { return npc.taskEffect(); },
                   [](NpcPlayer& npc, std::int32_t sign) { npc.taskEffect(sign); }>("taskEffect");
}

void bindUserPlayer(const engine::script::Module& module) {
    module.bindClass<UserPlayer, Animal>("UserPlayer")
        .constructors<UserPlayer(), UserPlayer(ThingPlayer::Object)>()
        .field<&UserPlayer::jumpingToMap>("jumpingToMap")
        .getter<&UserPlayer::usData>("usData");
}

}  // namespace client
