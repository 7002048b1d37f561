#pragma once

namespace engine {

/// Registers the asset kinds and the components of engine/animation, so that bundles can contain them.
void registerAnimationClasses();

}  // namespace engine
