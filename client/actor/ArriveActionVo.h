#pragma once

#include "engine/core/Shared.h"

#include <memory>

namespace client {

class AnimalPlayer;
class RolePlayer;

/// Why somebody walks: what he does when he is there. Scripts and fights hand it to a walk, which runs it
/// once. The own role may do something else than everybody else.
class ArriveActionVo : public engine::Shared {
public:
    virtual void exce() {}
    virtual void exce(RolePlayer& /*actor*/) {}
    virtual void exce(AnimalPlayer& /*actor*/) {}

    std::shared_ptr<ArriveActionVo> next;  ///< what to do after it
    float range = 0;                       ///< he need not come nearer than this
    bool resetToStandAction = true;        ///< he stands still before
};

}  // namespace client
