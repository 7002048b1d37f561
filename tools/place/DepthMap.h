#pragma once

#include "engine/math/Matrix.h"
#include "engine/math/Vector.h"

#include <vector>

/// What a light sees, and so what isn't in the shadow. Made of triangles, three corners each.
class DepthMap {
public:
    /// For a light so far away that its rays are parallel. Only what lies within the distance `near` from the
    /// middle of the place has shadows. More pixels make them sharper.
    static DepthMap along(const engine::Vector3& ray, float near, int pixels,
                          const std::vector<engine::Vector3>& triangles);
    /// For a light at one point, which shines in all directions. What is nearer than a lantern's own frame
    /// throws no shadow.
    static DepthMap around(const engine::Vector3& place, float reach,
                           const std::vector<engine::Vector3>& triangles);

    /// How much of the light reaches this place: 1 is all of it, as beyond the edge of the map.
    float seen(const engine::Vector3& place) const;

private:
    /// What the light sees in one direction. Nearness changes evenly across a triangle in the picture: it is
    /// the negative depth for parallel rays, and 1 / depth for a point.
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
