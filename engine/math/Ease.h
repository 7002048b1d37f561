#pragma once

#include <optional>
#include <string_view>

namespace engine {

/// Easing functions: how a change speeds up and slows down. The numbers are fixed, since content, tables and
/// scripts contain them.
enum class Ease {
    standard = 0,
    linear = 1,
    inSine = 2,
    outSine,
    inOutSine,
    inQuad = 5,
    outQuad,
    inOutQuad,
    inCubic = 8,
    outCubic,
    inOutCubic,
    inQuart = 11,
    outQuart,
    inOutQuart,
    inQuint = 14,
    outQuint,
    inOutQuint,
    inExpo = 17,
    outExpo,
    inOutExpo,
    inCirc = 20,
    outCirc,
    inOutCirc,
    inElastic = 23,
    outElastic,
    inOutElastic,
    inBack = 26,
    outBack,
    inOutBack,
    inBounce = 29,
    outBounce,
    inOutBounce,
    flash = 32,
    inFlash,
    outFlash,
    inOutFlash,
};

/// Scripts may use a name like "outCubic" instead of the enumeration's number.
std::optional<Ease> easeFromName(std::string_view name);

/// The progress of an eased change, from 0 to 1, when `timeFraction` of its duration has passed, also from 0
/// to 1. With elastic and back eases, the progress is sometimes below 0 or above 1. `standard` is the same as
/// outQuad. The flash eases and unknown numbers are treated as linear.
float easedProgress(Ease ease, float timeFraction);

}  // namespace engine
