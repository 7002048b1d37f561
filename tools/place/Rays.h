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

/// One of `count` directions to the sky, which are spread evenly. Each has at least the height `minHeight`: 0
/// is the horizon, and 1 is straight up.
inline engine::Vector3 skyDirection(int index, int count, float minHeight) {
    const float height =
        minHeight + (1 - minHeight) * (static_cast<float>(index) + 0.5f) / static_cast<float>(count);
    const float azimuth = static_cast<float>(index) * goldenAngle,
                horizontalLength = std::sqrt(1 - height * height);
    return {std::sin(azimuth) * horizontalLength, height, std::cos(azimuth) * horizontalLength};
}

/// One of `count` directions from which the light of a sun comes. They are spread over the sun's whole disc.
/// `tilt` and `turn` say how far the light points down and to the side, and `angularRadius` is half the
/// width of the disc, all in degrees.
inline engine::Vector3 sunDirection(int index, int count, float tilt, float turn, float angularRadius) {
    const float radius = std::tan(glm::radians(angularRadius)) *
                         std::sqrt((static_cast<float>(index) + 0.5f) / static_cast<float>(count));
    const float angle = static_cast<float>(index) * goldenAngle;
    const engine::Matrix rotation =
        engine::composeMatrix({}, engine::Rotation::fromEuler({tilt, turn, 0}), engine::Vector3(1));
    return -engine::normalized(
        engine::transformVector(rotation, {std::sin(angle) * radius, std::cos(angle) * radius, 1}));
}
