#pragma once

#include "engine/physics/Collider.h"
#include "engine/physics/CollisionMesh.h"

#include <memory>

namespace engine {

/// The ground, and whatever else has the shape of its mesh. Only fronts are hit, so a ray that begins inside
/// comes out.
class MeshCollider final : public Collider {
public:
    /// None can't be hit.
    const std::shared_ptr<const CollisionMesh>& mesh() const { return ownMesh; }
    void mesh(std::shared_ptr<const CollisionMesh> mesh);

protected:
    Bounds bounds() const override { return ownMesh ? ownMesh->bounds() : Bounds(); }
    std::optional<float> hit(const Ray& ray, const Vector3& extent, float longest) const override {
        return ownMesh ? ownMesh->hit(ray, extent, longest) : std::nullopt;
    }

private:
    std::shared_ptr<const CollisionMesh> ownMesh;
};

}  // namespace engine
