#pragma once

namespace engine {

/// Registers the kinds of assets and the components of this folder, so that bundles can contain them.
void describeAnimationClasses();

}  // namespace engine
