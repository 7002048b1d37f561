#include "engine/math/Ray.h"

#include <algorithm>
#include <limits>
#include <utility>

namespace engine {

std::optional<RayInterval> intersectBox(const Ray& ray, const Bounds& box) {
    RayInterval inside{-std::numeric_limits<float>::infinity(), std::numeric_limits<float>::infinity()};
    for (int i = 0; i < 3; ++i) {
        const float toMin = box.min[i] - ray.origin[i], toMax = box.max[i] - ray.origin[i];
        if (ray.direction[i] == 0) {
            if (toMin > 0 || toMax < 0) return {};
            continue;
        }
        float enter = toMin / ray.direction[i], leave = toMax / ray.direction[i];
        if (enter > leave) std::swap(enter, leave);
        inside = {std::max(inside.enter, enter), std::min(inside.leave, leave)};
    }
    if (!(inside.enter <= inside.leave)) return {};
    return inside;
}

}  // namespace engine
