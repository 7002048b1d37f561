#pragma once

namespace engine {

/// Registers the classes of engine/ui, so that templates and scenes can contain them. Also registers the font
/// files of bundles. The program calls this when it starts.
void registerUiClasses();

}  // namespace engine
