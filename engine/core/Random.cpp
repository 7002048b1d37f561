#include "engine/core/Random.h"

#include <cmath>
#include <random>

namespace engine {
namespace random {
namespace {

std::mt19937& randomGenerator() {
    thread_local std::mt19937 generator{std::random_device()()};
    return generator;
}

}  // namespace

std::int32_t integer(std::int32_t first, std::int32_t end) {
    if (first == end) return first;
    // Even if `end` is smaller than `first`, the result may be `first`, but never `end`.
    return first < end ? std::uniform_int_distribution(first, end - 1)(randomGenerator())
                       : std::uniform_int_distribution(end + 1, first)(randomGenerator());
}

float real(float lowest, float highest) {
    constexpr std::uint32_t steps = (1u << 24) - 1;  // a float has 24 significant bits
    const float fraction = static_cast<float>(randomGenerator()() >> 8) / static_cast<float>(steps);
    return std::lerp(lowest, highest, fraction);
}

void seed(std::uint32_t number) {
    randomGenerator().seed(number);
}

}  // namespace random

float smoothNoise(float x) {
    if (!std::isfinite(x)) return 0.5f;
    // The slope of the curve at an integer. It looks random, between -1 and 1, but is always the same for the
    // same integer.
    const auto slopeAt = [](float integerPosition) {
        auto hash = static_cast<std::uint32_t>(std::fmod(integerPosition, 65536.0f) + 65536.0f);
        hash = (hash ^ hash >> 16) * 0x45d9f3bu;
        hash = (hash ^ hash >> 16) * 0x45d9f3bu;
        return static_cast<float>((hash ^ hash >> 16) & 0xFFFF) / 32767.5f - 1;
    };
    const float lowerInteger = std::floor(x);
    const float fraction = x - lowerInteger;
    const float smoothedFraction = fraction * fraction * fraction * (fraction * (fraction * 6 - 15) + 10);
    return 0.5f + std::lerp(slopeAt(lowerInteger) * fraction, slopeAt(lowerInteger + 1) * (fraction - 1),
                            smoothedFraction);
}

}  // namespace engine
