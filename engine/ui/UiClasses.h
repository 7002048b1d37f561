#pragma once

namespace engine {

/// Registers the classes of engine/ui, so that templates and scenes can contain them, and the asset kind of
/// font files. The program calls this when it starts.
void registerUiClasses();

}  // namespace engine
