#pragma once

#include "engine/physics/Collider.h"

namespace engine {

/// A box in the object's own space. Widgets use it as their touch area, with a depth of 0.
class BoxCollider final : public Collider {
public:
    const Vector3& centre() const { return ownCentre; }
    void centre(const Vector3& centre);
    const Vector3& size() const { return ownSize; }
    void size(const Vector3& size);

protected:
    Bounds bounds() const override { return Bounds::around(ownCentre, ownSize); }
    std::optional<float> hitDistance(const Ray& ray, const Vector3& axisMask,
                                     float maxDistance) const override;

private:
    Vector3 ownCentre;
    Vector3 ownSize{1, 1, 1};
};

}  // namespace engine
