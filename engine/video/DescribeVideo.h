#pragma once

namespace engine {

/// Registers VideoClip and VideoPlayer, so that bundles can contain them.
void describeVideoClasses();

}  // namespace engine
