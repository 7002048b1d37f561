#pragma once

#include <string_view>

namespace engine {

/// Takes a patch of the program's own code, whose origin the caller has verified, and says whether it took
/// it: then a function named in the patch runs the patch's code from now on.
///
/// Code that is compiled for the machine can't be replaced like this, so no patch is taken here. The client
/// then runs its own code, as it does without a patch.
bool loadCodePatch(std::string_view patch);

}  // namespace engine
