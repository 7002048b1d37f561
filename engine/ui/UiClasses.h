#pragma once

namespace engine {

/// Lets content name the classes of this folder, and bundles hold fonts. The program calls it at its start.
void describeUiClasses();

}  // namespace engine
