#include "engine/math/Curve.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace engine {

Curve::Curve(std::vector<Key> keys) : sortedKeys(std::move(keys)) {
    std::ranges::stable_sort(sortedKeys, {}, &Key::time);
}

Curve Curve::linear(float startTime, float startValue, float endTime, float endValue) {
    const float duration = endTime - startTime;
    const float slope = duration == 0 ? 0 : (endValue - startValue) / duration;
    return Curve({{startTime, startValue, slope, slope}, {endTime, endValue, slope, slope}});
}

Curve Curve::easeInOut(float startTime, float startValue, float endTime, float endValue) {
    return Curve({{startTime, startValue, 0, 0}, {endTime, endValue, 0, 0}});
}

float Curve::at(float time) const {
    if (sortedKeys.empty()) return 0;
    const auto next = std::ranges::upper_bound(sortedKeys, time, {}, &Key::time);
    if (next == sortedKeys.begin()) return next->value;
    const Key& previousKey = *std::prev(next);
    if (next == sortedKeys.end()) return previousKey.value;
    const Key& nextKey = *next;
    if (!std::isfinite(previousKey.outTangent) || !std::isfinite(nextKey.inTangent)) return previousKey.value;

    const float duration = nextKey.time - previousKey.time;
    return interpolateHermite(previousKey.value, previousKey.outTangent, nextKey.value, nextKey.inTangent,
                              duration, (time - previousKey.time) / duration);
}

}  // namespace engine
