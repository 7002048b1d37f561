#pragma once

namespace engine {

/// Registers VideoClip and VideoPlayer, so that bundles can contain them.
void registerVideoClasses();

}  // namespace engine
