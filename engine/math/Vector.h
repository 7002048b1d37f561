#pragma once

#include <glm/vec2.hpp>
#include <glm/vec3.hpp>
#include <glm/vec4.hpp>

namespace engine {

/// 32-bit floats, zero unless given, equal only when all their numbers are. x points right, y up, z forward:
/// a left-handed world.
using Vector2 = glm::vec2;
using Vector3 = glm::vec3;
using Vector4 = glm::vec4;

namespace axis {
inline constexpr Vector3 right{1, 0, 0};
inline constexpr Vector3 up{0, 1, 0};
inline constexpr Vector3 forward{0, 0, 1};
}  // namespace axis

/// Of length 1 in the same direction; a vector too short to have one gives zero, never NaN.
Vector3 normalized(const Vector3& vector);

}  // namespace engine
