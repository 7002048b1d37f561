#pragma once

#include "engine/math/Vector.h"

namespace client {

struct BezierUtils {
    /// From p0 at 0 to p2 at 1, drawn towards p1; it goes on beyond both.
    static engine::Vector3 CalculateCubicBezierPoint(float t, const engine::Vector3& p0,
                                                     const engine::Vector3& p1, const engine::Vector3& p2) {
        const float rest = 1 - t;
        return p0 * (rest * rest) + p1 * (2 * rest * t) + p2 * (t * t);
    }
};

}  // namespace client
