#include "engine/physics/Collider.h"

#include "engine/scene/Transform.h"

#include <glm/mat3x3.hpp>
#include <glm/matrix.hpp>

namespace engine {

std::vector<Collider::BoundingSphere> Collider::boundingSpheres;

void Collider::onEnabled() {
    sphereIndex = boundingSpheres.size();
    boundingSpheres.push_back({this, &transform(), {}, {}, 0});
}

void Collider::onDisabled() {
    boundingSpheres[sphereIndex] = boundingSpheres.back();
    boundingSpheres[sphereIndex].collider->sphereIndex = sphereIndex;
    boundingSpheres.pop_back();
}

void Collider::invalidateBounds() {
    if (sphereIndex < boundingSpheres.size() && boundingSpheres[sphereIndex].collider == this)
        boundingSpheres[sphereIndex].version.reset();
}

std::optional<float> Collider::hitDistanceInWorldSpace(const Ray& ray, float maxDistance) const {
    const Matrix& toWorld = transform().localToWorldMatrix();
    glm::mat3 axes(toWorld);
    Vector3 axisMask(1, 1, 1);
    for (int i = 0; i < 3; ++i) {
        if (axes[i] != Vector3()) continue;
        // An axis of length 0 can't be inverted: make it 1 long, and make the shape flat along it instead.
        Vector3 unitAxis;
        unitAxis[i] = 1;
        axes[i] = transform().rotation() * unitAxis;
        axisMask[i] = 0;
    }
    if (glm::determinant(axes) == 0) return {};
    const glm::mat3 fromWorld = glm::inverse(axes);
    return hitDistance({fromWorld * (ray.origin - Vector3(toWorld[3])), fromWorld * ray.direction}, axisMask,
                       maxDistance);
}

}  // namespace engine
