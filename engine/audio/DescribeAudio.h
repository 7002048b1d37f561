#pragma once

namespace engine {

/// Makes the kind of asset and the components of this folder known to content.
void describeAudioClasses();

}  // namespace engine
