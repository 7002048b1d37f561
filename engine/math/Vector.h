#pragma once

#include <glm/vec2.hpp>
#include <glm/vec3.hpp>
#include <glm/vec4.hpp>

namespace engine {

/// Vectors of 32-bit floats. They are zero by default, and equal only if all their numbers are equal. x
/// points right, y up and z forward: a left-handed coordinate system.
using Vector2 = glm::vec2;
using Vector3 = glm::vec3;
using Vector4 = glm::vec4;

namespace axis {
inline constexpr Vector3 right{1, 0, 0};
inline constexpr Vector3 up{0, 1, 0};
inline constexpr Vector3 forward{0, 0, 1};
}  // namespace axis

/// The vector with the same direction and length 1. If the vector is too short to have a direction, the
/// result is zero, never NaN.
Vector3 normalized(const Vector3& vector);

}  // namespace engine
