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

std::optional<float> BoxCollider::hit(const Ray& ray, const Vector3& extent, float longest) const {
    const Vector3 extended = ownSize * extent;
    const int flatAxisCount = (extended.x == 0) + (extended.y == 0) + (extended.z == 0);
    if (flatAxisCount > 1) return {};  // the box is only a line or a point
    const auto inside = intersectBox(ray, Bounds::around(ownCentre * extent, extended));
    if (!inside || inside->enter < 0 || inside->enter > longest) return {};
    return inside->enter;
}

}  // namespace engine
