#pragma once

namespace engine {

/// Makes all that content can hold and name known: the kinds of assets, and the classes by name. Whatever
/// opens or makes bundles calls it at its start.
void describeEngine();

}  // namespace engine
