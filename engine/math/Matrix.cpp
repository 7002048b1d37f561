#include "engine/math/Matrix.h"

#include <glm/matrix.hpp>

namespace engine {

Matrix composeMatrix(const Vector3& position, const Rotation& rotation, const Vector3& scale) {
    const auto& [x, y, z, w] = rotation;
    const float squaredLength = x * x + y * y + z * z + w * w;
    const float twoOverSquaredLength = squaredLength > 0 ? 2 / squaredLength : 0;
    const float xx = x * x * twoOverSquaredLength, yy = y * y * twoOverSquaredLength,
                zz = z * z * twoOverSquaredLength;
    const float xy = x * y * twoOverSquaredLength, xz = x * z * twoOverSquaredLength,
                yz = y * z * twoOverSquaredLength;
    const float wx = w * x * twoOverSquaredLength, wy = w * y * twoOverSquaredLength,
                wz = w * z * twoOverSquaredLength;
    return {Vector4(1 - yy - zz, xy + wz, xz - wy, 0) * scale.x,
            Vector4(xy - wz, 1 - xx - zz, yz + wx, 0) * scale.y,
            Vector4(xz + wy, yz - wx, 1 - xx - yy, 0) * scale.z, Vector4(position, 1)};
}

Matrix inverse(const Matrix& matrix) {
    return glm::determinant(matrix) == 0 ? Matrix(0) : glm::inverse(matrix);
}

}  // namespace engine
