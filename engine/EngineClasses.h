#pragma once

namespace engine {

/// Registers the kinds of assets that bundles can hold, and the C++ classes that their content can use, like
/// components. Every program that opens or makes bundles calls this at its start.
void registerEngineClasses();

}  // namespace engine
