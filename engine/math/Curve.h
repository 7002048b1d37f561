#pragma once

#include <vector>

namespace engine {

/// The value on a smooth curve between two others, with a given tangent at each end (Hermite interpolation).
/// `duration` is the time between the two values, and `fraction` the part of it that has passed, from 0 to 1.
template <class T>
T interpolateHermite(const T& from, const T& outTangent, const T& to, const T& inTangent, float duration,
                     float fraction) {
    const float remainingFraction = 1 - fraction;
    return remainingFraction * remainingFraction *
               ((1 + 2 * fraction) * from + fraction * duration * outTangent) +
           fraction * fraction * ((3 - 2 * fraction) * to - remainingFraction * duration * inTangent);
}

/// A value that changes over time, as content defines it: a smooth curve through keys, with given tangents
/// before and after each key. Before the first key and after the last one, the curve has their values.
/// Without keys it is 0.
class Curve {
public:
    struct Key {
        float time = 0;
        float value = 0;
        /// The slope of the curve just before this key. If it is infinite, the value jumps at this key.
        float inTangent = 0;
        float outTangent = 0;

        bool operator==(const Key&) const = default;
    };

    Curve() = default;
    /// The keys may be in any order.
    explicit Curve(std::vector<Key> keys);

    static Curve linear(float startTime, float startValue, float endTime, float endValue);
    /// The value changes slowly at the start and at the end.
    static Curve easeInOut(float startTime, float startValue, float endTime, float endValue);

    const std::vector<Key>& keys() const { return sortedKeys; }
    float at(float time) const;

    bool operator==(const Curve&) const = default;

private:
    std::vector<Key> sortedKeys;
};

}  // namespace engine
