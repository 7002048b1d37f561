#pragma once

#include "client/actor/ArriveActionVo.h"
#include "engine/script/Reference.h"

#include <utility>

namespace client {

/// Somebody in a fight has arrived where the scripts want him. They hear of it once, by the function
/// "playerMoveToEndCallBcak" of their table.
class LuaFightArriveAction final : public ArriveActionVo {
public:
    explicit LuaFightArriveAction(engine::script::Table table) : table(std::move(table)) {}

    using ArriveActionVo::exce;
    void exce(AnimalPlayer& actor) override;

private:
    engine::script::Table table;
};

}  // namespace client
