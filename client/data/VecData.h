#pragma once

#include "engine/core/Shared.h"

namespace client {

/// Four numbers, for the positions, rotations and scales of effects.
class VecData : public engine::Shared {
public:
    VecData(float sx, float sy, float sz, float sw) : sx(sx), sy(sy), sz(sz), sw(sw) {}

    float sx, sy, sz, sw;
};

}  // namespace client
