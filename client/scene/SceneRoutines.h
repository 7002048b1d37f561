#pragma once

#include "engine/scene/Routine.h"

namespace client {

/// Runs what scenes do over several frames. Whichever come and go, it goes on. Main thread only.
engine::Routine runBesideScenes(engine::Routine routine);

}  // namespace client
