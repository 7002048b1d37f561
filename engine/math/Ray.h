#pragma once

#include "engine/math/Bounds.h"
#include "engine/math/Vector.h"

#include <optional>

namespace engine {

/// A half-line: where a camera looks through a pixel, or straight down to the ground.
struct Ray {
    Vector3 origin;
    Vector3 direction = axis::forward;

    /// In lengths of the direction, like all distances along a ray.
    Vector3 at(float distance) const { return origin + direction * distance; }
};

/// Where a ray enters a box and leaves it. What is below 0 lies behind its origin.
struct Passage {
    float enter;
    float leave;
};
std::optional<Passage> passage(const Ray& ray, const Bounds& box);

}  // namespace engine
