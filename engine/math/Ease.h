#pragma once

#include <optional>
#include <string_view>

namespace engine {

/// How a change speeds up and slows down. Content, tables and scripts contain the numbers, so they are fixed.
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

/// The ease with a name like "outCubic", which scripts may give in place of the number.
std::optional<Ease> easeNamed(std::string_view name);

/// How much of the change is done after this part of the time, both 0 to 1. Elastic and back eases leave that
/// range on their way. The standard ease is outQuad; flash and unknown numbers run as linear.
float eased(Ease ease, float part);

}  // namespace engine
