#pragma once

#include <concepts>
#include <cstdint>

namespace engine {

/// Removes the decimals. If the value is too large or too small for the type, the result is the type's
/// highest or lowest number, and NaN gives 0. A plain cast would be undefined behaviour in these cases.
template <std::signed_integral Integer = std::int32_t>
Integer truncated(double value);

/// Rounds to the nearest integer. A number that ends in .5 is rounded to the even one: 2.5 becomes 2, and 3.5
/// becomes 4. Numbers outside the type's range and NaN give the same results as with truncated().
template <std::signed_integral Integer = std::int32_t>
Integer rounded(double value);

extern template std::int32_t truncated(double);
extern template std::int64_t truncated(double);
extern template std::int32_t rounded(double);
extern template std::int64_t rounded(double);

}  // namespace engine
