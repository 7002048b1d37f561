#pragma once

namespace engine {

/// Makes the kinds of assets and the components of this folder known to content.
void describeTimelineClasses();

}  // namespace engine
