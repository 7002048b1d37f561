#pragma once

#include <string_view>

namespace engine {

/// Loads a patch that replaces functions of this program, and returns whether that was possible. The caller
/// must have verified where the patch comes from.
///
/// Functions that are compiled to machine code can't be replaced like this. So here no patch is ever loaded,
/// and the client runs as it does without one.
bool loadCodePatch(std::string_view patch);

}  // namespace engine
