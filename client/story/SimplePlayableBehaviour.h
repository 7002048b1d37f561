#pragma once

#include "engine/timeline/ClipBehaviour.h"

namespace client {

/// Does nothing: what a clip of a cut-scene runs when nobody knows its type.
class SimplePlayableBehaviour : public engine::ClipBehaviour {};

}  // namespace client
