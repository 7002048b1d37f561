#pragma once

#include "engine/math/Matrix.h"
#include "engine/math/Vector.h"

#include <vector>

/// A shadow map: it tells which places the rays of a light reach. The surfaces that cast shadows are given as
/// triangles, with three corners each.
class DepthMap {
public:
    /// For a distant light with parallel rays, like the sun. Surfaces farther than `shadowDistance` from the
    /// origin may have no shadows. More pixels make the shadows sharper.
    static DepthMap forParallelLight(const engine::Vector3& ray, float shadowDistance, int resolution,
                                     const std::vector<engine::Vector3>& triangles);
    /// For a lamp at one point, which shines in all directions. Surfaces that are very close to the lamp cast
    /// no shadows, because they belong to its own lantern.
    static DepthMap forPointLight(const engine::Vector3& lampPosition, float reach,
                                  const std::vector<engine::Vector3>& triangles);

    /// The share of the light that reaches this place. Places beyond the edge of the map get all of it.
    float lightShareAt(const engine::Vector3& position) const;

private:
    /// The view from the light in one direction. A lamp has six, like the sides of a cube. `reversedDepth` is
    /// the negative depth for parallel rays, and 1 / depth for a lamp, so that it can be interpolated
    /// linearly between the corners of a triangle.
    struct Side {
        engine::Matrix view{1};
        std::vector<float> reversedDepth;
    };
    void drawTriangle(Side& side, const engine::Vector3* corners) const;
    void fillTriangle(Side& side, const engine::Vector3& a, const engine::Vector3& b,
                      const engine::Vector3& c) const;
    float lightShareOnSide(const Side& side, const engine::Vector3& positionInView) const;

    int size = 0;
    bool isPointLight = false;
    std::vector<Side> sides;
};
