#include "engine/math/Rounding.h"

#include <cmath>
#include <limits>

namespace engine {

template <std::signed_integral Integer>
Integer truncated(double value) {
    using Limits = std::numeric_limits<Integer>;
    // Both limits below are computed from the lowest number: it is a power of two, so it is exact as a
    // double. The highest number may be rounded.
    constexpr auto lowest = static_cast<double>(Limits::min());
    if (std::isnan(value)) return 0;
    if (value <= lowest) return Limits::min();
    if (value >= -lowest) return Limits::max();
    return static_cast<Integer>(value);
}

template <std::signed_integral Integer>
Integer rounded(double value) {
    return truncated<Integer>(std::nearbyint(value));
}

template std::int32_t truncated(double);
template std::int64_t truncated(double);
template std::int32_t rounded(double);
template std::int64_t rounded(double);

}  // namespace engine
