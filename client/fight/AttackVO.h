#pragma once

#include "engine/core/Shared.h"

#include <cstdint>

namespace client {

/// One use of a skill while it is played. So far nobody plays any; this is what its actors tell it.
class AttackVO : public engine::Shared {
public:
    explicit AttackVO(std::int32_t skillId) : _skillId(skillId) {}

    std::int32_t skillId() const { return _skillId; }
    virtual void onActAttack() {}              ///< the moment of the action that counts
    virtual void onActEnd() {}                 ///< the action is over
    virtual void playerMoveToEndCallBcak() {}  ///< somebody has arrived where the skill wants him
    virtual void dispose() {}

private:
    const std::int32_t _skillId;
};

}  // namespace client
