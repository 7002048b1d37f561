#pragma once

#include "engine/math/Vector.h"

namespace client {

struct BezierUtils {
    /// The point at t on the curve from p0 (t = 0) to p2 (t = 1), which bends towards p1. t may lie outside.
    static engine::Vector3 CalculateCubicBezierPoint(float t, const engine::Vector3& p0,
                                                     const engine::Vector3& p1, const engine::Vector3& p2) {
        const float rest = 1 - t;
        return p0 * (rest * rest) + p1 * (2 * rest * t) + p2 * (t * t);
    }
};

}  // namespace client
