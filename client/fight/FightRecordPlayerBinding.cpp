#include "client/fight/FightRecordPlayer.h"
#include "engine/scene/SceneObject.h"
#include "engine/script/BoundClass.h"

namespace client {

void bindFightRecordPlayer(const engine::script::Module& module) {
    using Player = FightRecordPlayer;
    module.bindClass<Player>("FightRecordPlayer")
        .constructors<Player(engine::Handle<engine::SceneObject>)>()
        .field<&Player::loopTime>("loopTime")
        .field<&Player::endRemoveTime>("endRemoveTime")
        .field<&Player::rotationControllTime>("rotationControllTime")
        .field<&Player::roundControllTime>("roundControllTime")
        .property<float, &Player::playSpeed, &Player::playSpeed>("playSpeed")
        .getter<&Player::showSceneId>("showSceneId")
        .getter<&Player::fightRecordId>("fightRecordId")
        .getter<&Player::scene3DCreater>("scene3DCreater")
        .getter<&Player::root>("root")
        .method<&Player::frameScript>("frameScript")
        .method<static_cast<void (Player::*)(float, float, float)>(&Player::setPosPoint),
                static_cast<void (Player::*)(const engine::Vector3&)>(&Player::setPosPoint)>("setPosPoint")
        .method<&Player::setPanAngle>("setPanAngle")
        .method<&Player::hide>("hide")
        .method<&Player::dispose>("dispose")
        // Scripts may call these functions. They do nothing, because FightPlayManager plays the actions.
        .getter<[](const Player&) { return false; }>("isFighting")
        .getter<[](const Player&) { return false; }>("isBackStagePlay")
        .method<[](Player&) { return true; }>("setData")
        .method<[](Player&) {}>("addThing")
        .method<[](Player&) {}>("completeCurAction");
}

}  // namespace client
