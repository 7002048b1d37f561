#pragma once

#include "engine/math/Rotation.h"
#include "engine/math/Vector.h"

#include <glm/mat4x4.hpp>

namespace engine {

/// A matrix for column vectors: in a product, the rightmost matrix is applied first. matrix[3] is the fourth
/// column. Matrix() is the identity.
using Matrix = glm::mat4;

/// The matrix that first scales, then rotates, then moves.
Matrix composeMatrix(const Vector3& position, const Rotation& rotation, const Vector3& scale);

/// All zeros if the matrix has no inverse, as with a scale of 0.
Matrix inverse(const Matrix& matrix);

inline Vector3 transformPoint(const Matrix& matrix, const Vector3& point) {
    return Vector3(matrix * Vector4(point, 1));
}

/// Transforms a distance or a direction: the translation of the matrix isn't applied.
inline Vector3 transformVector(const Matrix& matrix, const Vector3& vector) {
    return Vector3(matrix * Vector4(vector, 0));
}

}  // namespace engine
