#pragma once

#include "engine/scene/Routine.h"

namespace client {

/// Runs a routine that must continue while scenes are loaded and unloaded. Main thread only.
engine::Routine runDespiteSceneChanges(engine::Routine routine);

}  // namespace client
