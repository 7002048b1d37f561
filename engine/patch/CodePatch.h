#pragma once

#include <string_view>

namespace engine {

/// Loads a patch of the program's own code, and returns whether that was possible. From then on, functions
/// that are named in the patch run its code. The caller has verified where the patch comes from.
///
/// Code that is compiled for the machine can't be replaced like this. So no patch is loaded here, and the
/// client runs as it does without one.
bool loadCodePatch(std::string_view patch);

}  // namespace engine
