#pragma once

#include "client/actor/ArriveActionVo.h"
#include "engine/script/Reference.h"

#include <utility>

namespace client {

/// Calls "playerMoveToEndCallBcak" of a Lua table once, when a fighter has arrived where scripts sent him, or
/// has died on the way.
class LuaFightArriveAction final : public ArriveActionVo {
public:
    explicit LuaFightArriveAction(engine::script::Table table) : table(std::move(table)) {}

    using ArriveActionVo::exce;
    void exce(AnimalPlayer& actor) override;

private:
    engine::script::Table table;
};

}  // namespace client
