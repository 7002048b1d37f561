#pragma once

#include "client/actor/ThingPlayer.h"
#include "engine/scene/Component.h"

#include <memory>

namespace client {

/// A component beside a model's animator. Events in the animation clips call these functions by name.
class AnimationListener final : public engine::Component {
public:
    std::weak_ptr<ThingPlayer> player;  ///< the ThingPlayer that the model belongs to, if any
    engine::VoidCallback onExitAnimation;

    // Called when an attack hits, when the actor is highest in the air, and when a clip begins and ends.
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
        const engine::VoidCallback exitCallback =
            onExitAnimation;  // a copy: both calls may destroy this component
        if (const auto thing = player.lock(); thing && thing->data()) thing->OnExitAnimation();
        exitCallback();
    }

    // Some clips call these functions, too, but there is nothing to do.
    void OnSpecialEventCall() {}
    void OnCompleteRushing() {}
    void RushToWait() {}
    void dunpa() {}
};

}  // namespace client
