#pragma once

#include "engine/core/Callback.h"
#include "engine/scene/Component.h"

namespace client {

/// Lies beside an animator, whose clips call its functions by their names.
class AnimationListener final : public engine::Component {
public:
    engine::VoidCallback onExitAnimation;

    /// A clip has come to its end.
    void OnExitAnimation() { onExitAnimation(); }
};

}  // namespace client
