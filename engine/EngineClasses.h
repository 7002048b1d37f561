#pragma once

namespace engine {

/// Registers the kinds of assets that bundles can hold, and the C++ classes that their content can use, like
/// components. Call this before the first bundle is opened or made.
void registerEngineClasses();

}  // namespace engine
