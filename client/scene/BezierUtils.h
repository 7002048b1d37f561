#pragma once

#include "engine/math/Vector.h"

namespace client {

struct BezierUtils {
    /// Returns the point for `t` on a curve from p0 (t = 0) to p2 (t = 1) that bends towards p1. Values of
    /// `t` below 0 and above 1 are allowed.
    static engine::Vector3 CalculateCubicBezierPoint(float t, const engine::Vector3& p0,
                                                     const engine::Vector3& p1, const engine::Vector3& p2) {
        const float oneMinusT = 1 - t;
        return p0 * (oneMinusT * oneMinusT) + p1 * (2 * oneMinusT * t) + p2 * (t * t);
    }
};

}  // namespace client
