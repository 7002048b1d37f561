#pragma once

#include "client/actor/ThingPlayer.h"
#include "engine/scene/Component.h"

#include <memory>

namespace client {

/// Lies beside an animator, whose clips call its functions by their names.
class AnimationListener final : public engine::Component {
public:
    std::weak_ptr<ThingPlayer> player;  ///< whose model it is, if it is one's
    engine::VoidCallback onExitAnimation;

    // The moment of an attack that counts, the highest point in the air, the beginning and the end of a clip.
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
        const engine::VoidCallback ended = onExitAnimation;  // either may take this away
        if (const auto thing = player.lock(); thing && thing->data()) thing->OnExitAnimation();
        ended();
    }

    // Clips tell these, too, and nobody wants to know.
    void OnSpecialEventCall() {}
    void OnCompleteRushing() {}
    void RushToWait() {}
    void dunpa() {}
};

}  // namespace client
