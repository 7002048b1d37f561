#pragma once

#include "engine/core/Shared.h"

#include <memory>

namespace client {

class AnimalPlayer;
class RolePlayer;

/// What an actor does at the end of a walk. Scripts and fights pass it to the walk, which runs it once. The
/// player's own role may do something else than all other actors.
class ArriveActionVo : public engine::Shared {
public:
    virtual void exce() {}
    virtual void exce(RolePlayer& /*actor*/) {}
    virtual void exce(AnimalPlayer& /*actor*/) {}

    std::shared_ptr<ArriveActionVo> next;  ///< the action after this one
    float range = 0;                       ///< the walk may end so near to its target, in units of the map
    bool resetToStandAction = true;        ///< the actor stands still first
};

}  // namespace client
