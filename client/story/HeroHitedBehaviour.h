#pragma once

#include "client/story/SimplePlayableBehaviour.h"

#include <cstdint>
#include <memory>

namespace client {

class UIEffect;

/// Shows the effect of a hit at a position in the story window.
class HeroHitedBehaviour final : public SimplePlayableBehaviour {
public:
    enum HitedType : std::int32_t { Simple = 0, Skill = 1 };

    std::int32_t hitedType = Simple;
    float hitedEffX = 0, hitedEffY = 0;

    void onFrame(const engine::ClipTime& clip) override;
    void onStopped(const engine::ClipTime& clip) override;

private:
    std::shared_ptr<UIEffect> hitEffect;
};

}  // namespace client
