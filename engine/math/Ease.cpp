#include "engine/math/Ease.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <numbers>

namespace engine {

namespace {

constexpr float pi = std::numbers::pi_v<float>;

/// Swings back and forth, wider and wider. `period` is the time of one swing.
float elastic(float t, float period) {
    return -std::exp2(10 * (t - 1)) * std::sin((t - 1 - period / 4) * 2 * pi / period);
}

/// Moves backwards first. With an `overshoot` of 1.70158, this is a tenth of the whole way.
float back(float t, float overshoot) {
    return t * t * ((overshoot + 1) * t - overshoot);
}

float bounce(float t) {
    struct Hop {
        float end, middle, height;
    };
    constexpr Hop hops[] = {{1 / 2.75f, 0, 0},
                            {2 / 2.75f, 1.5f / 2.75f, 0.75f},
                            {2.5f / 2.75f, 2.25f / 2.75f, 0.9375f},
                            {1, 2.625f / 2.75f, 0.984375f}};
    const Hop* hop = hops;
    while (1 - t > hop->end) ++hop;
    const float timeFromHopMiddle = 1 - t - hop->middle;
    return 1 - (7.5625f * timeFromHopMiddle * timeFromHopMiddle + hop->height);
}

/// The curves of three eases that belong together, like inQuad, outQuad and inOutQuad. `inCurve` is the curve
/// of the "in" ease. The "out" ease follows it backwards. `inOutFirstHalf` is the first half of the "inOut"
/// ease, and the second half follows it backwards.
struct EaseFamily {
    float (*inCurve)(float t);
    float (*inOutFirstHalf)(float t) = inCurve;
};

/// The families in the order of the enumeration Ease, beginning with that of inSine.
constexpr EaseFamily easeFamilies[] = {
    {[](float t) { return 1 - std::cos(t * pi / 2); }},
    {[](float t) { return t * t; }},
    {[](float t) { return t * t * t; }},
    {[](float t) { return t * t * t * t; }},
    {[](float t) { return t * t * t * t * t; }},
    {[](float t) { return std::exp2(10 * (t - 1)); }},
    {[](float t) { return 1 - std::sqrt(1 - t * t); }},
    {[](float t) { return elastic(t, 0.3f); }, [](float t) { return elastic(t, 0.45f); }},
    {[](float t) { return back(t, 1.70158f); }, [](float t) { return back(t, 2.5949095f); }},
    {bounce},
};

/// The names of all eases, in the order of the enumeration Ease.
constexpr std::string_view easeNames[] = {
    "standard",   "linear",       "inSine",  "outSine",  "inOutSine",  "inQuad",
    "outQuad",    "inOutQuad",    "inCubic", "outCubic", "inOutCubic", "inQuart",
    "outQuart",   "inOutQuart",   "inQuint", "outQuint", "inOutQuint", "inExpo",
    "outExpo",    "inOutExpo",    "inCirc",  "outCirc",  "inOutCirc",  "inElastic",
    "outElastic", "inOutElastic", "inBack",  "outBack",  "inOutBack",  "inBounce",
    "outBounce",  "inOutBounce",  "flash",   "inFlash",  "outFlash",   "inOutFlash"};
static_assert(std::size(easeNames) == static_cast<std::size_t>(Ease::inOutFlash) + 1);

}  // namespace

std::optional<Ease> easeFromName(std::string_view name) {
    const auto* found = std::ranges::find(easeNames, name);
    if (found == std::end(easeNames)) return std::nullopt;
    return static_cast<Ease>(found - easeNames);
}

float easedProgress(Ease ease, float timeFraction) {
    // The result must be exactly 0 and 1 at the ends, which not every formula gives.
    if (!(timeFraction > 0)) return 0;
    if (timeFraction >= 1) return 1;
    if (ease == Ease::standard) ease = Ease::outQuad;
    const int easeIndex = static_cast<int>(ease) - static_cast<int>(Ease::inSine);
    if (easeIndex < 0 || easeIndex >= static_cast<int>(std::size(easeFamilies)) * 3) return timeFraction;

    const EaseFamily& family = easeFamilies[easeIndex / 3];
    switch (easeIndex % 3) {
        case 0: return family.inCurve(timeFraction);
        case 1: return 1 - family.inCurve(1 - timeFraction);
        default:
            return timeFraction < 0.5f ? family.inOutFirstHalf(timeFraction * 2) / 2
                                       : 1 - family.inOutFirstHalf(2 - timeFraction * 2) / 2;
    }
}

}  // namespace engine
