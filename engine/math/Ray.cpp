#include "engine/math/Ray.h"

#include <algorithm>
#include <limits>
#include <utility>

namespace engine {

std::optional<RayInterval> intersectBox(const Ray& ray, const Bounds& box) {
    RayInterval overlap{-std::numeric_limits<float>::infinity(), std::numeric_limits<float>::infinity()};
    for (int i = 0; i < 3; ++i) {
        const float offsetToMin = box.min[i] - ray.origin[i], offsetToMax = box.max[i] - ray.origin[i];
        if (ray.direction[i] == 0) {
            if (offsetToMin > 0 || offsetToMax < 0) return {};
            continue;
        }
        float enter = offsetToMin / ray.direction[i], leave = offsetToMax / ray.direction[i];
        if (enter > leave) std::swap(enter, leave);
        overlap = {std::max(overlap.enter, enter), std::min(overlap.leave, leave)};
    }
    if (!(overlap.enter <= overlap.leave)) return {};
    return overlap;
}

}  // namespace engine
