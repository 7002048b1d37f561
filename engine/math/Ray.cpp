#include "engine/math/Ray.h"

#include <algorithm>
#include <limits>
#include <utility>

namespace engine {

std::optional<RayInterval> intersectBox(const Ray& ray, const Bounds& box) {
    RayInterval inside{-std::numeric_limits<float>::infinity(), std::numeric_limits<float>::infinity()};
    for (int i = 0; i < 3; ++i) {
        const float offsetToMin = box.min[i] - ray.origin[i], offsetToMax = box.max[i] - ray.origin[i];
        if (ray.direction[i] == 0) {
            if (offsetToMin > 0 || offsetToMax < 0) return {};
            continue;
        }
        float enter = offsetToMin / ray.direction[i], leave = offsetToMax / ray.direction[i];
        if (enter > leave) std::swap(enter, leave);
        inside = {std::max(inside.enter, enter), std::min(inside.leave, leave)};
    }
    if (!(inside.enter <= inside.leave)) return {};
    return inside;
}

}  // namespace engine
