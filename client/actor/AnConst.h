#pragma once

#include "engine/math/Vector.h"

namespace client {

/// Constants of the actors. So far only the body that a model has when no table describes it.
struct AnConst {
    static inline const engine::Vector3 BASE_CENTER{0, 1, 0};
    static inline const engine::Vector3 BASE_SIZE{0.8f, 2, 0.8f};
    static inline const engine::Vector3 BASE_POSITION{0, 0, 0};
};

}  // namespace client
