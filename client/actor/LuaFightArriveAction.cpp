#include "client/actor/LuaFightArriveAction.h"

#include "client/actor/AnimalPlayer.h"
#include "engine/core/Log.h"
#include "engine/script/BoundClass.h"

namespace client {

void LuaFightArriveAction::exce(AnimalPlayer& actor) {
    engine::runGuarded("playerMoveToEndCallBcak",
                       [this] { std::exchange(table, {}).call("playerMoveToEndCallBcak"); });
    actor.showGhost(false);
}

void bindLuaFightArriveAction(const engine::script::Module& module) {
    module.bindClass<LuaFightArriveAction, ArriveActionVo>("LuaFightArriveAction")
        .constructors<LuaFightArriveAction(engine::script::Table)>();
}

}  // namespace client
