#pragma once

namespace engine {

/// Registers the kind of asset and the components of this folder, so that bundles can contain them.
void describeAudioClasses();

}  // namespace engine
