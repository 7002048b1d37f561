#include "client/camera/HoverController.h"

#include <algorithm>
#include <cmath>

namespace client {
namespace {

float towardValue(float curValue, float targetValue, float step) {
    return curValue < targetValue ? std::min(targetValue, curValue + step)
                                  : std::max(targetValue, curValue - step);
}

}  // namespace

void HoverController::panAngle(float degrees) {
    targetAngles.pan = std::clamp(degrees, -1000.0f, 1000.0f);
}

void HoverController::steps(std::int32_t value) {
    if (value == _steps) return;
    _steps = std::max(value, 1);
    _stepRate = 1 / (static_cast<float>(std::max(value, 0)) + 1);
}

bool HoverController::update(bool force) {
    if (!force && currentAngles == targetAngles) return false;
    // The camera turns in the shorter direction, which may cross 0 degrees.
    targetAngles.pan = std::fmod(targetAngles.pan, 360.0f) + (targetAngles.pan < 0 ? 360.0f : 0.0f);
    if (targetAngles.pan - currentAngles.pan < -180)
        currentAngles.pan -= 360;
    else if (targetAngles.pan - currentAngles.pan > 180)
        currentAngles.pan += 360;

    if (!force) {
        currentAngles.tilt = towardValue(currentAngles.tilt, targetAngles.tilt, _stepRate);
        currentAngles.pan = towardValue(currentAngles.pan, targetAngles.pan, _stepRate);
    }
    constexpr float tolerance = 0.01f;
    if (force || (std::abs(targetAngles.tilt - currentAngles.tilt) < tolerance &&
                  std::abs(targetAngles.pan - currentAngles.pan) < tolerance))
        currentAngles = targetAngles;
    return true;
}

engine::Vector3 HoverController::position() const {
    // This factor is a little too small on purpose. With the exact factor, a camera with a tilt of 90 degrees
    // would be exactly above the centre, where lookAt() can't tell which way is up.
    constexpr float DEGREES_TO_RADIANS = 0.01745f;
    const float pan = currentAngles.pan * DEGREES_TO_RADIANS;
    const float tilt = currentAngles.tilt * DEGREES_TO_RADIANS;
    return distance *
           engine::Vector3(std::sin(pan) * std::cos(tilt), std::sin(tilt), std::cos(pan) * std::cos(tilt));
}

}  // namespace client
