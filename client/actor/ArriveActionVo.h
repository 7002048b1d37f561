#pragma once

#include "engine/core/Shared.h"

#include <memory>

namespace client {

class AnimalPlayer;
class RolePlayer;

/// What an actor does at the end of a walk. Scripts and fights pass such an action to the function that
/// starts the walk. The action is run once: at the end of the walk with exce(AnimalPlayer&), or with
/// exce(RolePlayer&) if RolePlayer::moveTo() finds that the role is there already.
class ArriveActionVo : public engine::Shared {
public:
    virtual void exce() {}
    virtual void exce(RolePlayer& /*actor*/) {}
    virtual void exce(AnimalPlayer& /*actor*/) {}

    std::shared_ptr<ArriveActionVo> next;  ///< the action after this one
    float range = 0;                       ///< how far from its target the walk may end, in units of the map
    bool resetToStandAction = true;        ///< the actor plays STAND before this action is run
};

}  // namespace client
