#pragma once

#include "engine/math/Rotation.h"
#include "engine/math/Vector.h"

#include <glm/mat4x4.hpp>

namespace engine {

/// Acts on column vectors, so the rightmost of a product acts first. matrix[3] is the fourth column. Matrix()
/// is the identity.
using Matrix = glm::mat4;

/// Scales, then turns, then moves.
Matrix placement(const Vector3& position, const Rotation& rotation, const Vector3& scale);

/// All zeros when there is none, as for a scale of 0.
Matrix inverse(const Matrix& matrix);

inline Vector3 transformPoint(const Matrix& matrix, const Vector3& point) {
    return Vector3(matrix * Vector4(point, 1));
}

/// Without the movement: for distances and directions.
inline Vector3 transformVector(const Matrix& matrix, const Vector3& vector) {
    return Vector3(matrix * Vector4(vector, 0));
}

}  // namespace engine
