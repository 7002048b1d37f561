#pragma once

namespace engine {

/// Makes the classes and asset kinds of this folder known to content. The program calls it at its start.
void describeVideoClasses();

}  // namespace engine
