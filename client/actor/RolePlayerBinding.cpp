#include "client/actor/RolePlayer.h"
#include "client/data/UsData.h"
#include "engine/scene/SceneObject.h"
#include "engine/script/BoundClass.h"
#include "engine/script/List.h"

namespace client {

void bindRolePlayer(const engine::script::Module& module) {
    using Role = RolePlayer;
    module.bindClass<Role, AnimalPlayer>("RolePlayer")
        .constructors<Role(), Role(ThingPlayer::Object)>()
        .getter<&Role::usData>("usData")
        .method<[](Role& role, const ThingPlayer& target, const std::shared_ptr<ArriveActionVo>& actionVo) {
            return role.moveTo(target, actionVo);
        },
                [](Role& role, const engine::Vector3& point,
                   const std::shared_ptr<ArriveActionVo>& actionVo) { return role.moveTo(point, actionVo); }>(
            "moveTo")
        .method<&Role::sendCurPointToServer>("sendCurPointToServer")
        .method<&Role::roleCanMove>("roleCanMove")
        .method<&Role::getMoveingLength>("getMoveingLength")
        .method<[](Role&, float, const engine::Vector3&) {}>("rotateAroundOrigin")
        .method<&Role::setState>("setState")
        .field<&Role::stateCanChange>("stateCanChange")
        .method<&Role::onPlayThunderStrikeEffect>("onPlayThunderStrikeEffect")
        .variable<&Role::SEND_PATH_LEN>("SEND_PATH_LEN")
        .field<&Role::SEND_PATH_INTERVAL>("SEND_PATH_INTERVAL")
        .field<&Role::JOY_SEND_PATH_LEN>("JOY_SEND_PATH_LEN")
        .field<&Role::stopMoveTime>("stopMoveTime");
}

/// BlockPlayerMove is the class of the argument of the event "PLAYER_TEST_MOVE".
void bindBlockPlayerMove(const engine::script::Module& module) {
    module.bindClass<BlockPlayerMove>("BlockPlayerMove")
        .field<&BlockPlayerMove::pointArr>("pointArr")
        .field<&BlockPlayerMove::isEnd>("isEnd");
}

}  // namespace client
