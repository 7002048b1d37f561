#include "engine/physics/BoxCollider.h"

namespace engine {

void BoxCollider::centre(const Vector3& centre) {
    ownCentre = centre;
    invalidateBounds();
}

void BoxCollider::size(const Vector3& size) {
    ownSize = size;
    invalidateBounds();
}

std::optional<float> BoxCollider::hitDistance(const Ray& ray, const Vector3& axisMask,
                                              float maxDistance) const {
    const Vector3 effectiveSize = ownSize * axisMask;
    const int flatAxisCount = (effectiveSize.x == 0) + (effectiveSize.y == 0) + (effectiveSize.z == 0);
    if (flatAxisCount > 1) return {};  // the box is only a line or a point
    const auto overlap = intersectBox(ray, Bounds::around(ownCentre * axisMask, effectiveSize));
    if (!overlap || overlap->enter < 0 || overlap->enter > maxDistance) return {};
    return overlap->enter;
}

}  // namespace engine
