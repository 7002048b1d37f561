#pragma once

#include "engine/math/Matrix.h"
#include "engine/math/Vector.h"

#include <vector>

/// What a light sees, and so what isn't in the shadow. Made of triangles, three corners each.
class DepthMap {
public:
    /// From far away, along its rays, and only within that distance from the middle of the place.
    /// More pixels make its shadows sharper.
    static DepthMap along(const engine::Vector3& ray, float near, int pixels,
                          const std::vector<engine::Vector3>& triangles);
    /// From one point, in all directions. What is nearer than a lantern's own frame throws no shadow.
    static DepthMap around(const engine::Vector3& place, float reach,
                           const std::vector<engine::Vector3>& triangles);

    /// How much of the light gets there: 1 is all. Beyond the edge that is all.
    float seen(const engine::Vector3& place) const;

private:
    /// One side of it. Nearness is linear in the picture: the depth with a minus, or 1 / depth.
    struct Side {
        engine::Matrix view{1};
        std::vector<float> nearness;
    };
    void draw(Side& side, const engine::Vector3* corners) const;
    void fill(Side& side, const engine::Vector3& a, const engine::Vector3& b, const engine::Vector3& c) const;
    float seenFrom(const Side& side, const engine::Vector3& inView) const;

    int size = 0;
    bool isPoint = false;
    std::vector<Side> sides;
};
