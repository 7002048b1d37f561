#include "engine/patch/CodePatch.h"

#include "engine/core/Log.h"

namespace engine {

bool loadCodePatch(std::string_view patch) {
    log::info("a code patch of {} bytes isn't taken: this program runs its own code", patch.size());
    return false;
}

}  // namespace engine
