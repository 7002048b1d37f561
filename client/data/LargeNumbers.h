#pragma once

#include <cstdint>
#include <limits>

namespace client {

// Calculations with damage and health, which can be huge numbers. A result that is out of range becomes the
// largest or smallest number.

inline std::int64_t saturatingAdd(std::int64_t a, std::int64_t b) {
    std::int64_t result = 0;
    if (!__builtin_add_overflow(a, b, &result)) return result;
    return a > 0 ? std::numeric_limits<std::int64_t>::max() : std::numeric_limits<std::int64_t>::min();
}
inline std::int64_t saturatingSubtract(std::int64_t a, std::int64_t b) {
    return b == std::numeric_limits<std::int64_t>::min() ? saturatingAdd(saturatingAdd(a, 1), -(b + 1))
                                                         : saturatingAdd(a, -b);
}
inline std::int64_t saturatingAbs(std::int64_t a) {
    return a < 0 ? saturatingSubtract(0, a) : a;
}

}  // namespace client
