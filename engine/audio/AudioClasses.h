#pragma once

namespace engine {

/// Registers the asset kind and the components of engine/audio, so that bundles can contain them.
void registerAudioClasses();

}  // namespace engine
