#pragma once

#include "engine/scene/Routine.h"

namespace client {

/// Runs a routine that has to go on while scenes come and go. Main thread only.
engine::Routine runAcrossScenes(engine::Routine routine);

}  // namespace client
