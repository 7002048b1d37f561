#pragma once

#include <cstdint>

namespace engine {

/// Random numbers for the game. Each thread has its own generator. They can be predicted, so they mustn't be
/// used for keys or tokens.
namespace random {

/// A random integer from `first` up to but not including `end`. If both are equal, the result is `first`.
std::int32_t integer(std::int32_t first, std::int32_t end);

/// A random number from `lowest` to `highest`, both included.
float real(float lowest, float highest);

/// Restarts the random numbers of this thread. The same seed always gives the same numbers.
void seed(std::uint32_t number);

}  // namespace random

/// The value of a smooth random curve at `x`, between 0 and 1. The same `x` always gives the same value. At
/// integers, the value is 0.5.
float smoothNoise(float x);

}  // namespace engine
