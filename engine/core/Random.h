#pragma once

#include <cstdint>

namespace engine {

/// The game's dice, one set for each thread. Not for secrets.
namespace random {

/// From `first` up to but not including `end`; `first` when both are equal.
std::int32_t whole(std::int32_t first, std::int32_t end);

/// Both ends can come.
float decimal(float lowest, float highest);

/// From now on this thread's numbers repeat, so that a recorded tour or a test sees the same game again.
void seed(std::uint32_t number);

}  // namespace random

/// Wanders smoothly between 0 and 1 as `x` moves on, the same way every time; 0.5 at each whole number.
float smoothNoise(float x);

}  // namespace engine
