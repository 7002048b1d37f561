#pragma once

#include "client/actor/ThingPlayer.h"
#include "engine/scene/Component.h"

#include <memory>

namespace client {

/// Lies beside the animator of a model. The events of its clips call these functions by name.
class AnimationListener final : public engine::Component {
public:
    std::weak_ptr<ThingPlayer> player;  ///< the thing that the model belongs to, if any
    engine::VoidCallback onExitAnimation;

    // Called when an attack strikes, at the highest point in the air, and when a clip begins and ends.
    void OnAttack() {
        if (const auto thing = player.lock()) thing->OnAttack();
    }
    void OnfukongAnimation() {
        if (const auto thing = player.lock()) thing->OnfukongAnimation();
    }
    void OnIntoAnimation() {
        if (const auto thing = player.lock()) thing->OnIntoAnimation();
    }
    void OnExitAnimation() {
        const engine::VoidCallback ended = onExitAnimation;  // a copy: both calls may destroy this component
        if (const auto thing = player.lock(); thing && thing->data()) thing->OnExitAnimation();
        ended();
    }

    // Clips have these events, too, but nothing depends on them.
    void OnSpecialEventCall() {}
    void OnCompleteRushing() {}
    void RushToWait() {}
    void dunpa() {}
};

}  // namespace client
