#pragma once

#include "engine/physics/Collider.h"
#include "engine/physics/CollisionMesh.h"

#include <memory>

namespace engine {

/// A collider in the shape of a mesh, like the ground. Rays hit only the fronts of its triangles, so a ray
/// that starts inside the mesh passes through it to the outside.
class MeshCollider final : public Collider {
public:
    /// Without a mesh the collider can't be hit.
    const std::shared_ptr<const CollisionMesh>& mesh() const { return ownMesh; }
    void mesh(std::shared_ptr<const CollisionMesh> mesh);

protected:
    Bounds bounds() const override { return ownMesh ? ownMesh->bounds() : Bounds(); }
    std::optional<float> hitDistance(const Ray& ray, const Vector3& axisMask,
                                     float maxDistance) const override {
        return ownMesh ? ownMesh->hitDistance(ray, axisMask, maxDistance) : std::nullopt;
    }

private:
    std::shared_ptr<const CollisionMesh> ownMesh;
};

}  // namespace engine
