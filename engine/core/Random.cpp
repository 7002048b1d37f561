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

std::int32_t whole(std::int32_t first, std::int32_t end) {
    if (first == end) return first;
    // Even if `end` is smaller than `first`, the result may be `first`, but never `end`.
    return first < end ? std::uniform_int_distribution(first, end - 1)(randomGenerator())
                       : std::uniform_int_distribution(end + 1, first)(randomGenerator());
}

float decimal(float lowest, float highest) {
    constexpr std::uint32_t steps = (1u << 24) - 1;  // a float has 24 significant bits
    const float share = static_cast<float>(randomGenerator()() >> 8) / static_cast<float>(steps);
    return std::lerp(lowest, highest, share);
}

void seed(std::uint32_t number) {
    randomGenerator().seed(number);
}

}  // namespace random

float smoothNoise(float x) {
    if (!std::isfinite(x)) return 0.5f;
    // The slope of the curve at an integer. It looks random, between -1 and 1, but is always the same for the
    // same integer.
    const auto slopeAt = [](float whole) {
        auto bits = static_cast<std::uint32_t>(std::fmod(whole, 65536.0f) + 65536.0f);
        bits = (bits ^ bits >> 16) * 0x45d9f3bu;
        bits = (bits ^ bits >> 16) * 0x45d9f3bu;
        return static_cast<float>((bits ^ bits >> 16) & 0xFFFF) / 32767.5f - 1;
    };
    const float whole = std::floor(x);
    const float part = x - whole;
    const float blend = part * part * part * (part * (part * 6 - 15) + 10);
    return 0.5f + std::lerp(slopeAt(whole) * part, slopeAt(whole + 1) * (part - 1), blend);
}

}  // namespace engine
