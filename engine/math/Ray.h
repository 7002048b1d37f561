#pragma once

#include "engine/math/Bounds.h"
#include "engine/math/Vector.h"

#include <optional>

namespace engine {

/// A half-line: where a camera looks through a pixel, or straight down to the ground.
struct Ray {
    Vector3 origin;
    Vector3 direction = axis::forward;

    /// `distance` counts in lengths of the direction, like all distances along a ray.
    Vector3 at(float distance) const { return origin + direction * distance; }
};

/// The distances along a ray at which it enters and leaves a box. Negative ones lie behind its origin.
struct RayInterval {
    float enter;
    float leave;
};
std::optional<RayInterval> intersectBox(const Ray& ray, const Bounds& box);

}  // namespace engine
