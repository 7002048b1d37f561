#pragma once

#include "engine/timeline/ClipBehaviour.h"

namespace client {

/// Does nothing. A clip whose type is unknown gets this behaviour.
class SimplePlayableBehaviour : public engine::ClipBehaviour {};

}  // namespace client
