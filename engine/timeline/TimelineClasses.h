#pragma once

namespace engine {

/// Registers the asset kinds and the components of engine/timeline, so that bundles can contain them.
void registerTimelineClasses();

}  // namespace engine
