#include "engine/math/Vector.h"

#include <glm/geometric.hpp>

namespace engine {

Vector3 normalized(const Vector3& vector) {
    const float length = glm::length(vector);
    return length > 1e-12f ? vector / length : Vector3();
}

}  // namespace engine
