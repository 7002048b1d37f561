#pragma once

namespace engine {

/// Registers the kind of asset and the component of this folder, so that bundles can contain them.
void describeVideoClasses();

}  // namespace engine
