#pragma once

#include "engine/math/Colour.h"
#include "engine/math/Matrix.h"
#include "engine/math/Rotation.h"
#include "engine/math/Vector.h"

#include <glm/trigonometric.hpp>

#include <cmath>

// Directions of light, for tools that compute light beforehand.

inline engine::Vector3 rgb(const engine::Colour& colour) {
    return {colour.r, colour.g, colour.b};
}

constexpr float goldenAngle = 2.3999632f;

/// One of `count` directions to the sky, which are spread evenly. Each has at least the height `lowest`: 0 is
/// the horizon, and 1 is straight up.
inline engine::Vector3 skyDirection(int number, int count, float lowest) {
    const float height =
        lowest + (1 - lowest) * (static_cast<float>(number) + 0.5f) / static_cast<float>(count);
    const float turn = static_cast<float>(number) * goldenAngle, flat = std::sqrt(1 - height * height);
    return {std::sin(turn) * flat, height, std::cos(turn) * flat};
}

/// One of `count` directions from which the light of a sun comes. They are spread over the sun's whole disc.
/// `tilt` and `turn` say how far the light points down and to the side, and `size` is half the width of the
/// disc, all in degrees.
inline engine::Vector3 sunDirection(int number, int count, float tilt, float turn, float size) {
    const float off = std::tan(glm::radians(size)) *
                      std::sqrt((static_cast<float>(number) + 0.5f) / static_cast<float>(count));
    const float around = static_cast<float>(number) * goldenAngle;
    const engine::Matrix turned =
        engine::placement({}, engine::Rotation::fromEuler({tilt, turn, 0}), engine::Vector3(1));
    return -engine::normalized(
        engine::transformVector(turned, {std::sin(around) * off, std::cos(around) * off, 1}));
}
