#pragma once

#include <concepts>
#include <cstdint>

namespace engine {

/// Cuts towards zero. What doesn't fit becomes the nearest number that does, and NaN becomes 0, where a plain
/// cast would be undefined.
template <std::signed_integral Whole = std::int32_t>
Whole truncated(double value);

/// Rounds to the nearest whole number, halves to the even one. Otherwise like truncated().
template <std::signed_integral Whole = std::int32_t>
Whole rounded(double value);

extern template std::int32_t truncated(double);
extern template std::int64_t truncated(double);
extern template std::int32_t rounded(double);
extern template std::int64_t rounded(double);

}  // namespace engine
