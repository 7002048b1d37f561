#pragma once

#include <vector>

namespace engine {

/// A value on a smooth line between two others that are `span` apart in time, with a given slope at each end.
/// `way` goes from 0 at the first to 1 at the second.
template <class T>
T smoothBetween(const T& from, const T& outSlope, const T& to, const T& inSlope, float span, float way) {
    const float rest = 1 - way;
    return rest * rest * ((1 + 2 * way) * from + way * span * outSlope) +
           way * way * ((3 - 2 * way) * to - rest * span * inSlope);
}

/// A value over time, as content defines it: a smooth line through keys, with given slopes at each. Before
/// the first and after the last key it keeps their values; without keys it is 0.
class Curve {
public:
    struct Key {
        float time = 0;
        float value = 0;
        float inSlope = 0;  ///< Value per time, on the side of the earlier key. An infinite one makes a step.
        float outSlope = 0;

        bool operator==(const Key&) const = default;
    };

    Curve() = default;
    /// In any order.
    explicit Curve(std::vector<Key> keys);

    static Curve straight(float startTime, float startValue, float endTime, float endValue);
    /// Starts and ends at rest.
    static Curve easeInOut(float startTime, float startValue, float endTime, float endValue);

    const std::vector<Key>& keys() const { return sortedKeys; }
    float at(float time) const;

    bool operator==(const Curve&) const = default;

private:
    std::vector<Key> sortedKeys;
};

}  // namespace engine
