#pragma once

#include "engine/math/Bounds.h"
#include "engine/math/Vector.h"

#include <optional>

namespace engine {

struct Ray {
    Vector3 origin;
    Vector3 direction = axis::forward;

    /// `distance` is measured in lengths of `direction`, like those that intersectBox() returns.
    Vector3 at(float distance) const { return origin + direction * distance; }
};

/// The distances along a ray at which it enters and leaves a box. Negative distances lie behind the origin.
struct RayInterval {
    float enter;
    float leave;
};
std::optional<RayInterval> intersectBox(const Ray& ray, const Bounds& box);

}  // namespace engine
