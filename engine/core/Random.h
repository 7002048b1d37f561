#pragma once

#include <cstdint>

namespace engine {

/// Random numbers for the game. Each thread has its own generator. Not for secrets.
namespace random {

/// From `first` up to but not including `end`; `first` when both are equal.
std::int32_t whole(std::int32_t first, std::int32_t end);

/// From `lowest` to `highest`, both included.
float decimal(float lowest, float highest);

/// Restarts this thread's numbers: the same seed gives the same numbers, for example in a test.
void seed(std::uint32_t number);

}  // namespace random

/// A smooth random curve between 0 and 1. The same `x` always gives the same value, whole numbers give 0.5.
float smoothNoise(float x);

}  // namespace engine
