#include "engine/math/Matrix.h"

#include <glm/matrix.hpp>

namespace engine {

Matrix placement(const Vector3& position, const Rotation& rotation, const Vector3& scale) {
    return {Vector4(rotation * Vector3(scale.x, 0, 0), 0), Vector4(rotation * Vector3(0, scale.y, 0), 0),
            Vector4(rotation * Vector3(0, 0, scale.z), 0), Vector4(position, 1)};
}

Matrix inverse(const Matrix& matrix) {
    return glm::determinant(matrix) == 0 ? Matrix(0) : glm::inverse(matrix);
}

}  // namespace engine
