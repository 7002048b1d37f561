#include "engine/math/Bounds.h"

#include <glm/common.hpp>

namespace engine {

Bounds Bounds::around(const Vector3& centre, const Vector3& size) {
    const Vector3 halfSize = glm::abs(size) * 0.5f;
    return {centre - halfSize, centre + halfSize};
}

void Bounds::grow(const Vector3& point) {
    min = glm::min(min, point);
    max = glm::max(max, point);
}

void Bounds::grow(const Bounds& other) {
    grow(other.min);
    grow(other.max);
}

Bounds Bounds::transformed(const Matrix& matrix) const {
    const Vector3 size = this->size();
    Vector3 newSize;
    for (int column = 0; column < 3; ++column) newSize += glm::abs(Vector3(matrix[column])) * size[column];
    return around(transformPoint(matrix, centre()), newSize);
}

}  // namespace engine
